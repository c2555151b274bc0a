// One HTTP request to the outside, with exactly the headers asked for and the answer as it came.

import { once } from 'node:events'
import http from 'node:http'
import https from 'node:https'
import type { Socket } from 'node:net'
import type { Readable } from 'node:stream'
import { createBrotliDecompress, createGunzip, createInflate } from 'node:zlib'
import { headersFor } from './headerRules'
import type { AnswerHead, Failure, Pair } from './protocol'
import { trustedContext } from './trust'

export type Outgoing = {
  method: string
  url: string
  headers: Pair[]
  body?: Uint8Array
  signal: AbortSignal
  /** false hands the bytes on as they are on the wire, as a media element with byte ranges needs them. */
  decompress: boolean
}

export type Answer = AnswerHead & { body: Readable }
export type OpenRequest = (request: Outgoing) => Promise<Answer>

const MAX_REDIRECTS = 20
const CONNECT_LIMIT_MS = 15_000
const DEFAULT_AGENT = 'Kavri/0.1'

const BODY_HEADERS = ['content-type', 'content-length', 'content-encoding']

const agentOptions: http.AgentOptions = { keepAlive: true, maxSockets: Number.POSITIVE_INFINITY, timeout: 0 }
const agents = { 'http:': new http.Agent(agentOptions), 'https:': new https.Agent(agentOptions) }

export async function openOutgoing(request: Outgoing): Promise<Answer> {
  let { method, body } = request
  let headers = withDefaults(request)
  let url = parseUrl(request.url)
  for (let hop = 0; ; hop++) {
    const answer = await exchange({ method, url, headers, body, signal: request.signal })
    const status = answer.statusCode ?? 0
    const next = isRedirect(status) && answer.headers.location ? new URL(answer.headers.location, url) : undefined
    if (!next) return readable(answer, url, request.decompress && method !== 'HEAD' && status !== 204 && status !== 304)
    answer.resume()
    if (hop === MAX_REDIRECTS) throw new Error('ERR_TOO_MANY_REDIRECTS: too many redirects')
    if (next.protocol !== 'http:' && next.protocol !== 'https:')
      throw new Error('ERR_UNKNOWN_SCHEME: not a web address')
    headers = headersFor(headers, url.href, next.href)
    // As every browser does: a form answered with "see there" is followed by a plain look.
    if (status === 303 ? method !== 'HEAD' : (status === 301 || status === 302) && method === 'POST') {
      method = 'GET'
      body = undefined
      headers = headers.filter(([name]) => !BODY_HEADERS.includes(name.toLowerCase()))
    }
    url = next
  }
}

/** The cause in the system's words, which name no address with a login in it. */
export function asFailure(error: unknown): Failure {
  // Trying a host's IPv4 and IPv6 addresses side by side gives one error that holds the others and says nothing itself.
  const cause = error instanceof AggregateError && error.errors.length > 0 ? error.errors[0] : error
  if (!(cause instanceof Error)) return { message: String(cause) }
  const { code, errno } = cause as NodeJS.ErrnoException
  const message = code && !cause.message.includes(code) ? `${code}: ${cause.message}` : cause.message
  return { message, ...(code && { code }), ...(typeof errno === 'number' && { errno }) }
}

function parseUrl(text: string): URL {
  const url = URL.canParse(text) ? new URL(text) : undefined
  if (url?.protocol !== 'http:' && url?.protocol !== 'https:') throw new Error('ERR_INVALID_URL: not a web address')
  return url
}

function withDefaults({ headers, decompress }: Outgoing): Pair[] {
  const has = (name: string) => headers.some(([other]) => other.toLowerCase() === name)
  const added: Pair[] = []
  if (!has('user-agent')) added.push(['User-Agent', DEFAULT_AGENT])
  if (!has('accept')) added.push(['Accept', '*/*'])
  if (!has('accept-encoding')) added.push(['Accept-Encoding', decompress ? 'gzip, deflate, br' : 'identity'])
  return [...headers, ...added]
}

function isRedirect(status: number): boolean {
  return status === 301 || status === 302 || status === 303 || status === 307 || status === 308
}

type Exchange = { method: string; url: URL; headers: Pair[]; body: Uint8Array | undefined; signal: AbortSignal }

async function exchange({ method, url, headers, body, signal }: Exchange): Promise<http.IncomingMessage> {
  const secure = url.protocol === 'https:'
  const fields: Record<string, string | string[]> = {}
  for (const [name, value] of headers) {
    const before = fields[name]
    fields[name] = before === undefined ? value : [before, value].flat()
  }
  if (body) fields['Content-Length'] = String(body.length)
  const request = (secure ? https : http).request(url, {
    method,
    headers: fields,
    signal,
    agent: agents[secure ? 'https:' : 'http:'],
    ...(secure && trustedContext()),
    // Many providers' servers bend the rules of HTTP, and players forgive them.
    insecureHTTPParser: true,
    maxHeaderSize: 128 * 1024,
  })
  request.once('socket', socket => limitConnecting(socket, request))
  request.end(body)
  let answer: http.IncomingMessage
  try {
    ;[answer] = await once(request, 'response')
  } catch (error) {
    // The server closed a kept connection just as it was taken up again. The request never reached it.
    const code = (error as NodeJS.ErrnoException).code
    if (request.reusedSocket && (code === 'ECONNRESET' || code === 'EPIPE') && !signal.aborted) {
      return exchange({ method, url, headers, body, signal })
    }
    throw error
  }
  // A late error of a request that has its answer shows on the answer's body.
  request.on('error', () => {})
  return answer
}

// A host that drops packets would keep the viewer waiting for minutes until the system gives up.
function limitConnecting(socket: Socket, request: http.ClientRequest) {
  if (!socket.connecting) return
  const limit = setTimeout(() => {
    request.destroy(Object.assign(new Error('connect ETIMEDOUT'), { code: 'ETIMEDOUT', errno: -110 }))
  }, CONNECT_LIMIT_MS)
  const settled = () => clearTimeout(limit)
  socket.once('connect', settled).once('close', settled)
}

function readable(answer: http.IncomingMessage, url: URL, decompress: boolean): Answer {
  const headers: Pair[] = []
  for (let at = 0; at + 1 < answer.rawHeaders.length; at += 2) {
    headers.push([answer.rawHeaders[at] ?? '', answer.rawHeaders[at + 1] ?? ''])
  }
  const head = { status: answer.statusCode ?? 0, statusText: answer.statusMessage ?? '', url: url.href }
  const unpack = decompress ? unpacker(answer.headers['content-encoding']) : undefined
  if (!unpack) return { ...head, headers, body: answer }
  // A packed answer that breaks off must end in an error, not in a shorter text.
  answer.on('error', error => unpack.destroy(error))
  unpack.on('close', () => answer.destroy())
  const kept = headers.filter(([name]) => !['content-encoding', 'content-length'].includes(name.toLowerCase()))
  return { ...head, headers: kept, body: answer.pipe(unpack) }
}

function unpacker(encoding: string | undefined) {
  switch (encoding?.trim().toLowerCase()) {
    case 'gzip':
    case 'x-gzip':
      return createGunzip()
    case 'deflate':
      return createInflate()
    case 'br':
      return createBrotliDecompress()
    default:
      return undefined
  }
}
