/*
 * Pins the layout down in two ways: exact rectangles for a screen of 1920 by 1080, then, for other
 * sizes, the rule that tiles stay inside the screen and apart.
 */
import { expect, test } from 'vitest'
import { computeMultiviewRects, type MultiviewLayout } from './rects'

test.each<[number, MultiviewLayout, string]>([
  [1, 'grid', '0,0,1920,1080'],
  [1, 'hero', '0,0,1920,1080'],
  [2, 'grid', '20,278,934,525 966,278,934,525'],
  [2, 'hero', '20,193,1233,694 1265,362,635,357'],
  [3, 'grid', '41,20,913,514 966,20,913,514 41,546,913,514'],
  [3, 'hero', '21,188,1252,704 1285,188,615,346 1285,546,615,346'],
  [4, 'grid', '41,20,913,514 966,20,913,514 41,546,913,514 966,546,913,514'],
  [4, 'hero', '20,178,1289,725 1321,39,579,326 1321,377,579,326 1321,715,579,326'],
  [0, 'grid', ''],
])('%i tiles, %s', (count, layout, expected) => {
  // Gap and margin stay at their defaults of 12 and 20. Two in a grid share 1920 - 40 - 12 = 1868,
  // so each is 934 wide and 525 high, and the top is (1080 - 525) / 2 = 277.5, rounded up to 278.
  const rects = computeMultiviewRects(count, layout, 1920, 1080)
  expect(rects.map(({ x, y, width, height }) => [x, y, width, height].join()).join(' ')).toBe(expected)
})

test('tiles never leave the screen nor lie over one another, whatever its size', () => {
  for (const [width, height] of [
    [1280, 720],
    [960, 540],
    [1366, 768],
    [3840, 2160],
    // A window that is no television's.
    [800, 600],
    [2560, 1080],
  ] as const) {
    for (const count of [1, 2, 3, 4]) {
      for (const layout of ['grid', 'hero'] as const) {
        const rects = computeMultiviewRects(count, layout, width, height, 8, 13)
        // Each pair is compared once, since a tile meets only those after it. The comparisons are
        // strict, so tiles that merely touch would pass.
        const overlaps = rects.flatMap((a, at) =>
          rects
            .slice(at + 1)
            .filter(b => a.x < b.x + b.width && b.x < a.x + a.width && a.y < b.y + b.height && b.y < a.y + a.height),
        )
        const outside = rects.filter(
          rect => rect.x < 0 || rect.y < 0 || rect.x + rect.width > width || rect.y + rect.height > height,
        )
        expect({ width, count, layout, overlaps, outside }).toEqual({ width, count, layout, overlaps: [], outside: [] })
      }
    }
  }
})
