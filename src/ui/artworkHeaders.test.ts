/*
 * Checks that the headers go only with addresses under the proxy's prefix, path included, so the
 * same host alone is not enough. Without a proxy, even a matching address comes back bare.
 */
import { expect, test } from 'vitest'
import { artworkSource } from './artworkHeaders'

const proxy = { prefix: 'https://kavri.example/api/media/', headers: { 'X-Device-Secret': 'abc' } }

test.each([
  { what: 'a picture of the proxy', uri: 'https://kavri.example/api/media/poster/1', carries: true },
  { what: 'another path of that server', uri: 'https://kavri.example/logo.png', carries: false },
  { what: 'another server', uri: 'https://images.example/api/media/poster/1', carries: false },
])('$what carries the device secret: $carries', ({ uri, carries }) => {
  expect(artworkSource(uri, proxy)).toEqual(carries ? { uri, headers: proxy.headers } : { uri })
  expect(artworkSource(uri, null)).toEqual({ uri })
})
