// Notes every few seconds of a recording on its way to disk where a player can begin, so that it plays while it still
// grows. The file stays one.

import {
  CLOCK_HZ,
  contentIdOf,
  firstPacket,
  isEntryPoint,
  PACKET_BYTES,
  ticksBetween,
  timeIn,
} from '../../../transportStream'

export type Piece = {
  from: number
  to: number
  seconds: number
  /** Whether something is missing before it, or the stream's clock was set. */
  isAfterCut: boolean
  /** Where the description of a fragment's tracks stands. Packets bring theirs along. */
  head?: { from: number; to: number }
}

const PIECE_SECONDS = 4
/** Some channels mark no picture to begin with. */
const LONGEST_SECONDS = 10
/** Further than pictures are ever apart: the provider has gone over to another stream. */
const JUMP_SECONDS = 15

/** Enough to find the packets' rhythm. */
const TELLING_BYTES = 5 * PACKET_BYTES

export function createPacketCutter() {
  let rest: Buffer = Buffer.alloc(0)
  let isInStep = false
  let written = 0
  let piece: { from: number; startTime?: number; seconds: number; isAfterCut: boolean } | undefined
  let clockId: number | undefined
  let isAfterCut = false

  return {
    /** Whole packets only: half a one at a cut would take the next with it. */
    add(chunk: Buffer): { bytes: Buffer; pieces: Piece[] } {
      rest = rest.length > 0 ? Buffer.concat([rest, chunk]) : chunk
      if (!isInStep) {
        if (rest.length < TELLING_BYTES) return { bytes: Buffer.alloc(0), pieces: [] }
        rest = rest.subarray(Math.max(0, firstPacket(rest)))
        isInStep = true
      }
      const whole = rest.length - (rest.length % PACKET_BYTES)
      const packets = rest.subarray(0, whole)
      rest = rest.subarray(whole)
      const pieces: Piece[] = []
      for (let at = 0; at < whole; at += PACKET_BYTES) {
        const ended = look(packets.subarray(at, at + PACKET_BYTES), written + at)
        if (ended) pieces.push(ended)
      }
      written += whole
      return { bytes: packets, pieces }
    },

    /** The line has broken, or the recording ends. What comes next is a new beginning. */
    cut(): Piece[] {
      const last = piece && written > piece.from ? [ended(piece, written)] : []
      piece = undefined
      clockId = undefined
      rest = Buffer.alloc(0)
      isInStep = false
      isAfterCut = written > 0
      return last
    },
  }

  function look(packet: Buffer, at: number): Piece | undefined {
    piece ??= { from: at, seconds: 0, isAfterCut }
    const time = timeIn(packet)
    if (time === undefined) return undefined
    // Pictures and sounds come interleaved, a little apart. One of them tells the time.
    clockId ??= contentIdOf(packet)
    if (contentIdOf(packet) !== clockId) return undefined
    piece.startTime ??= time
    const seconds = ticksBetween(piece.startTime, time) / CLOCK_HZ
    const hasJumped = seconds < -JUMP_SECONDS || seconds > piece.seconds + JUMP_SECONDS
    const isDue = seconds >= LONGEST_SECONDS || (seconds >= PIECE_SECONDS && isEntryPoint(packet))
    if (!hasJumped) piece.seconds = Math.max(piece.seconds, seconds)
    if (!hasJumped && !isDue) return undefined
    const last = ended(piece, at)
    piece = { from: at, startTime: time, seconds: 0, isAfterCut: hasJumped }
    return last
  }
}

/** A few seconds that a player understands once it has seen the head, which many of them share. */
export type Fragment = { head: Buffer; content: Buffer; seconds: number }

export function createFragmentCutter() {
  let last: { content: Buffer; from: number; to: number } | undefined
  let isAfterCut = false
  return {
    /** `at` is where it comes to stand in the file. */
    add({ head, content, seconds }: Fragment, at: number): { bytes: Buffer; piece: Piece } {
      const isKnown = last?.content.equals(head) === true
      const known = last && isKnown ? last : { content: head, from: at, to: at + head.length }
      const from = isKnown ? at : known.to
      const place = { from: known.from, to: known.to }
      const piece = { from, to: from + content.length, seconds, isAfterCut, head: place }
      last = known
      isAfterCut = false
      return { bytes: isKnown ? content : Buffer.concat([head, content]), piece }
    },
    cut(): void {
      isAfterCut = last !== undefined
    },
  }
}

const ended = ({ from, seconds, isAfterCut }: Omit<Piece, 'to'>, to: number): Piece => ({
  from,
  to,
  seconds,
  isAfterCut,
})

/** The recording as a playlist of its parts. While it grows, players ask for it again. */
export function playlistOf(pieces: readonly Piece[], { url, isWhole }: { url: string; isWhole: boolean }): string {
  const longest = Math.max(PIECE_SECONDS, ...pieces.map(({ seconds }) => Math.ceil(seconds)))
  return [
    '#EXTM3U',
    '#EXT-X-VERSION:6',
    `#EXT-X-TARGETDURATION:${longest}`,
    '#EXT-X-PLAYLIST-TYPE:EVENT',
    // Players begin a growing playlist at its end, like a live channel.
    '#EXT-X-START:TIME-OFFSET=0',
    ...pieces.flatMap(({ from, to, seconds, isAfterCut, head }, at) => [
      ...(isAfterCut ? ['#EXT-X-DISCONTINUITY'] : []),
      ...(head && head.from !== pieces[at - 1]?.head?.from
        ? [`#EXT-X-MAP:URI="${url}",BYTERANGE="${head.to - head.from}@${head.from}"`]
        : []),
      `#EXTINF:${Math.max(seconds, 0.1).toFixed(3)},`,
      `#EXT-X-BYTERANGE:${to - from}@${from}`,
      url,
    ]),
    ...(isWhole ? ['#EXT-X-ENDLIST'] : []),
    '',
  ].join('\n')
}

/** The pieces of a file whose writer was cut off before it could note the last one. */
export function withRest(pieces: readonly Piece[], bytes: number): Piece[] {
  const from = pieces.at(-1)?.to ?? 0
  const to = bytes - ((bytes - from) % PACKET_BYTES)
  const perByte = pieces.reduce((sum, { seconds }) => sum + seconds, 0) / from
  if (pieces.length === 0 || to <= from || pieces.at(-1)?.head) return [...pieces]
  return [...pieces, { from, to, seconds: (to - from) * perByte, isAfterCut: false }]
}
