/*
 * Checks loading, caching and dropping of media libraries with made-up servers and a real test
 * database. Most cases build a household, open a store over it, run a load and compare the result
 * with a second load or with what a restarted store reads. Identity matters throughout: `toBe` on
 * a result or its rows proves that nothing was rebuilt. Servers are changed in place between
 * loads, so the order of steps within a test is part of what it checks. Failures, aborts and
 * sign-ins are staged through the load's options or through altered copies of the client and
 * store.
 */
import { expect, test, vi } from 'vitest'
import { openTestDatabase } from '../../../test/catalogDatabase'
import { libraryAtHand, mediaAtHand, mediaItem, type ServerAtHand, serverAtHand } from '../../../test/mediaAtHand'
import { sqlDatabaseOver } from '../../catalog/db/database'
import { createCatalogStore } from '../../catalog/db/store'
import { MediaServerError, MediaStoreError } from '../errors'
import { cachedMedia, dropMedia, loadMediaIntoStore, type StoredLoadOptions, withCurrentMediaTitles } from './load'
import { mediaPosters, posterReader } from './lookups'
import { fnv } from './rows'

/**
 * Films are built with an old token and signed with a new one, so an expected address ending in
 * `new` shows that the old token was removed and the address signed again on reading.
 */
const sign = (url: string) => (url.startsWith('http://den') ? `${url}?X-Plex-Token=new` : url)
const film = (connectionId: string, id: string) =>
  mediaItem(connectionId, id, 'movie', {
    overview: `About ${id}`,
    artworkUrl: `http://den/${id}?X-Plex-Token=old`,
    backdropUrl: `http://den/${id}/back?X-Plex-Token=old`,
  })

/**
 * The two libraries differ in what they tell about changes: Films has a `stamp`, while Kids has
 * null for `changedAt`. Film b is also the recent title of Films, which gives that library a
 * second row.
 */
function household() {
  const films = libraryAtHand('Films', { items: ['a', 'b'].map(id => film('plex:den', id)), stamp: '1' })
  films.recent = [{ ...film('plex:den', 'b'), addedAt: 1 }]
  const kids = libraryAtHand('Kids', { items: [film('jellyfin:loft', 'k')], changedAt: null })
  return [
    serverAtHand('plex:den', [films], { continuing: [film('plex:den', 'a')] }),
    serverAtHand('jellyfin:loft', [kids]),
  ] as const
}

function open(servers: readonly ServerAtHand[]) {
  const { sqlite, native } = openTestDatabase()
  // The spy sits around the database's batch call, so tests can tell whether a load wrote
  // anything. The restarted store works on the same database without the spy.
  const batch = vi.fn(native.batch)
  const store = createCatalogStore(sqlDatabaseOver({ ...native, batch }))
  const { client } = mediaAtHand([...servers])
  return {
    sqlite,
    store,
    client,
    writes: batch,
    /** What the next start of the app finds. */
    restarted: () => createCatalogStore(sqlDatabaseOver(native)),
    load: (options: Partial<StoredLoadOptions> = {}) => loadMediaIntoStore(client, store, { sign, ...options }),
  }
}

const rowNames = (rows: { categories(kind: 'vod'): { name: string }[] } | null) =>
  rows?.categories('vod').map(({ name }) => name)

test('the next start shows everything before any server is asked, and no credential was written', async () => {
  const { sqlite, restarted, load } = open(household())
  await load()
  const cached = await cachedMedia(restarted(), { sign })
  // Kids has no recent titles, so it gets no row for them. That puts the row of all Films at index
  // 1, which the page below asks for.
  expect(rowNames(cached?.rows ?? null)).toEqual(['Recently added · Films · den', 'Films · den', 'Kids · loft'])
  const [first] = (await cached?.rows?.page('vod', 1, 0, 10)) ?? []
  expect(first).toMatchObject({
    name: 'a',
    artworkUrl: 'http://den/a?X-Plex-Token=new',
    metadata: { backdropUrl: 'http://den/a/back?X-Plex-Token=new' },
  })
  expect(cached?.catalog.continue).toMatchObject([{ name: 'a', artworkUrl: 'http://den/a?X-Plex-Token=new' }])
  expect(cached?.catalog.libraries[0]?.recent[0]?.artworkUrl).toBe('http://den/b?X-Plex-Token=new')
  // Searches the bytes of the whole database, so a token left in any table or column would be
  // found.
  expect(sqlite.serialize().includes('Token')).toBe(false)
})

