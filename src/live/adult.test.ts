import { expect, test } from 'vitest'
import { isAdultCategoryName } from './adult'

test.each([
  ['18+ Movies', true],
  ['Movies | +18', true],
  ['Movies 18 + HD', true],
  ['18+HD', true],
  ['U18+', false],
  ['Ж18+', false],
  ['180+', false],
  ['+180', false],
  ['+18s', false],
  ['18+5', false],
  ['18+ 5', false],
  ['XXX', true],
  ["Adult's Only", true],
  ['Für ADULTS', true],
  ['Adultos', false],
  ['Adult-Swim', false],
  ['Adult Swim Adult Swim', false],
  ['Adult Swim & Adult', true],
  ['', false],
])('%s: %s', (name, adult) => {
  expect(isAdultCategoryName(name)).toBe(adult)
})
