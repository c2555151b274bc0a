// Streams that really play: one short recording, sent round and round under a clock that never jumps back.

import { readFileSync } from 'node:fs'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { pause } from './listen'

const sample = (name: string) => readFileSync(new URL(`./sample/${name}`, import.meta.url))

let loop: Buffer | undefined
const films = new Map<string, Buffer>()

const LOOP_SECONDS = 8
const PACKET_BYTES = 188
const TICKS_PER_SECOND = 90_000

/** Answers a stream address without its server's path, or says that it is none. */
export async function sendStream(request: IncomingMessage, response: ServerResponse, path: string): Promise<boolean> {
  const round = /\/round-(\d+)\.ts$/.exec(path)?.[1]
  if (round) return sendWhole(response, 'video/mp2t', recordingAt(Number(round)))
  if (/^\/live\/.+\.ts$/.test(path)) {
    await sendLive(response)
    return true
  }
  if (/^\/live\/.+\.m3u8$/.test(path)) return sendWhole(response, HLS, livePlaylist(Date.now()))
  const minutes = /^\/timeshift\/[^/]+\/[^/]+\/(\d+)\/.+\.m3u8$/.exec(path)?.[1]
  if (minutes) return sendWhole(response, HLS, recordedPlaylist(Number(minutes)))
  if (/^\/(?:movie|series)\//.test(path)) return sendFilm(request, response)
  return false
}

const HLS = 'application/vnd.apple.mpegurl'

function sendWhole(response: ServerResponse, type: string, body: string | Buffer): true {
  response.writeHead(200, { 'content-type': type }).end(body)
  return true
}

async function sendLive(response: ServerResponse): Promise<void> {
  response.writeHead(200, { 'content-type': 'video/mp2t' })
  const slices = LOOP_SECONDS * 10
  // By the clock and not by pauses alone: each takes a little longer on a busy machine, and the picture would run dry.
  let dueAt = performance.now()
  for (let round = 0; ; round += 1) {
    const packets = recordingAt(round)
    const sliceBytes = Math.ceil(packets.length / PACKET_BYTES / slices) * PACKET_BYTES
    for (let from = 0; from < packets.length; from += sliceBytes) {
      if (response.destroyed) return
      response.write(packets.subarray(from, from + sliceBytes))
      // The first seconds come at once, as from any server that lets players fill their buffer.
      if (round === 0 && from <= packets.length / 2) continue
      dueAt += 100
      await pause(dueAt - performance.now())
    }
  }
}

function livePlaylist(nowMs: number): string {
  const newest = Math.floor(nowMs / 1000 / LOOP_SECONDS)
  const rounds = [newest - 2, newest - 1, newest]
  return `#EXTM3U\n#EXT-X-VERSION:3\n#EXT-X-TARGETDURATION:${LOOP_SECONDS}\n#EXT-X-MEDIA-SEQUENCE:${newest - 2}\n${segments(rounds)}`
}

function recordedPlaylist(minutes: number): string {
  const rounds = Array.from({ length: Math.ceil((minutes * 60) / LOOP_SECONDS) }, (_, round) => round)
  return `#EXTM3U\n#EXT-X-VERSION:3\n#EXT-X-TARGETDURATION:${LOOP_SECONDS}\n#EXT-X-PLAYLIST-TYPE:VOD\n${segments(rounds)}#EXT-X-ENDLIST\n`
}

const segments = (rounds: number[]) => rounds.map(round => `#EXTINF:${LOOP_SECONDS}.0,\nround-${round}.ts\n`).join('')

/** The film runs for two minutes. "evening.mp4" is one colour for more than two hours. */
export function sendFilm(
  request: IncomingMessage,
  response: ServerResponse,
  { type = 'video/mp4', name = 'film.mp4' } = {},
): true {
  const film = films.get(name) ?? sample(name)
  films.set(name, film)
  const [, from = '', to = ''] = /^bytes=(\d*)-(\d*)$/.exec(request.headers.range ?? '') ?? []
  const headers = { 'content-type': type, 'accept-ranges': 'bytes' }
  if (!from) {
    response.writeHead(200, { ...headers, 'content-length': film.length }).end(film)
    return true
  }
  const first = Number(from)
  const last = Math.min(to ? Number(to) : Number.POSITIVE_INFINITY, film.length - 1)
  if (first > last) {
    response.writeHead(416, { 'content-range': `bytes */${film.length}` }).end()
    return true
  }
  response
    .writeHead(206, {
      ...headers,
      'content-length': last - first + 1,
      'content-range': `bytes ${first}-${last}/${film.length}`,
    })
    .end(film.subarray(first, last + 1))
  return true
}

/** The recording with its clocks and packet counters moved on, so that one round follows the other without a seam. */
function recordingAt(number: number): Buffer {
  loop ??= sample('live.mpegts')
  const packets = Buffer.from(loop)
  // The stream's clock has 33 bits, about 26 hours.
  const round = number % 10_000
  const ticks = round * LOOP_SECONDS * TICKS_PER_SECOND
  const counts = payloadCounts(loop)
  for (let at = 0; at + PACKET_BYTES <= packets.length; at += PACKET_BYTES) {
    const packet = packets.subarray(at, at + PACKET_BYTES)
    const flags = packet.readUInt8(3)
    const counter = (flags & 15) + round * (counts.get(packet.readUInt16BE(1) & 0x1fff) ?? 0)
    packet.writeUInt8((flags & 0xf0) | (counter & 15), 3)
    const extraBytes = flags & 0x20 ? packet.readUInt8(4) + 1 : 0
    if (extraBytes > 1 && packet.readUInt8(5) & 0x10) moveProgramClock(packet, ticks)
    const starts = packet.readUInt8(1) & 0x40 && flags & 0x10
    if (starts && 4 + extraBytes + 19 <= PACKET_BYTES) moveStamps(packet.subarray(4 + extraBytes), ticks)
  }
  return packets
}

function payloadCounts(packets: Buffer): Map<number, number> {
  const counts = new Map<number, number>()
  for (let at = 0; at + PACKET_BYTES <= packets.length; at += PACKET_BYTES) {
    const id = packets.readUInt16BE(at + 1) & 0x1fff
    if (packets.readUInt8(at + 3) & 0x10) counts.set(id, (counts.get(id) ?? 0) + 1)
  }
  return counts
}

function moveProgramClock(packet: Buffer, ticks: number): void {
  const last = packet.readUInt8(10)
  const clock = packet.readUInt32BE(6) * 2 + (last >> 7) + ticks
  packet.writeUInt32BE(Math.floor(clock / 2) % 2 ** 32, 6)
  packet.writeUInt8((last & 0x7f) | ((clock % 2) << 7), 10)
}

function moveStamps(payload: Buffer, ticks: number): void {
  if (payload.readUIntBE(0, 3) !== 1) return
  const stamps = payload.readUInt8(7) >> 6
  if (stamps & 2) moveStamp(payload, 9, ticks)
  if (stamps === 3) moveStamp(payload, 14, ticks)
}

/** 33 bits in five bytes, in groups of 3, 15 and 15 with a mark after each. */
function moveStamp(payload: Buffer, at: number, ticks: number): void {
  const head = payload.readUInt8(at)
  const old =
    ((head >> 1) & 7) * 2 ** 30 + (payload.readUInt16BE(at + 1) >> 1) * 2 ** 15 + (payload.readUInt16BE(at + 3) >> 1)
  const stamp = (old + ticks) % 2 ** 33
  payload.writeUInt8((head & 0xf1) | (Math.floor(stamp / 2 ** 30) << 1), at)
  payload.writeUInt16BE(((Math.floor(stamp / 2 ** 15) & 0x7fff) << 1) | 1, at + 1)
  payload.writeUInt16BE(((stamp % 2 ** 15) << 1) | 1, at + 3)
}
