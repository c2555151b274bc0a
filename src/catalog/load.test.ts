import { expect, test } from 'vitest'
import { openTestDatabase } from '../../test/catalogDatabase'
import type { Catalog, Playable, Source } from '../live/records'
import type { CatalogDatabaseModule } from '../platform/native'
import { sqlDatabaseOver } from './db/database'
import { createCatalogStore } from './db/store'
import { type CatalogLoader, cachedCatalogView, catalogStoreKey, catalogStoreSession, loadCatalogView } from './load'
import { memoryCatalogView } from './memoryView'

const source: Source = { kind: 'xtream', baseUrl: 'http://tv.example', username: 'u', password: 'p' }
const film = (name: string): Playable => ({ name, descriptor: { url: `u:${name}` } })
const catalogOf = (...films: string[]): Catalog => ({
  live: [{ name: 'Live', items: [film('channel')] }],
  vod: [{ name: 'Films', items: films.map(film) }],
  series: [],
})

const NOTHING: Catalog = { live: [], vod: [], series: [] }

/** Hands the kinds over as they are built, and counts how often it is asked. */
function loaderOf(catalog: Catalog) {
  const state = { loads: 0 }
  const loader: CatalogLoader = {
    async loadCatalog(_source, options) {
      state.loads += 1
      if (!options?.onKind) return catalog
      for (const kind of ['live', 'vod', 'series'] as const) await options.onKind(kind, catalog[kind])
      return { live: [], vod: [], series: [] }
    },
  }
  return { loader, state }
}

function storeOf(change: (native: CatalogDatabaseModule) => Partial<CatalogDatabaseModule> = () => ({})) {
  const { native } = openTestDatabase()
  return createCatalogStore(sqlDatabaseOver({ ...native, ...change(native) }))
}

const failures = () => {
  const seen: unknown[] = []
  return { seen, options: { loadedAtMs: 5, onStoreFailed: (error: unknown) => void seen.push(error) } }
}

test('a source loads into the database, and an unchanged one keeps the view on screen', async () => {
  const store = storeOf()
  const { options } = failures()
  const { loader } = loaderOf(catalogOf('a'))
  const first = await loadCatalogView(loader, store, source, options)
  expect([first.changed, first.view.heldCategories, await first.view.count('vod')]).toEqual([true, undefined, 1])
  const again = await loadCatalogView(loader, store, source, { ...options, shown: first.view, loadedAtMs: 9 })
  expect(again).toEqual({ view: first.view, changed: false })
  const fromMemory = memoryCatalogView(catalogOf('a'))
  expect((await loadCatalogView(loader, store, source, { ...options, shown: fromMemory })).changed).toBe(true)
  const kept = await cachedCatalogView(store, source, null)
  expect([kept?.loadedAtMs, await kept?.view.count('vod')]).toEqual([5, 1])
})

test('without a database, an equal catalogue keeps the view on screen', async () => {
  const { options } = failures()
  const shown = memoryCatalogView(catalogOf('a'))
  expect(await loadCatalogView(loaderOf(catalogOf('a')).loader, null, source, { ...options, shown })).toEqual({
    view: shown,
    changed: false,
  })
  expect((await loadCatalogView(loaderOf(catalogOf('b')).loader, null, source, { ...options, shown })).changed).toBe(
    true,
  )
})

test.each([
  ['the first kind costs nothing more', (sql: string) => sql.includes('INTO categories'), 'Live', 1],
  ['a later kind costs a second load', (sql: string) => sql.includes('INTO categories'), 'Films', 2],
  ['the beginning is not written to', (sql: string) => sql.includes('INTO sources'), '', 1],
])('a database that fails: at %s', async (_, isStep, row, loads) => {
  const store = storeOf(native => ({
    async batch(sqls, index, params, types) {
      if (sqls.some(isStep) && (!row || params.some(list => list.includes(row)))) throw new Error('disk full')
      return native.batch(sqls, index, params, types)
    },
  }))
  const { seen, options } = failures()
  const { loader, state } = loaderOf(catalogOf('a'))
  const { view, changed } = await loadCatalogView(loader, store, source, options)
  expect([changed, await view.count('vod'), await view.count('live'), !!view.heldCategories]).toEqual([
    true,
    1,
    1,
    true,
  ])
  expect([seen.length, state.loads]).toEqual([1, loads])
})

