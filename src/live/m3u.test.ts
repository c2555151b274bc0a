/*
 * Puts playlist text through both parsers, whole and in pieces, and checks the channels that come
 * out. The cases cover names among odd attributes, lists edited by hand, cuts at random places,
 * text without a channel, and long lines that a careless pattern would take far too long over.
 */
import { expect, test } from 'vitest'
import { cpuMs } from '../../test/cpuTime'
import { sloppyPlaylist } from '../../test/servers/m3u'
import { piecesOf, randomPieces } from '../../test/servers/pieces'
import { TIMER_TURNS } from '../platform/ports/readTurns'
import { parseM3u, parseM3uPieces } from './m3u'
import type { Catalog } from './records'

const outline = ({ live }: Catalog) =>
  live.map(({ name, items }) => `${name}: ${items.map(item => item.name).join(', ')}`)

/**
 * A plain second entry follows, which shows that an odd line does not swallow the next one.
 */
const entry = (extinf: string) => `#EXTM3U\n${extinf}\nhttp://a.b/1\n#EXTINF:0,Last\nhttp://a.b/2`

// Where the attributes cannot be read to their end, the name starts after the last comma. In the
// second case tvg-id has no "=", so reading stops there and 'One, two' gives 'two'.
test.each([
  { what: 'a comma in a quoted value', extinf: '#EXTINF:-1 a="x, y" b=\'p, q\' c=1 ,One, two', name: 'One, two' },
  { what: 'an attribute without a value', extinf: '#EXTINF:-1 tvg-id group="1",One, two', name: 'two' },
  { what: 'a quote left open', extinf: '#EXTINF:-1 a="x,One', name: 'One' },
  { what: 'no duration', extinf: '#EXTINF:,One, two', name: 'two' },
  { what: 'a space before the comma', extinf: '#EXTINF: 12.5 ,One, two', name: 'One, two' },
  { what: 'a quote in the name', extinf: '#EXTINF:-1 a="b",The "One", two', name: 'The "One", two' },
])('the name after $what', ({ extinf, name }) => {
  expect(parseM3u(entry(extinf)).live[0]?.items.map(item => item.name)).toEqual([name, 'Last'])
})

test('a list edited by hand gives every channel that has a name and an address', async () => {
  const text = sloppyPlaylist('http://a.b')
  const catalog = await parseM3uPieces(piecesOf([text]), TIMER_TURNS)
  // Group names that differ only in case stay apart, and groups come in the order of their first
  // channel.
  expect(outline(catalog)).toEqual([
    'Live: Harbour One, Harbour Five, Harbour Seven, Harbour Eight',
    'news: Harbour Two',
    'News: Harbour Three, Harbour Four',
  ])
  expect(catalog.live[0]?.items[3]).toEqual({
    name: 'Harbour Eight',
    guideId: 'eight.example.tv',
    descriptor: { url: 'http://a.b/live/viewer/viewer/8.ts', live: true },
  })
  expect(parseM3u(text)).toEqual(catalog)
})

test('a list gives the same channels wherever its pieces end', async () => {
  // The tail of a line that is too long looks like an entry once the line is cut before it.
  const tooLong = `#EXTINF:-1,${'x'.repeat(65_600)}#EXTINF:-1,False channel\n`
  const text = `${sloppyPlaylist('http://a.b')}\n${tooLong}http://a.b/false\n#EXTINF:-1 group-title="18+",Last\r\nhttp://a.b/9`
  const whole = await parseM3uPieces(piecesOf([text]), TIMER_TURNS)
  expect(outline(whole).join()).not.toContain('False')
  expect(whole.live.at(-1)).toMatchObject({ name: '18+', adult: true })
  for (let seed = 1; seed <= 24; seed += 1) {
    // The size passed is 1,000, 10,000 or 100,000 by seed, below and above the 65,536 characters
    // that a line may have.
    expect(await parseM3uPieces(piecesOf(randomPieces(text, seed, 10 ** (3 + (seed % 3)))), TIMER_TURNS)).toEqual(whole)
  }
})

// In the last case there is no comma, so the name is empty, and an entry without a name is not
// taken.
test.each(['', '#EXTM3U', '#EXTINF:-1,No address', 'http://a.b/1', '#EXTINF:-1\nhttp://a.b/1'])(
  'no channels in %j',
  text => {
    expect(() => parseM3u(text)).toThrow(
      expect.objectContaining({ kind: 'parse', message: 'Playlist has no channels.' }),
    )
  },
)

test.each([' ', ' a=', " a='", ' a="b"', '1.', ' a=b', ','])(
  'a line full of %j takes no longer than another',
  async filling => {
    // Given whole, because the reader of pieces drops lines over 65,536 characters and would never
    // look into these.
    const playlist = `#EXTINF:-1${filling.repeat(200_000)}\nhttp://a.b/1\n#EXTINF:0,One\nhttp://a.b/2`
    expect(await cpuMs(() => parseM3u(playlist))).toBeLessThan(2000)
  },
)
