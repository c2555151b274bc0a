// The lists of a load, kept in the catalogue database.

import type { MediaListRef, MediaRow } from '../../catalog/db/mediaGenerations'
import type { LeanRow, MediaShelfStore } from '../../catalog/db/mediaLists'
import { createSlices } from '../../live/slices'
import { type ReadTurns, TIMER_TURNS } from '../../platform/ports/readTurns'
import { MediaStoreError } from '../errors'
import type { MediaLists } from '../library/lists'
import { createTitlePlaces } from '../library/order'
import type { MediaItem, MediaItemKind } from '../records'
import { sealedJson, withoutToken } from './credentials'

/** `lean` holds the list's titles once they have been read. */
export type StoredList = MediaListRef & { lean?: MediaItem[] }

/** Told by identity, so whatever is read back as generation 0 becomes this one. */
export const NO_LIST: StoredList = { generation: 0, count: 0 }

/** Rows handed over at a time: the bridge to the database copies them in one go. */
const ROWS_A_TURN = 250

/**
 * Lists are told apart by their generation number alone, so the connection and library ids go
 * unused here.
 */
export function storeLists(media: MediaShelfStore, turns: ReadTurns = TIMER_TURNS): MediaLists<StoredList> {
  async function rowsOf(items: readonly MediaItem[]): Promise<MediaRow[]> {
    const slices = createSlices(turns)
    const rows: MediaRow[] = []
    for (const item of items) {
      rows.push(mediaRow(item))
      // A long list is converted in slices, with a pause between two rows once a slice is over, so
      // that other work gets its turn.
      if (slices.isOver()) await slices.next()
    }
    return rows
  }

  // `fill` may hand over titles in several portions, which all go to the one started list.
  // `finish` waits until `fill` has settled, and its answer is what callers keep as the list.
  async function fillList(generation: StartedList, fill: Parameters<MediaLists<StoredList>['collect']>[3]) {
    await fill(async items => {
      const rows = await rowsOf(items)
      // 600 rows go over as 250, 250 and 100. A batch is awaited before the next is sent, and an
      // empty portion sends nothing.
      for (let from = 0; from < rows.length; from += ROWS_A_TURN) {
        await fromStore(() => generation.add(rows.slice(from, from + ROWS_A_TURN)))
      }
    })
    return fromStore(() => generation.finish())
  }

  return {
    none: NO_LIST,

    async collect(_connectionId, _libraryId, _what, fill) {
      // Begun outside the `try`: when this fails there is no generation to discard.
      const list = await fromStore(() => media.beginList())
      try {
        return await fillList(list, fill)
      } catch (error) {
        // A failure of the cleaning up is swallowed, so that the caller sees the error that ended
        // the load.
        await media.discard(list.generation).catch(() => {})
        throw error
      }
    },

    async merge(_connectionId, _libraryId, list, { changes, present, episodes, cap }) {
      const rows = await rowsOf(changes)
      // Options that are undefined are left out altogether. `cap` is compared with undefined
      // because a cap of 0 must still be passed on.
      const merged = await fromStore(() =>
        media.merge(list, {
          changes: rows,
          insertAt: createTitlePlaces(),
          ...(present && { present }),
          ...(episodes && { episodes }),
          ...(cap !== undefined && { cap }),
        }),
      )
      // An unchanged generation answers the very object passed in, which keeps its identity and
      // the `lean` titles already read.
      return { list: merged.generation === list.generation ? list : merged, size: merged.count }
    },

    async discard({ generation }) {
      // Generation 0 is `NO_LIST`, which has nothing to discard in the database.
      if (generation > 0) await fromStore(() => media.discard(generation))
    },

    size: ({ count }) => count,
  }
}

type StartedList = Awaited<ReturnType<MediaShelfStore['beginList']>>

/** Every failure of the database becomes the one error that ends a load, whichever server it was busy with. */
export async function fromStore<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
  try {
    // Without `await` here a rejection would slip past the `catch` below.
    return await ask()
  } catch (error) {
    // An error already converted passes unchanged, so nested use does not wrap it twice.
    throw error instanceof MediaStoreError ? error : new MediaStoreError(error)
  }
}

/**
 * The whole title goes into `item` as sealed JSON, and the other columns repeat single fields of
 * it. The tests against undefined keep a 0, such as season 0, which a truth test would lose.
 */
function mediaRow(item: MediaItem): MediaRow {
  const { connectionId, id, kind, title } = item
  const row: MediaRow = { connectionId, id, kind, title, item: sealedJson(item) }
  if (item.seriesId !== undefined) row.show = item.seriesId
  if (item.seriesTitle !== undefined) row.showTitle = item.seriesTitle
  if (item.seasonNumber !== undefined) row.season = item.seasonNumber
  if (item.episodeNumber !== undefined) row.episode = item.episodeNumber
  if (item.runtimeMs !== undefined) row.runtimeMs = item.runtimeMs
  if (item.contentRating !== undefined) row.rating = item.contentRating
  if (item.year !== undefined) row.year = item.year
  if (item.genres !== undefined) row.genres = item.genres
  if (item.chapterMs !== undefined) row.chapterMs = item.chapterMs
  // Episodes get no poster of their own here. The address is stored without its token, and
  // `mediaPosters` signs it when it is read.
  const hasPoster = kind === 'movie' || kind === 'series'
  if (hasPoster && item.artworkUrl !== undefined) row.artworkUrl = withoutToken(item.artworkUrl)
  return row
}

/** A title as schedules are made from: without texts and pictures. */
export function leanItem(row: Omit<LeanRow, 'position'>): MediaItem {
  // Undoes the renaming of `mediaRow`: `show` becomes `seriesId` again, and `rating` becomes
  // `contentRating`.
  const item: MediaItem = {
    connectionId: row.connectionId,
    id: row.id,
    kind: row.kind as MediaItemKind,
    title: row.title,
  }
  if (row.year !== undefined) item.year = row.year
  if (row.genres !== undefined) item.genres = row.genres
  if (row.rating !== undefined) item.contentRating = row.rating
  if (row.runtimeMs !== undefined) item.runtimeMs = row.runtimeMs
  if (row.season !== undefined) item.seasonNumber = row.season
  if (row.episode !== undefined) item.episodeNumber = row.episode
  if (row.showTitle !== undefined) item.seriesTitle = row.showTitle
  if (row.show !== undefined) item.seriesId = row.show
  if (row.chapterMs !== undefined) item.chapterMs = row.chapterMs
  return item
}