test('a load that finds nothing new writes nothing and answers the same result, whatever the server can tell', async () => {
  const servers = household()
  const { load, writes } = open(servers)
  const first = await load()
  // Forgets the writes of the first load, so that the checks below see those of the later loads
  // alone.
  writes.mockClear()
  expect(await load({ previous: first })).toBe(first)
  expect(writes).not.toHaveBeenCalled()

  const withTitles = await load({ previous: first, withTitles: true })
  expect(withTitles.catalog.libraries.map(({ items }) => items.length)).toEqual([2, 1])
  // Titles are read into the result afterwards, while the view of the rows stays the same object.
  expect(withTitles.rows).toBe(first.rows)
  expect(writes).not.toHaveBeenCalled()

  servers[1].libraries[0]?.items.push(film('jellyfin:loft', 'l'))
  const next = await load({ previous: first })
  // The four are a, b, k and l. Film b stands in two rows but counts once.
  expect(await next.rows?.count('vod')).toBe(4)
})

test('a server that is off keeps its films, and the entries that go on', async () => {
  const servers = household()
  const { load, restarted } = open(servers)
  const first = await load()
  servers[0].failure = new MediaServerError('unavailable', 'server-unavailable')
  const off = await load({ previous: first })
  expect(off.catalog.unavailable).toEqual([{ name: 'den', kind: 'unavailable' }])
  expect(off.shelves).toHaveLength(2)
  expect(off.catalog.continue).toEqual(first.catalog.continue)
  // The lists are the same as before, so the rows need no rewriting although `unavailable` has
  // changed.
  expect(off.rows).toBe(first.rows)
  // With a server still off, the load cannot take its early way out. It commits, finds the same
  // lists and the same `unavailable`, and then answers `off` itself.
  expect(await load({ previous: off })).toBe(off)
  // While a server fails, the commit leaves the stored servers and continuing entries alone.
  // Writing them would replace the entries with a list that lacks this server's.
  expect((await cachedMedia(restarted(), { sign }))?.catalog.continue).toHaveLength(1)
})

test('a load that is cut short leaves the libraries that were finished', async () => {
  const servers = household()
  const { client, store, restarted } = open(servers)
  const stop = new AbortController()
  const cut: typeof client = {
    ...client,
    // The other server takes too long.
    items: (connectionId, ...rest) =>
      connectionId === 'jellyfin:loft'
        ? new Promise((_, reject) => stop.signal.addEventListener('abort', reject))
        : client.items(connectionId, ...rest),
  }
  const load = loadMediaIntoStore(cut, store, {
    sign,
    signal: stop.signal,
    // Stops at the first finished library. That has to be Films, since the listing of the other
    // server hangs until the abort.
    onProgress: ({ loaded }) => loaded === 1 && stop.abort(),
  })
  await expect(load).rejects.toMatchObject({ name: 'AbortError' })
  const cached = await cachedMedia(restarted(), { sign })
  // Films was stored by `onShelf` as soon as it was finished, so it survives although the load
  // never reached its commit.
  expect(cached?.shelves.map(({ library }) => library.name)).toEqual(['Films'])
})

