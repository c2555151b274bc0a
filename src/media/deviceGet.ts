// How the television asks the control plane for what it knows of titles.

import { recordOf } from '../platform/read'
import type { PlainRecord } from '../platform/stores/shapes'
import { withinLimit } from '../platform/withinLimit'
import { type DeviceIdentity, deviceHeaders } from './deviceHeaders'

export type DeviceGetOptions = DeviceIdentity & {
  baseUrl: string
  http?: (
    address: string,
    init: { headers: Record<string, string>; signal: AbortSignal },
  ) => Promise<{ status: number; json(): Promise<unknown> }>
}

/** `body` is an empty record where the answer is a failure or no record. */
export type DeviceAnswer = { ok: boolean; status: number; body: PlainRecord }

/** Answers null while the TV is not paired: nobody is asked then. */
export function createDeviceGet({ baseUrl, http = fetch, ...identity }: DeviceGetOptions) {
  const root = baseUrl.replace(/\/$/, '')
  return async (path: string, timeLimitMs: number): Promise<DeviceAnswer | null> => {
    const headers = await deviceHeaders(identity)
    if (!headers) return null
    return withinLimit(timeLimitMs, async signal => {
      const answer = await http(`${root}${path}`, { headers, signal })
      const ok = answer.status >= 200 && answer.status < 300
      // Read within the limit too: a body can stall like an answer.
      return { ok, status: answer.status, body: ok ? recordOf(await answer.json()) : {} }
    })
  }
}
