/*
 * Checks how search results turn into shelves, a first focus key and the two lines of text. One
 * programme and one movie serve as the results in most cases, so both order and fallback can be
 * seen.
 */
import { expect, test } from 'vitest'
import { NO_SEARCH_RESULTS, type SearchResults } from '../../catalog/searchView'
import { firstSearchKey, hintLine, resultLine, searchShelves } from './searchRows'

/**
 * The id is there to show up as `channelId` in the item to play.
 */
const channel = { name: 'Harbour One', id: '7', descriptor: { url: 'http://tv/7' } }
const programme = { title: 'Harbour News', startMs: 1000, endMs: 2000 }
const film = { name: 'Quiet Harbor', descriptor: { url: 'http://tv/film' } }
const results: SearchResults = {
  ...NO_SEARCH_RESULTS,
  programmes: [{ channel, programme, adult: false }],
  movies: [{ item: film, adult: false }],
}

test('a programme stands under its own name and plays its channel', () => {
  // 1500 lies between the programme's start at 1000 and its end at 2000, hence "On now".
  const [shelf] = searchShelves(results, 1500)
  expect(shelf).toMatchObject({
    title: 'On TV',
    tiles: [{ label: 'Harbour News', subtitle: 'Harbour One · On now', live: true }],
    found: [{ kind: 'play', item: { name: 'Harbour One', channelId: '7', kind: 'live' } }],
  })
  // Live TV and Series have no entries, so their shelves are missing here.
  expect(searchShelves(results, 1500).map(({ title }) => title)).toEqual(['On TV', 'Movies'])
})

// Taking the programmes away moves focus on to the movie; with no results at all the button's key
// is left.
test('focus goes to the first thing found, else to the way to search again', () => {
  expect(firstSearchKey(results)).toBe('search-programme-http://tv/7-1000')
  expect(firstSearchKey({ ...results, programmes: [] })).toBe('search-movie-http://tv/film')
  expect(firstSearchKey(NO_SEARCH_RESULTS)).toBe('search-again')
})

test('nothing is said about results that are still being looked for', () => {
  expect(resultLine('harbor', null)).toBe('')
  expect(resultLine('harbor', NO_SEARCH_RESULTS)).toBe('No results for “harbor”')
  expect(resultLine('harbor', results)).toBe('2 results')
})

// The first row has a count of 3 but only a space as its draft, so the count is ignored. The third
// shows that the quoted words are trimmed.
test.each([
  { draft: ' ', count: 3, line: 'Channels, movies and series on this TV, by name.' },
  { draft: 'har', count: null, line: 'Channels, movies and series on this TV, by name.' },
  { draft: ' har ', count: 0, line: 'Nothing matches “har” yet.' },
  { draft: 'har', count: 1, line: '1 match' },
  { draft: 'har', count: 41, line: '41 matches' },
])('while "$draft" is typed: $line', ({ draft, count, line }) => {
  expect(hintLine(draft, count, 'this TV')).toBe(line)
})
