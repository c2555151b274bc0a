/*
 * Feeds the parsers of short guides, archives and series info with bodies as panels send them,
 * without any requests. Most cases pair one sound entry with several odd ones, to show that an odd
 * entry is dropped alone. Bodies that lack the expected structure must throw instead, so that a
 * failure is not taken for an empty answer.
 */
import { expect, test } from 'vitest'
import { catchUpFromBody, nowNextFromBody } from './listings'
import { listingText } from './listingText'
import { seriesDetailFromInfo } from './series'

const base64 = (text: string) => Buffer.from(text).toString('base64')

// Whether a text is Base64 is decided by decoding it. "News" decodes to bytes that are not UTF-8,
// and so stays a word. "QR==" gives 12 bits: eight make an A, and the four left over are 0001
// where an encoder leaves zeros, so it stays too.
test.each([
  { what: 'Base64 with accents', text: base64('Élodie & 日本'), plain: 'Élodie & 日本' },
  { what: 'Base64 without its fill', text: base64('News at').replace(/=+$/, ''), plain: 'News at' },
  { what: 'a plain word of the same letters', text: 'News', plain: 'News' },
  { what: 'one that stands for control characters', text: 'Film', plain: 'Film' },
  { what: 'Base64 with a line break', text: base64('A\nB'), plain: 'A\nB' },
  { what: 'bits left over that no encoder leaves', text: 'QR==', plain: 'QR==' },
  { what: 'plain text', text: ' Late news ', plain: 'Late news' },
  { what: 'Base64 of blanks', text: base64('  '), plain: undefined },
  { what: 'nothing', text: ' ', plain: undefined },
  { what: 'a number', text: 5, plain: undefined },
])('a title sent as $what', ({ text, plain }) => {
  expect(listingText(text)).toBe(plain)
})

// Now and next follow the panel's order, B then A, while the programmes are sorted by start. B
// would begin at 200, within A, so it is moved to A's end at 250. The number 1e999 overflows to
// Infinity and is no date.
test('the short guide names the first two listings and orders the rest', () => {
  const listing = (title: string, start: unknown, stop: unknown) => ({
    title,
    start_timestamp: start,
    stop_timestamp: stop,
  })
  const body = JSON.stringify({
    epg_listings: [
      listing('B', '200', '300'),
      listing('A', 100, 250),
      listing('No time', '', null),
      listing('No date', 400, '1e999'),
      listing('', 1, 2),
    ],
  })
  expect(nowNextFromBody(body)).toEqual({
    now: 'B',
    next: 'A',
    programmes: [
      { title: 'A', startMs: 100_000, endMs: 250_000 },
      { title: 'B', startMs: 250_000, endMs: 300_000 },
    ],
  })
  // An empty list is a valid answer with nothing on.
  expect(nowNextFromBody('{"epg_listings":[]}')).toEqual({ now: null, next: null })
  // Two of these are valid JSON, yet hold no list of listings, and fail with the same message.
  for (const broken of ['', 'null', '[]', '{"epg_listings":{}}']) {
    expect(() => nowNextFromBody(broken)).toThrow('Xtream short EPG was not JSON.')
  }
})

test('the archive lists what can be played again', () => {
  const listing = { title: 'Film', has_archive: '1', start: '2024-01-31 20:00:00', end: '2024-01-31 21:30' }
  // Each change spoils one thing: no archive, a start without seconds, a 30 February, an end equal
  // to the start, an empty title.
  const odd = [
    { has_archive: 0 },
    { start: '2024-01-31 20:00' },
    { start: '2024-02-30 20:00:00', end: '2024-03-02 20:00:00' },
    { end: '2024-01-31 20:00:00' },
    { title: '' },
  ].map(change => ({ ...listing, ...change }))
  // From 20:00 to 21:30 is 90 minutes, which leads the address, followed by the start. The slash
  // in the id is escaped.
  expect(catchUpFromBody(JSON.stringify({ epg_listings: [...odd, listing, null] }), '7/8', 'http://a.b/t/')).toEqual([
    { name: 'Film', descriptor: { url: 'http://a.b/t/90/2024-01-31:20-00/7%2F8.m3u8' } },
  ])
  // A listings field of false means an empty archive, whereas a body that is not JSON throws.
  expect(catchUpFromBody('{"epg_listings":false}', '7', '')).toEqual([])
  expect(() => catchUpFromBody('<html>', '7', '')).toThrow('Xtream archive was not JSON.')
})

test('a series lists its seasons in order, without what has no name or episodes', () => {
  const episode = {
    id: 5,
    title: 'Pilot',
    episode_num: '1',
    container_extension: 'mkv',
    info: { plot: 'x', duration_secs: 60, year: 1999 },
  }
  // Season 2 goes because its one episode has neither title nor number, and season x because it is
  // no list. A blank title with a number becomes "Episode 3", and a missing extension becomes mp4.
  const body = JSON.stringify({
    info: { name: ' Harbour ' },
    episodes: {
      10: [{ id: '6', title: ' ', episode_num: 3, info: [] }],
      2: [{ id: 7 }],
      3: [{ id: 8, title: 1984 }],
      1: [episode, { title: 'No id' }],
      x: 'none',
    },
  })
  expect(seriesDetailFromInfo(body, 'http://a.b/')).toEqual({
    name: 'Harbour',
    seasons: [
      {
        name: '1',
        episodes: [
          {
            id: '5',
            name: 'Pilot',
            episode: 1,
            metadata: { overview: 'x', runtimeMinutes: 1 },
            descriptor: { url: 'http://a.b/5.mkv' },
          },
        ],
      },
      { name: '3', episodes: [{ id: '8', name: '1984', descriptor: { url: 'http://a.b/8.mp4' } }] },
      { name: '10', episodes: [{ id: '6', name: 'Episode 3', episode: 3, descriptor: { url: 'http://a.b/6.mp4' } }] },
    ],
  })
  // Some panels turn every text of digits into a number.
  expect(seriesDetailFromInfo('{"info":{"name":24},"episodes":{}}', '').name).toBe('24')
  // Specials and the seasons after them without a gap come as a list.
  const specials = '{"info":{"name":"x"},"episodes":[[{"id":1,"title":"Making of"}],[{"id":2,"title":"Pilot"}]]}'
  // In a list the index names the season, so the specials become season 0.
  expect(seriesDetailFromInfo(specials, '').seasons.map(({ name }) => name)).toEqual(['0', '1'])
  // An empty list of episodes counts as not found, although the empty object above is accepted.
  for (const broken of ['{"episodes":{}}', '{"info":{"name":"x"},"episodes":[]}', 'null']) {
    expect(() => seriesDetailFromInfo(broken, '')).toThrow('Xtream series info was not found.')
  }
})
