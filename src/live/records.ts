// What every live-TV source produces and every screen reads. All records are plain values that nobody changes once made.

import type { PlaybackDescriptor } from './descriptor'

/** What the TV plays from. */
export type Source =
  /** An http(s) address of a playlist, or the playlist's own text. */
  | { kind: 'm3u'; playlist: string }
  | { kind: 'xtream'; baseUrl: string; username: string; password: string }
  | { kind: 'demo' }
  /** Titles of media servers only. */
  | { kind: 'media' }

export const MEDIA_ONLY_SOURCE: Source = { kind: 'media' }

export type SourceErrorKind = 'network' | 'auth' | 'parse'
export type NetworkReason = 'timeout' | 'tls' | 'not-found' | 'refused'

/** Why a source could not be loaded. Callers choose the line a viewer sees by `kind` and `reason`. */
export class SourceError extends Error {
  override readonly name = 'SourceError'
  readonly kind: SourceErrorKind
  reason?: NetworkReason

  constructor(kind: SourceErrorKind, message: string, reason?: NetworkReason) {
    super(message)
    this.kind = kind
    // Reports list an error's own fields, so an unknown reason leaves none behind.
    if (reason) this.reason = reason
  }
}

/** Facts of a movie, series or episode; present only with at least one of them. */
export type TitleFacts = {
  year?: number
  overview?: string
  genres?: string[]
  backdropUrl?: string
  runtimeMinutes?: number
  trailerId?: string
}

/** How far a media-server title has been watched; `progress` runs from 0 to 1. */
export type TitleWatch = { watched: true; progress?: undefined } | { progress: number; watched?: undefined }

/** A live channel or a movie. */
export type Playable = {
  /** Absent for playlist entries. */
  id?: string
  name: string
  descriptor: PlaybackDescriptor
  artworkUrl?: string
  /** The channel's id in the source's guide. */
  guideId?: string
  metadata?: TitleFacts
  /** Media-server titles only. */
  episode?: number
  watch?: TitleWatch
}

export type SeriesItem = {
  name: string
  seriesId: string
  metadata?: TitleFacts
  artworkUrl?: string
  watch?: TitleWatch
}

export type CatalogKind = 'live' | 'vod' | 'series'

/** A named, never empty list in the source's order. */
export type Category<Item = Playable | SeriesItem> = {
  name: string
  items: Item[]
  adult?: true
  /** A season's id, on the seasonal shelves that the catalogue adds. */
  holiday?: string
}

export type Catalog = {
  live: Category<Playable>[]
  vod: Category<Playable>[]
  series: Category<SeriesItem>[]
}

/** Takes a kind as soon as it is loaded; the next one waits for it. */
export type OnKind = (kind: CatalogKind, categories: Category[]) => Promise<void> | void

export type Episode = {
  id: string
  name: string
  episode?: number
  artworkUrl?: string
  metadata?: TitleFacts
  descriptor: PlaybackDescriptor
  watch?: TitleWatch
}

export type Season = {
  name: string
  /** Its address on a media server. */
  id?: string
  episodes: Episode[]
}

export type SeriesDetail = { name: string; seasons: Season[]; trailerId?: string }

export type Programme = { title: string; startMs: number; endMs: number; description?: string }

/** What is on a channel now and next, as far as the provider's short guide says. */
export type NowNext = { now: string | null; next: string | null; programmes?: Programme[] }

export type CatchUpItem = { name: string; descriptor: PlaybackDescriptor }

export type TimeRange = { fromMs: number; toMs: number }

export type Guide = {
  fetchedAtMs: number
  window: TimeRange
  /** The part of the window whose programmes `channels` holds; the rest lies in the guide's files. */
  loaded?: TimeRange
  /** By catalogue channel id. Channels without programmes have no entry. */
  channels: Map<string, Programme[]>
}

/** How a long parse lets the remote through. */
export type ReadTurns = { now(): number; nextTurn(): Promise<void> }

/** The turns of a host without a scheduler of its own. */
export const TIMER_TURNS: ReadTurns = {
  now: () => Date.now(),
  nextTurn: () => new Promise(resolve => setTimeout(resolve, 0)),
}

/** Artwork that the app draws itself, for the demo source. */
const DEMO_ARTWORK = 'kavri-demo:'

/** An artwork address as providers write it, made loadable, or undefined where nothing could load it. */
export function artworkUri(text?: string | null): string | undefined {
  if (!text) return undefined
  if (text.startsWith(DEMO_ARTWORK)) return text
  let address = text.trim()
  // Several panels lose the first letter of the addresses that they copy.
  if (address.startsWith('ttps://')) address = `h${address}`
  if (address.includes(' ')) address = address.replace(/ /g, '%20')
  return /^https?:\/\/[^\s/?#]/i.test(address) ? address : undefined
}

/** Every programme made from a provider's listing goes through here, so that no guide holds whole synopses. */
export function guideProgramme(title: string, startMs: number, endMs: number, description?: string): Programme {
  const cut = description && programmeDescription(description)
  return cut ? { title, startMs, endMs, description: cut } : { title, startMs, endMs }
}

const DESCRIPTION_CHARS = 320
/** A cut goes back to the last space only if half of the text stays. */
const DESCRIPTION_LEAST_CHARS = 160

function programmeDescription(text: string): string {
  const trimmed = text.trim()
  const line = isOneLine(trimmed.slice(0, DESCRIPTION_CHARS + 1)) ? trimmed : trimmed.replace(/\s+/g, ' ')
  if (line.length <= DESCRIPTION_CHARS) return line
  const head = line.slice(0, wholeCharacters(line, DESCRIPTION_CHARS))
  const space = head.lastIndexOf(' ')
  let end = space > DESCRIPTION_LEAST_CHARS ? space : head.length
  while (end > 0 && ' .,;:'.includes(head.charAt(end - 1))) end -= 1
  return `${head.slice(0, end)}…`
}

/** Where to cut a text so that no character is halved: emoji take two places. */
export function wholeCharacters(text: string, most: number): number {
  const last = text.charCodeAt(most - 1)
  return last >= 0xd800 && last < 0xdc00 ? most - 1 : most
}

/** Most texts are, and the TV's engine finds that out ten times faster than it replaces every space by a space. */
const isOneLine = (text: string) => ONE_LINE.test(text) && !text.includes('  ')

/** Nearly all that is no white space but " ". The engine takes twice as long for [\S ], and what is missed costs only time. */
const ONE_LINE = /^[ -~\u00a1-\u167f\u200b-\u2027\u2030-\u205e\u3001-\ufefe]*$/

/**
 * The programmes by start, none beginning before the one ahead of it ends: what overlaps loses its head, and what is
 * wholly covered goes. Guides repeat programmes and let them overlap, and a grid has one row a channel.
 */
export function orderedProgrammes(programmes: readonly Programme[]): Programme[] {
  const ordered: Programme[] = []
  let takenUntil = Number.NEGATIVE_INFINITY
  for (const programme of byStart(programmes)) {
    const startMs = Math.max(programme.startMs, takenUntil)
    if (programme.endMs <= startMs) continue
    ordered.push(startMs === programme.startMs ? programme : { ...programme, startMs })
    takenUntil = programme.endMs
  }
  return ordered
}

function byStart(programmes: readonly Programme[]): readonly Programme[] {
  // Most providers send them in order, and sorting is what the TV's engine is slowest at.
  const isSorted = programmes.every(
    (programme, index) => programme.startMs >= (programmes[index - 1]?.startMs ?? programme.startMs),
  )
  return isSorted ? programmes : [...programmes].sort((a, b) => a.startMs - b.startMs)
}
