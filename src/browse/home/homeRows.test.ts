/*
 * Pins down how Home's keys are sorted into rows, where focus enters a row, which tabs appear, and
 * how a recent episode gets the current poster of its series. Most cases pass plain values to
 * functions without state; the poster test goes through an in-memory catalogue.
 */
import { expect, test } from 'vitest'
import { answerNow } from '../../catalog/answer'
import { memoryCatalogView } from '../../catalog/memoryView'
import type { Recent } from '../../household/recents'
import { playedKey } from '../keys'
import { homeEntry, homeRowOf, homeTabs } from './homeRows'
import { withCatalogArtwork } from './recentTitles'

// League rows are ordered by 5 plus their place in `LEAGUES`, so 6 and 13 change when that list is
// reordered. The last key fits no row and falls back to the hero.
test.each([
  ['home-hero', 'home-hero', 0, 'home-hero'],
  ['home-tab-2', 'tabs', 1, 'home-shelf'],
  ['home-recent-http://a/1', 'home-shelf', 2, 'home-shelf'],
  ['home-added-series-7', 'home-added-series', 4, 'home-added-series'],
  ['home-nba-401', 'home-nba-', 6, 'home-nba-'],
  ['home-league-two-9', 'home-league-two-', 13, 'home-league-two-'],
  ['home-xyz-1', 'home-hero', 0, 'home-hero'],
])('%s lies in the row %s', (key, id, order, section) => {
  expect(homeRowOf(key)).toEqual({ id, order, section })
})

test('a card is still the same one after a new password', () => {
  // The addresses may differ in the part before the file name, but 7 and 8 must remain two cards.
  const key = (url: string) => playedKey('home-recent', { descriptor: { url } })
  expect(key('http://tv/movie/ann/new/7.mp4')).toBe(key('http://tv/movie/ann/old/7.mp4'))
  expect(key('http://tv/movie/ann/new/8.mp4')).not.toBe(key('http://tv/movie/ann/new/7.mp4'))
})

const shelf = { id: 'home-shelf', order: 2 }

test.each([
  { from: 'the header', focused: null, lands: 'home-recent-a' },
  { from: 'the tabs above', focused: 'home-tab-0', lands: 'home-recent-a' },
  { from: 'the row below', focused: 'home-added-movies-x', lands: 'home-recent-c' },
  { from: 'below, when that tile is gone', focused: 'home-added-movies-x', gone: true, lands: 'home-recent-a' },
  { from: 'inside', focused: 'home-recent-b', lands: 'home-recent-b' },
])('focus from $from lands at $lands', ({ focused, gone = false, lands }) => {
  // The remembered tile c counts only when focus comes from a row of higher order, here 3 against
  // 2, and only while that tile exists. Focus already inside the row stays on b, whatever is
  // remembered.
  const last = new Map([['home-shelf', 'home-recent-c']])
  expect(homeEntry({ row: shelf, firstKey: 'home-recent-a', focused, last, isThere: () => !gone })).toBe(lands)
})

test('what was begun goes on in its own tab, without channels and without what media servers list themselves', () => {
  const recent = (url: string, kind: Recent['kind']): Recent => ({ name: url, kind, adult: false, descriptor: { url } })
  const recents = [recent('channel', 'live'), recent('film', 'vod'), recent('kavri-media://plex/1', 'vod')]
  const tabs = homeTabs(recents, [], [])
  // The channel drops out by its kind and the last title by its address, which leaves the film
  // alone to continue. Favorites are empty and so have no tab.
  expect(tabs.map(({ title, items }) => [title, items.length])).toEqual([
    ['Continue Watching', 1],
    ['Recently Watched', 3],
  ])
  expect(homeTabs([recent('channel', 'live')], [], []).map(({ title }) => title)).toEqual(['Recently Watched'])
})

test('an episode shows the poster that its media server has for the series now', () => {
  // The same id stands in the episode and in the catalogue's series, which is how the two are
  // brought together.
  const seriesId = 'kavri-media://den/show'
  const recent: Recent = {
    name: 'Show · S1 E1',
    kind: 'series',
    adult: false,
    descriptor: { url: 'kavri-media://den/1' },
    posterUrl: 'http://old/poster',
    episode: { show: 'Show', seriesId, season: 1, number: 1 },
  }
  const posters = (artworkUrl: string) => {
    const series = [{ name: 'Series', items: [{ seriesId, name: 'Show', artworkUrl }] }]
    return answerNow(withCatalogArtwork(memoryCatalogView({ live: [], vod: [], series }), [recent]))?.value
  }
  expect(posters('http://new/poster')).toEqual([{ ...recent, posterUrl: 'http://new/poster' }])
  // With an unchanged poster the very same object has to come back, not an equal copy.
  expect(posters('http://old/poster')?.[0]).toBe(recent)
})
