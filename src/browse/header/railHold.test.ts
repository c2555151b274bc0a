/*
 * Checks that the hold passes straight from tab to tab, and that unsubscribing during a pending
 * release clears it.
 */
import { expect, test, vi } from 'vitest'
import { createRailHold } from './railHold'

/**
 * This timer is set after the release's, so awaiting it lets the release run first.
 */
const turn = () => new Promise(resolve => setTimeout(resolve, 1))

test('a move between tabs never passes through a moment without a holder', async () => {
  const hold = createRailHold()
  const seen = vi.fn()
  hold.take('home')
  // Subscribing after the first take keeps 'home' out of the recorded calls.
  hold.subscribe(() => seen(hold.get()))
  hold.drop('home')
  hold.take('live')
  await turn()
  expect(seen.mock.calls).toEqual([['live']])
  hold.drop('live')
  await turn()
  expect(seen.mock.calls).toEqual([['live'], [null]])
})

test('a rail that goes away while letting go leaves no holder behind', () => {
  const hold = createRailHold()
  const stop = hold.subscribe(() => {})
  hold.take('home')
  hold.drop('home')
  stop()
  expect(hold.get()).toBeNull()
})
