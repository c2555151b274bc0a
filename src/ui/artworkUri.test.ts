/*
 * Pins what `artworkUri` repairs, passes through and refuses. The demo address keeps its space
 * because it returns before the repairs, while a web address gets %20; the scheme may be in
 * capitals and stays so.
 */
import { expect, test } from 'vitest'
import { artworkUri } from './artworkUri'

test.each([
  { what: 'a lost first letter and a space', text: 'ttps://a.b/my logo.png', uri: 'https://a.b/my%20logo.png' },
  { what: 'blanks around it', text: ' HTTP://a.b/x ', uri: 'HTTP://a.b/x' },
  { what: 'demo artwork', text: 'kavri-demo:poster?a=b c', uri: 'kavri-demo:poster?a=b c' },
  { what: 'an address without scheme', text: '//a.b/x.png', uri: undefined },
  { what: 'another scheme', text: 'ftp://a.b/x.png', uri: undefined },
  { what: 'no host', text: 'http:///x.png', uri: undefined },
  { what: 'nothing', text: undefined, uri: undefined },
])('artwork: $what', ({ text, uri }) => {
  expect(artworkUri(text)).toBe(uri)
})
