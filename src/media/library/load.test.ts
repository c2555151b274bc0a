/*
 * Checks that loads which build on the one before end where a whole load would, and that they ask
 * the servers for no more than they need. Servers are made up in memory, and tests change their
 * libraries between loads and read the requests from `asked`. Each load is handed the result of
 * the last one as `previous`, so the order of the loads within a test matters. Time is mostly a
 * number that the test passes in. The first test runs against memory and the database, the others
 * against lists in memory.
 */
import { expect, test } from 'vitest'
import { openTestDatabase } from '../../../test/catalogDatabase'
import { libraryAtHand, mediaAtHand, mediaItem, serverAtHand } from '../../../test/mediaAtHand'
import { createCatalogStore } from '../../catalog/db/store'
import { random } from '../../live/random'
import { MediaServerError, MediaStoreError } from '../errors'
import type { MediaCatalog, MediaItem, MediaShelf } from '../records'
import { loadMediaIntoStore, type MediaResult } from '../stored/load'
import { createMemoryLists } from './lists'
import { type LoadOptions, loadShelves } from './load'
import { loadMediaCatalog } from './memoryCatalog'
import { titlePlace } from './order'

const MINUTE_MS = 60_000
const HOUR_MS = 60 * MINUTE_MS
const START_MS = 100 * HOUR_MS

/**
 * One shape for both ways of loading, so the same test body can run on either.
 */
type Load = (client: ReturnType<typeof mediaAtHand>['client'], nowMs: number) => Promise<MediaCatalog>

function inMemory(): Load {
  // Lives as long as the returned function, which makes every call after the first an update of
  // the one before.
  let previous: MediaCatalog | null = null
  return async (client, nowMs) => {
    previous = await loadMediaCatalog(client, { previous, withEpisodes: true, now: () => nowMs })
    return previous
  }
}

function inDatabase(): Load {
  // One store serves all rounds, so lists written in an earlier round are there to be changed in
  // the next.
  const store = createCatalogStore(openTestDatabase().db)
  let previous: MediaResult | null = null
  return async (client, nowMs) => {
    previous = await loadMediaIntoStore(client, store, {
      previous,
      withEpisodes: true,
      now: () => nowMs,
      sign: url => url,
    })
    return previous.catalog
  }
}

// Each row makes its own loader, so nothing carries over from one run to the other.
test.each([
  { where: 'in memory', load: inMemory() },
  { where: 'in the database', load: inDatabase() },
])('any run of changes ends in what a whole load would, $where', async ({ load }) => {
  const chance = random('media libraries')
  const films = libraryAtHand('films', { stamp: '0' })
  // Without a map of change times this library can't tell what changed, which leads the loader to
  // read it whole.
  const untold = libraryAtHand('untold films', { changedAt: null })
  const shows = libraryAtHand('shows', { kind: 'series', stamp: '0', episodes: [] })
  const { client } = mediaAtHand([serverAtHand('plex:a', [films, shows]), serverAtHand('jellyfin:b', [untold])])
  let nowMs = START_MS

  // For each id, about one in ten is removed if present, and about 15 in 100 are made anew. The
  // rest stay. A removal is not noted in changedAt, so the loader has to find it by other means.
  // Both cases can't happen in one throw, so `at` is still right in the second.
  function change(items: MediaItem[], changedAt: Map<string, number> | null, make: (id: string) => MediaItem) {
    for (const id of 'abcdefghijklmnop') {
      const dice = chance()
      const at = items.findIndex(item => item.id === id)
      if (dice < 0.1 && at >= 0) items.splice(at, 1)
      if (dice > 0.85) {
        if (at >= 0) items.splice(at, 1)
        items.push(make(id))
        changedAt?.set(id, nowMs)
      }
    }
  }
  // The id at the end keeps titles distinct, so sorting meets no ties. About three in ten start
  // with an article that the order has to ignore: "The 42 c" sorts as "42 c".
  const title = (id: string) => `${chance() < 0.3 ? 'The ' : ''}${Math.floor(chance() * 90 + 10)} ${id}`
  const film = (id: string) => mediaItem('plex:a', id, 'movie', { title: title(id), year: Math.floor(chance() * 3) })
  // Show and episode number follow from the id, so a remade episode keeps both. Only its season is
  // thrown again, which moves it within its show.
  const episode = (id: string) =>
    mediaItem('plex:a', id, 'episode', {
      seriesId: id < 'h' ? 's1' : 's2',
      seriesTitle: id < 'h' ? 'Harbor' : 'Ledger',
      seasonNumber: 1 + Math.floor(chance() * 3),
      episodeNumber: id.charCodeAt(0),
    })
  const bare = (name: string) => name.replace('The ', '')

  // The rounds cover 200 minutes of the test's clock, well past the hour after which a library is
  // read whole.
  for (let round = 0; round < 40; round++) {
    change(films.items, films.changedAt, film)
    change(untold.items, null, film)
    change(shows.episodes ?? [], shows.changedAt, episode)
    // Remade items were put at the end. The server's lists must stand in the order that merging
    // assumes, or the comparison below would fail on order alone.
    for (const { items } of [films, untold]) items.sort((a, b) => (bare(a.title) < bare(b.title) ? -1 : 1))
    shows.episodes?.sort(
      (a, b) =>
        (a.seriesTitle ?? '').localeCompare(b.seriesTitle ?? '') ||
        (a.seasonNumber ?? 0) - (b.seasonNumber ?? 0) ||
        (a.episodeNumber ?? 0) - (b.episodeNumber ?? 0),
    )
    // A new stamp each round, even if the dice changed nothing, so neither library passes for
    // current by its stamp.
    films.stamp = shows.stamp = `${round}`
    const catalog = await load(client, nowMs)
    const listed = (items: MediaItem[] = []) =>
      items.map(({ id, title, year, seasonNumber }) => [id, title, year, seasonNumber])
    // The empty list in the middle is the series library: its items stay empty here, and its
    // episodes are compared on the next line.
    expect(catalog.libraries.map(({ items }) => listed(items))).toEqual([listed(films.items), [], listed(untold.items)])
    expect(listed(catalog.libraries[1]?.episodes)).toEqual(listed(shows.episodes ?? []))
    // A minute later with nothing changed, the very same catalogue object must come back, not just
    // an equal one.
    expect(await load(client, nowMs + MINUTE_MS)).toBe(catalog)
    nowMs += 5 * MINUTE_MS
  }
})

