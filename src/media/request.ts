// Requests to media servers. Every failure becomes the one error that callers decide by.

import type { MediaHttp } from '../platform/ports/mediaHttp'
import { MediaServerError } from './errors'

const LIMIT_MS = 10_000
const RETRY_PAUSE_MS = 1000

export type MediaCall = {
  method?: 'GET' | 'POST' | 'DELETE'
  headers: Record<string, string>
  /** Sent as JSON. */
  body?: object
  /** What to call it when no usable answer comes. */
  failure?: string
  /** What to call it when the server doesn't have what was asked for. Otherwise that is a title. */
  missing?: string
  limitMs?: number
  /** Whether to ask once more when the connection dropped. Only a GET surely changes nothing when it comes twice. */
  again?: boolean
}

export type MediaRequests = {
  /** Answers the parsed JSON. */
  read(url: string, call: MediaCall): Promise<unknown>
  /** For calls whose answer says nothing. */
  send(url: string, call: MediaCall): Promise<void>
}

export type Wait = (ms: number) => Promise<void>

export const waitByTimer: Wait = ms => new Promise(resolve => setTimeout(resolve, ms))

export function createMediaRequests(http: MediaHttp, wait: Wait): MediaRequests {
  async function answered(url: string, call: MediaCall) {
    const { method = 'GET', headers, body, failure = 'server-unavailable', limitMs = LIMIT_MS } = call
    const { again = method === 'GET' } = call
    const limit = new AbortController()
    const timer = setTimeout(() => limit.abort(), limitMs)
    const type = body && { 'Content-Type': 'application/json' }
    const answer = await http(url, {
      ...(method !== 'GET' && { method }),
      headers: { ...headers, ...type },
      ...(body && { body: JSON.stringify(body) }),
      signal: limit.signal,
    })
      .catch(() => undefined)
      .finally(() => clearTimeout(timer))
    if (!answer) {
      const timedOut = limit.signal.aborted
      if (!again || timedOut) {
        throw new MediaServerError('unavailable', failure, undefined, { network: timedOut ? 'timeout' : 'dropped' })
      }
      await wait(RETRY_PAUSE_MS)
      return answered(url, { ...call, again: false })
    }
    const { status } = answer
    if (status === 401 || status === 403) throw new MediaServerError('reconnect', 'provider-auth-required')
    if (status === 404) throw new MediaServerError('gone', call.missing ?? 'provider-not-found')
    if (status < 200 || status > 299) throw new MediaServerError('unavailable', failure, undefined, { status })
    return answer
  }

  return {
    async read(url, call) {
      const answer = await answered(url, call)
      return answer.json().catch(() => {
        throw new MediaServerError('unavailable', 'invalid-provider-response')
      })
    },
    async send(url, call) {
      await answered(url, call)
    },
  }
}
