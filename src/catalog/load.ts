// From a source to the view that is shown: streamed into the database kind by kind, so that a large catalogue is never
// whole in memory, or held in memory where there is no database to rely on.

import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js'
import {
  CATALOG_KINDS,
  type Catalog,
  type CatalogKind,
  type CatalogLoading,
  type Category,
  type Source,
  SourceError,
} from '../live/records'
import { isUnchanged } from '../live/refresh'
import type { LegacyCatalogFiles } from './db/legacyFiles'
import type { CatalogStore } from './db/store'
import { type CatalogWriter, CatalogWriterError } from './db/writer'
import { inMemoryCatalog, memoryCatalogView } from './memoryView'
import { storeCatalogView } from './storeView'
import type { CatalogView } from './view'

/** The loader of sources. With `onKind` it hands each kind over as it is built, and keeps no copy. */
export type CatalogLoader = {
  loadCatalog(source: Source, loading?: CatalogLoading): Promise<Catalog>
}

/** The name of a source's catalogue in the database. null for sources that are never stored. */
export function catalogStoreKey(source: Source): string | null {
  // A login is not written out in a name.
  if (source.kind === 'xtream') return `${XTREAM_KEY}${bytesToHex(sha256(utf8ToBytes(loginText(source))))}`
  return legacyCatalogKey(source)
}

/** The name under which earlier versions kept the source's files: for finding and removing them, nothing else. */
export function legacyCatalogKey(source: Source): string | null {
  if (source.kind === 'xtream') return `${XTREAM_KEY}${loginText(source)}`
  return source.kind === 'm3u' ? `catalog:m3u:${source.playlist}` : null
}

const XTREAM_KEY = 'catalog:xtream:'

function loginText({ baseUrl, username, password }: Extract<Source, { kind: 'xtream' }>): string {
  return JSON.stringify([baseUrl, username, password])
}

export type CatalogStoreSession = ReturnType<typeof catalogStoreSession>

/** The run's hold on the database, opened once. */
export function catalogStoreSession(open: () => Promise<CatalogStore | null>) {
  let opening: Promise<CatalogStore | null> | undefined
  let hasFailed = false

  function opened(): Promise<CatalogStore | null> {
    opening ??= open().catch(() => null)
    return opening
  }

  return {
    /** Whatever has failed since: removing what is stored is worth a try even then. */
    opened,

    /** null once the database has failed. */
    store: async () => (hasFailed ? null : opened().then(store => (hasFailed ? null : store))),

    /** Turns the database off for the rest of the run. true the first time, so that it is reported once. */
    failed(): boolean {
      const first = !hasFailed
      hasFailed = true
      return first
    },
  }
}

export type LoadOptions = {
  loadedAtMs: number
  /** What is on screen for this source now. */
  shown?: CatalogView | null
  onStoreFailed(error: unknown): void
}

/** `changed` is false when the shown view may stay. A database that fails never fails the load. */
export type LoadedView = { view: CatalogView; changed: boolean }

export async function loadCatalogView(
  sourceLoader: CatalogLoader,
  store: CatalogStore | null,
  source: Source,
  { loadedAtMs, shown = null, onStoreFailed }: LoadOptions,
): Promise<LoadedView> {
  const loader = shown ? notEmptied(sourceLoader, shown) : sourceLoader
  const key = catalogStoreKey(source)
  let held: Catalog | null = null
  if (store && key) {
    const stored = await loadIntoStore(loader, store, key, source, loadedAtMs, shown)
    if ('view' in stored) return stored
    // Being overtaken, by an unpairing for one, says nothing about the database.
    if (!isSuperseded(stored.error)) onStoreFailed(stored.error)
    held = stored.held
  }
  const catalog = held ?? (await loader.loadCatalog(source))
  const shownCatalog = shown && inMemoryCatalog(shown)
  if (shown && shownCatalog && (await isUnchanged(shownCatalog, catalog))) return { view: shown, changed: false }
  return { view: memoryCatalogView(catalog), changed: true }
}

/**
 * Panels under maintenance answer with empty lists as if all were well. Taken at their word they would wipe the channels
 * from the television, so a source that suddenly lacks what it mainly consists of counts as out of reach.
 */
