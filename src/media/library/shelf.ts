// One library's titles, brought up to date with as little asking as its server allows.

import type { MediaItem, MediaShelf } from '../records'
import { type EpisodeFields, episodeFieldsOf, hasSameEpisodes, withoutEpisodes } from './episodeFields'
import { episodesFor } from './episodes'
import { mergeChanges, mergePages } from './merge'
import { isFresh, type LibraryWork, OVERLAP_MS, readPages } from './work'

export type LoadedShelf<List> = {
  shelf: MediaShelf<List>
  /** The shelf of the load before, when nothing of it is new. */
  kept?: MediaShelf<List>
}

export async function loadShelf<List>(work: LibraryWork<List>): Promise<LoadedShelf<List>> {
  const { previous, lists } = work
  const patched = previous && (await patchedTitles(work, previous))
  if (patched) work.onEntries(lists.size(patched.items))
  const titles = { ...(patched ?? (await wholeTitles(work))), ...episodeFieldsOf(previous) }
  const shelf = await withEpisodes(work, titles)
  if (
    previous &&
    shelf.items === previous.items &&
    shelf.recent === previous.recent &&
    hasSameEpisodes(shelf, previous)
  ) {
    return { shelf, kept: previous }
  }
  return { shelf }
}

type Titles<List> = Omit<MediaShelf<List>, keyof EpisodeFields<List>>

async function wholeTitles<List>(work: LibraryWork<List>): Promise<Titles<List>> {
  const { client, lists, connectionId, library, startedMs } = work
  const recent = await recentOf(work, [])
  const items = await lists.collect(connectionId, library.id, 'items', async add => {
    await readPages(offset => client.items(connectionId, library.id, offset), {
      cap: work.perLibrary,
      add,
      onEntries: work.onEntries,
    })
  })
  return { connectionId, library, recent, items, loadedAt: startedMs, checkedAt: startedMs }
}

/** null when only the whole list will do. */
async function patchedTitles<List>(work: LibraryWork<List>, previous: MediaShelf<List>): Promise<Titles<List> | null> {
  const { connectionId, library, startedMs, isNamed } = work
  const { items, loadedAt, checkedAt } = previous
  if (!isFresh(loadedAt, startedMs) || checkedAt > startedMs || previous.library.kind !== library.kind) return null

  if (!isNamed && library.stamp !== undefined && library.stamp === previous.library.stamp) {
    // Without their dates, titles may have changed places among the newest.
    const isDated = previous.recent.every(({ addedAt }) => addedAt !== undefined)
    const recent = isDated ? previous.recent : await recentOf(work, previous.recent)
    return { connectionId, library, recent, items, loadedAt, checkedAt }
  }

  const newest = await newestTitles(work, items, checkedAt - OVERLAP_MS)
  const recent = await recentOf(work, previous.recent)
  return { connectionId, library, recent, items: newest, loadedAt, checkedAt: startedMs }
}

async function newestTitles<List>(work: LibraryWork<List>, list: List, sinceMs: number): Promise<List> {
  const { client, lists, connectionId, library, perLibrary } = work
  const changes = await client.changes(connectionId, library.id, sinceMs)
  // Only the first titles of a library that large are here. Which of them changed its count doesn't tell.
  if (changes && changes.size > perLibrary && lists.size(list) >= perLibrary) return list
  return (changes && (await mergeChanges(work, list, changes))) ?? mergePages(work, list)
}

/** What was added lately; the given list where the server doesn't say, or says the same. */
async function recentOf<List>(
  { client, connectionId, library }: LibraryWork<List>,
  known: MediaItem[],
): Promise<MediaItem[]> {
  const recent = await client.recent(connectionId, library.id).catch(() => known)
  return JSON.stringify(recent) === JSON.stringify(known) ? known : recent
}

async function withEpisodes<List>(work: LibraryWork<List>, titles: MediaShelf<List>): Promise<MediaShelf<List>> {
  const { previous, library } = work
  const isWanted = work.withEpisodes && library.kind === 'series'
  const shelf = isWanted ? titles : withoutEpisodes(titles)
  if (shelf.items !== previous?.items) await work.onShelf(shelf)
  work.onTitlesWhole()
  if (!isWanted) return shelf
  const complete = { ...withoutEpisodes(shelf), ...(await episodesFor(work)) }
  if (complete.episodes !== previous?.episodes) await work.onShelf(complete)
  return complete
}