function shelfLoads(servers: Parameters<typeof mediaAtHand>[0]) {
  const media = mediaAtHand(servers)
  let previous: MediaShelf[] | null = null
  return {
    ...media,
    async load(options: LoadOptions<MediaItem[]>) {
      // Emptied in place, because the tests hold on to this same array.
      media.asked.length = 0
      // New lists for each load do no harm: a merge is handed the list it works on, and the empty
      // list for episodes is shared by all of them.
      const load = await loadShelves(media.client, createMemoryLists(), { previous, ...options })
      previous = load.libraries
      return load
    },
  }
}

const films = (stamp?: string) =>
  libraryAtHand('films', {
    items: ['a', 'b'].map(id => mediaItem('plex:a', id)),
    recent: [mediaItem('plex:a', 'b', 'movie', { addedAt: 5 })],
    ...(stamp !== undefined && { stamp }),
  })

test('what a check within the hour asks for', async () => {
  const library = films('1')
  const { load, asked } = shelfLoads([serverAtHand('plex:a', [library])])
  const at = (ms: number) => ({ now: () => START_MS + ms })
  await load(at(0))
  const check = async (options: LoadOptions<MediaItem[]>) => {
    const { kept } = await load(options)
    // The number of shelves kept, then the requests from the third on, which are those for the
    // library itself.
    return [kept.size, ...asked.slice(2)]
  }
  // With the same stamp and less than an hour gone, the library is not asked for anything.
  expect(await check(at(MINUTE_MS))).toEqual([1])
  const changed = [{ connectionId: 'plex:a', libraryId: 'films' }]
  // A reported change outweighs the unchanged stamp. As the server then names no changed items,
  // the shelf is still kept.
  expect(await check({ ...at(2 * MINUTE_MS), changed })).toEqual([
    1,
    'items changed plex:a films',
    'recent plex:a films',
  ])
  expect(await check({ ...at(3 * MINUTE_MS), changed: [{ connectionId: 'plex:a', libraryId: 'other' }] })).toEqual([1])
  library.changedAt = null
  // The server can no longer tell what changed, so the whole list follows. It turns out the same,
  // and the shelf is kept even so.
  expect(await check({ ...at(4 * MINUTE_MS), changed })).toEqual([
    1,
    'items changed plex:a films',
    'items plex:a films',
    'recent plex:a films',
  ])
  const whole = ['recent plex:a films', 'items plex:a films']
  // A connection loaded anew gets no earlier shelves, so none can be kept and there is nothing to
  // ask changes for.
  expect(await check({ ...at(5 * MINUTE_MS), anew: ['plex:a'] })).toEqual([0, ...whole])
  // The wall clock was set back: what seems to be loaded in the future may be of any age.
  expect(await check(at(0))).toEqual([0, ...whole])
  // The load before ran at START_MS, so exactly an hour has passed, and that already counts as too
  // old.
  expect(await check(at(HOUR_MS))).toEqual([0, ...whole])
})

test('a count that differs is settled by the full list of ids, or else by a whole load', async () => {
  const library = films()
  const { load, asked } = shelfLoads([serverAtHand('plex:a', [library])])
  await load({ now: () => START_MS })
  // Takes out "a" without noting it as a change, so that only the count, 1 where 2 are known,
  // gives it away.
  library.items.shift()
  const next = await load({ now: () => START_MS + 1 })
  expect(next.libraries[0]?.items.map(({ id }) => id)).toEqual(['b'])
  expect(asked).toContain('ids of items plex:a films')
  expect(asked).not.toContain('items plex:a films')
})

