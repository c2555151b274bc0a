// The television's requests for media servers at the control plane. They carry who asks; unlike a question about a film
// they can't be made without a paired TV.

import { withinLimit } from '../platform/withinLimit'
import { type DeviceIdentity, deviceHeaders } from './deviceHeaders'
import { MediaServerError } from './errors'

const LIMIT_MS = 15_000

export type DeviceCallOptions = DeviceIdentity & {
  apiUrl: string
  http?: DeviceHttp
}

export type DeviceHttp = (
  address: string,
  init: { method?: string; headers: Record<string, string>; body?: string; signal: AbortSignal },
) => Promise<{ status: number; headers: { get(name: string): string | null }; json(): Promise<unknown> }>

export type DeviceCallAnswer = {
  status: number
  /** undefined when it is no JSON. */
  body: unknown
  /** The server's clock, in epoch milliseconds. */
  serverTime?: number
}

export function createDeviceCall({ apiUrl, http = fetch, ...identity }: DeviceCallOptions) {
  const root = apiUrl.replace(/\/$/, '')
  const headers = () => deviceHeaders(identity)

  async function call(
    path: string,
    { method, body: sent, signal }: { method?: 'POST' | 'DELETE'; body?: object; signal?: AbortSignal } = {},
  ): Promise<DeviceCallAnswer> {
    const known = await headers()
    if (!known) throw new MediaServerError('reconnect', 'unauthenticated')
    const stopped = () => new MediaServerError('unavailable', 'stopped')
    if (signal?.aborted) throw stopped()
    const type = sent && { 'Content-Type': 'application/json' }
    const ask = async (limit: AbortSignal): Promise<DeviceCallAnswer> => {
      const answer = await http(`${root}${path}`, {
        ...(method && { method }),
        headers: { ...known, ...type },
        ...(sent && { body: JSON.stringify(sent) }),
        signal: limit,
      })
      // Read within the limit too: a body can stall like an answer.
      const body = await answer.json().catch(() => undefined)
      if (limit.aborted) throw new Error('Broken off.')
      const serverTime = Date.parse(answer.headers.get('date') ?? '')
      return { status: answer.status, body, ...(!Number.isNaN(serverTime) && { serverTime }) }
    }
    return withinLimit(LIMIT_MS, ask, signal).catch(() => {
      throw signal?.aborted ? stopped() : new MediaServerError('unavailable', 'network')
    })
  }

  return { headers, call }
}
