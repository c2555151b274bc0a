/*
 * Checks the arithmetic of the grid: how many titles are read ahead, how many columns fit, and
 * which row objects survive when titles arrive.
 */
import { expect, test } from 'vitest'
import { u } from '../../ui/theme/layout'
import { columnsFor, gridRows, titlesWanted } from './grid'

// With 6 columns and 36 titles wanted, more are asked for from index 24. Index 100 is in row 16,
// so (16 + 1 + 2) * 6 = 114.
test.each([
  { at: 'its opening', before: 0, index: null, wanted: 36 },
  { at: 'the last poster that needs no more', before: 36, index: 23, wanted: 36 },
  { at: 'the first poster of the last two rows', before: 36, index: 24, wanted: 72 },
  { at: 'a poster far down that a page leads back to', before: 0, index: 100, wanted: 114 },
])('reads ahead of the focus: at $at', ({ before, index, wanted }) => {
  expect(titlesWanted(before, index, 6)).toBe(wanted)
})

test('has at least one column', () => {
  expect([columnsFor(u(1824)), columnsFor(u(100))]).toEqual([6, 1])
})

// Row 1 grows from [c] to [c, d], so it has to be a new object.
test('rows stay the same while more titles arrive', () => {
  const items = ['a', 'b', 'c', 'd', 'e'].map(name => ({ name, seriesId: name }))
  const before = gridRows(items.slice(0, 3), 2, [])
  const after = gridRows(items, 2, before)
  expect(after.map(({ items: row }) => row.length)).toEqual([2, 2, 1])
  expect([after[0] === before[0], after[1] === before[1]]).toEqual([true, false])
})
