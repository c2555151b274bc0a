/*
 * Checks that credentials leave artwork addresses while the rest of the address stays valid, both
 * for a lone address and inside JSON text.
 */
import { expect, test } from 'vitest'
import { sealed, withoutToken } from './credentials'

// In the fourth row the match is "&api_key=t&ApiKey=t&". As h follows, its leading & is put back,
// giving w=1&h=2.
test.each([
  ['http://s/a?X-Plex-Token=t', 'http://s/a'],
  ['http://s/a?w=1&X-Plex-Token=t', 'http://s/a?w=1'],
  ['http://s/a?X-Plex-Token=t&w=1', 'http://s/a?w=1'],
  ['http://s/a?w=1&api_key=t&ApiKey=t&h=2#f', 'http://s/a?w=1&h=2#f'],
  ['http://s/a?api_key=t&ApiKey=t#f', 'http://s/a#f'],
  ['http://s/a?w=1&api_key=t&', 'http://s/a?w=1'],
  ['http://s/a?url=%2Fb&api_key=t&x=1&ApiKey=u', 'http://s/a?url=%2Fb&x=1'],
  ['http://s/a?my_api_key=t', 'http://s/a?my_api_key=t'],
])('%s is stored as %s', (address, stored) => {
  expect(withoutToken(address)).toBe(stored)
  // Quotes, ampersands and question marks in ordinary text must survive, and nested addresses must
  // be found.
  const record = { title: 'A "b" & c?', artworkUrl: address, next: { backdropUrl: address, text: 'd?' } }
  const expected = { title: 'A "b" & c?', artworkUrl: stored, next: { backdropUrl: stored, text: 'd?' } }
  expect(JSON.parse(sealed(JSON.stringify(record)))).toEqual(expected)
})

test('a value that holds a quote goes whole', () => {
  // In JSON the quote and the backslash are escaped, so the value must not be taken to end at the
  // escaped quote.
  expect(sealed(JSON.stringify('http://s/a?api_key=se"cr\\et&w=1'))).toBe('"http://s/a?w=1"')
})
