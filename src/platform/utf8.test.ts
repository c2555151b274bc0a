/*
 * Checks the decoder against whole characters of one to four bytes and against broken sequences,
 * which have to give undefined and not a replacement character.
 */
import { expect, test } from 'vitest'
import { utf8Text } from './utf8'

test.each([
  { what: 'nothing', bytes: [], text: '' },
  { what: 'one to four bytes a character', bytes: [...Buffer.from('aé€🔞%')], text: 'aé€🔞%' },
  { what: 'a character cut off', bytes: [0xe2, 0x82], text: undefined },
  { what: 'a character written longer than it is', bytes: [0xc0, 0x80], text: undefined },
  { what: 'half of a pair', bytes: [0xed, 0xa0, 0x80], text: undefined },
])('reads $what', ({ bytes, text }) => {
  expect(utf8Text(bytes)).toBe(text)
})
