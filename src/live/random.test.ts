/*
 * Pins the seeded sequence to a second calculation, since a changed number would reorder whatever
 * was shuffled before, and checks that shuffling is repeatable and works on a copy.
 */
import { expect, test } from 'vitest'
import { random, shuffled } from './random'

test('a seed always gives the sequence that stored schedules were made with', () => {
  // FNV-1a over UTF-16 units into Mulberry32, worked out with big integers.
  const M = 2n ** 32n
  const seed = 'kavri 📺 é'
  let state = 2166136261n
  for (let i = 0; i < seed.length; i++) state = ((state ^ BigInt(seed.charCodeAt(i))) * 16777619n) % M
  const next = random(seed)
  for (let i = 0; i < 1000; i++) {
    state = (state + 1831565813n) % M
    // BigInt never overflows, so products and sums are reduced modulo 2^32 by hand, where
    // Math.imul wraps by itself.
    let t = ((state ^ (state >> 15n)) * (state | 1n)) % M
    t ^= (t + (((t ^ (t >> 7n)) * (t | 61n)) % M)) % M
    expect(next()).toBe(Number(t ^ (t >> 14n)) / 2 ** 32)
  }
})

test('a shuffle keeps every item and leaves the given list alone', () => {
  const items = Array.from({ length: 50 }, (_, i) => i)
  const mixed = shuffled(items, 'a')
  expect(mixed).toEqual(shuffled(items, 'a'))
  expect(mixed).not.toEqual(shuffled(items, 'b'))
  expect([...mixed].sort((a, b) => a - b)).toEqual(items)
  expect(items[0]).toBe(0)
  expect(shuffled([], 'a')).toEqual([])
})
