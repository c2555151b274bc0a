/*
 * Checks the short names given to server logins and playlists: the host where the text is a web
 * address, otherwise a fixed word for the kind.
 */
import { expect, test } from 'vitest'
import type { Source } from '../../live/records'
import { sourceLabel } from './sourceLabel'

const m3u = (playlist: string): Source => ({ kind: 'm3u', playlist })
const xtream = (baseUrl: string): Source => ({ kind: 'xtream', baseUrl, username: 'anna', password: 'secret' })

// The link with a login has an "@" inside its password too, so the host must be taken after the
// last one.
test.each([
  { what: 'a server with a port', source: xtream('http://tv.example:8080/panel'), label: 'tv.example:8080' },
  { what: 'a server that is no address', source: xtream('my provider'), label: 'Xtream' },
  { what: 'a link', source: m3u(' HTTPS://lists.example?token=1'), label: 'lists.example' },
  { what: 'a link with a login in it', source: m3u('http://anna:p@ss@lists.example/tv.m3u'), label: 'lists.example' },
  { what: 'a pasted playlist', source: m3u('#EXTM3U\n#EXTINF:-1,One\nhttp://a.example/1'), label: 'Playlist' },
])('$what is called $label', ({ source, label }) => {
  expect(sourceLabel(source)).toBe(label)
})
