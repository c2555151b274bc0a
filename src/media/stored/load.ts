// The media libraries kept in the catalogue database: what the last run left, there at once, and its refreshing.

import type { CatalogStore } from '../../catalog/db/store'
import type { CatalogView } from '../../catalog/view'
import type { TitleWatch } from '../../live/records'
import type { ReadTurns } from '../../platform/ports/readTurns'
import { type LoadOptions, loadShelves, type ShelfPlace } from '../library/load'
import type { ContinueItem, MediaCatalog, MediaClient, MediaConnection, MediaShelf, WatchMarks } from '../records'
import { parseSigned, type SignArtwork, sealedJson } from './credentials'
import { fromStore, type StoredList, storeLists } from './lists'
import { MEDIA_ROWS_KEY, rowsFor } from './rows'
import { serially } from './serially'
import {
  bareShelf,
  CONTINUE_STATE,
  haveSameLists,
  MARKS_STATE,
  reuseLean,
  SERVERS_STATE,
  shelfOf,
  storedShelf,
  withLean,
} from './shelves'

export type MediaResult = {
  catalog: MediaCatalog
  shelves: MediaShelf<StoredList>[]
  /** The rows that screens page through. null without libraries. */
  rows: CatalogView | null
  /** Whether the catalogue's shelves carry their titles, as My Channels needs them. */
  withTitles: boolean
}

export type StoredLoadOptions = Omit<LoadOptions<StoredList>, 'previous' | 'onShelf' | 'onTitles' | 'continuing'> & {
  sign: SignArtwork
  previous?: MediaResult | null
  /** Read when needed: My Channels may be switched on meanwhile. */
  withTitles?: boolean | (() => boolean)
  /** Takes the rows of a first load as soon as every library's titles are there, without waiting for episodes. */
  onRows?(rows: CatalogView): void
  turns?: ReadTurns
}

type Stored = Pick<MediaResult, 'shelves' | 'withTitles'> & {
  connections: MediaConnection[]
  continuing: ContinueItem[]
}

/** What is stored, before any server is asked. null when there is nothing. */
export function cachedMedia(
  store: CatalogStore,
  { sign, withTitles = false, now = () => Date.now() }: { sign: SignArtwork; withTitles?: boolean; now?(): number },
): Promise<MediaResult | null> {
  return serially(store, async () => {
    const stored = await readStored(store, sign, withTitles)
    if (!stored) return null
    const { connections, shelves } = stored
    const rows = await rowsFor({ store, connections, shelves, sign, nowMs: now() })
    return resultOf(stored, rows)
  })
}

/** Fails with a `MediaStoreError` when the database does. A load that changed nothing answers `previous` itself. */
export function loadMediaIntoStore(
  client: MediaClient,
  store: CatalogStore,
  options: StoredLoadOptions,
): Promise<MediaResult> {
  return serially(store, () => load(client, store, options))
}

