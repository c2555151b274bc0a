// Plex's titles as the television's own.

import {
  filledList,
  isPresent,
  keyOf,
  numberOf,
  positiveOf,
  recordsOf,
  textOf,
  trimmedOf,
  withoutGaps,
} from '../../platform/read'
import { formQuery } from '../formQuery'
import type { MediaItem, MediaItemKind } from '../records'
import { connectionIdOf, type PlexServer } from './access'

export type PlexEntry = Record<string, unknown>

/**
 * The keys are typed unknown so that an unchecked `type` can be looked up. A type that isn't here
 * makes `titleOf` drop the entry.
 */
const KINDS: ReadonlyMap<unknown, MediaItemKind> = new Map([
  ['movie', 'movie'],
  ['show', 'series'],
  ['season', 'season'],
  ['episode', 'episode'],
])

export function titlesOf(server: PlexServer, container: PlexEntry): MediaItem[] {
  return recordsOf(container.Metadata)
    .map(entry => titleOf(server, entry))
    .filter(isPresent)
}

export function titleOf(server: PlexServer, entry: PlexEntry): MediaItem | undefined {
  const id = keyOf(entry.ratingKey)
  const kind = KINDS.get(entry.type)
  const title = textOf(entry.title)
  // Without these three a title can't be asked for, sorted or shown, so the entry is dropped and
  // not filled with defaults.
  if (!id || !kind || !title) return undefined
  const isEpisode = kind === 'episode'
  // What `index` counts depends on the kind. An episode with index 5 and parentIndex 2 is season
  // 2, episode 5; a season with index 2 is season 2 and has no episode number.
  return withoutGaps({
    connectionId: connectionIdOf(server),
    id,
    kind,
    title,
    year: numberOf(entry.year),
    overview: textOf(entry.summary),
    genres: filledList(
      recordsOf(entry.Genre)
        .map(genre => textOf(genre.tag))
        .filter(isPresent),
    ),
    contentRating: trimmedOf(entry.contentRating),
    runtimeMs: numberOf(entry.duration),
    seasonNumber: kind === 'season' ? numberOf(entry.index) : isEpisode ? numberOf(entry.parentIndex) : undefined,
    episodeNumber: isEpisode ? numberOf(entry.index) : undefined,
    seriesTitle: textOf(entry.grandparentTitle),
    seriesId: isEpisode ? keyOf(entry.grandparentRatingKey) : undefined,
    artworkUrl: artworkUrl(server, entry.thumb, POSTER),
    seriesArtworkUrl: isEpisode ? artworkUrl(server, entry.grandparentThumb, POSTER) : undefined,
    backdropUrl: artworkUrl(server, entry.art, BACKDROP),
    positionMs: positiveOf(entry.viewOffset),
    watched: isWatched(entry) || undefined,
    libraryId: keyOf(entry.librarySectionID),
    chapterMs: filledList(
      recordsOf(entry.Chapter)
        .map(chapter => numberOf(chapter.startTimeOffset))
        .filter(isPresent)
        .sort((a, b) => a - b),
    ),
  })
}

/** The series that a newly added episode or season belongs to. Anything else stands for itself. */
export function seriesEntryOf(entry: PlexEntry): PlexEntry {
  // The series is two levels above an episode and one above a season. The result borrows the field
  // names of a show's entry, so `titleOf` can read it like any other.
  const { type } = entry
  if (type === 'episode') {
    const { grandparentRatingKey: ratingKey, grandparentTitle: title, grandparentThumb: thumb } = entry
    return { type: 'show', ratingKey, title, thumb }
  }
  if (type === 'season') {
    const { parentRatingKey: ratingKey, parentTitle: title, parentThumb: thumb } = entry
    return { type: 'show', ratingKey, title, thumb }
  }
  return entry
}

export function isWatched({ leafCount, viewedLeafCount, viewCount }: PlexEntry): boolean {
  const episodes = numberOf(leafCount)
  // Without a count of episodes the entry is a single title, and one viewing is enough.
  if (episodes === undefined) return positiveOf(viewCount) !== undefined
  // With 10 episodes, 10 viewed is watched and 9 is not. A series that holds no episodes yet is
  // not watched, though 0 equals 0.
  return episodes > 0 && viewedLeafCount === episodes
}

/**
 * Has to stand above the two sizes, which call it while the module loads.
 */
const sized = (width: number, height: number) => formQuery({ width, height, minSize: 1, upscale: 1 })

// Made once: a library has thousands of pictures.
const POSTER = sized(480, 720)
const BACKDROP = sized(1920, 1080)

function artworkUrl(server: PlexServer, path: unknown, size: string): string | undefined {
  // Only a path on this server is passed on; a full address or a missing picture gives no artwork.
  if (typeof path !== 'string' || !path.startsWith('/')) return undefined
  return `${server.baseUrl}/photo/:/transcode?${size}&${formQuery({ url: path, 'X-Plex-Token': server.token })}`
}
