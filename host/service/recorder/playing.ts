// Answers a recording's own address. It names neither port nor key of this start, for the television remembers where a
// viewer stopped by the address alone.

import { Readable } from 'node:stream'
import type { Answer } from '../outgoing'
import type { Pair } from '../protocol'
import { type Piece, playlistOf } from './capture/pieces'

/** No server can have this name. */
const ORIGIN = 'http://recordings.invalid'

/**
 * What `find` gives for an id: what is needed to answer for a recording, also while it is still
 * growing.
 */
export type Playable = {
  /** Empty for a film, which is one file. */
  pieces: readonly Piece[]
  isWhole: boolean
  bytes: number
  /**
   * `from` is included and `to` is not, so `to - from` is the Content-Length.
   */
  read(from: number, to: number): AsyncIterable<Buffer>
}

export const playbackUrl = (id: string): string => `${ORIGIN}/${encodeURIComponent(id)}.m3u8`

/**
 * Goes by the address alone, so it is also true for an id that no recording has.
 */
export function isRecording(url: string): boolean {
  return url.startsWith(`${ORIGIN}/`)
}

/**
 * The playlist and the stream of a recording share its id. Any other path gives an empty id.
 */
export function recordingIdOf(url: string): string {
  const [, name = ''] = /^\/(.*)\.(?:m3u8|ts)$/.exec(new URL(url).pathname) ?? []
  return decodeURIComponent(name)
}

export async function answerRecording(
  { url, headers }: { url: string; headers: Pair[] },
  find: (id: string) => Promise<Playable | undefined>,
): Promise<Answer> {
  const found = await find(recordingIdOf(url))
  if (!found) return answerOf(url, 404, 'Not Found', [], [])
  if (new URL(url).pathname.endsWith('.m3u8') && found.pieces.length > 0) {
    // The playlist sends the player to the same address with .ts, whose ranges come back through
    // this function and pass the branch above. A film has no pieces and is served as a file even
    // under .m3u8.
    const text = playlistOf(found.pieces, { url: url.replace(/\.m3u8$/, '.ts'), isWhole: found.isWhole })
    return answerOf(url, 200, 'OK', [['Content-Type', 'application/vnd.apple.mpegurl']], [Buffer.from(text)])
  }
  const { bytes } = found
  const asked = headers.find(([field]) => field.toLowerCase() === 'range')?.[1]
  const part = asked && partOf(asked, bytes)
  if (asked && !part) return answerOf(url, 416, 'Range Not Satisfiable', [['Content-Range', `bytes */${bytes}`]], [])
  const { from, to } = part || { from: 0, to: bytes }
  const told: Pair[] = [
    ['Content-Type', found.pieces.length > 0 ? 'video/mp2t' : 'video/mp4'],
    ['Accept-Ranges', 'bytes'],
    ['Content-Length', `${to - from}`],
  ]
  if (part) told.push(['Content-Range', `bytes ${from}-${to - 1}/${bytes}`])
  return answerOf(url, part ? 206 : 200, part ? 'Partial Content' : 'OK', told, found.read(from, to))
}

/**
 * Turns a Range header into a half-open span. Of 1000 bytes, `bytes=0-187` gives 0 to 188,
 * `bytes=900-` gives 900 to 1000 and `bytes=-200` gives 800 to 1000. Several ranges at once, or a
 * start at or past the end, give undefined and so a 416.
 */
function partOf(range: string, bytes: number): { from: number; to: number } | undefined {
  const [, first = '', last = ''] = /^bytes=(\d*)-(\d*)$/.exec(range) ?? []
  if (!first && !last) return undefined
  const from = first ? Number(first) : Math.max(0, bytes - Number(last))
  const to = first && last ? Math.min(bytes, Number(last) + 1) : bytes
  return from < to ? { from, to } : undefined
}

function answerOf(
  url: string,
  status: number,
  statusText: string,
  headers: Pair[],
  body: Iterable<Buffer> | AsyncIterable<Buffer>,
): Answer {
  return { status, statusText, headers, url, body: Readable.from(body, { objectMode: false }) }
}
