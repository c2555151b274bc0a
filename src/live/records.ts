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

/** "storage": the TV itself has no room for what the source sent. */
export type SourceErrorKind = 'network' | 'auth' | 'parse' | 'storage'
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

export const CATALOG_KINDS = ['live', 'vod', 'series'] as const
export type CatalogKind = (typeof CATALOG_KINDS)[number]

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

export type CatalogLoading = {
  onKind?: OnKind
  /** Whether an earlier load found titles of the kind. A faulty answer then fails the load: as "none" it would wipe them. */
  isKnown?: (kind: CatalogKind) => boolean
}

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
  /** Where the source tells it beside the name; 0 are the specials. */
  number?: number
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
