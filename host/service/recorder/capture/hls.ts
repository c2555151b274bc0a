// Reads an HLS channel for recording: one piece behind the other, as they appear in its playlist.

import { createDecipheriv } from 'node:crypto'
import type { Readable } from 'node:stream'
import { buffer, text } from 'node:stream/consumers'
import { setTimeout } from 'node:timers/promises'
import { parse, setOptions, type types } from 'hls-parser'
import { headersFor } from '../../headerRules'
import { openOutgoing } from '../../outgoing'
import type { Pair } from '../../protocol'
import type { Opened } from './channel'
import { ChannelFailure, statusFailure } from './failures'
import type { Fragment } from './pieces'

// It complains on the console about playlists that every player takes.
setOptions({ silent: true })

type Playlist = { url: string; text: string }
type Segment = types.Segment

/** Live playlists reach back for minutes or hours. A recording begins now, as near as a player would. */
const PIECES_BACK = 3

export function createHlsReader(headers: Pair[]) {
  /** The number of the piece that comes next, kept through breaks. */
  let next: number | undefined
  const shared = new Map<string, Buffer>()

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

  /** Answers nothing for a piece that is listed but deleted already: the next ones are there. */
  async function piece(segment: Segment, base: string, signal: AbortSignal): Promise<Readable | undefined> {
    const answer = await get(segment.uri, base, signal, rangeOf(segment.byterange)).catch(error => {
      if (!(error instanceof ChannelFailure) || error.fault !== 'gone') throw error
    })
    if (!answer) return undefined
    const key = segment.key?.method === 'AES-128' && segment.key.uri ? segment.key : undefined
    if (!key?.uri) return answer.body
    const secret = await once(key.uri, base, signal)
    const start = key.iv ? Buffer.from(key.iv) : Buffer.alloc(16)
    if (!key.iv) start.writeUInt32BE(segment.mediaSequenceNumber, 12)
    const opener = createDecipheriv('aes-128-cbc', secret, start)
    // A piece that breaks off must not pass for a shorter one.
    answer.body.on('error', error => opener.destroy(error))
    return answer.body.pipe(opener)
  }

  /** Keys, and the heads of fragments: many pieces share them. */
  async function once(url: string, base: string, signal: AbortSignal, range: Pair[] = []): Promise<Buffer> {
    const name = `${new URL(url, base).href} ${range[0]?.[1] ?? ''}`
    const content = shared.get(name) ?? (await buffer((await get(url, base, signal, range)).body))
    shared.set(name, content)
    return content
  }

  async function* partsOf(segment: Segment, base: string, signal: AbortSignal): AsyncGenerator<Buffer | Fragment> {
    const content = await piece(segment, base, signal)
    if (!content) return
    if (segment.map) {
      const head = await once(segment.map.uri, base, signal, rangeOf(segment.map.byterange))
      yield { head, content: await buffer(content), seconds: segment.duration }
    } else yield* content as AsyncIterable<Buffer>
  }

  async function* follow(first: Playlist, signal: AbortSignal): AsyncGenerator<Buffer | Fragment> {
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
        yield* partsOf(segment, url, signal)
        next = segment.mediaSequenceNumber + 1
      }
      if (list.endlist) return
      await setTimeout(pieceMs(list) / 2, undefined, { signal })
      playlist = await load(url, url, signal)
    }
  }

  return {
    async open(given: Playlist, signal: AbortSignal): Promise<Opened> {
      const list = parsed(given.text)
      const media = list.isMasterPlaylist
        ? await load(bestOf(list as types.MasterPlaylist).uri, given.url, signal)
        : given
      const current = mediaIn(media.text)
      const kind = current.segments.some(({ map }) => map) ? 'fragments' : 'packets'
      return { kind, parts: follow(media, signal), hasEnd: true, gapMs: pieceMs(current) }
    },
  }
}

/** Careless playlists say 0 or nothing, and would be asked for without a pause. */
const pieceMs = ({ targetDuration }: types.MediaPlaylist) => 1000 * Math.max(2, targetDuration || 0)

function rangeOf(range: types.Byterange | undefined): Pair[] {
  return range ? [['Range', `bytes=${range.offset}-${range.offset + range.length - 1}`]] : []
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
  return media
}

function bestOf({ variants }: types.MasterPlaylist): types.Variant {
  const whole = variants.filter(({ audio, isIFrameOnly }) => !isIFrameOnly && !audio.some(({ uri }) => uri))
  const [best] = whole.sort((a, b) => b.bandwidth - a.bandwidth)
  if (!best) throw new ChannelFailure(variants.length > 0 ? 'separate-sound' : 'format')
  return best
}
