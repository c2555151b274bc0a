/*
 * Pins the limit of `marqueeRun`: one unit too wide still counts as fitting, two take 50 ms.
 */
import { expect, test } from 'vitest'
import { marqueeRun } from './marquee'

test.each([
  { overflow: -20, run: undefined },
  { overflow: 1, run: undefined },
  { overflow: 2, run: { distance: 2, durationMs: 50 } },
])('a text $overflow wider than its box', ({ overflow, run }) => {
  expect(marqueeRun(300 + overflow, 300)).toEqual(run)
})
