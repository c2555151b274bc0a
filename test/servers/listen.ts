// What every stand-in server shares: a free port, a clean end, and the ways in which real answers go wrong on the road.

import { once } from 'node:events'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import { createServer as createSecureServer } from 'node:https'
import type { AddressInfo } from 'node:net'
import type { Duplex } from 'node:stream'
import type { BuildSettings } from '../../host/service/pages'
import type { FoundDevice } from '../../src/dvr/records'

export type StandIn = {
  address: string
  /** What was asked of it, oldest first, without logins: "live/5.ts" and "movie/1000001.mp4", "short guide 5". */
  requested: string[]
  /** The streams among them that are still being sent. */
  open: string[]
  /** Breaks the line of such a stream. */
  cut(stream: string): void
  /** Behind https: what a caller has to trust. */
  certificate?: string
  /** How a television is built that finds this server by itself. */
  buildSettings?: BuildSettings
  /** As what a television finds it that looks for a place to record to. */
  device?: FoundDevice
  /** Lists its films' categories in another order from now on, and numbers its channels anew. The answer tells whether somebody has seen it. */
  rearrange?(): () => boolean
  /** From now on a provider takes this one alone. */
  renewPassword?(password: string): void
  close(): Promise<void>
}

export type Handler = (request: IncomingMessage, response: ServerResponse, url: URL) => Promise<void> | void

export type Secure = {
  cert: string
  key: string
  /** Answers requests for a web socket. */
  upgrade(request: IncomingMessage, socket: Duplex, head: Buffer): void
}

export async function listen(handler: Handler, port = 0, secure?: Secure): Promise<StandIn> {
  const requested: string[] = []
  const open: string[] = []
  const sending = new Map<ServerResponse, string>()
  const sockets = new Set<Duplex>()
  const answer = (request: IncomingMessage, response: ServerResponse) => {
    const url = new URL(request.url ?? '/', 'http://stand-in')
    const stream = streamIn(url.pathname)
    const name = stream ?? shortGuideIn(url.searchParams)
    if (name) requested.push(name)
    if (stream) {
      open.push(stream)
      sending.set(response, stream)
      response.once('close', () => {
        open.splice(open.indexOf(stream), 1)
        sending.delete(response)
      })
    }
    // A caller that went away ends only its own request.
    Promise.resolve(handler(request, response, url)).catch(() => response.destroy())
  }
  const server = secure ? createSecureServer(secure, answer) : createServer(answer)
  if (secure) {
    server.on('upgrade', (request, socket, head) => {
      sockets.add(socket)
      socket.once('close', () => sockets.delete(socket))
      secure.upgrade(request, socket, head)
    })
  }
  server.listen(port, '127.0.0.1')
  await once(server, 'listening')
  return {
    address: `${secure ? 'https' : 'http'}://127.0.0.1:${(server.address() as AddressInfo).port}`,
    requested,
    open,
    cut(stream) {
      for (const [response, sent] of sending) if (sent === stream) response.destroy()
    },
    async close() {
      // The server itself forgets those that became sockets.
      for (const socket of sockets) socket.destroy()
      server.closeAllConnections()
      await new Promise(done => server.close(done))
    },
  }
}

function streamIn(path: string): string | undefined {
  const [, sort, rest] = /\/(live|movie|series|timeshift)\/[^/]+\/[^/]+\/(.+)$/.exec(path) ?? []
  return sort && `${sort}/${rest}`
}

function shortGuideIn(query: URLSearchParams): string | undefined {
  return query.get('action') === 'get_short_epg' ? `short guide ${query.get('stream_id')}` : undefined
}

/** What becomes of a body after its first half: the line breaks, falls silent, or lets a little through at a time. */
export type Mishap = 'cut-off' | 'stalled' | 'slow'

export async function send(
  response: ServerResponse,
  type: string,
  body: string | Iterable<string>,
  mishap?: Mishap,
): Promise<void> {
  response.writeHead(response.statusCode, { 'content-type': type })
  let sent = 0
  for (const piece of mishap ? firstHalved(body) : wholePieces(body)) {
    if (response.destroyed) return
    if (sent > 0 && mishap === 'stalled') return
    if (sent > 0 && mishap === 'cut-off') {
      // Let the first half arrive, or the caller would only see a connection that never answered.
      await pause(50)
      response.destroy()
      return
    }
    // Longer in all than any caller waits for silence, though never silent itself.
    if (mishap === 'slow' && sent < 40) await pause(1000)
    if (!response.write(piece)) await drained(response)
    sent += 1
  }
  response.end()
}

function drained(response: ServerResponse): Promise<void> {
  return new Promise(resolve => {
    const go = () => {
      response.off('drain', go).off('close', go)
      resolve()
    }
    response.on('drain', go).on('close', go)
  })
}

const wholePieces = (body: string | Iterable<string>) => (typeof body === 'string' ? [body] : body)

/** So that the shortest answer too has a middle to break off in. */
function* firstHalved(body: string | Iterable<string>): Generator<string> {
  let isFirst = true
  for (const piece of wholePieces(body)) {
    if (isFirst) {
      yield piece.slice(0, piece.length / 2)
      yield piece.slice(piece.length / 2)
    } else yield piece
    isFirst = false
  }
}

export const sendJson = (response: ServerResponse, value: unknown) =>
  send(response, 'application/json', JSON.stringify(value))

export const pause = (ms: number) => new Promise<void>(resolve => setTimeout(resolve, ms))
