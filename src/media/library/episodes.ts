// The episodes of a whole series library, as schedules need them. They are the slow part of a load, so what is known
// stays whenever the server can't say better.

import { log } from '../../platform/log'
import { MediaServerError, MediaStoreError } from '../errors'
import type { MediaItem } from '../records'
import { type EpisodeFields, episodeFieldsOf } from './episodeFields'
import { mergeChanges } from './merge'
import { isFresh, type LibraryWork, OVERLAP_MS, readPages } from './work'

const OVERVIEW_CHARS = 300
const MOST_CHAPTERS = 50

/**
 * Tries the cheapest way first: what is known if it is current, then the changes since the last
 * check, then the whole list. When the server fails, what is known stays, with its old stamp and
 * times, so a later load can try again.
 */
export async function episodesFor<List>(work: LibraryWork<List>): Promise<EpisodeFields<List>> {
  const { lists, previous, startedMs, library, isNamed } = work
  const known = episodeFieldsOf(previous)
  const { episodes, episodesAt, episodesStamp } = known
  const isKnown = episodes !== undefined && episodesAt !== undefined
  // A library with a stamp is judged by the stamp alone, however old its episodes are. Only
  // without one does their age decide.
  const isCurrent =
    library.stamp === undefined
      ? episodesAt !== undefined && isFresh(episodesAt, startedMs)
      : library.stamp === episodesStamp
  if (isKnown && isCurrent && !isNamed) return known
  try {
    return (await patchedEpisodes(work, known)) ?? (await wholeEpisodes(work))
  } catch (error) {
    // A failing database must end the load, not pass for a server that is off.
    if (error instanceof MediaStoreError) throw error
    // Throws if the load was ended or another library of this connection has failed, so that such
    // a stop is not answered with old episodes.
    work.goOn()
    // The empty list goes without stamp or times, so the next load that wants episodes asks again.
    return isKnown ? known : { episodes: lists.none }
  }
}

/** null when only the whole list will do. */
async function patchedEpisodes<List>(
  work: LibraryWork<List>,
  { episodes, episodesAt, episodesCheckedAt = episodesAt }: EpisodeFields<List>,
): Promise<EpisodeFields<List> | null> {
  const { client, lists, connectionId, library, startedMs, episodesPerLibrary } = work
  if (episodes === undefined || episodes === lists.none || episodesAt === undefined) return null
  // A check that lies in the future means the clock was set back, so it can't tell from when on to
  // ask.
  if (episodesCheckedAt === undefined || episodesCheckedAt > startedMs) return null
  // Asks from a little before the last check. An episode that comes a second time unchanged does
  // no harm, as merging leaves it as it is.
  const changes = await client.changes(connectionId, library.id, episodesCheckedAt - OVERLAP_MS, 'episodes')
  if (!changes) return null
  const items = changes.items.flatMap(onceEach())
  const options = { episodes: true as const, cap: episodesPerLibrary }
  const merged = await mergeChanges(work, episodes, { ...changes, items }, options)
  // episodesAt stays the time of the last whole read. Only episodesCheckedAt moves on, and the
  // next request for changes starts from there.
  return merged === null ? null : { episodes: merged, ...stampOf(work), episodesAt, episodesCheckedAt: startedMs }
}

async function wholeEpisodes<List>(work: LibraryWork<List>): Promise<EpisodeFields<List>> {
  const { client, lists, connectionId, library, startedMs, episodesPerLibrary: cap } = work
  // One filter serves all pages, since an episode may come again on a later one.
  const keepOnce = onceEach()
  let isOffered = true
  const episodes = await lists.collect(connectionId, library.id, 'episodes', async add => {
    const pageAt = async (offset: number) => {
      const page = await client.episodes(connectionId, library.id, offset)
      if (page) return page
      // No answer to the first page means that the server lists no episodes. On a later page it is
      // a failure, or a list cut short would pass for a whole one.
      if (offset > 0) throw new MediaServerError('unavailable', 'invalid-provider-response')
      isOffered = false
      return { items: [], nextOffset: null }
    }
    const keep = (item: MediaItem) => keepOnce(item)[0] ?? null
    if (await readPages(pageAt, { cap, add, keep, onEntries: work.onEntries })) {
      log(
        'warn',
        `My Channels: ${library.name} reached its ${cap}-episode limit; the shows its list reaches after that are left out.`,
      )
    }
  })
  if (isOffered) return { episodes, ...stampOf(work), episodesAt: startedMs }
  // collect has made a list by now, though an empty one. No shelf will keep it, so it is dropped
  // here and the shared empty list stands in.
  await lists.discard(episodes)
  return { episodes: lists.none }
}

function stampOf<List>({ library }: LibraryWork<List>): { episodesStamp?: string } {
  return library.stamp === undefined ? {} : { episodesStamp: library.stamp }
}

/** Episodes stand again on a later page when the server's list moves between the two. */
function onceEach(): (item: MediaItem) => MediaItem[] {
  const seen = new Set<string>()
  return item => {
    // Whatever is not an episode goes too. The answer is an array so that flatMap can take it
    // directly.
    if (item.kind !== 'episode' || seen.has(item.id)) return []
    seen.add(item.id)
    return [leanEpisode(item)]
  }
}

function leanEpisode(item: MediaItem): MediaItem {
  const { connectionId, id, kind, title, overview } = item
  // Fields are set in a fixed order whatever order the item had. mergeItems compares entries by
  // their JSON text, so another order would make an unchanged episode look changed.
  const lean: MediaItem = { connectionId, id, kind, title }
  if (item.year !== undefined) lean.year = item.year
  if (overview !== undefined) lean.overview = overview.slice(0, OVERVIEW_CHARS)
  if (item.contentRating !== undefined) lean.contentRating = item.contentRating
  if (item.runtimeMs !== undefined) lean.runtimeMs = item.runtimeMs
  if (item.seasonNumber !== undefined) lean.seasonNumber = item.seasonNumber
  if (item.episodeNumber !== undefined) lean.episodeNumber = item.episodeNumber
  if (item.seriesTitle !== undefined) lean.seriesTitle = item.seriesTitle
  if (item.seriesId !== undefined) lean.seriesId = item.seriesId
  if (item.chapterMs !== undefined) lean.chapterMs = item.chapterMs.slice(0, MOST_CHAPTERS)
  return lean
}
