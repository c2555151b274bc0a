/*
 * Covers the search text, the ranks and the hits built from them. The order of hits depends on
 * both rank and catalogue order, and what is found on whether adult content is unlocked.
 */
import { expect, test } from 'vitest'
import type { Category, Playable } from '../live/records'
import { findEntries, liveEntries, normalizeSearchText, searchRank } from './search'

// The typographic apostrophe isn't ASCII, so it stays inside its word, while the plain one splits
// it. Wide and non-breaking spaces separate words like any other space.
test.each([
  ['Élodie', 'elodie'],
  ['Sky-Fox: The Return', 'sky fox the return'],
  ["Don't Stop", 'don t stop'],
  ['Don\u2019t Stop', 'don\u2019t stop'],
  ['\u3000Hello,\u00a0 World!! ', 'hello world'],
  [' -- !', ''],
])('%j is searched as %j', (text, words) => {
  expect(normalizeSearchText(text)).toBe(words)
})

test.each([
  ['sky fox', 'sky', 0],
  ['sky fox', 'fox', 1],
  ['sky fox', 'ky', 2],
  ['the station', 'station the', 1],
])('%j ranks under %j at %i', (words, query, rank) => {
  expect(searchRank(words, query)).toBe(rank)
})

/**
 * Entries are keyed by address, so channels with different names stay apart here.
 */
function channel(name: string, url = `http://tv.example/${name}`): Playable {
  return { name, descriptor: { kind: 'live', url } as unknown as Playable['descriptor'] }
}

function category(name: string, items: Playable[], adult?: true): Category<Playable> {
  return adult ? { name, items, adult } : { name, items }
}

test('better ranks come first, each in catalogue order, up to the limit', () => {
  // Ten names begin with the query and forty hold it inside a word; the limit leaves all ten and
  // the first thirty of the others.
  const items = Array.from({ length: 50 }, (_, i) => channel(i % 5 === 4 ? `news ${i}` : `xnews ${i}`))
  const names = findEntries(liveEntries([category('All', items)]), 'news', false).map(hit => hit.item.name)
  expect(names).toHaveLength(40)
  expect(names.slice(0, 11)).toEqual([
    ...items.filter(item => item.name.startsWith('news')).map(i => i.name),
    'xnews 0',
  ])
})

test('a channel listed for adults only is found while unlocked only', () => {
  // One channel in two categories makes one entry that is both adult and plain, so it is found
  // while locked too, and marked adult once unlocked.
  const both = channel('Late both')
  const entries = liveEntries([category('Night', [both, channel('Late night')], true), category('All', [both])])
  const found = (unlocked: boolean) => findEntries(entries, 'late', unlocked).map(hit => [hit.item.name, hit.adult])
  expect(found(false)).toEqual([['Late both', false]])
  expect(found(true)).toEqual([
    ['Late both', true],
    ['Late night', true],
  ])
})
