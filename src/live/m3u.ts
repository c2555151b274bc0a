// Playlists by address or pasted. People edit them by hand for years, so whatever cannot be read is passed over.

import type { ReadTurns } from '../platform/ports/readTurns'
import type { BodyReader } from '../platform/ports/sourceHttp'
import { playlistAddress } from './address'
import { isAdultCategoryName } from './adult'
import { gatewayReason } from './networkReason'
import { type Catalog, type Category, type Playable, SourceError } from './records'
import { createSlices } from './slices'
import { isSuccess, type SourceRequests } from './sourceHttp'

const M3U_LINE_CHARS = 65_536
const ERROR_HEAD_CHARS = 1024
/** How many lines are cheap enough not to look at the clock. */
const CLOCK_EVERY = 64

export async function loadM3u({ requestLarge }: SourceRequests, playlist: string, turns: ReadTurns): Promise<Catalog> {
  const address = playlistAddress(playlist)
  if (!address) return parseM3u(playlist)
  return requestLarge(address, async (status, reader) => {
    if (isSuccess(status)) return parseM3uPieces(reader, turns)
    const isGateway = status === 502 || status === 503 || status === 504
    const head = isGateway ? await headOf(reader) : ''
    throw new SourceError('network', 'Playlist could not be loaded.', gatewayReason(head))
  })
}

async function headOf(reader: BodyReader): Promise<string> {
  let head = ''
  while (head.length < ERROR_HEAD_CHARS) {
    const piece = await reader.next()
    if (piece === null) break
    head += piece
  }
  return head.slice(0, ERROR_HEAD_CHARS)
}

export function parseM3u(text: string): Catalog {
  const playlist = m3uReader()
  for (const line of text.split('\n')) playlist.line(line)
  return playlist.catalog()
}

export async function parseM3uPieces(reader: Pick<BodyReader, 'next'>, turns: ReadTurns): Promise<Catalog> {
  const playlist = m3uReader()
  const slices = createSlices(turns, CLOCK_EVERY)
  let carry = ''
  // The rest of a line that was given up must not pass for a line of its own.
  let isSkipping = false
  for (let piece = await reader.next(); piece !== null; piece = await reader.next()) {
    const skipped = isSkipping ? piece.indexOf('\n') + 1 : 0
    if (isSkipping && skipped === 0) continue
    const text: string = carry + piece.slice(skipped)
    let start = 0
    // One line at a time: thousands of them at once cost the TV's garbage collector a frame or two.
    for (let end = text.indexOf('\n'); end >= 0; end = text.indexOf('\n', start)) {
      if (end - start <= M3U_LINE_CHARS) playlist.line(text.slice(start, end))
      start = end + 1
      if (slices.isOver()) await slices.next()
    }
    isSkipping = text.length - start > M3U_LINE_CHARS
    carry = isSkipping ? '' : text.slice(start)
  }
  playlist.line(carry)
  return playlist.catalog()
}

type Entry = { name: string; group: string; guideId?: string }

export function m3uReader() {
  const groups = new Map<string, Playable[]>()
  let pending: Entry | undefined

  function take({ name, group, guideId }: Entry, url: string): void {
    if (!name) return
    const channel: Playable = { name, descriptor: { url, live: true } }
    if (guideId) channel.guideId = guideId
    const items = groups.get(group)
    if (items) items.push(channel)
    else groups.set(group, [channel])
  }

  return {
    line(text: string): void {
      const line = text.trim()
      if (line.startsWith('#')) {
        // Only the first line of several describes the address that follows.
        if (!pending && line.startsWith('#EXTINF')) pending = entryOf(line)
      } else if (line && pending) {
        take(pending, line)
        pending = undefined
      }
    },

    catalog(): Catalog {
      if (groups.size === 0) throw new SourceError('parse', 'Playlist has no channels.')
      const live = [...groups].map(
        ([name, items]): Category<Playable> =>
          isAdultCategoryName(name) ? { name, items, adult: true } : { name, items },
      )
      return { live, vod: [], series: [] }
    },
  }
}

function entryOf(line: string): Entry {
  return {
    name: extinfName(line),
    group: quotedValue(line, 'group-title="') || 'Live',
    guideId: quotedValue(line, 'tvg-id="')?.trim(),
  }
}

function quotedValue(line: string, opening: string): string | undefined {
  const at = line.indexOf(opening)
  const from = at + opening.length
  const end = at < 0 ? -1 : line.indexOf('"', from)
  return end < 0 ? undefined : line.slice(from, end)
}

/** What follows the attributes, since both they and the name may hold commas. */
function extinfName(line: string): string {
  const last = line.lastIndexOf(',')
  // Most lines have only one. Reading the attributes all the same doubles the time that a TV takes for a playlist.
  const comma = line.indexOf(',') === last ? last : commaAfterAttributes(line)
  const end = comma < 0 ? last : comma
  return end < 0 ? '' : line.slice(end + 1).trim()
}

// Sticky and without two ways to match a text: a hostile line costs no more than its length.
const DURATION = /#EXTINF:\s*-?[\d.]+/y
const ATTRIBUTE_NAME = /\s+[\w-]+=/y
const BARE_VALUE = /[^\s,"']+/y
const SEPARATOR = /\s*,/y

function commaAfterAttributes(line: string): number {
  let at = endOfMatch(DURATION, line, 0)
  while (at >= 0) {
    if (line.charAt(at) === ',') return at
    const value = endOfMatch(ATTRIBUTE_NAME, line, at)
    if (value < 0) return endOfMatch(SEPARATOR, line, at) - 1
    const quote = line.charAt(value)
    // Not found makes 0, which no attribute ends at.
    const end =
      quote === '"' || quote === "'" ? line.indexOf(quote, value + 1) + 1 : endOfMatch(BARE_VALUE, line, value)
    at = end > 0 ? end : -1
  }
  return -1
}

function endOfMatch(pattern: RegExp, line: string, from: number): number {
  pattern.lastIndex = from
  return pattern.test(line) ? pattern.lastIndex : -1
}
