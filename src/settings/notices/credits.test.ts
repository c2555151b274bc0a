import { expect, test } from 'vitest'
import { CREDITS, paragraphsOf } from './credits'

test('a licence is cut at its blank lines, whatever they are made of', () => {
  // The line of blanks and a tab joins the line breaks round it into one cut. The closing breaks
  // leave an empty last piece, which is dropped.
  expect(paragraphsOf('  Title\n\n\n \t\none\ntwo  \n\nthree\n\f\nfour\n\n')).toEqual([
    '  Title',
    'one\ntwo',
    // A page break is no blank line: what it parts belongs together.
    'three\n\f\nfour',
  ])
})

test('the player’s and the symbols’ licences come first, and no work is named twice', () => {
  expect(CREDITS.slice(0, 2).map(({ name, license }) => `${name} · ${license}`)).toEqual([
    'FFmpeg · LGPL 2.1',
    'Lucide · ISC, MIT',
  ])
  // A set keeps equal names once, so a repeated name makes it smaller than the list.
  expect(new Set(CREDITS.map(({ name }) => name)).size).toBe(CREDITS.length)
  const [lgpl = ''] = CREDITS.map(({ text }) => text)
  expect([lgpl.length, paragraphsOf(lgpl).length]).toEqual([26_530, 76])
})
