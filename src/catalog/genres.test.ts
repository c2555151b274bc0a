import { expect, test } from 'vitest'
import { categoryGenreBits, FUN, genreBits, genreLabels, HORROR_BIT } from './genres'

test.each([
  [[], 0],
  [['Action & Adventure'], 1],
  [['Sci-Fi & Fantasy'], 2064],
  [['Kids', 'Animation'], 192],
  [["Children's"], 128],
  [['Romantic Comedy'], 514],
  [['Stand-Up'], 2],
  [['Warrior'], 0],
  [['Docu-Series'], 0],
  // An alias never matches across two names.
  [['Sci', 'Fi'], 0],
  [['Horror'], HORROR_BIT],
])('%j selects %i', (names, bits) => {
  expect(genreBits(names)).toBe(bits)
})

test('category names select genres, and labels keep the order of the table', () => {
  expect(categoryGenreBits('War & Politics')).toBe(8192)
  expect(genreLabels(['Mystery', 'Comedy'])).toEqual(['Comedy', 'Thriller'])
})

test.each([
  ['80s Rewind', { year: 1989 }, true],
  ['80s Rewind', {}, false],
  ['New This Year', { year: 2026 }, true],
  ['Under 90 Minutes', { runtimeMinutes: 90 }, true],
  ['Under 90 Minutes', { runtimeMinutes: 0 }, false],
  ['Random Pick', {}, true],
])('%s with %j: %s', (label, metadata, taken) => {
  expect(FUN.find(rule => rule.label === label)?.matches({ metadata }, 2026)).toBe(taken)
})