test('a removal of the source during its refresh does not turn the database off', async () => {
  const store = storeOf()
  const { seen, options } = failures()
  const { loader } = loaderOf(catalogOf('a'))
  const unpaired: CatalogLoader = {
    async loadCatalog(from, asked) {
      if (asked?.onKind) await store.drop(catalogStoreKey(source) ?? '')
      return loader.loadCatalog(from, asked)
    },
  }
  await loadCatalogView(unpaired, store, source, options)
  expect(seen).toEqual([])
  expect(await store.keys()).toEqual([])
})

test('a source that cannot be loaded leaves what is stored', async () => {
  const store = storeOf()
  const { options } = failures()
  await loadCatalogView(loaderOf(catalogOf('a')).loader, store, source, options)
  const broken: CatalogLoader = {
    async loadCatalog(_source, asked) {
      await asked?.onKind?.('live', [])
      throw new Error('no network')
    },
  }
  await expect(loadCatalogView(broken, store, source, options)).rejects.toThrow('no network')
  expect(await (await cachedCatalogView(store, source, null))?.view.count('live')).toBe(1)
})

test.each([
  { lacks: 'channels', had: catalogOf('a'), sent: { ...catalogOf('a'), live: [] }, fails: true },
  { lacks: 'films, of which it has nothing else', had: { ...catalogOf('a'), live: [] }, sent: NOTHING, fails: true },
  { lacks: 'films beside its channels', had: catalogOf('a'), sent: { ...catalogOf('a'), vod: [] }, fails: false },
])('a provider that suddenly lacks $lacks', async ({ had, sent, fails }) => {
  for (const store of [storeOf(), null]) {
    const { seen, options } = failures()
    const { view: shown } = await loadCatalogView(loaderOf(had).loader, store, source, options)
    const again = loadCatalogView(loaderOf(sent).loader, store, source, { ...options, shown })
    if (fails) await expect(again).rejects.toMatchObject({ kind: 'network' })
    else expect(await again).toMatchObject({ changed: true })
    const kept = store && (await cachedCatalogView(store, source, null))
    if (kept) expect(await kept.view.count('vod')).toBe(fails ? 1 : 0)
    expect(seen).toEqual([])
  }
})

test('files of earlier versions are imported once, and unusable ones removed', async () => {
  const store = storeOf()
  const removed: string[] = []
  const legacy = (atMs: number | null) => ({
    readInto: async (_key: string, writer: { write(kind: 'vod', categories: Catalog['vod']): Promise<void> }) => {
      await writer.write('vod', catalogOf('a').vod)
      return atMs
    },
    remove: async (key: string) => void removed.push(key),
    removeAll: async () => {},
  })
  expect(await cachedCatalogView(store, source, legacy(null))).toBeNull()
  const overtaken = {
    ...legacy(1),
    readInto: async () => {
      await store.drop(catalogStoreKey(source) ?? '')
      return 1
    },
  }
  // What overtook the import may fail yet, so these files stay.
  expect(await cachedCatalogView(store, source, overtaken)).toBeNull()
  expect((await cachedCatalogView(store, source, legacy(77)))?.loadedAtMs).toBe(77)
  expect(removed).toEqual(Array(2).fill('catalog:xtream:["http://tv.example","u","p"]'))
  expect((await cachedCatalogView(store, source, null))?.loadedAtMs).toBe(77)
})

test('logins have names that do not tell them, and sources without one are not stored', () => {
  const key = catalogStoreKey(source)
  expect(key).toMatch(/^catalog:xtream:[0-9a-f]{64}$/)
  expect(catalogStoreKey({ ...source, password: 'q' })).not.toBe(key)
  expect(catalogStoreKey({ kind: 'm3u', playlist: 'http://x' })).toBe('catalog:m3u:http://x')
  expect(catalogStoreKey({ kind: 'demo' })).toBeNull()
})

test('a failed database is off for the run, but can still be asked to forget', async () => {
  const store = storeOf()
  let opened = 0
  const session = catalogStoreSession(async () => {
    opened += 1
    return store
  })
  expect(await session.store()).toBe(store)
  expect([session.failed(), session.failed()]).toEqual([true, false])
  expect([await session.store(), await session.opened(), opened]).toEqual([null, store, 1])
})
