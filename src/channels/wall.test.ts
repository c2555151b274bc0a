/*
 * Pins the layout on both sides of the change after 50 tiles, and holds each count up to 400 to
 * the height limit of 600.
 */
import { expect, test } from 'vitest'
import { heightOf, wallOf } from './wall'

test.each([
  { tiles: 8, columns: 8, width: 148 },
  { tiles: 50, columns: 10, width: 148 },
  { tiles: 51, columns: 14, width: 104 },
])('$tiles tiles stand in $columns columns', ({ tiles, ...wall }) => {
  expect(wallOf(tiles)).toMatchObject(wall)
})

test('however many there are, the button under them stays on the screen', () => {
  for (let tiles = 0; tiles <= 400; tiles++) expect(heightOf(wallOf(tiles), tiles)).toBeLessThanOrEqual(600)
})
