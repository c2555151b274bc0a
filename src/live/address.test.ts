import { expect, test } from 'vitest'
import { atSuccessor, isStreamOf, playlistAddress, withLogin, withoutPassword, xtreamAddress } from './address'
import type { Source } from './records'

test.each([
  { what: 'no scheme', text: ' tv.example.com/list.m3u?a=1 ', address: 'http://tv.example.com/list.m3u?a=1' },
  { what: 'an https address', text: 'https://tv.example.com/a', address: 'https://tv.example.com/a' },
  { what: 'localhost with a port', text: 'localhost:8080', address: 'http://localhost:8080' },
  { what: 'a bracketed address', text: '[::1]:80/a', address: 'http://[::1]:80/a' },
  { what: 'a single label', text: 'playlist', address: undefined },
  { what: 'a space inside', text: 'http://a.b/my list.m3u', address: undefined },
  { what: 'a pasted playlist', text: '#EXTM3U\nhttp://a.b/1.ts', address: undefined },
  { what: 'another scheme', text: 'ftp://a.b/x', address: undefined },
  { what: 'no host', text: 'http:///x', address: undefined },
  { what: 'nothing', text: ' ', address: undefined },
])('playlist: $what', ({ text, address }) => {
  expect(playlistAddress(text)).toBe(address)
})

test.each([
  {
    what: 'a pasted link brings its login',
    text: 'HTTP://user@Tv.example.com:8080/panel/player_api.php?username=a%40b+c&password=100%&username=other#x',
    address: { baseUrl: 'http://user@Tv.example.com:8080/panel', username: 'a@b+c', password: '100%' },
  },
  { what: 'end slashes', text: 'tv.example.com//GET.php//', address: { baseUrl: 'http://tv.example.com' } },
  { what: 'an empty first value', text: 'a.b?username=&username=x', address: { baseUrl: 'http://a.b' } },
  { what: 'only one script name goes', text: 'a.b/get.php/get.php', address: { baseUrl: 'http://a.b/get.php' } },
  { what: 'no address', text: 'my provider', address: undefined },
])('server: $what', ({ text, address }) => {
  expect(xtreamAddress(text)).toEqual(address)
})

const provider = {
  kind: 'xtream',
  baseUrl: 'http://tv.example:8080/panel',
  username: 'a@b',
  password: 'n/w $1',
} as const
const link = { kind: 'm3u', playlist: 'http://tv.example/get.php?username=ann&password=new&type=m3u' } as const

test.each<{ what: string; source: Source; kept: string; now: string }>([
  {
    what: 'a film of a server in a folder',
    source: provider,
    kept: 'http://tv.example:8080/panel/movie/a%40b/old%3F/7.mkv',
    now: 'http://tv.example:8080/panel/movie/a%40b/n%2Fw%20%241/7.mkv',
  },
  {
    what: "a programme of a channel's past, once kept under a password that reads as a folder",
    source: provider,
    kept: 'http://tv.example:8080/panel/timeshift/a%40b/live/60/2026-12-25:20-00/7.m3u8',
    now: 'http://tv.example:8080/panel/timeshift/a%40b/n%2Fw%20%241/60/2026-12-25:20-00/7.m3u8',
  },
  {
    what: 'a user named as a folder',
    source: { ...provider, baseUrl: 'tv.example', username: 'live', password: 'new' },
    kept: 'http://tv.example/live/live/old/7.ts',
    now: 'http://tv.example/live/live/new/7.ts',
  },
  {
    what: "a playlist's film, whose address names the port",
    source: link,
    kept: 'http://tv.example:80/movie/ann/old/7.mp4',
    now: 'http://tv.example:80/movie/ann/new/7.mp4',
  },
])('an address outlives its password: $what', ({ source, kept, now }) => {
  expect(withLogin(source, kept)).toBe(now)
  expect(withLogin(source, now)).toBe(now)
  expect(withoutPassword(kept)).toBe(withoutPassword(now))
  expect(withoutPassword(withoutPassword(kept))).toBe(withoutPassword(kept))
  expect(withLogin(source, withoutPassword(kept))).toBe(now)
})

test("a playlist's channel lies in no folder of its own, and only its source knows the password in it", () => {
  expect(withLogin(link, 'http://tv.example/ann/old/12')).toBe('http://tv.example/ann/new/12')
  expect(withoutPassword('http://tv.example/news/hd/12.ts')).toBe('http://tv.example/news/hd/12.ts')
})

test.each([
  { what: 'another port', source: provider, url: 'http://tv.example/panel/live/a%40b/old/7.ts' },
  { what: 'another user', source: provider, url: 'http://tv.example:8080/panel/live/joe/old/7.ts' },
  { what: 'another server', source: link, url: 'http://other.example/live/ann/old/7.ts' },
  {
    what: 'a playlist without a login',
    source: { kind: 'm3u', playlist: 'http://a.b/list' } as const,
    url: 'http://a.b/x/y/1',
  },
  { what: 'no address', source: provider, url: 'kavri-media://plex/7' },
])('no login goes to $what', ({ source, url }) => {
  expect(withLogin(source, url)).toBe(url)
  expect(isStreamOf(source, url)).toBe(false)
})

test('a provider’s film is found at the address to which the provider moved, and nobody else’s is', () => {
  const moved = { ...provider, baseUrl: 'https://new.example/', username: 'ann', password: 'p/w' }
  const film = 'http://tv.example:8080/panel/movie/a%40b/old/7.mkv'
  expect(atSuccessor(provider, moved, film)).toBe('https://new.example/movie/ann/p%2Fw/7.mkv')
  expect(atSuccessor(provider, moved, 'http://tv.example/7.mkv')).toBe('http://tv.example/7.mkv')
})
