// Listens in on a server of this process, for tests of what must never be sent to it.

import { subscribe, unsubscribe } from 'node:diagnostics_channel'
import type { IncomingMessage } from 'node:http'

const CHANNEL = 'http.server.request.start'

export function everythingSentTo(address: string) {
  const port = Number(new URL(address).port)
  const heard: string[] = []
  const listen = (message: unknown) => {
    const { request } = message as { request: IncomingMessage }
    if (request.socket.localPort !== port) return
    heard.push(`${request.method} ${request.url}`, JSON.stringify(request.headers))
    // Another listener would take the pieces from the server itself.
    const push = request.push.bind(request)
    request.push = (piece, encoding) => {
      if (piece) heard.push(String(piece))
      return push(piece, encoding)
    }
  }
  subscribe(CHANNEL, listen)
  return {
    /** Answers all of it. */
    stop(): string {
      unsubscribe(CHANNEL, listen)
      if (heard.length === 0) throw new Error('Nothing was heard: the listener is broken.')
      return heard.join('\n')
    },
  }
}
