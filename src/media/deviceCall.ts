// The television's requests for media servers at the control plane. They carry who asks; unlike a question about a film
// they can't be made without a paired TV.

import { MediaServerError } from './errors'

const LIMIT_MS = 15_000

export type DeviceCallOptions = {
  apiUrl: string
  /** null while the TV is not paired. */
  deviceId(): Promise<string | null>
  deviceSecret?(): Promise<string | null>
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

export function createDeviceCall({ apiUrl, deviceId, deviceSecret, http = fetch }: DeviceCallOptions) {
  const root = apiUrl.replace(/\/$/, '')

  async function headers(): Promise<Record<string, string> | null> {
    const id = await deviceId()
    if (id === null) return null
    const secret = await deviceSecret?.()
    return { 'X-Device-Id': id, ...(secret && { 'X-Device-Secret': secret }) }
  }

  async function call(
    path: string,
    { method, body: sent, signal }: { method?: 'POST' | 'DELETE'; body?: object; signal?: AbortSignal } = {},
  ): Promise<DeviceCallAnswer> {
    const known = await headers()
    if (!known) throw new MediaServerError('reconnect', 'unauthenticated')
    const stopped = () => new MediaServerError('unavailable', 'stopped')
    if (signal?.aborted) throw stopped()
    const request = new AbortController()
    const abort = () => request.abort()
    const limit = setTimeout(abort, LIMIT_MS)
    signal?.addEventListener('abort', abort)
    const type = sent && { 'Content-Type': 'application/json' }
    try {
      const answer = await http(`${root}${path}`, {
        ...(method && { method }),
        headers: { ...known, ...type },
        ...(sent && { body: JSON.stringify(sent) }),
        signal: request.signal,
      })
      // Read within the limit too: a body can stall like an answer.
      const body = await answer.json().catch(() => undefined)
      if (request.signal.aborted) throw new Error('Broken off.')
      const serverTime = Date.parse(answer.headers.get('date') ?? '')
      return { status: answer.status, body, ...(!Number.isNaN(serverTime) && { serverTime }) }
    } catch {
      throw signal?.aborted ? stopped() : new MediaServerError('unavailable', 'network')
    } finally {
      clearTimeout(limit)
      signal?.removeEventListener('abort', abort)
    }
  }

  return { headers, call }
}
