/*
 * Checks how shelves turn into named rows and how single titles turn into the records that screens
 * show. Two small builders supply a film and a library shelf with defaults that a test overrides
 * where it matters. The expected values are written out in full, so a change to a row name, an
 * address or an optional field shows up here.
 */
import { expect, test } from 'vitest'
import type { MediaItem, MediaShelf } from '../records'
import { episodesLoaded, mediaCatalogFrom, mediaRows, recentlyAdded } from './catalog'
import { continueItem, playable } from './catalogRecords'

/**
 * The title is the id, so the names expected below are simply the ids passed in.
 */
const film = (id: string, more: Partial<MediaItem> = {}): MediaItem => ({
  connectionId: 'plex:a',
  id,
  kind: 'movie',
  title: id,
  ...more,
})
/**
 * Leaves episodes out, which stands for a library that hasn't said which it holds.
 */
const shelf = (name: string, more: Partial<MediaShelf> = {}): MediaShelf => ({
  connectionId: 'plex:a',
  library: { id: name, name, kind: 'movie' },
  recent: [],
  items: [],
  loadedAt: 0,
  checkedAt: 0,
  ...more,
})
const den = { id: 'plex:a', provider: 'plex', name: 'Den' }
const loft = { id: 'plex:b', provider: 'plex', name: 'Loft' }

// The library's name joins "Recently added" once there are two libraries of one kind, and the
// server's name joins once there are two servers. In the last case each kind has a single library,
// so both rows keep the short name.
test.each([
  { servers: [den], shelves: [shelf('Films')], rows: ['Recently added', 'Films'] },
  {
    servers: [den],
    shelves: [shelf('Films'), shelf('Kids')],
    rows: ['Recently added · Films', 'Films', 'Recently added · Kids', 'Kids'],
  },
  {
    servers: [den, loft],
    shelves: [shelf('Films'), shelf('Films', { connectionId: 'plex:b' })],
    rows: ['Recently added · Films · Den', 'Films · Den', 'Recently added · Films · Loft', 'Films · Loft'],
  },
  {
    servers: [den],
    shelves: [shelf('Films'), shelf('Shows', { library: { id: 's', name: 'Shows', kind: 'series' } })],
    rows: ['Recently added', 'Films', 'Recently added', 'Shows'],
  },
])('rows $rows', ({ servers, shelves, rows }) => {
  expect(mediaRows(servers, shelves).map(({ name }) => name)).toEqual(rows)
})

test('an empty library keeps its row, an empty "Recently added" has none, and strays show in neither', () => {
  // A series inside a film library: the film rows filter it out, and a film library makes no
  // series row that could show it.
  const stray = film('Show', { kind: 'series' })
  const { vod, series } = mediaCatalogFrom({
    servers: [den],
    libraries: [shelf('Films', { recent: [stray], items: [stray] })],
    continuing: [],
  })
  expect([vod, series]).toEqual([[{ name: 'Films', items: [] }], []])
})

test('dated titles come first, the others in turns', () => {
  const named = (names: string) => names.split('').map(name => film(name))
  const undated = {
    libraries: [
      shelf('1', { recent: named('mn') }),
      shelf('2', { recent: named('p') }),
      shelf('3', { recent: named('xyz') }),
    ],
  }
  // First turn m, p, x; second turn n, y, as the second list has run out; third turn z.
  expect(
    recentlyAdded(undated)
      .movies.map(({ name }) => name)
      .join(''),
  ).toBe('mpxnyz')
  // The undated film stands between the dated ones on purpose: it has to move behind both.
  const dated = [film('old', { addedAt: 1 }), film('none'), film('new', { addedAt: 2 })]
  expect(recentlyAdded({ libraries: [shelf('1', { recent: dated })] }).movies.map(({ name }) => name)).toEqual([
    'new',
    'old',
    'none',
  ])
})

test('episodes are known once every series library has answered, even that it lists none', () => {
  const shows = shelf('Shows', { library: { id: 's', name: 'Shows', kind: 'series' } })
  expect(episodesLoaded({ libraries: [shelf('Films'), shows] })).toBe(false)
  // An empty list counts as an answer, while the film library is never asked for episodes.
  expect(episodesLoaded({ libraries: [shelf('Films'), { ...shows, episodes: [] }] })).toBe(true)
})

test('a film as every screen knows it', () => {
  // The id holds a slash to show that it is escaped in the address. The 89.5 minutes round to 90
  // for display, but progress is worked out from the exact milliseconds: 60000 of 5370000 is
  // 1/89.5.
  const item = film('1/2', { year: 1999, runtimeMs: 89.5 * 60_000, positionMs: 60_000, artworkUrl: 'http://a' })
  expect(playable(item)).toEqual({
    name: '1/2',
    id: 'kavri-media://plex%3Aa/1%2F2',
    descriptor: { url: 'kavri-media://plex%3Aa/1%2F2' },
    artworkUrl: 'http://a',
    metadata: { year: 1999, runtimeMinutes: 90 },
    watch: { progress: 1 / 89.5 },
  })
  // A runtime of zero gives no progress instead of a division by zero.
  expect(playable(film('1', { runtimeMs: 0, positionMs: 5 })).watch).toBeUndefined()
})

test('an episode goes on under its series, or under its own title where the server names none', () => {
  const episode = film('7', { kind: 'episode', title: 'Pilot', seasonNumber: 1, episodeNumber: 2, seriesId: '3' })
  expect(continueItem({ ...episode, seriesTitle: 'Harbor' })).toMatchObject({
    name: 'Harbor · S1 E2',
    kind: 'series',
    episode: { show: 'Harbor', season: 1, number: 2 },
    series: { id: 'kavri-media://plex%3Aa/3', name: 'Harbor' },
  })
  // Without the series' title there is neither an episode nor a series field, though the season,
  // number and series id are known. The kind is still series.
  expect(continueItem(episode)).toEqual({
    name: 'Pilot',
    descriptor: { url: 'kavri-media://plex%3Aa/7' },
    kind: 'series',
    adult: false,
  })
})
