// A transport stream with an end, such as a recording. It has no index to seek by, so it is cut into pieces of equal
// size and told as a playlist: the times in it are near enough to find a place, and the pictures carry their own.

import { CLOCK_HZ, firstPacket, PACKET_BYTES, ticksBetween, timesIn } from '../../../transportStream'
import type { OpenStream } from './opening'

const PIECE_SECONDS = 6
const TAIL_BYTES = 1024 * 1024

/** undefined where the server sends no parts, or the stream tells no times. */
export async function playlistOf(stream: OpenStream, headers: Record<string, string>, signal: AbortSignal) {
  const { length, start, url } = stream
  const [first] = timesIn(start)
  if (length === undefined || length < 2 * TAIL_BYTES || first === undefined) return undefined
  const range = `bytes=${length - TAIL_BYTES}-${length - 1}`
  const answer = await fetch(url, { headers: { ...headers, Range: range }, signal })
  if (answer.status !== 206) {
    void answer.body?.cancel()
    return undefined
  }
  const times = timesIn(new Uint8Array(await answer.arrayBuffer()))
  if (times.length === 0) return undefined
  const last = Math.max(...times.map(time => ticksBetween(first, time)))
  return piecesOf({ url, length, offset: Math.max(0, firstPacket(start)), seconds: last / CLOCK_HZ })
}

export function piecesOf(file: { url: string; length: number; offset: number; seconds: number }): string {
  const count = Math.max(1, Math.round(file.seconds / PIECE_SECONDS))
  const packets = Math.floor((file.length - file.offset) / PACKET_BYTES)
  const lines = ['#EXTM3U', '#EXT-X-VERSION:4', `#EXT-X-TARGETDURATION:${Math.ceil(file.seconds / count)}`]
  lines.push('#EXT-X-PLAYLIST-TYPE:VOD')
  const startOf = (piece: number) => file.offset + Math.floor((piece * packets) / count) * PACKET_BYTES
  for (let piece = 0; piece < count; piece++) {
    const start = startOf(piece)
    lines.push(`#EXTINF:${(file.seconds / count).toFixed(3)},`)
    lines.push(`#EXT-X-BYTERANGE:${startOf(piece + 1) - start}@${start}`, file.url)
  }
  return [...lines, '#EXT-X-ENDLIST', ''].join('\n')
}
