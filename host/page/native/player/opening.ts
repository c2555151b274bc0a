// Opens a stream and looks at its first bytes. Addresses and content types say little about what a provider sends, so
// the engine is chosen by what arrives. The answer is not thrown away: many providers allow one connection at a time,
// and the viewer waits.

import { firstPacket, timesIn, videoOf } from '../../../transportStream'
import { type Headers, httpFailure, mediaFailure, networkFailure } from './engine'

export type OpenStream = {
  kind: 'playlist' | 'transport' | 'flash' | 'file'
  /** After redirects; a playlist's addresses are relative to it. */
  url: string
  /** Absent for a stream without an end. */
  length: number | undefined
  start: Uint8Array<ArrayBuffer>
  /** What follows `start`. */
  rest: ReadableStreamDefaultReader<Uint8Array<ArrayBuffer>>
}

/** Enough to tell a transport stream by its rhythm. */
const TELLING_BYTES = 5 * 188
/** The tables that name a transport stream's codecs come several times a second, and so do its times. */
const MOST_BYTES = 1024 * 1024

/** Rejects with a `StopPayload`. */
export async function openStream(url: string, headers: Headers, signal: AbortSignal): Promise<OpenStream> {
  const answer = await fetch(url, { headers, signal }).catch(error => {
    throw networkFailure(error?.cause?.errno)
  })
  if (!answer.ok) {
    void answer.body?.cancel()
    throw httpFailure(answer.status)
  }
  const rest = answer.body?.getReader() as OpenStream['rest'] | undefined
  let start = new Uint8Array()
  while (rest && !isTelling(start)) {
    const { done, value } = await rest.read().catch(() => Promise.reject(networkFailure()))
    if (done) break
    start = joined([start, value], start.length + value.length)
  }
  // A channel that is off the air often answers with nothing at all.
  if (!rest || start.length === 0) throw mediaFailure(0)
  const length = Number(answer.headers.get('content-length') ?? Number.NaN)
  return { kind: kindOf(start), url: answer.url || url, length: length > 0 ? length : undefined, start, rest }
}

function isTelling(start: Uint8Array): boolean {
  if (start.length < TELLING_BYTES) return false
  const isTold = videoOf(start) !== undefined && timesIn(start).length > 0
  return isTold || firstPacket(start) < 0 || start.length > MOST_BYTES
}

export async function readAll({ start, rest }: OpenStream): Promise<Uint8Array<ArrayBuffer>> {
  const chunks: Uint8Array[] = [start]
  let size = start.length
  for (let next = await rest.read(); !next.done; next = await rest.read()) {
    chunks.push(next.value)
    size += next.value.length
  }
  return joined(chunks, size)
}

function joined(chunks: Uint8Array[], size: number): Uint8Array<ArrayBuffer> {
  const all = new Uint8Array(size)
  let at = 0
  for (const chunk of chunks) {
    all.set(chunk, at)
    at += chunk.length
  }
  return all
}

function kindOf(start: Uint8Array): OpenStream['kind'] {
  const opening = new TextDecoder().decode(start.subarray(0, 32)).trimStart()
  if (opening.startsWith('#EXTM3U')) return 'playlist'
  if (opening.startsWith('FLV')) return 'flash'
  return firstPacket(start) >= 0 ? 'transport' : 'file'
}
