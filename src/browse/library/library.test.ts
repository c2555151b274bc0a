/*
 * Checks the order of composed shelves and provider categories, and where a viewer's key leads
 * once one library takes the place of another. Small in-memory catalogues stand for the libraries
 * before and after, and the answers are read synchronously through answerNow. The last group does
 * the same for an opened category page, which may stay, move on or close.
 */
import { describe, expect, test } from 'vitest'
import { answerNow } from '../../catalog/answer'
import { memoryCatalogView } from '../../catalog/memoryView'
import type { Category, Playable, Source } from '../../live/records'
import { composedLibrary, keyAfterChange, plainLibrary } from './library'
import { movesOf, type OpenShelf, shelfAfterChange } from './openShelf'

const film = (name: string): Playable => ({ name, descriptor: { url: name } })
const category = (name: string, ...films: string[]): Category<Playable> => ({ name, items: films.map(film) })
const library = (vod: Category<Playable>[]) => plainLibrary(memoryCatalogView({ live: [], vod, series: [] }))
const none = { vod: [], series: [] }
/**
 * Genre shelves hold films a and b, so a genre shelf named Action shares films with the provider's
 * Action and only its sort tells them apart.
 */
const shelves = (fun: string[], genre: string[]) => ({
  seasonal: { vod: [category('Christmas', 'snow')], series: [] },
  fun: { vod: fun.map(name => category(name, 'b')), series: [] },
  genre: { vod: genre.map(name => category(name, 'a', 'b')), series: [] },
})

// The genre's Christmas falls away because the season took that name. The second Action is the
// provider's own, which is not filtered.
test('seasonal, daily and genre shelves come first, and none twice', () => {
  const { catalog } = library([category('Action', 'a')])
  const { view } = composedLibrary(catalog, shelves(['Random Pick'], ['Christmas', 'Action']))
  expect(view.categories('vod').map(({ name }) => name)).toEqual(['Christmas', 'Random Pick', 'Action', 'Action'])
})

const before = library([category('New', 'x', 'y'), category('Action', 'a', 'b', 'c')])
/**
 * The rows are now Random Pick 0, the genre's Action 1, New 2 and the provider's Action 3. The
 * keys below count on this order.
 */
const composed = composedLibrary(before.catalog, { ...shelves(['Random Pick'], ['Action']), seasonal: none })

// In the refresh case, movies-3-1 is film b of the provider's Action, which then stands at
// position 2 of row 0. In the case of the film that went too far, a comes after 13 others; a shelf
// of 14 shows 9 posters, so focus falls back to the first.
test.each([
  {
    what: 'shelves that came late',
    from: before,
    to: composed,
    key: 'movies-1-1',
    now: 'movies-3-1',
  },
  { what: 'a shelf named like a category', from: composed, to: composed, key: 'movies-1-1', now: 'movies-1-1' },
  {
    what: 'a refresh that moved categories and films',
    from: composed,
    to: library([category('Action', 'c', 'd', 'b')]),
    key: 'movies-3-1',
    now: 'movies-0-2',
  },
  {
    what: 'a film that left its category',
    from: before,
    to: library([category('Action', 'c')]),
    key: 'movies-1-0',
    now: 'movies-0-0',
  },
  {
    what: 'a film that went too far along its shelf',
    from: before,
    to: library([category('Action', ...'defghijklmnop', 'a')]),
    key: 'movies-1-0',
    now: 'movies-0-0',
  },
  { what: 'a category that left', from: before, to: library([category('New', 'x')]), key: 'movies-1-0', now: null },
  { what: 'a tile that shows more', from: before, to: composed, key: 'movies-1-more', now: 'movies-3-more' },
  { what: 'another sort of key', from: before, to: composed, key: 'title-play', now: 'title-play' },
])('after $what the viewer is at the same film', ({ from, to, key, now }) => {
  expect(answerNow(keyAfterChange(from, to, key))).toEqual({ value: now })
})

describe('the page behind "Show more"', () => {
  const late = category('Late', 'x', 'y')
  // Focus on shelf-2 means film b.
  const opened = library([late, category('Action', 'x', 'a', 'b', 'c')])
  const source: Source = { kind: 'm3u', playlist: 'http://tv.example/?password=old' }
  const shelf: OpenShelf = { library: opened, source, destination: 'movies', row: 1 }

  // Where b itself is gone, the index is capped at the last title: min(2, 1) gives shelf-1.
  test.each([
    { when: 'a refresh', next: [late, category('Action', 'new', 'x', 'a', 'b')], row: 1, tile: 'shelf-2' },
    { when: 'a new password', next: [late, category('Action', 'x', 'a', 'b', 'c')], row: 1, tile: 'shelf-2' },
    { when: 'a category was locked', next: [category('Action', 'a', 'b', 'c')], row: 0, tile: 'shelf-1' },
    { when: 'its focused film was locked', next: [category('Action', 'a', 'c')], row: 0, tile: 'shelf-1' },
    { when: 'it was locked itself', next: [late], row: undefined, tile: 'movies-0-0' },
  ])('after $when has row $row and focus on $tile', ({ when, next, row, tile }) => {
    const after = library(next)
    // A copy with equal content counts as a new login, because sources are compared by identity.
    const shelfNow = shelfAfterChange(shelf, after, when === 'a new password' ? { ...source } : source)
    expect(shelfNow?.row).toBe(row)
    expect(shelfNow === shelf).toBe(when === 'a refresh')
    const moves = answerNow(movesOf(['shelf-2'], { before: opened, next: after, shelf, shelfNow }))?.value
    expect(moves?.keys.get('shelf-2')).toBe(tile)
    // A closed page is in the map too, with null as its value, hence the check with has.
    expect(moves?.shelves.has(shelf)).toBe(shelfNow !== shelf)
  })
})