function notEmptied(loader: CatalogLoader, shown: CatalogView): CatalogLoader {
  const main = CATALOG_KINDS.find(kind => shown.categories(kind).length > 0)
  const check = (kind: CatalogKind, categories: readonly unknown[]) => {
    if (kind === main && categories.length === 0) throw new SourceError('network', 'The source sent an empty list.')
  }
  return {
    async loadCatalog(source, { onKind } = {}) {
      const handed = new Set<CatalogKind>()
      const catalog = await loader.loadCatalog(source, {
        isKnown: kind => shown.categories(kind).length > 0,
        onKind:
          onKind &&
          (async (kind, categories) => {
            check(kind, categories)
            handed.add(kind)
            await onKind(kind, categories)
          }),
      })
      for (const kind of CATALOG_KINDS) if (!handed.has(kind)) check(kind, catalog[kind])
      return catalog
    },
  }
}

/** `held` is the whole catalogue, unless a part of it had already gone to the database. */
type StoreFailure = { error: unknown; held: Catalog | null }

async function loadIntoStore(
  loader: CatalogLoader,
  store: CatalogStore,
  key: string,
  source: Source,
  loadedAtMs: number,
  shown: CatalogView | null,
): Promise<LoadedView | StoreFailure> {
  let writer: CatalogWriter
  try {
    writer = await store.begin(key)
  } catch (error) {
    return { error, held: null }
  }

  let failure: StoreFailure | undefined
  const handed = new Set<CatalogKind>()
  async function hand(kind: CatalogKind, categories: Category[]): Promise<void> {
    if (!failure) {
      try {
        await writer.write(kind, categories)
      } catch (error) {
        failure = { error, held: handed.size === 0 ? { live: [], vod: [], series: [] } : null }
      }
    }
    if (failure?.held) Object.assign(failure.held, { [kind]: categories })
    handed.add(kind)
  }

  try {
    const rest = await loader.loadCatalog(source, { onKind: hand })
    for (const kind of CATALOG_KINDS) if (!handed.has(kind)) await hand(kind, rest[kind])
  } catch (error) {
    await writer.abandon().catch(() => {})
    throw error
  }
  try {
    if (!failure) return await commit(writer, store, key, loadedAtMs, shown)
  } catch (error) {
    failure = { error, held: null }
  }
  await writer.abandon().catch(() => {})
  return failure
}

async function commit(
  writer: CatalogWriter,
  store: CatalogStore,
  key: string,
  loadedAtMs: number,
  shown: CatalogView | null,
): Promise<LoadedView> {
  const changed = await writer.commit(loadedAtMs)
  if (!changed && shown && !shown.heldCategories) return { view: shown, changed: false }
  const view = await storeCatalogView(store, key)
  if (!view) throw new Error('catalog store: committed Catalog missing')
  return { view, changed: true }
}

function isSuperseded(error: unknown): boolean {
  return error instanceof CatalogWriterError && error.kind === 'superseded'
}

export type KeptCatalog = { view: CatalogView; loadedAtMs: number }

/** What an earlier run left of the source's catalogue, in the database or in the files of earlier versions. */
export async function cachedCatalogView(
  store: CatalogStore | null,
  source: Source,
  legacy: LegacyCatalogFiles | null,
): Promise<KeptCatalog | null> {
  const key = catalogStoreKey(source)
  const legacyKey = legacyCatalogKey(source)
  if (!store || !key || !legacyKey) return null
  const [loadedAtMs, view] = await Promise.all([store.loadedAt(key), storeCatalogView(store, key)])
  const removeFiles = async () => legacy?.remove(legacyKey).catch(() => {})
  if (loadedAtMs !== null && view) {
    removeFiles()
    return { view, loadedAtMs }
  }
  if (!legacy) return null
  let importedAtMs: number | null
  try {
    importedAtMs = await importFiles(store, key, legacy, legacyKey)
  } catch (error) {
    // A newer load takes the source over. The files stay until it has succeeded.
    if (isSuperseded(error)) return null
    throw error
  }
  await removeFiles()
  const imported = importedAtMs === null ? null : await storeCatalogView(store, key)
  return imported && importedAtMs !== null ? { view: imported, loadedAtMs: importedAtMs } : null
}

async function importFiles(
  store: CatalogStore,
  key: string,
  legacy: LegacyCatalogFiles,
  legacyKey: string,
): Promise<number | null> {
  let writer: CatalogWriter | undefined
  try {
    writer = await store.begin(key)
    const loadedAtMs = await legacy.readInto(legacyKey, writer)
    if (loadedAtMs === null) await writer.abandon().catch(() => {})
    else await writer.commit(loadedAtMs)
    return loadedAtMs
  } catch (error) {
    await writer?.abandon().catch(() => {})
    throw error
  }
}
