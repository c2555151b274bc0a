/*
 * Checks what guides do to a provider's listing: descriptions are cut to 320 characters, and
 * programmes are sorted and freed of overlaps. Each table gives an input beside its whole expected
 * result.
 */
import { expect, test } from 'vitest'
import { guideProgramme, orderedProgrammes } from './programmes'

// The space at index 100 is not past 160, so that cut falls at 320, in the middle of the run. The
// emoji fills units 319 and 320 and goes entirely rather than being halved.
test.each([
  { what: 'exactly the limit', text: 'a'.repeat(320), cut: 'a'.repeat(320) },
  { what: 'one more, no space to cut at', text: 'a'.repeat(321), cut: `${'a'.repeat(320)}…` },
  {
    what: 'spaces only near the start',
    text: `${'a'.repeat(100)} ${'b'.repeat(300)}`,
    cut: `${'a'.repeat(100)} ${'b'.repeat(219)}…`,
  },
  { what: 'an emoji at the limit', text: `${'a'.repeat(319)}😀b`, cut: `${'a'.repeat(319)}…` },
  { what: 'a late space after a comma', text: `${'a'.repeat(300)}., ${'b'.repeat(100)}`, cut: `${'a'.repeat(300)}…` },
  { what: 'runs of any white space', text: '\n one\u00a0\t two\u2003three ', cut: 'one two three' },
  { what: 'white space alone', text: ' \n\u00a0', cut: undefined },
])('description: $what', ({ text, cut }) => {
  const programme = guideProgramme('News', 1, 2, text)
  expect(programme.description).toBe(cut)
  // Reading a missing field gives undefined too, so only `in` shows that no empty key is left.
  expect('description' in programme).toBe(cut !== undefined)
})

test.each([
  { what: 'an overlap loses its head', given: ['a 10-11', 'b 10.5-12'], ordered: ['a 10-11', 'b 11-12'] },
  { what: 'a covered one goes', given: ['a 10-12', 'b 10.5-11.5'], ordered: ['a 10-12'] },
  {
    what: 'equal starts keep their order',
    given: ['a 10-11', 'b 10-12', 'c 9-10'],
    ordered: ['c 9-10', 'a 10-11', 'b 11-12'],
  },
])('ordered programmes: $what', ({ given, ordered }) => {
  const programmes = given.map(text => {
    const [title = '', span = ''] = text.split(' ')
    const [startMs = 0, endMs = 0] = span.split('-').map(Number)
    return { title, startMs, endMs }
  })
  expect(orderedProgrammes(programmes).map(p => `${p.title} ${p.startMs}-${p.endMs}`)).toEqual(ordered)
})
