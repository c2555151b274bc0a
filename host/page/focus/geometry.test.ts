/*
 * Checks which box `nearest` picks for an arrow pressed on one fixed source box, and that it reads
 * no more groups than it has to. The table's cases each run under two groupings of the same boxes,
 * which must agree. A separate test logs the reads of whole rows.
 */
import { expect, test } from 'vitest'
import { type Direction, nearest } from './geometry'

const box = (name: string, left: number, top: number, width = 100, height = 100) => ({
  name,
  frame: { left, top, right: left + width, bottom: top + height },
})

/**
 * Covers 300 to 400 on both axes; the coordinates in every case are to be read against that.
 */
const source = box('source', 300, 300)

type Case = { when: string; go: Direction; boxes: ReturnType<typeof box>[]; to: string | undefined }

// In the two "title" cases the title shares 10 pixels with the source's columns and starts 250
// away. The corner at 150 ends 50 + 100 = 150 away, before the title begins, so it may win; the
// taller one ends 80 + 200 = 280 away and may not.
test.each<Case>([
  { when: 'nothing lies that way', go: 'right', boxes: [box('behind', 0, 300)], to: undefined },
  { when: 'two lie in line', go: 'right', boxes: [box('far', 700, 300), box('near', 450, 300)], to: 'near' },
  {
    when: 'a nearer one is out of line',
    go: 'right',
    boxes: [box('near but above', 410, 190), box('in line', 900, 300)],
    to: 'in line',
  },
  {
    when: 'none is in line',
    go: 'down',
    boxes: [box('lower, closer across', 410, 600), box('higher, further across', 600, 420)],
    to: 'higher, further across',
  },
  {
    when: 'a row out of line comes first',
    go: 'up',
    boxes: [box('title', 0, 0, 310, 50), box('corner', 500, 150)],
    to: 'corner',
  },
  {
    when: 'one out of line reaches past what is in line',
    go: 'up',
    boxes: [box('title', 0, 0, 310, 50), box('corner', 500, 20, 100, 200)],
    to: 'title',
  },
  { when: 'two touch by a rounded pixel', go: 'down', boxes: [box('diagonal', 399, 400)], to: 'diagonal' },
  {
    when: 'a rounded pixel would put the wrong one in line',
    go: 'down',
    boxes: [box('touching', 399, 410), box('below', 300, 500)],
    to: 'below',
  },
  { when: 'the next row overlaps this one', go: 'down', boxes: [box('pulled up', 300, 380)], to: 'pulled up' },
  {
    when: 'a box of another height stands beside',
    go: 'down',
    boxes: [box('beside', 450, 300, 100, 200)],
    to: undefined,
  },
  { when: 'a box surrounds the source', go: 'down', boxes: [box('panel', 0, 0, 1000, 1000)], to: undefined },
  { when: 'a line without height leads on', go: 'up', boxes: [box('guide', 0, 100, 1000, 0)], to: 'guide' },
  {
    when: 'two are equally near',
    go: 'down',
    boxes: [box('first', 250, 500), box('second', 350, 500)],
    to: 'first',
  },
])('$go when $when: $to', ({ go, boxes, to }) => {
  expect(nearest(source.frame, go, [{ boxes: () => boxes }])?.name).toBe(to)
  // However they are grouped.
  const alone = boxes.map(each => ({ bounds: each.frame, boxes: () => [each] }))
  // Bounds bring sorting and skipping into play, which a single group without bounds never does.
  expect(nearest(source.frame, go, alone)?.name).toBe(to)
})

test('boxes that cannot be the nearest are not even read', () => {
  const read: string[] = []
  const row = (name: string, top: number) => ({
    bounds: { left: 0, top, right: 2000, bottom: top + 100 },
    boxes: () => {
      read.push(name)
      return [box(name, 300, top)]
    },
  })
  const rows = [row('far', 900), row('above', 100), row('next', 450), row('after', 600)]
  expect(nearest(source.frame, 'down', rows)?.name).toBe('next')
  // "above" doesn't reach below the source. "next" is 50 away and scores (4 × 50)² = 40000;
  // "after", at 200, scores at least 640000, so the search stops there.
  expect(read).toEqual(['next'])
})
