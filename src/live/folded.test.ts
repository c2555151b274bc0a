/*
 * Pins the folded key down by example and checks that its two routes agree: the short one for
 * printable ASCII and the one through Unicode normalization for all other text.
 */
import { expect, test } from 'vitest'
import { normalizeSearchText } from '../catalog/search'
import { folded, foldsToWords } from './folded'

test.each([
  ["Don't Look Up", ' dont look up '],
  ['Don\u2019t Look Up', ' dont look up '],
  ['Ame\u0301lie', ' amelie '],
  ['Amélie', ' amelie '],
  ['Sci-Fi & Fantasy', ' sci fi fantasy '],
  ['ＡＢＣ', ' abc '],
  ['ﬁlm', ' film '],
  ['Rocky Ⅱ', ' rocky ii '],
  ['½', ' 1 2 '],
  ['İstanbul', ' istanbul '],
  ['Straße', ' straße '],
  ['ガンダム', ' カ ンタ ム '],
  ['', '  '],
  ['---', '  '],
  ['  Hello,   World!! ', ' hello world '],
])('%j folds to %j', (text, key) => {
  expect(folded(text)).toBe(key)
})

test('every printable ASCII character folds as the full rules say', () => {
  const ascii = Array.from({ length: 95 }, (_, i) => String.fromCharCode(32 + i))
  for (const character of ascii) {
    const name = `a${character}B`
    // A letter outside ASCII at the end sends the text the long way round.
    expect(folded(`${name}é`)).toBe(`${folded(name).trimEnd()}e `)
    // An apostrophe is the one printable ASCII character that foldsToWords turns down, so 94 of
    // the 95 names are held against normalizeSearchText.
    if (foldsToWords(name)) expect(folded(name)).toBe(` ${normalizeSearchText(name)} `)
  }
  expect(['Home Alone (1990)', "Don't Look Up", 'Amélie', 'a\tb'].map(foldsToWords)).toEqual([
    true,
    false,
    false,
    false,
  ])
})
