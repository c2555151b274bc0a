// The rows of the media libraries as one more catalogue of the database, which screens page like a provider's.

import type { CatalogStore } from '../../catalog/db/store'
import type { ItemPieces } from '../../catalog/db/writer'
import { storeCatalogView } from '../../catalog/storeView'
import type { CatalogItem } from '../../catalog/titles'
import type { CatalogView } from '../../catalog/view'
import { createSlices } from '../../live/slices'
import { type ReadTurns, TIMER_TURNS } from '../../platform/ports/readTurns'
import type { MediaConnection, MediaItem, MediaShelf } from '../records'
import { ITEM_KIND_OF_ROW, mediaRows, type ShelfRow } from '../titles/catalog'
import { playable, seriesItem } from '../titles/catalogRecords'
import { type SignArtwork, sealedJson } from './credentials'
import type { StoredList } from './lists'
import { signedView } from './signedView'

/**
 * `dropMedia` drops the catalogue under this same key.
 */
export const MEDIA_ROWS_KEY = 'media:rows'

/**
 * Holds the signature of the rows last written, apart from the rows themselves.
 */
const ROWS_STATE = 'rows'
const TITLES_A_PIECE = 2000

export type RowsSource = {
  store: CatalogStore
  connections: readonly MediaConnection[]
  shelves: readonly MediaShelf<StoredList>[]
  sign: SignArtwork
  /** The view shown now. It is answered again while it shows the same. */
  earlier?: CatalogView | null
  nowMs: number
  turns?: ReadTurns
}

/** null without libraries. */
export async function rowsFor(source: RowsSource): Promise<CatalogView | null> {
  const { store, connections, shelves, earlier } = source
  const signature = rowsSignature(connections, shelves)
  if (shelves.length === 0) {
    await store.drop(MEDIA_ROWS_KEY)
    await store.media.setState(ROWS_STATE, signature)
    return null
  }
  if ((await store.media.state(ROWS_STATE)) === signature) {
    // The signature may fit while no catalogue can be read. The rows are then written again.
    const shown = earlier ?? (await shownRows(source))
    if (shown) return shown
  }
  const rows = await writeRows(source)
  // Stored after the rows: if writing fails, the old signature stays and the next call tries
  // again.
  await store.media.setState(ROWS_STATE, signature)
  return rows
}

async function shownRows({ store, sign }: RowsSource): Promise<CatalogView | null> {
  const view = await storeCatalogView(store, MEDIA_ROWS_KEY)
  return view && signedView(view, sign)
}

/** Changes when something does that the rows show. */
export function rowsSignature(
  connections: readonly MediaConnection[],
  shelves: readonly MediaShelf<StoredList>[],
): string {
  // Titles are represented by their list's generation, so a new list means new rows. Recent titles
  // have no generation and are hashed by content instead.
  return JSON.stringify([
    connections.map(({ id, name }) => [id, name]),
    shelves.map(({ connectionId, library, items, recent }) => [
      connectionId,
      library,
      items.generation,
      fnv(sealedJson(recent)),
    ]),
  ])
}

/** FNV-1a. */
export function fnv(text: string): string {
  let hash = 0x811c9dc5
  // `Math.imul` keeps the low 32 bits, which a plain product would lose to rounding. The loop
  // takes UTF-16 units, not bytes, so text beyond ASCII hashes differently from a byte-wise
  // FNV-1a.
  for (let at = 0; at < text.length; at++) hash = Math.imul(hash ^ text.charCodeAt(at), 0x01000193)
  // The shift makes the number unsigned, as a negative one would print with a minus sign. Leading
  // zeros are not filled in.
  return (hash >>> 0).toString(16)
}

async function writeRows(source: RowsSource): Promise<CatalogView | null> {
  const { store, connections, shelves, earlier, nowMs } = source
  // Sizes are settled first, because the headers with name and size are handed over before any
  // titles.
  const sized = await Promise.all(
    mediaRows(connections, shelves).map(async row => {
      const shelf = shelves[row.library]
      const size = shelf ? await sizeOf(store, shelf, row) : 0
      return { row, shelf, size }
    }),
  )
  // A library's main row stays even when empty, but a recent row without titles is left out.
  const rows = sized.filter(({ row, size }) => row.list === 'items' || size > 0)
  const writer = await store.begin(MEDIA_ROWS_KEY)
  try {
    for (const kind of ['vod', 'series'] as const) {
      const ofKind = rows.filter(({ row }) => row.kind === kind)
      const headers = ofKind.map(({ row, size }) => ({ name: row.name, size }))
      await writer.writePieces(kind, headers, index => {
        // The index counts within `ofKind`, so headers and pieces must come from that same array.
        const { row, shelf } = ofKind[index] ?? {}
        return row && shelf ? piecesOf(source, shelf, row) : NO_PIECES
      })
    }
    await writer.write('live', [])
    // When the commit answers false, the view shown before is kept if there is one.
    if (!(await writer.commit(nowMs)) && earlier) return earlier
  } catch (error) {
    // A failure of `abandon` must not hide the error that stopped the writing.
    await writer.abandon().catch(() => {})
    throw error
  }
  return shownRows(source)
}

const NO_PIECES: ItemPieces = { next: async () => undefined }

async function sizeOf({ media }: CatalogStore, shelf: MediaShelf<StoredList>, row: ShelfRow): Promise<number> {
  // Counts with the same filter that `nextTexts` uses, so the size in the header agrees with the
  // titles delivered.
  if (row.list === 'recent') return recentOf(shelf, row).length
  return media.countOfKind(shelf.items.generation, ITEM_KIND_OF_ROW[row.kind])
}

function recentOf({ recent }: MediaShelf<StoredList>, { kind }: ShelfRow): MediaItem[] {
  return recent.filter(item => item.kind === ITEM_KIND_OF_ROW[kind])
}

function piecesOf(
  { store, turns = TIMER_TURNS }: RowsSource,
  shelf: MediaShelf<StoredList>,
  row: ShelfRow,
): ItemPieces {
  const kind = ITEM_KIND_OF_ROW[row.kind]
  const slices = createSlices(turns)
  // Where the next piece starts; null once the last one has been read.
  let offset: number | null = 0

  async function nextTexts(from: number): Promise<string[]> {
    if (row.list === 'recent') {
      // Recent titles are already in memory and go out as a single piece, sealed like the stored
      // ones so that both ways yield the same kind of text.
      offset = null
      return recentOf(shelf, row).map(sealedJson)
    }
    const texts = await store.media.itemsOfKind(shelf.items.generation, kind, from, TITLES_A_PIECE)
    // A short page is the last. 4500 titles are read from 0, 2000 and 4000, and the 500 of the
    // third page end it. Exactly 4000 take a third, empty read to find the end.
    offset = texts.length < TITLES_A_PIECE ? null : from + TITLES_A_PIECE
    return texts
  }

  return {
    async next() {
      if (offset === null) return undefined
      const items: CatalogItem[] = []
      for (const text of await nextTexts(offset)) {
        const item = JSON.parse(text) as MediaItem
        items.push(kind === 'movie' ? playable(item) : seriesItem(item))
        // Parsing and converting up to 2000 titles is spread over slices, as in `storeLists`.
        if (slices.isOver()) await slices.next()
      }
      return items
    },
  }
}
