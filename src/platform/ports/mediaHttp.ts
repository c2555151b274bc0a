// Requests to media servers at home, which the TV reaches by itself.

import { aborted } from '../aborted'

export type MediaRequest = {
  method?: string
  headers?: Record<string, string>
  body?: string
  signal?: AbortSignal
}

export type MediaResponse = {
  status: number
  /** Whether the status is one of 200 to 299. */
  ok: boolean
  text(): Promise<string>
  json(): Promise<unknown>
}

/** Answers for every status. Sets no time limit: callers abort after their own. */
export type MediaHttp = (url: string, options?: MediaRequest) => Promise<MediaResponse>

export function createMediaHttp(): MediaHttp {
  return (url, { method = 'GET', headers, body, signal } = {}) =>
    new Promise((resolve, reject) => {
      if (signal?.aborted) return reject(aborted())
      const request = new XMLHttpRequest()
      const abort = () => request.abort()
      const settling = (settle: () => void) => () => {
        signal?.removeEventListener('abort', abort)
        settle()
      }
      request.open(method, String(url))
      request.responseType = 'text'
      for (const [name, value] of Object.entries(plainHeaders(headers))) request.setRequestHeader(name, value)
      request.onload = settling(() => resolve(responseOf(request.status, request.responseText)))
      request.onerror = settling(() => reject(new TypeError('Network request failed')))
      request.ontimeout = settling(() => reject(new TypeError('Network request timed out')))
      request.onabort = settling(() => reject(aborted()))
      signal?.addEventListener('abort', abort)
      request.send(typeof body === 'string' ? body : undefined)
    })
}

/** On which a Plex server tells of changes in its libraries. */
export const openServerSocket = (url: string) => new WebSocket(url)

// Lists and header objects keep their pairs elsewhere than in properties, which would be sent as headers.
function plainHeaders(headers: unknown): Record<string, string> {
  const isPlain = typeof headers === 'object' && headers !== null && !Array.isArray(headers) && !('forEach' in headers)
  return isPlain ? (headers as Record<string, string>) : {}
}

function responseOf(status: number, body: string): MediaResponse {
  return { status, ok: status >= 200 && status < 300, text: async () => body, json: async () => JSON.parse(body) }
}