test('a library with more titles than are kept is not read again at every check', async () => {
  const library = libraryAtHand('films', { items: ['a', 'b', 'c', 'd'].map(id => mediaItem('plex:a', id)) })
  const { load, asked } = shelfLoads([serverAtHand('plex:a', [library])])
  await load({ perLibrary: 2, now: () => START_MS })
  // "d" is beyond the two titles kept. Neither its change nor the count of 4 against 2 may cause a
  // whole read.
  library.changedAt?.set('d', START_MS)
  const { kept } = await load({ perLibrary: 2, now: () => START_MS + 1 })
  expect([kept.size, ...asked.slice(2)]).toEqual([1, 'items changed plex:a films', 'recent plex:a films'])
})

test('a server that fails costs only its own libraries, and the rest of it stops', async () => {
  const { client, asked } = mediaAtHand(
    [
      serverAtHand('plex:a', [films(), libraryAtHand('long', { items: films().items })]),
      serverAtHand('plex:b', [films()], { continuing: [mediaItem('plex:b', 'c')] }),
    ],
    1,
  )
  // Fails for one library of plex:a only, to show that its other library goes with it while plex:b
  // stays.
  const broken: typeof client = {
    ...client,
    libraries: client.libraries,
    async items(connectionId, libraryId, offset) {
      if (connectionId === 'plex:a' && libraryId === 'films')
        throw new MediaServerError('reconnect', 'provider-auth-required')
      return client.items(connectionId, libraryId, offset)
    },
  }
  let titlesOf: string[] = []
  const load = await loadShelves(broken, createMemoryLists(), {
    onTitles: connections => (titlesOf = connections.map(({ id }) => id)),
  })
  expect(load).toMatchObject({
    unavailable: [{ name: 'a', kind: 'reconnect' }],
    failed: ['plex:a'],
    libraries: [{ connectionId: 'plex:b' }],
    continuing: [{ name: 'c' }],
  })
  // The failed server is named too. Its failure sets its outstanding libraries to 0, so it doesn't
  // hold back the call for the others.
  expect(titlesOf).toEqual(['plex:a', 'plex:b'])
  // Once one library has failed, the next request for its neighbour throws before it reaches the
  // server, so at most one got through.
  expect(asked.filter(request => request === 'items plex:a long').length).toBeLessThan(2)
})

test('an ended load has dropped its lists and asks nothing more; a failing database ends every load', async () => {
  const { client, asked } = mediaAtHand([serverAtHand('plex:a', [films(), { ...films(), id: 'more' }])], 1)
  const stop = new AbortController()
  const lists = createMemoryLists()
  // Lists made less lists dropped. An ended load has to bring it back to 0.
  let open = 0
  const counted: typeof lists = {
    ...lists,
    async collect(...args) {
      const list = await lists.collect(...args)
      open += 1
      return list
    },
    async discard() {
      open -= 1
    },
  }
  const load = loadShelves(client, counted, {
    signal: stop.signal,
    onProgress: ({ titles }) => titles === 3 && stop.abort(),
  })
  await expect(load).rejects.toMatchObject({ name: 'AbortError' })
  const requests = asked.length
  // Gives requests still on their way the time to show up in the count.
  await new Promise(resolve => setTimeout(resolve, 5))
  expect([open, asked.length]).toEqual([0, requests])

  // The store's own error must come out of the load, not be reported as an unavailable server.
  const full = { ...lists, collect: () => Promise.reject(new MediaStoreError(new Error('disk full'))) }
  await expect(loadShelves(client, full)).rejects.toBeInstanceOf(MediaStoreError)
})

test('episodes: a server that lists none is asked again, a failing one keeps what is known', async () => {
  const shows = libraryAtHand('shows', { kind: 'series' })
  const { load } = shelfLoads([serverAtHand('plex:a', [shows])])
  // Made only to get at `none`, which is the same object for all memory lists, so toBe holds
  // across them.
  const lists = createMemoryLists()
  const first = await load({ withEpisodes: true, now: () => START_MS })
  expect(first.libraries[0]?.episodes).toBe(lists.none)
  // "e1" stands twice, as when the server's list moves between two pages. Only the first may stay.
  shows.episodes = ['e1', 'e2', 'e1'].map(id => mediaItem('plex:a', id, 'episode'))
  const second = await load({ withEpisodes: true, now: () => START_MS + 1 })
  expect(second.libraries[0]?.episodes?.map(({ id }) => id)).toEqual(['e1', 'e2'])
  // A load that doesn't want episodes leaves the field out altogether, and not merely undefined.
  const without = await load({ now: () => START_MS + 2 })
  expect(without.libraries[0]).not.toHaveProperty('episodes')
})

test.each([
  ['The Cat', 1],
  ['a dog', 2],
  ['Bee', 1],
  ['Zoo', 3],
])('%s goes to place %s', (title, place) => {
  // Sorted with articles ignored: ant, cow, eel. "a dog" counts as dog and goes before "Eel", to
  // place 2, and "Zoo" goes to 3, the end.
  const titles = ['An Ant', 'The cow', 'Eel']
  expect(titlePlace(titles.length, index => titles[index] ?? '', title)).toBe(place)
})
