// The stored form of a shelf: its lists by number, and everything else as one text.

import type { MediaListRef } from '../../catalog/db/mediaGenerations'
import type { StoredShelf } from '../../catalog/db/mediaLists'
import type { CatalogStore } from '../../catalog/db/store'
import type { MediaItem, MediaShelf } from '../records'
import { parseSigned, type SignArtwork, sealedJson } from './credentials'
import { leanItem, NO_LIST, type StoredList } from './lists'

/** The texts kept beside the shelves: the connections, what goes on, and what was marked since. */
export const SERVERS_STATE = 'servers'
export const CONTINUE_STATE = 'continue'
export const MARKS_STATE = 'marks'

/** Rows of a list read at a time. */
const LEAN_ROWS = 4000

/**
 * Splits a shelf for storage: ids and list references become fields of their own, the rest goes
 * into the info text. Episodes that were never loaded are stored as null, which differs from a
 * reference with generation 0.
 */
export function storedShelf(shelf: MediaShelf<StoredList>): StoredShelf {
  const { connectionId, library, recent, items, episodes, loadedAt, checkedAt } = shelf
  const { episodesStamp, episodesAt, episodesCheckedAt } = shelf
  return {
    connectionId,
    libraryId: library.id,
    info: sealedJson({ library, recent, loadedAt, checkedAt, episodesStamp, episodesAt, episodesCheckedAt }),
    items: refOf(items),
    episodes: episodes ? refOf(episodes) : null,
  }
}

/**
 * Copies the two fields by name, so titles held in lean never get into a stored shelf.
 */
const refOf = ({ generation, count }: MediaListRef): MediaListRef => ({ generation, count })

/**
 * Reverses storedShelf. A null for episodes leaves the field out altogether, because an absent
 * field means that the episodes aren't known yet; generation 0 comes back as NO_LIST, which is a
 * known answer.
 */
export function shelfOf(
  { connectionId, info, items, episodes }: StoredShelf,
  sign: SignArtwork,
): MediaShelf<StoredList> {
  return {
    connectionId,
    ...(parseSigned(info, sign) as Omit<MediaShelf<StoredList>, 'connectionId' | 'items' | 'episodes'>),
    items: refOf(items),
    ...(episodes && { episodes: episodes.generation === 0 ? NO_LIST : refOf(episodes) }),
  }
}

/** Whether stored and loaded shelves name the same lists in the same places. */
export function haveSameLists(a: readonly MediaShelf<StoredList>[], b: readonly MediaShelf<StoredList>[]): boolean {
  // Compares as text, so the order of shelves counts. Lists are told apart by generation, not by
  // content: episodes that are unknown give null and an empty answer gives 0, which makes the two
  // differ.
  const placesOf = (shelves: readonly MediaShelf<StoredList>[]) =>
    JSON.stringify(
      shelves.map(({ connectionId, library, items, episodes }) => [
        connectionId,
        library.id,
        items.generation,
        episodes?.generation ?? null,
      ]),
    )
  return placesOf(a) === placesOf(b)
}

const listsOf = ({ items, episodes }: MediaShelf<StoredList>) => (episodes ? [items, episodes] : [items])

/**
 * Returns a new shelf and leaves the given one as it was. No episodes field is added where there
 * was none.
 */
function withLists(shelf: MediaShelf<StoredList>, change: (list: StoredList) => StoredList): MediaShelf<StoredList> {
  const { items, episodes } = shelf
  return { ...shelf, items: change(items), ...(episodes && { episodes: change(episodes) }) }
}

/** The shelves with their titles. null when a list has gone meanwhile, or can't be read in full. */
export async function withLean(
  { media }: Pick<CatalogStore, 'media'>,
  shelves: readonly MediaShelf<StoredList>[],
): Promise<MediaShelf<StoredList>[] | null> {
  // Generation 0 has no rows to read, and lists that already carry titles aren't read again.
  const missing = shelves.flatMap(listsOf).filter(({ generation, lean }) => generation > 0 && !lean)
  // All lists are held before the first is read, so none should go between two reads. The finally
  // below releases them on every way out, the early null included.
  const release = await media.hold(missing.map(({ generation }) => generation))
  if (!release) return null
  try {
    const read = new Map<number, MediaItem[]>()
    for (const { generation, count } of missing) {
      const lean = count === 0 ? [] : await leanTitles(media, generation)
      // The stored count is the check that a list is whole: 3999 titles for a count of 4000 turn
      // the entire result into null, not just this list.
      if (lean.length !== count) return null
      read.set(generation, lean)
    }
    return shelves.map(shelf =>
      withLists(shelf, list => {
        const lean = read.get(list.generation)
        return lean ? { ...list, lean } : list
      }),
    )
  } finally {
    release()
  }
}

/**
 * Reads page by page, going on after the last position seen. A list of 9000 rows takes pages of
 * 4000, 4000 and 1000, and the short page ends it; one of exactly 8000 needs a third, empty page
 * to find its end.
 */
async function leanTitles(media: CatalogStore['media'], generation: number): Promise<MediaItem[]> {
  const titles: MediaItem[] = []
  let after = Number.NEGATIVE_INFINITY
  for (;;) {
    const rows = await media.lean(generation, after, LEAN_ROWS)
    for (const row of rows) titles.push(leanItem(row))
    const last = rows.at(-1)
    if (!last || rows.length < LEAN_ROWS) return titles
    after = last.position
  }
}

/** Gives lists the titles that were read for earlier shelves. */
export function reuseLean(
  shelves: readonly MediaShelf<StoredList>[],
  earlier: readonly MediaShelf<StoredList>[],
): MediaShelf<StoredList>[] {
  const read = new Map(earlier.flatMap(listsOf).map(({ generation, lean }) => [generation, lean]))
  return shelves.map(shelf =>
    withLists(shelf, list => {
      const lean = read.get(list.generation)
      // Titles a list already has win over earlier ones. The same generation means the same list,
      // so its titles can be shared without reading them again.
      return list.lean || !lean || list.generation === 0 ? list : { ...list, lean }
    }),
  )
}

/**
 * Drops the titles and keeps the references, for holding a shelf without its weight. A list
 * without titles stays the same object.
 */
export function bareShelf(shelf: MediaShelf<StoredList>): MediaShelf<StoredList> {
  return withLists(shelf, list => (list.lean ? refOf(list) : list))
}
