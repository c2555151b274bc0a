/*
 * Checks how the form's texts become a source, above all what is taken from a pasted link and what
 * the typed fields override.
 */
import { expect, test } from 'vitest'
import { typedSource } from './typedSource'

/**
 * Spread first, so each case names just the fields it is about.
 */
const empty = { server: '', username: '', password: '', playlist: '' }
const pasted = 'http://tv.example:8080/get.php?username=anna&password=secret&type=m3u_plus'

// With no readable address the server is trimmed, but the user name keeps its spaces as typed.
test.each([
  {
    what: 'a pasted playlist link in place of the server',
    typed: { server: pasted },
    source: { baseUrl: 'http://tv.example:8080', username: 'anna', password: 'secret' },
  },
  {
    what: 'a typed username over the one in the link',
    typed: { server: pasted, username: 'jonas' },
    source: { baseUrl: 'http://tv.example:8080', username: 'jonas', password: 'secret' },
  },
  {
    what: 'a server that is no address',
    typed: { server: ' tv example ', username: ' anna ' },
    source: { baseUrl: 'tv example', username: ' anna ', password: '' },
  },
])('an Xtream login with $what', ({ typed, source }) => {
  expect(typedSource({ ...empty, kind: 'xtream', ...typed })).toEqual({ kind: 'xtream', ...source })
})

// A link without a scheme gets http, while one that has another scheme keeps it and loses just the
// outer spaces.
test.each([
  ['lists.example/tv.m3u', 'http://lists.example/tv.m3u'],
  [' ftp://lists.example/tv.m3u ', 'ftp://lists.example/tv.m3u'],
])('the playlist link %j', (playlist, sent) => {
  expect(typedSource({ ...empty, kind: 'm3u', playlist })).toEqual({ kind: 'm3u', playlist: sent })
})
