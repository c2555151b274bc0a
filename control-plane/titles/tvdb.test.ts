/*
 * Tries the TheTVDB lookups against a local server, and the season route against stubs with a
 * clock that the test moves. The server is started once and shared, together with its record of
 * asked paths, so the test that counts requests empties that record first. Lookups are made anew
 * where they are needed, each with a token of its own.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { startTvdb, TVDB_KEY, type Tvdb } from '../../test/servers/tvdb'
import { createTvdbSeasonalTitles, mergeSeasonalTitles } from './seasonalLists'
import { createSeasonalTitlesRoute } from './seasonalRoute'
import { createTvdbMetadata } from './tvdbMetadata'

/**
 * Set in beforeAll, so its address can be read only once tests run; that is why metadata is a
 * function.
 */
let tvdb: Tvdb
beforeAll(async () => {
  tvdb = await startTvdb()
})
afterAll(() => tvdb.close())

const metadata = (apiKey = TVDB_KEY) => createTvdbMetadata({ apiKey, base: tvdb.address })
const film = (name: string) => ({ name, kind: 'movie' as const })

test('a film is found by its English name, and English wins throughout', async () => {
  // toEqual also fails on a field too many, so this pins down the whole answer, including that Ann
  // has no picture.
  expect(await metadata().lookup(film('UK: Quiet Harbor (1995) 4K'))).toEqual({
    title: 'Quiet Harbor',
    overview: 'A keeper and a light.',
    cast: [
      { name: 'Ann', role: 'Keeper' },
      { name: 'Bo', role: 'Sailor', imageUrl: 'https://artworks.thetvdb.com/bo.jpg' },
    ],
    seasons: [],
    attributionUrl: 'https://thetvdb.com/movies/quiet-harbor',
    posterUrl: 'https://artworks.thetvdb.com/14-eng-50.jpg',
    backdropUrl: 'https://artworks.thetvdb.com/15-eng-100.jpg',
    genres: ['Drama'],
    year: 1995,
    runtimeMinutes: 102,
    trailerId: 'bbbbbbbbbbb',
    holidays: ['christmas'],
  })
})

test('a series has its seasons once, and belongs to its holiday too', async () => {
  // toMatchObject compares arrays by length too, so a season listed twice would fail here.
  expect(await metadata().lookup({ name: 'Snow Street S02', kind: 'series' })).toMatchObject({
    seasons: [{ number: 1, posterUrl: 'https://artworks.thetvdb.com/s1.jpg' }],
    holidays: ['christmas'],
  })
})

// Quiet Harbor is from 1995, so a year that is off by one is enough for null.
test.each(['Twin Tides (2001)', 'Quiet Harbor (1996)', 'Nobody Knows'])('nothing is guessed about %s', async name => {
  expect(await metadata().lookup(film(name))).toBeNull()
})

test('a token that ran out early is renewed, and a wrong key is not hidden', async () => {
  // One lookup is kept for the first three steps, because its token must be the one that is
  // revoked. The second film then succeeds only through a new login.
  const { lookup } = metadata()
  await lookup(film('Quiet Harbor'))
  tvdb.revoke()
  expect(await lookup(film('Still Harbor'))).toMatchObject({ year: 1995 })
  await expect(metadata('wrong').lookup(film('Quiet Harbor'))).rejects.toMatchObject({ status: 401 })
})

test('a season’s titles are read once each, and what can’t be read is left out', async () => {
  // Emptied in place, since the server goes on writing to this same array.
  tvdb.asked.length = 0
  const lists = createTvdbSeasonalTitles({ apiKey: TVDB_KEY, base: tvdb.address, lists: { christmas: [1, 2] } })
  const titles = await lists.titles('christmas')
  expect(titles).toEqual([
    { name: 'Snow Street', kind: 'series', year: 2010 },
    { name: 'Тихая гавань', kind: 'movie', year: 1995 },
  ])
  // Both lists are read, yet film 11 may be asked for only once.
  expect(tvdb.asked.filter(path => path === '/movies/11')).toHaveLength(1)
  // No list is given for easter, and that is an empty answer, not an error.
  expect(await lists.titles('easter')).toEqual([])
  const own = { titles: async () => [{ name: 'SNOW STREET', kind: 'series' as const, year: 2010 }] }
  const down = { titles: () => Promise.reject(new Error('down')) }
  // The first source's spelling wins, as keys ignore case; the failing source adds nothing, and {}
  // accepts whatever the second title is.
  expect(await mergeSeasonalTitles(own, down, lists).titles('christmas')).toMatchObject([{ name: 'SNOW STREET' }, {}])
})

test('the season is told to active televisions, ten times a minute', async () => {
  let now = 0
  const answer = createSeasonalTitlesRoute({
    lookup: { titles: async () => [] },
    // A wrong secret throws here, and the route must turn that into a 403.
    bootstrap: async (id, secret) => {
      if (secret !== 's') throw new Error('unknown')
      return { status: id === 'tv' ? 'active' : 'revoked' }
    },
    now: () => now,
  })
  const ask = async (query: string, id = 'tv', secret = 's') =>
    (
      await answer({
        url: `/api/seasonal-titles${query}`,
        headers: new Headers({ 'X-Device-Id': id, 'X-Device-Secret': secret }),
      })
    ).status
  // None of these five reaches the counter, so the ten questions below are all still free. The
  // last id is one character over the limit.
  expect([
    await ask('?season=tuesday'),
    await ask('?season=%E0'),
    await ask('?season=easter', 'old'),
    await ask('?season=easter', 'tv', 'guessed'),
    await ask('?season=easter', 'x'.repeat(201)),
  ]).toEqual([400, 400, 403, 403, 403])
  const statuses = []
  // Asked one after another, so that the eleventh is surely the refused one. The extra parameter
  // shows that the season ends at the &.
  for (let asked = 0; asked < 11; asked++) statuses.push(await ask('?season=halloween&x=1'))
  expect(statuses).toEqual([...Array(10).fill(200), 429])
  // Exactly a minute after the first question the window is over.
  now = 60_000
  expect(await ask('?season=easter')).toBe(200)
})