async function load(client: MediaClient, store: CatalogStore, options: StoredLoadOptions): Promise<MediaResult> {
  const { sign, withEpisodes = false, withTitles = withEpisodes, now = () => Date.now(), onRows, turns } = options
  const wantsTitles = () => (typeof withTitles === 'function' ? withTitles() : withTitles)
  const base = await fromStore(() => baseOf(store, options, wantsTitles()))
  const handedOver = new Set<number>()
  let earlyRows: Promise<void> = Promise.resolve()

  async function showEarly(connections: MediaConnection[], order: readonly ShelfPlace[]): Promise<void> {
    const stored = await readStored(store, sign, false)
    if (!stored) return
    const shelves = inOrder(stored.shelves, order)
    const rows = shelves.length > 0 && (await rowsFor({ store, connections, shelves, sign, nowMs: now(), turns }))
    if (rows) onRows?.(rows)
  }

  const loaded = await loadShelves(client, storeLists(store.media, turns), {
    ...options,
    withEpisodes,
    now,
    previous: base?.shelves,
    continuing: base?.catalog.continue,
    async onShelf(shelf) {
      await fromStore(() => store.media.put(storedShelf(shelf)))
      for (const generation of generationsOf(shelf)) handedOver.add(generation)
    },
    onTitles(connections, order) {
      // Rows shown a little later are no reason to give up the load.
      if (onRows && !base) earlyRows = showEarly(connections, order).catch(() => {})
    },
  }).finally(() => earlyRows)

  const { servers, libraries, unavailable, continuing, failed, kept } = loaded
  const titlesWanted = wantsTitles()
  const isSameOutside =
    base !== null && isSameText(servers, base.catalog.servers) && isSameText(continuing, base.catalog.continue)
  const isUnchanged =
    isSameOutside &&
    failed.length + base.catalog.unavailable.length === 0 &&
    libraries.length === base.shelves.length &&
    base.shelves.every((shelf, index) => kept.has(shelf) && isSameText(shelf.library, libraries[index]?.library))
  if (isUnchanged) return titlesWanted ? withMediaTitles(store, base) : withoutTitles(base)

  try {
    await fromStore(() =>
      store.media.commit(libraries.map(storedShelf), {
        keepConnections: failed,
        connections: servers.map(({ id }) => id),
        // A server that is off must not take its entries along.
        state:
          failed.length === 0
            ? { [SERVERS_STATE]: JSON.stringify(servers), [CONTINUE_STATE]: sealedJson(continuing) }
            : {},
      }),
    )
  } catch (error) {
    const stored = new Set([...handedOver, ...(base?.shelves.flatMap(generationsOf) ?? [])])
    const orphans = libraries.flatMap(generationsOf).filter(generation => generation > 0 && !stored.has(generation))
    for (const generation of orphans) await store.media.discard(generation).catch(() => {})
    throw error
  }

  const shelves =
    failed.length === 0
      ? libraries
      : reuseLean(await fromStore(() => storedShelves(store, sign)), [...(base?.shelves ?? []), ...libraries])
  if (
    isSameOutside &&
    failed.length > 0 &&
    base.withTitles === titlesWanted &&
    haveSameLists(shelves, base.shelves) &&
    isSameText(unavailable, base.catalog.unavailable)
  ) {
    return base
  }
  const lean = titlesWanted ? await fromStore(() => withLean(store, shelves)) : null
  const shown = lean ?? shelves.map(bareShelf)
  // The view shown now asks for pictures as the old login did.
  const earlier = options.anew?.length ? null : base?.rows
  const rows = await fromStore(() =>
    rowsFor({ store, connections: servers, shelves: shown, sign, earlier, nowMs: now(), turns }),
  )
  return resultOf({ connections: servers, continuing, shelves: shown, withTitles: lean !== null }, rows, unavailable)
}

/** What the load builds on: the last result, unless the store holds something else by now. */
async function baseOf(
  store: CatalogStore,
  { previous = null, sign }: StoredLoadOptions,
  withTitles: boolean,
): Promise<MediaResult | null> {
  if (previous && haveSameLists(await storedShelves(store, sign), previous.shelves)) return previous
  const stored = await readStored(store, sign, withTitles)
  return stored && resultOf(stored, previous?.rows ?? null)
}

async function readStored(store: CatalogStore, sign: SignArtwork, withTitles: boolean): Promise<Stored | null> {
  const shelves = await storedShelves(store, sign)
  const servers = await store.media.state(SERVERS_STATE)
  if (shelves.length === 0 && servers === null) return null
  const continuing = await store.media.state(CONTINUE_STATE)
  const lean = withTitles ? await withLean(store, shelves) : null
  return {
    connections: servers ? (JSON.parse(servers) as MediaConnection[]) : [],
    continuing: continuing ? (parseSigned(continuing, sign) as ContinueItem[]) : [],
    shelves: lean ?? shelves,
    withTitles: lean !== null,
  }
}

async function storedShelves({ media }: CatalogStore, sign: SignArtwork): Promise<MediaShelf<StoredList>[]> {
  return (await media.shelves()).map(shelf => shelfOf(shelf, sign))
}

