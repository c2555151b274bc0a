/*
 * Checks which names count as the product's own, and which wash colour comes out when a brand
 * record passes through `brandLook` and `washColor`.
 */
import { expect, test } from 'vitest'
import { brandLook } from '../theme/brandLook'
import { isKavri } from './isKavri'
import { washColor } from './washColor'

test.each([
  ['', true],
  [' KAVRI ', true],
  ['Kavri Plus', false],
])('the name "%s" is the product’s own: %s', (name, own) => {
  expect(isKavri(name)).toBe(own)
})

// A secondary colour wins over the main one.
test.each([
  { record: {}, wash: '#A9432C' },
  { record: { color: '#e8785a' }, wash: '#A9432C' },
  { record: { color: '#3366FF' }, wash: '#3366FF' },
  { record: { color: '#3366FF', secondaryColor: '#112233' }, wash: '#112233' },
])('$record washes the screen in $wash', ({ record, wash }) => {
  expect(washColor(brandLook(record))).toBe(wash)
})
