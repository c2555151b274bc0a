// What media servers answer, whichever make they are of, and what the television makes of it. An optional field without
// a value is left out, never empty: changes are found by comparing the records' JSON.

import type { Recent } from '../household/recents'
import type { MediaFormat, PreviewFrames } from '../live/descriptor'
import type { Category, Playable, SeriesItem, TitleWatch } from '../live/records'
import type { MediaServerErrorKind } from './errors'

export type MediaConnection = {
  /** "plex:", "jellyfin:" or "emby:" with the server's own id, or an id that the media proxy gave out. */
  id: string
  provider: string
  name: string
  /** The server's own id. Title references that must hold across connections use it. */
  serverId?: string
}

export type MediaLibrary = {
  id: string
  name: string
  /** "other" is a library of home videos. */
  kind: 'movie' | 'series' | 'other'
  /** An unchanged stamp means an unchanged library. */
  stamp?: string
}

export type MediaItemKind = 'movie' | 'series' | 'season' | 'episode'

/** The fields stand in the order in which every client writes them. */
export type MediaItem = {
  connectionId: string
  id: string
  kind: MediaItemKind
  title: string
  year?: number
  overview?: string
  genres?: string[]
  contentRating?: string
  runtimeMs?: number
  seasonNumber?: number
  episodeNumber?: number
  seriesTitle?: string
  seriesId?: string
  artworkUrl?: string
  seriesArtworkUrl?: string
  backdropUrl?: string
  positionMs?: number
  watched?: true
  libraryId?: string
  /** Where chapters begin, ascending. */
  chapterMs?: number[]
  /** Only on what `recent` answers. */
  addedAt?: number
}

export type MediaPage = {
  items: MediaItem[]
  /** Asks the next page; null after the last. */
  nextOffset: number | null
}

export type MediaPlayback = {
  url: string
  headers: Record<string, string>
  /** Where the server would go on, also in a title that was watched before. */
  positionMs?: number
  watched?: true
  format?: MediaFormat
}

export type LibraryChanges = {
  /** How many titles, or episodes, the library holds now. */
  size: number
  items: MediaItem[]
}

/** Without `libraryId` any library of the connection may have changed. */
export type MediaChange = { connectionId: string; libraryId?: string }

export type SignInCode = { id: string; code: string; expiresAt?: number }
export type ApprovedServer = { id: string; name: string; baseUrls: string[] }
export type ServerChoice = { serverId: string; baseUrl: string }
export type ServerLogin = {
  provider: 'jellyfin' | 'emby'
  name: string
  baseUrl: string
  username: string
  password: string
}
export type HandoffCode = { id: string; url: string; expiresAt: number }

export type PlaybackProgress = {
  state: 'playing' | 'paused' | 'stopped'
  positionMs: number
  durationMs: number | null
}
export type PlaybackReport = { connectionId: string; itemId: string } & PlaybackProgress

export type MediaListKind = 'items' | 'episodes'

/** Everything that reads a media server goes through here. */
export type MediaClient = {
  connections(): Promise<MediaConnection[]>
  libraries(connectionId: string): Promise<MediaLibrary[]>
  items(connectionId: string, libraryId: string, offset?: number): Promise<MediaPage>
  /** What changed since then; null where only the whole list tells. */
  changes(
    connectionId: string,
    libraryId: string,
    sinceMs: number,
    what?: MediaListKind,
  ): Promise<LibraryChanges | null>
  ids?(connectionId: string, libraryId: string, what: MediaListKind): Promise<string[] | null>
  watch(listener: (change: MediaChange) => void): () => void
  recent(connectionId: string, libraryId: string): Promise<MediaItem[]>
  children(connectionId: string, itemId: string, offset?: number): Promise<MediaPage>
  episodes(connectionId: string, libraryId: string, offset?: number): Promise<MediaPage | null>
  continueWatching(connectionId: string): Promise<MediaItem[]>
  playback(connectionId: string, itemId: string): Promise<MediaPlayback>
  report(connectionId: string, itemId: string, progress: PlaybackProgress): Promise<void>
  keepAlive?(connectionId: string, itemId: string): Promise<void>
  setWatched(connectionId: string, itemId: string, watched: boolean): Promise<void>
  trailer(connectionId: string, itemId: string): Promise<MediaPlayback | null>
  previewFrames?(connectionId: string, itemId: string): Promise<PreviewFrames | null>
  imageHeaders(): Promise<Record<string, string>>
  /** Answers what adds a connected server's credential to its artwork addresses, and leaves others alone. */
  signArtwork(): Promise<(url: string) => string>
  startPlexLink(): Promise<SignInCode>
  waitForApproval(signInId: string, signal?: AbortSignal): Promise<{ servers: ApprovedServer[] }>
  complete(signInId: string, choice?: ServerChoice): Promise<MediaConnection>
  startQuickConnect(server: { baseUrl: string; name: string }): Promise<SignInCode>
  signIn(login: ServerLogin): Promise<MediaConnection>
  disconnect(connectionId: string): Promise<void>
  startHandoff(): Promise<HandoffCode>
  waitForHandoff(handoffId: string, signal?: AbortSignal): Promise<MediaConnection>
  cancelHandoff(handoffId: string): void
}

/** An entry of continue watching. It is played like a recent. */
export type ContinueItem = Recent & {
  kind: 'vod' | 'series'
  watch?: TitleWatch
  series?: { id: string; name: string }
}

/** A loaded library. Its lists are the titles themselves in memory, or references to lists in the catalogue database. */
export type MediaShelf<List = MediaItem[]> = {
  connectionId: string
  library: MediaLibrary
  recent: MediaItem[]
  items: List
  /** When `items` was last loaded whole, and when it was last brought up to date. */
  loadedAt: number
  checkedAt: number
  episodes?: List
  episodesStamp?: string
  episodesAt?: number
  episodesCheckedAt?: number
}

/** The media side of the browse screen. A load that changed nothing answers the object of the load before. */
export type MediaCatalog<List = MediaItem[]> = {
  /** Only on a catalogue whose shelves carry no title lists. */
  titles?: false
  vod: Category<Playable>[]
  series: Category<SeriesItem>[]
  connections: number
  servers: MediaConnection[]
  unavailable: { name: string; kind: MediaServerErrorKind }[]
  continue: ContinueItem[]
  libraries: MediaShelf<List>[]
}

/** A title's watch state by its address; an empty record says that it is not watched. */
export type WatchMarks = ReadonlyMap<string, TitleWatch | { watched?: undefined; progress?: undefined }>

/** What a title page asks of the servers. Titles are named by their addresses. */
export type MediaTitles = {
  hasTrailer(url: string): Promise<boolean>
  /** Also marks `others`, which the server marks by itself: the episodes of a season. */
  setWatched(url: string, watched: boolean, others?: readonly string[]): Promise<void>
}