test('a first load shows its rows before the episodes are there', async () => {
  const shows = libraryAtHand('Shows', { kind: 'series', items: [mediaItem('plex:den', 's', 'series')], episodes: [] })
  const { client, store } = open([serverAtHand('plex:den', [shows])])
  let release = () => {}
  const waiting: typeof client = {
    ...client,
    // The episodes stay pending until `release` is called, which happens after the rows have
    // arrived. If the rows waited for the episodes, neither would ever come and the test would
    // time out.
    episodes: () => new Promise(resolve => (release = () => resolve({ items: [], nextOffset: null }))),
  }
  const rows = await new Promise<string[]>(resolve => {
    loadMediaIntoStore(waiting, store, {
      sign,
      withEpisodes: true,
      onRows: view => {
        resolve(view.categories('series').map(({ name }) => name))
        release()
      },
    })
  })
  expect(rows).toEqual(['Shows'])
})

test('dropped media stay gone, though a load was under way', async () => {
  const { client, store, load, restarted } = open(household())
  await load()
  const stop = new AbortController()
  const loading = loadMediaIntoStore(client, store, { sign, signal: stop.signal })
  // Dropping queues behind the load under way, so the load is aborted first. In this order nothing
  // the load has stored can outlast the drop.
  stop.abort()
  await Promise.all([expect(loading).rejects.toMatchObject({ name: 'AbortError' }), dropMedia(store)])
  expect(await cachedMedia(restarted(), { sign })).toBeNull()
  expect(await store.shown('media:rows')).toBeNull()
})

test('after a new sign-in the rows ask for pictures with the new login', async () => {
  const { load } = open(household())
  const first = await load()
  // The earlier view still signs with the old login. Naming the connection in `anew` keeps the
  // load from answering that view again.
  const next = await load({ previous: first, anew: ['plex:den'], sign: url => `${url}?X-Plex-Token=newest` })
  expect((await next.rows?.page('vod', 1, 0, 1))?.[0]?.artworkUrl).toBe('http://den/a?X-Plex-Token=newest')
})

test('a database that fails ends the load as its own kind of failure and leaves no list behind', async () => {
  const { client, store, sqlite, load } = open(household())
  const first = await load()
  const lists = () => sqlite.prepare('SELECT COUNT(*) FROM media_lists').pluck().get()
  // Counted after a good load, so an equal number at the end means that the failed load left no
  // list without an owner.
  const before = lists()
  const failing = { ...store, media: { ...store.media, put: () => Promise.reject(new Error('disk full')) } }
  const failed = loadMediaIntoStore(client, failing, { sign, previous: first, anew: ['plex:den', 'jellyfin:loft'] })
  // The plain `disk full` error is wrapped by `fromStore` around `put`.
  await expect(failed).rejects.toBeInstanceOf(MediaStoreError)
  expect(lists()).toBe(before)
})

test('posters of single titles, also after a newer load', async () => {
  const servers = household()
  const { load, store } = open(servers)
  const result = await load()
  const refs = ['a', 'b', 'gone'].map(itemId => ({ serverId: 'den', itemId }))
  const ask = vi.fn((wanted: typeof refs) => mediaPosters(store, result, wanted, sign))
  const posterOf = posterReader(ask)
  const posters = await Promise.all([...refs, ...refs].map(posterOf))
  expect(posters.slice(0, 3)).toEqual(['http://den/a?X-Plex-Token=new', 'http://den/b?X-Plex-Token=new', undefined])
  // Six requests make one call: those of the same turn are gathered, and the repeated refs share
  // the promise of the first.
  expect(ask).toHaveBeenCalledTimes(1)

  const [den] = servers
  den.libraries[0]?.items.push(film('plex:den', 'c'))
  // The added film gives the library a new list. The old result's generations can then no longer
  // be held, so its posters answer null, while the current titles come from the stored shelves.
  await load({ previous: result, anew: ['plex:den'] })
  expect(await mediaPosters(store, result, refs, sign)).toBeNull()
  const current = await withCurrentMediaTitles(store, result, sign)
  expect(current.catalog.libraries[0]?.items.map(({ id }) => id)).toEqual(['a', 'b', 'c'])
})

// Pins the hash, because a changed result would alter the stored signatures and have the rows
// written anew.
test.each([
  ['', '811c9dc5'],
  ['abc', '1a47e90b'],
])('the hash of %j', (text, hash) => expect(fnv(text)).toBe(hash))