function inOrder(shelves: MediaShelf<StoredList>[], order: readonly ShelfPlace[]): MediaShelf<StoredList>[] {
  const placeOf = ({ connectionId, library }: MediaShelf<StoredList>) => {
    const place = order.findIndex(other => other.connectionId === connectionId && other.libraryId === library.id)
    return place < 0 ? order.length : place
  }
  return [...shelves].sort((a, b) => placeOf(a) - placeOf(b))
}

function resultOf(
  { connections, continuing, shelves, withTitles }: Stored,
  rows: CatalogView | null,
  unavailable: MediaCatalog['unavailable'] = [],
): MediaResult {
  const catalog: MediaCatalog = {
    ...(!withTitles && { titles: false }),
    vod: [],
    series: [],
    connections: connections.length,
    servers: connections,
    unavailable,
    continue: continuing,
    libraries: shelves.map(({ items, episodes, ...shelf }) => ({
      ...shelf,
      items: (withTitles && items.lean) || [],
      ...(episodes && { episodes: (withTitles && episodes.lean) || [] }),
    })),
  }
  return { catalog, shelves, rows, withTitles }
}

function withShelves(
  { catalog, rows }: MediaResult,
  shelves: MediaShelf<StoredList>[],
  withTitles: boolean,
): MediaResult {
  const { servers: connections, continue: continuing, unavailable } = catalog
  return resultOf({ connections, continuing, shelves, withTitles }, rows, unavailable)
}

/** The result with its titles, where they can still be read. */
export async function withMediaTitles(store: CatalogStore, result: MediaResult): Promise<MediaResult> {
  if (result.withTitles) return result
  const lean = await withLean(store, result.shelves)
  return lean ? withShelves(result, lean, true) : result
}

/** The same, from what is stored by now if a newer load has replaced the result's lists. */
export async function withCurrentMediaTitles(
  store: CatalogStore,
  result: MediaResult,
  sign: SignArtwork,
): Promise<MediaResult> {
  const complete = await withMediaTitles(store, result)
  if (complete.withTitles) return complete
  const shelves = await storedShelves(store, sign)
  const lean = shelves.length > 0 ? await withLean(store, shelves) : null
  return lean ? withShelves(result, lean, true) : result
}

function withoutTitles(result: MediaResult): MediaResult {
  return result.withTitles ? withShelves(result, result.shelves.map(bareShelf), false) : result
}

/** Keeps what goes on now, for a start without the servers. */
export function storeContinuing(store: CatalogStore, continuing: readonly ContinueItem[]): Promise<void> {
  return serially(store, () => store.media.setState(CONTINUE_STATE, sealedJson(continuing)))
}

export type KeptMarks = { marks: WatchMarks; markedAtMs: number }

/** Keeps what was marked since the libraries were loaded: it takes until their next whole load that they say the same. */
export function storeMarks({ media }: CatalogStore, { marks, markedAtMs }: KeptMarks): Promise<void> {
  return media.setState(MARKS_STATE, JSON.stringify({ marks: [...marks], markedAtMs }))
}

export async function storedMarks({ media }: CatalogStore): Promise<KeptMarks | null> {
  const text = await media.state(MARKS_STATE)
  if (text === null) return null
  const { marks, markedAtMs } = JSON.parse(text) as { marks: [string, TitleWatch][]; markedAtMs: number }
  return { marks: new Map(marks), markedAtMs }
}

/** Forgets every library. A load under way is to be ended first, or this waits for it. */
export function dropMedia(store: CatalogStore): Promise<void> {
  return serially(store, async () => {
    await store.media.drop()
    await store.drop(MEDIA_ROWS_KEY)
  })
}

function generationsOf({ items, episodes }: MediaShelf<StoredList>): number[] {
  return episodes ? [items.generation, episodes.generation] : [items.generation]
}

function isSameText(a: unknown, b: unknown): boolean {
  return JSON.stringify(a) === JSON.stringify(b)
}
