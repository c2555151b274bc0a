/*
 * Gives entriesFor sets of registered keys and checks where focus would enter each region. A Set
 * iterates in insertion order, which stands for the order in which controls appeared, so the order
 * of the literals matters. The last channel and last content are given without the `item:` prefix,
 * and count only if their full key is registered.
 */
import { expect, test } from 'vitest'
import { entriesFor } from './entries'

const live = { shown: 'live', selectedCategory: 2, lastContent: null } as const

test.each([
  {
    when: 'a channel was watched before',
    registered: ['item:live-category-2', 'item:live-2-0', 'item:live-2-7'],
    lastChannel: 'live-2-7',
    entries: { content: 'item:live-category-2', categories: 'item:live-category-2', channels: 'item:live-2-7' },
  },
  {
    when: 'that channel is not drawn',
    registered: ['item:live-category-2', 'item:live-2-0'],
    lastChannel: 'live-2-7',
    entries: { content: 'item:live-category-2', categories: 'item:live-category-2', channels: 'item:live-2-0' },
  },
  {
    when: 'the selected category is not drawn',
    registered: ['rail:live', 'item:live-category-0'],
    lastChannel: undefined,
    entries: { content: 'item:live-category-0', categories: null, channels: null },
  },
  {
    when: 'nothing is drawn',
    registered: ['rail:live'],
    lastChannel: undefined,
    entries: { content: null, categories: null, channels: null },
  },
])('$when', ({ registered, lastChannel, entries }) => {
  expect(entriesFor({ ...live, registered: new Set(registered), lastChannel, firstChannel: 'live-2-0' })).toEqual(
    entries,
  )
})

const shelves = ['rail:movies', 'item:movies-0-more', 'item:movies-0-0', 'item:movies-3-0', 'item:movies-3-4']

// The card is reset to 0, so movies-3-4 leads to movies-3-0 although both are drawn. home-hero is
// not registered, so the first content is taken, passing over the `-more` tile that comes before
// it.
test.each([
  { where: 'the shelf where the viewer was', lastContent: 'movies-3-4', content: 'item:movies-3-0' },
  { where: 'the first poster', lastContent: 'home-hero', content: 'item:movies-0-0' },
])('Movies is entered at $where', ({ lastContent, content }) => {
  expect(entriesFor({ shown: 'movies', registered: new Set(shelves), lastContent }).content).toBe(content)
})

// With a page on top the shelf rule is off, and the last tile itself is the entry.
test('a page over Movies is entered where it was left', () => {
  const registered = new Set(['item:shelf-0', 'item:shelf-9'])
  expect(entriesFor({ shown: 'movies', hasPage: true, registered, lastContent: 'shelf-9' }).content).toBe(
    'item:shelf-9',
  )
})

// The order of the home rows decides, not that of registration; within a row the earlier key
// stays, as only a smaller order replaces it.
test('Home is entered at its top row, though that came last', () => {
  const registered = new Set(['rail:home', 'item:home-nfl-401', 'item:home-added-movies-a', 'item:home-added-movies-b'])
  expect(entriesFor({ shown: 'home', registered, lastContent: null }).content).toBe('item:home-added-movies-a')
})
