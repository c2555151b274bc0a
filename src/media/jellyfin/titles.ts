// Jellyfin's and Emby's titles as the television's own.

import {
  filledList,
  isPresent,
  numberOf,
  positiveOf,
  recordOf,
  recordsOf,
  trimmedOf,
  withoutGaps,
  wordsOf,
} from '../../platform/read'
import { formQuery } from '../formQuery'
import type { MediaItem, MediaItemKind } from '../records'
import { addressKeys, connectionIdOf, type JellyfinServer } from './access'

export type JellyfinEntry = Record<string, unknown>

/**
 * A tick is 100 nanoseconds, the unit in which the server gives times.
 */
const TICKS_PER_MS = 10_000

/**
 * Keyed by unknown so that a type can be looked up as the server sent it. An entry whose type is
 * not listed here gets no kind, and titleOf drops it.
 */
const KINDS: ReadonlyMap<unknown, MediaItemKind> = new Map([
  ['Movie', 'movie'],
  // A home video.
  ['Video', 'movie'],
  ['Series', 'series'],
  ['Season', 'season'],
  ['Episode', 'episode'],
])

/**
 * Keeps the order of the entries, but the answer may be shorter than the input: what titleOf
 * refuses is left out.
 */
export function titlesOf(server: JellyfinServer, entries: JellyfinEntry[]): MediaItem[] {
  return entries.map(entry => titleOf(server, entry)).filter(isPresent)
}

export function titleOf(server: JellyfinServer, entry: JellyfinEntry): MediaItem | undefined {
  const id = wordsOf(entry.Id)
  const title = wordsOf(entry.Name)
  const kind = KINDS.get(entry.Type)
  if (!id || !title || !kind) return undefined
  const isEpisode = kind === 'episode'
  // Stays undefined for everything but an episode, which also keeps seriesArtworkUrl below to
  // episodes alone.
  const seriesId = isEpisode ? wordsOf(entry.SeriesId) : undefined
  // IndexNumber means something else for each kind. An episode with ParentIndexNumber 2 and
  // IndexNumber 5 becomes season 2, episode 5, while a season with IndexNumber 2 becomes season 2
  // and has no episode number.
  return withoutGaps({
    connectionId: connectionIdOf(server),
    id,
    kind,
    title,
    year: numberOf(entry.ProductionYear),
    overview: wordsOf(entry.Overview),
    genres: Array.isArray(entry.Genres) ? filledList(entry.Genres.map(wordsOf).filter(isPresent)) : undefined,
    contentRating: trimmedOf(entry.OfficialRating),
    runtimeMs: msOf(entry.RunTimeTicks),
    seasonNumber:
      kind === 'season' ? numberOf(entry.IndexNumber) : isEpisode ? numberOf(entry.ParentIndexNumber) : undefined,
    episodeNumber: isEpisode ? numberOf(entry.IndexNumber) : undefined,
    seriesTitle: wordsOf(entry.SeriesName),
    seriesId,
    artworkUrl: wordsOf(recordOf(entry.ImageTags).Primary) && artworkUrl(server, id, 'Primary', 480),
    // An episode's own picture is a still, of which a poster shows the middle third.
    seriesArtworkUrl: seriesId && wordsOf(entry.SeriesPrimaryImageTag) && artworkUrl(server, seriesId, 'Primary', 480),
    backdropUrl: recordsOf(entry.BackdropImageTags).length > 0 ? artworkUrl(server, id, 'Backdrop/0', 1920) : undefined,
    positionMs: positionOf(entry),
    watched: isWatched(entry) || undefined,
    chapterMs: filledList(
      recordsOf(entry.Chapters)
        .map(chapter => msOf(chapter.StartPositionTicks))
        .filter(isPresent)
        .sort((a, b) => a - b),
    ),
  })
}

/** The series that a newly added episode or season belongs to. Anything else stands for itself. */
export function seriesEntryOf(entry: JellyfinEntry): JellyfinEntry {
  const seriesId = wordsOf(entry.SeriesId)
  if (!seriesId || (entry.Type !== 'Episode' && entry.Type !== 'Season')) return entry
  // An episode's own name is better than none, since titleOf refuses an entry without a name.
  const Name = wordsOf(entry.SeriesName) ?? entry.Name
  // The word under Primary is no real image tag. titleOf only looks whether one is there and never
  // puts it into the address, so this entry gets a poster address from the series id.
  return { Id: seriesId, Name, Type: 'Series', ImageTags: { Primary: 'series' } }
}

export const isWatched = (entry: JellyfinEntry) => recordOf(entry.UserData).Played === true

export function positionOf(entry: JellyfinEntry): number | undefined {
  return positiveOf(msOf(recordOf(entry.UserData).PlaybackPositionTicks))
}

/**
 * Rounds before multiplying, so the result is a whole number of milliseconds in ticks: 1500.4 ms
 * gives 15_000_000.
 */
export const ticksOf = (ms: number) => Math.round(ms) * TICKS_PER_MS

/**
 * Rounds to the nearest millisecond: 26_000 ticks give 3. A missing number stays undefined and
 * does not become NaN.
 */
function msOf(ticks: unknown): number | undefined {
  const count = numberOf(ticks)
  return count === undefined ? undefined : Math.round(count / TICKS_PER_MS)
}

function artworkUrl(server: JellyfinServer, itemId: string, image: string, maxWidth: number): string {
  // The item id is encoded because it is one part of the path. The image is not, since the slash
  // in "Backdrop/0" has to stay.
  const query = formQuery({ maxWidth, quality: 85, ...addressKeys(server) })
  return `${server.baseUrl}/Items/${encodeURIComponent(itemId)}/Images/${image}?${query}`
}
