import { expect, test } from 'vitest'
import { playlistAddress, xtreamAddress } from './address'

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
