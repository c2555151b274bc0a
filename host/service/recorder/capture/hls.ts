// Reads an HLS channel for recording: one piece behind the other, as they appear in its playlist.

import { createDecipheriv } from 'node:crypto'
import { buffer, text } from 'node:stream/consumers'
import { setTimeout } from 'node:timers/promises'
import { parse, setOptions, type types } from 'hls-parser'
import { headersFor } from '../../headerRules'
import { openOutgoing } from '../../outgoing'
import type { Pair } from '../../protocol'
import type { Opened } from './channel'
import { ChannelFailure, statusFailure } from './failures'

// It complains on the console about playlists that every player takes.
setOptions({ silent: true })

type Playlist = { url: string; text: string }
type Segment = types.Segment

/** Live playlists reach back for minutes or hours. A recording begins now, as near as a player would. */
const PIECES_BACK = 3

export function createHlsReader(headers: Pair[]) {
  /** The number of the piece that comes next, kept through breaks. */
  let next: number | undefined
  const keys = new Map<string, Buffer>()

  async function get(url: string, base: string, signal: AbortSignal, range: Pair[] = []) {
    const address = new URL(url, base).href
    const allowed = [...headersFor(headers, base, address), ...range]
    const answer = await openOutgoing({ method: 'GET', url: address, headers: allowed, signal, decompress: true })
    if (answer.status < 400) return answer
    answer.body.destroy()
    throw statusFailure(answer.status)
  }

  async function load(url: string, base: string, signal: AbortSignal): Promise<Playlist> {
    const answer = await get(url, base, signal)
    return { url: answer.url, text: await text(answer.body) }
  }

  async function* piece(segment: Segment, base: string, signal: AbortSignal): AsyncGenerator<Buffer> {
    const { byterange } = segment
    const range: Pair[] = byterange
      ? [['Range', `bytes=${byterange.offset}-${byterange.offset + byterange.length - 1}`]]
      : []
    const answer = await get(segment.uri, base, signal, range)
    const key = segment.key?.method === 'AES-128' && segment.key.uri ? segment.key : undefined
    if (!key?.uri) {
      yield* answer.body as AsyncIterable<Buffer>
      return
    }
    const address = new URL(key.uri, base).href
    if (!keys.has(address)) {
      keys.set(address, await buffer((await get(key.uri, base, signal)).body))
    }
    const start = key.iv ? Buffer.from(key.iv) : Buffer.alloc(16)
    if (!key.iv) start.writeUInt32BE(segment.mediaSequenceNumber, 12)
    yield* answer.body.pipe(createDecipheriv('aes-128-cbc', keys.get(address) ?? '', start)) as AsyncIterable<Buffer>
  }

  async function* follow(first: Playlist, signal: AbortSignal): AsyncGenerator<Buffer> {
    for (let playlist = first; ; ) {
      const { url } = playlist
      const list = mediaIn(playlist.text)
      const { segments } = list
      const newest = segments.at(-1)?.mediaSequenceNumber ?? 0
      const oldest = segments[0]?.mediaSequenceNumber ?? 0
      const start = list.endlist ? oldest : Math.max(oldest, newest - PIECES_BACK + 1)
      // A server that has started again counts from the beginning.
      if (next === undefined || next > newest + PIECES_BACK) next = start
      for (const segment of segments) {
        if (segment.mediaSequenceNumber < next) continue
        try {
          yield* piece(segment, url, signal)
        } catch (error) {
          // Listed, but deleted already: the next ones are there.
          if (!(error instanceof ChannelFailure) || error.fault !== 'gone') throw error
        }
        next = segment.mediaSequenceNumber + 1
      }
      if (list.endlist) return
      await setTimeout((list.targetDuration * 1000) / 2, undefined, { signal })
      playlist = await load(url, url, signal)
    }
  }

  return {
    async open(given: Playlist, signal: AbortSignal): Promise<Opened> {
      const list = parsed(given.text)
      const media = list.isMasterPlaylist
        ? await load(bestOf(list as types.MasterPlaylist).uri, given.url, signal)
        : given
      const gapMs = mediaIn(media.text).targetDuration * 1000
      return { kind: 'packets', bytes: follow(media, signal), hasEnd: true, gapMs }
    },
  }
}

function parsed(text: string) {
  try {
    return parse(text)
  } catch {
    throw new ChannelFailure('format')
  }
}

function mediaIn(text: string): types.MediaPlaylist {
  const list = parsed(text)
  if (list.isMasterPlaylist) throw new ChannelFailure('format')
  const media = list as types.MediaPlaylist
  if (media.segments.some(({ key }) => key && !['NONE', 'AES-128'].includes(key.method))) {
    throw new ChannelFailure('protected')
  }
  // Fragments without packets: joined, they would be no file that a player could begin in.
  if (media.segments.some(({ map }) => map)) throw new ChannelFailure('format')
  return media
}

function bestOf({ variants }: types.MasterPlaylist): types.Variant {
  const whole = variants.filter(({ audio, isIFrameOnly }) => !isIFrameOnly && !audio.some(({ uri }) => uri))
  const [best] = whole.sort((a, b) => b.bandwidth - a.bandwidth)
  if (!best) throw new ChannelFailure(variants.length > 0 ? 'separate-sound' : 'format')
  return best
}
