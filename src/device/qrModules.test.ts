/*
 * Checks the outline drawn for a small hand-made grid, and the size and corner marks of a real
 * code.
 */
import { expect, test } from 'vitest'
import { qrModules, qrOutline } from './qrModules'

test('dark squares that touch are one piece, each a little larger than its place', () => {
  // Three squares in 30 units make a side of 10. The touching pair becomes one piece 2 × 10 + 0.5
  // = 20.5 wide; the gap in the last row splits it into two of 10.5.
  const outline = qrOutline(
    [
      [true, true, false],
      [false, false, false],
      [true, false, true],
    ],
    30,
  )
  expect(outline).toBe('M0 0h20.5v10.5h-20.5zM0 20h10.5v10.5h-10.5zM20 20h10.5v10.5h-10.5z')
})

test('a site address fits the smallest code that holds it', () => {
  const modules = qrModules('http://127.0.0.1:4321')
  expect(modules).toHaveLength(25)
  // The three corner marks by which a camera finds the code.
  for (const [row, column] of [
    [0, 0],
    [0, 18],
    [18, 0],
  ] as const) {
    // Reads downwards through the middle of each 7 by 7 mark: dark rim, light ring, three dark of
    // the core, ring, rim. The far marks start at 25 - 7 = 18.
    expect(modules.slice(row, row + 7).map(line => line[column + 3])).toEqual([
      true,
      false,
      true,
      true,
      true,
      false,
      true,
    ])
  }
})
