// A media server's titles as the records that every screen knows. Optional fields are set only with a value: screens and
// loads tell changes by comparing these records' text.

import { titleUrl } from '../../household/titleUrl'
import type { Playable, SeriesItem, TitleFacts, TitleWatch } from '../../live/records'
import type { ContinueItem, MediaItem } from '../records'

const MINUTE_MS = 60_000

/**
 * The title's address serves both as its id and as the url to play, and it is built from
 * connection and item id, so equal ids on two servers stay apart.
 */
export function playable(item: MediaItem): Playable & { id: string } {
  const url = titleUrl(item.connectionId, item.id)
  const record: Playable & { id: string } = { name: item.title, id: url, descriptor: { url } }
  if (item.artworkUrl !== undefined) record.artworkUrl = item.artworkUrl
  // Facts are gathered first and attached only if there are any, so a title without them has no
  // empty metadata that would change its text.
  const facts: TitleFacts = {}
  if (item.year !== undefined) facts.year = item.year
  if (item.overview !== undefined) facts.overview = item.overview
  if (item.genres !== undefined) facts.genres = item.genres
  if (item.runtimeMs !== undefined) facts.runtimeMinutes = Math.round(item.runtimeMs / MINUTE_MS)
  if (item.backdropUrl !== undefined) facts.backdropUrl = item.backdropUrl
  if (hasFields(facts)) record.metadata = facts
  // Other kinds never get an episode number, even if the item carries one.
  if (item.kind === 'episode' && item.episodeNumber !== undefined) record.episode = item.episodeNumber
  const watch = watchOf(item)
  if (watch) record.watch = watch
  return record
}

/**
 * Carries fewer facts than playable: overview, runtime and backdrop are left out.
 */
export function seriesItem(item: MediaItem): SeriesItem {
  const record: SeriesItem = { name: item.title, seriesId: titleUrl(item.connectionId, item.id) }
  if (item.artworkUrl !== undefined) record.artworkUrl = item.artworkUrl
  const facts: TitleFacts = {}
  if (item.year !== undefined) facts.year = item.year
  if (item.genres !== undefined) facts.genres = item.genres
  if (hasFields(facts)) record.metadata = facts
  const watch = watchOf(item)
  if (watch) record.watch = watch
  return record
}

export function continueItem(item: MediaItem): ContinueItem {
  const { connectionId, title, seasonNumber: season, episodeNumber: number, seriesTitle: show, seriesId } = item
  const isEpisode = item.kind === 'episode'
  // Series and episode are decided separately. The series needs its title and id, the episode its
  // title and both numbers, so an item without a series id can still be named "Harbor · S1 E2" but
  // has no series to open.
  const series =
    isEpisode && show !== undefined && seriesId !== undefined
      ? { id: titleUrl(connectionId, seriesId), name: show }
      : null
  const episode =
    isEpisode && show !== undefined && season !== undefined && number !== undefined
      ? { show, ...(series && { seriesId: series.id }), season, number }
      : null
  const watch = watchOf(item)
  // Without a full episode the item goes by its own title. Its kind stays series for any episode,
  // whichever fields are missing.
  return {
    name: episode ? `${episode.show} · S${episode.season} E${episode.number}` : title,
    descriptor: { url: titleUrl(connectionId, item.id) },
    kind: isEpisode ? 'series' : 'vod',
    adult: false,
    ...(item.artworkUrl !== undefined && { artworkUrl: item.artworkUrl }),
    ...(item.seriesArtworkUrl !== undefined && { posterUrl: item.seriesArtworkUrl }),
    ...(episode && { episode }),
    ...(watch && { watch }),
    ...(series && { series }),
  }
}

/**
 * A watched mark wins over any position. Otherwise 30 of 120 minutes give 0.25, and a position
 * past the end is capped at 1. With the position or a positive runtime missing there is no watch
 * at all, while position 0 still gives progress 0.
 */
function watchOf({ watched, positionMs, runtimeMs }: MediaItem): TitleWatch | undefined {
  if (watched) return { watched }
  if (positionMs === undefined || runtimeMs === undefined || runtimeMs <= 0) return undefined
  return { progress: Math.min(1, positionMs / runtimeMs) }
}

function hasFields(facts: TitleFacts): boolean {
  // Returns at the first field found, whatever its value; this works because callers never set a
  // field to undefined.
  for (const _ in facts) return true
  return false
}
