// Opens a channel for recording. What comes decides how it is read: addresses and content types say little.

import { text } from 'node:stream/consumers'
import { firstPacket, PACKET_BYTES } from '../../../transportStream'
import { openOutgoing } from '../../outgoing'
import type { Pair } from '../../protocol'
import { statusFailure } from './failures'
import { createHlsReader } from './hls'
import type { Fragment } from './pieces'

export type Opened = {
  /** Packets can be joined anywhere, fragments one behind the other; a film is one file from its first byte to its last. */
  kind: 'packets' | 'fragments' | 'film'
  parts: AsyncIterable<Buffer | Fragment>
  /** Whether its end is the end: a channel that just stops has broken off. */
  hasEnd: boolean
  /** How long it is silent between its pieces. */
  gapMs: number
}

export type Channel = {
  /** A further time after a break, with as little missing or twice as can be. `has` is how much of a film is there. */
  open(stop: AbortSignal, has: number): Promise<Opened>
}

const TELLING_BYTES = 5 * PACKET_BYTES

/** `address` is asked at each try: the provider's password may have been renewed since the last one. */
export function channelAt(address: () => string, headers: Pair[]): Channel {
  const hls = createHlsReader(headers)
  let isFilm = false
  return {
    async open(signal, has) {
      const range: Pair[] = isFilm ? [['Range', `bytes=${has}-`]] : []
      const answer = await openOutgoing({
        method: 'GET',
        url: address(),
        headers: [...headers, ...range],
        signal,
        decompress: true,
      })
      if (answer.status >= 400) {
        answer.body.destroy()
        throw statusFailure(answer.status)
      }
      const chunks = (answer.body as AsyncIterable<Buffer>)[Symbol.asyncIterator]()
      const start = await startOf(chunks)
      const bytes = joined(start, chunks)
      if (
        start
          .toString('latin1', 0, 32)
          .replace(/^\xef\xbb\xbf/, '')
          .trimStart()
          .startsWith('#EXTM3U')
      ) {
        return hls.open({ url: answer.url, text: await text(bytes) }, signal)
      }
      const isLong = answer.headers.some(([name]) => name.toLowerCase() === 'content-length')
      if (firstPacket(start) >= 0) return { kind: 'packets', parts: bytes, hasEnd: isLong, gapMs: 0 }
      isFilm = true
      return { kind: 'film', parts: answer.status === 206 ? bytes : after(has, bytes), hasEnd: true, gapMs: 0 }
    },
  }
}

async function startOf(chunks: AsyncIterator<Buffer>): Promise<Buffer> {
  let start: Buffer = Buffer.alloc(0)
  while (start.length < TELLING_BYTES) {
    const { done, value } = await chunks.next()
    if (done) break
    start = Buffer.concat([start, value])
  }
  return start
}

async function* joined(start: Buffer, chunks: AsyncIterator<Buffer>): AsyncGenerator<Buffer> {
  try {
    if (start.length > 0) yield start
    for (let next = await chunks.next(); !next.done; next = await chunks.next()) yield next.value
  } finally {
    await chunks.return?.()
  }
}

async function* after(skipped: number, bytes: AsyncIterable<Buffer>): AsyncGenerator<Buffer> {
  let left = skipped
  for await (const chunk of bytes) {
    const wanted = chunk.subarray(left)
    left = Math.max(0, left - chunk.length)
    if (wanted.length > 0) yield wanted
  }
}
