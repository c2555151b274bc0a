import { expect, test } from 'vitest'
import { parseMediaUrl, titleUrl } from './titleUrl'

test('ids with separators of their own come back from the address', () => {
  const url = titleUrl('plex:abc', '12/3')
  expect(url).toBe('kavri-media://plex%3Aabc/12%2F3')
  expect(parseMediaUrl(url)).toEqual({ connectionId: 'plex:abc', itemId: '12/3' })
})

test.each(['https://a/b', 'kavri-media://a', 'kavri-media://a/b/c', 'kavri-media://a/%E0%A4%A'])(
  '%s names no title',
  url => expect(parseMediaUrl(url)).toBeNull(),
)
