// Feeds a media element, which can neither set headers nor read from servers that don't name our page. Byte ranges go
// through, so seeking works as it would directly.

import type { IncomingMessage, ServerResponse } from 'node:http'
import { pipeline } from 'node:stream/promises'
import type { OpenRequest } from './outgoing'
import { refuse } from './pages'
import type { Pair } from './protocol'

const HANDED_ON = ['content-type', 'content-length', 'content-range', 'accept-ranges', 'last-modified', 'etag']

export async function serveStream(
  asked: URLSearchParams,
  request: IncomingMessage,
  response: ServerResponse,
  open: OpenRequest,
) {
  const left = new AbortController()
  response.once('close', () => left.abort())
  try {
    const headers: Pair[] = JSON.parse(asked.get('headers') ?? '[]')
    const { range } = request.headers
    if (range) headers.push(['Range', range])
    const url = asked.get('url') ?? ''
    const answer = await open({ method: 'GET', url, headers, signal: left.signal, decompress: false })
    const kept = answer.headers.filter(([name]) => HANDED_ON.includes(name.toLowerCase()))
    // Opened by hand, a page of the stream's server must not run with the rights of our own.
    response.writeHead(answer.status, { ...Object.fromEntries(kept), 'Content-Security-Policy': 'sandbox' })
    await pipeline(answer.body, response)
  } catch {
    // Once the head is out, only a broken connection tells the player that the rest is missing.
    if (response.headersSent || left.signal.aborted) response.destroy()
    else refuse(response, 502, 'The stream could not be reached.')
  }
}
