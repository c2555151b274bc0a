// The lists that a load of the libraries writes: in memory here, in the catalogue database in `stored/lists.ts`.

import type { MediaItem, MediaListKind } from '../records'
import { createTitlePlaces, episodeOrder } from './order'

export type ListChanges = {
  /** New entries, and those that may have changed. */
  changes: readonly MediaItem[]
  /** The ids that the library holds now; other entries go. */
  present?: readonly string[]
  /** The list holds episodes, by show and number. */
  episodes?: true
  /** The most entries that the list may keep. */
  cap?: number
}

export type AddItems = (items: readonly MediaItem[]) => Promise<void> | void

export type MediaLists<List> = {
  /** Stands for the episodes of a server that lists none. Told by identity. */
  readonly none: List
  /** A list that fails to fill up is dropped. */
  collect(
    connectionId: string,
    libraryId: string,
    what: MediaListKind,
    fill: (add: AddItems) => Promise<void>,
  ): Promise<List>
  /** Answers the list itself when nothing in it changed. */
  merge(
    connectionId: string,
    libraryId: string,
    list: List,
    request: ListChanges,
  ): Promise<{ list: List; size: number }>
  /** Drops a list that no shelf will keep. */
  discard(list: List): Promise<void>
  size(list: List): number
}

export function createMemoryLists(): MediaLists<MediaItem[]> {
  return {
    none: NONE,
    async collect(_connectionId, _libraryId, _what, fill) {
      const list: MediaItem[] = []
      await fill(items => void list.push(...items))
      return list
    },
    async merge(_connectionId, _libraryId, list, request) {
      const merged = mergeItems(list, request)
      return { list: merged, size: merged.length }
    },
    async discard() {},
    size: list => list.length,
  }
}

// One for the whole run: catalogues of different loads are compared with each other.
const NONE: MediaItem[] = []

export function mergeItems(list: MediaItem[], { changes, present, episodes, cap }: ListChanges): MediaItem[] {
  const changed = new Map(changes.map(item => [item.id, item]))
  const kept = present && new Set(present)
  const merged: MediaItem[] = []
  const inPlace = new Set<string>()
  let isChanged = false
  for (const old of list) {
    const change = changed.get(old.id)
    if (!change) {
      if (!kept || kept.has(old.id)) merged.push(old)
      else isChanged = true
    } else if (!hasMoved(old, change, episodes === true)) {
      const isSame = JSON.stringify(old) === JSON.stringify(change)
      merged.push(isSame ? old : change)
      inPlace.add(old.id)
      if (!isSame) isChanged = true
    }
  }
  const added = [...changed.values()].filter(({ id }) => !inPlace.has(id))
  if (added.length > 0) {
    isChanged = true
    const place = createTitlePlaces()
    const titles = merged.map(({ title }) => title)
    for (const item of added) {
      const index = episodes ? episodePlace(merged, item) : place(titles, item.title)
      merged.splice(index, 0, item)
      titles.splice(index, 0, item.title)
    }
  }
  if (cap !== undefined && merged.length > cap) {
    isChanged = true
    merged.length = cap
  }
  return isChanged ? merged : list
}

function hasMoved(old: MediaItem, change: MediaItem, isEpisode: boolean): boolean {
  return isEpisode ? old.seriesId !== change.seriesId || episodeOrder(old, change) !== 0 : old.title !== change.title
}

function episodePlace(list: readonly MediaItem[], episode: MediaItem): number {
  let first = -1
  let previous = -1
  if (episode.seriesId !== undefined) {
    for (const [index, item] of list.entries()) {
      if (item.seriesId !== episode.seriesId) continue
      if (first < 0) first = index
      const order = episodeOrder(item, episode)
      if (order !== null && order <= 0) previous = index
    }
  }
  if (previous >= 0) return previous + 1
  if (first >= 0) return first

  const firstOfShow = new Map<string | undefined, number>()
  for (const [index, { seriesId }] of list.entries()) if (!firstOfShow.has(seriesId)) firstOfShow.set(seriesId, index)
  const starts = [...firstOfShow.values()]
  const shows = starts.map(index => list[index]?.seriesTitle ?? '')
  return starts[createTitlePlaces()(shows, episode.seriesTitle ?? episode.title)] ?? list.length
}
