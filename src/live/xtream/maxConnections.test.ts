/*
 * Checks that parseMaxConnections rounds numbers and numeric strings down, and gives undefined for
 * anything without a finite count of at least one.
 */
import { expect, test } from 'vitest'
import { parseMaxConnections } from './maxConnections'

test.each([
  [' 3 ', 3],
  [2.7, 2],
  ['0', undefined],
  ['', undefined],
  [null, undefined],
  [true, undefined],
  ['unlimited', undefined],
  [Number.POSITIVE_INFINITY, undefined],
])('%j: %j', (value, count) => {
  expect(parseMaxConnections(value)).toBe(count)
})
