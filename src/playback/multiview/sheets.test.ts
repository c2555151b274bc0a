/*
 * Checks the logic behind the multiview sheets without drawing any: which overlay follows an
 * event, which categories the picker offers, and how the use of connections is worded. The overlay
 * cases go through one pure function that takes the present overlay and an event, so each row
 * stands alone.
 */
import { expect, test } from 'vitest'
import { connectionLimitWords } from './connectionLimitWords'
import type { ConnectionBudget, MultiviewChannel } from './model'
import { type MultiviewOverlay, type OverlayEvent, overlayAfter } from './overlay'
import { connectionWords, pickerCategories } from './pickerLists'

const channel: MultiviewChannel = { id: '1', name: 'One', adult: false, descriptor: { url: 'one', live: true } }
const picked = (budget: ConnectionBudget): OverlayEvent => ({ kind: 'picked', channel, budget })
/**
 * The two budgets decide what a pick leads to: FREE closes the picker, FULL brings up the limit
 * sheet.
 */
const FULL = picked({ allowed: false, used: 2, limit: 2 })
const FREE = picked({ allowed: true, used: 1, limit: 2 })

const none: MultiviewOverlay = { kind: 'none' }
const add: MultiviewOverlay = { kind: 'picker', purpose: { mode: 'add' } }
const swap: MultiviewOverlay = { kind: 'picker', purpose: { mode: 'swap', slotId: 'slot-2' } }
const actions: MultiviewOverlay = { kind: 'actions', slotId: 'slot-2' }
/**
 * It carries the purpose of the picker it came from, so that going back reopens the same swap for
 * slot-2.
 */
const limit: MultiviewOverlay = { kind: 'limit', purpose: swap.purpose, channel, used: 2, limit: 2 }

test.each<[MultiviewOverlay, OverlayEvent, MultiviewOverlay]>([
  [none, { kind: 'add' }, add],
  [none, { kind: 'tile', slotId: 'slot-2' }, actions],
  [actions, { kind: 'swap' }, swap],
  [actions, { kind: 'back' }, none],
  [add, FREE, none],
  [swap, FULL, limit],
  // The second press of an impatient thumb.
  [none, FULL, none],
  [limit, { kind: 'back' }, swap],
  [limit, { kind: 'done' }, none],
])('%j and %j: %j', (overlay, event, next) => {
  expect(overlayAfter(overlay, event)).toEqual(next)
})

test('the picker lists what the viewer may see, favourites first', () => {
  const categories = [
    { name: 'News', size: 3 },
    { name: 'Gone', size: 0 },
    { name: 'Late', size: 2, adult: true as const },
  ]
  const names = (favorites: number, unlocked: boolean) =>
    pickerCategories(favorites, categories, unlocked).map(({ index, name }) => `${index} ${name}`)
  // Late is for adults and still locked, Gone is empty, and without favourites there is no row for
  // them.
  expect(names(0, false)).toEqual(['0 News'])
  // The index is the place in the full list, not among the rows shown: Late keeps 2 although Gone
  // is left out. Favourites, which have no place there, get -1.
  expect(names(1, true)).toEqual(['-1 Favorites', '0 News', '2 Late'])
})

test('numbers of streams read well', () => {
  const slots = [{ id: 'slot-1', status: 'playing' as const, channel: { ...channel, sourceKey: 'own' } }]
  // The noun follows the limit, not the number in use. With no known limit, as in the last case, a
  // prompt takes the place of the count.
  expect(connectionWords(slots, 'own', 1)).toBe('1 of 1 connection in use on this source')
  expect(connectionWords(slots, 'own', 3)).toBe('1 of 3 connections in use on this source')
  expect(connectionWords(slots, 'own', null)).toBe('Pick a live channel')
  expect(connectionLimitWords('One', 1, 1)).toBe(
    'This source allows 1 stream at a time (1 active). Opening One alongside your current stream may interrupt playback.',
  )
  expect(connectionLimitWords('One', 2, 2)).toContain('2 streams at a time (2 active)')
})
