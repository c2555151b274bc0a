/*
 * Runs the catalogue loader on the real request layer with a faked transport beneath it. The fake
 * answers by the action named in the address, so a test states just the lists it is about and the
 * others come back empty. The first tests check how rows become titles and categories. The later
 * ones check which bad answers fail the load and which merely leave a kind empty, since an empty
 * result would replace films that are already stored.
 */
import { expect, test } from 'vitest'
import { TIMER_TURNS } from '../../platform/ports/readTurns'
import type { CatalogLoading } from '../records'
import { createSourceRequests } from '../sourceHttp'
import { loadXtreamCatalog } from './catalog'

/**
 * Awkward on purpose: the scheme is in capitals, a script name follows the host, and the login
 * holds characters that must be escaped within a path.
 */
const source = { kind: 'xtream', baseUrl: 'HTTP://a.b:80/get.php', username: 'jo e@', password: "p/'w" } as const

/**
 * Keyed by the panel's action, such as get_vod_streams.
 */
type Answers = Record<string, unknown>

/** Lists by action, as values, as texts, or as texts with a status. */
function load(answers: Answers, liveExtension: 'ts' | 'm3u8' = 'ts', loading?: CatalogLoading) {
  // Just the transport is faked, so statuses and bodies pass through the same reading as in the
  // app.
  const requests = createSourceRequests({
    async get(url) {
      // An action without an answer gets an empty list, which loads as a kind without titles and
      // not as a failure.
      const answer = answers[/action=(\w+)/.exec(url)?.[1] ?? ''] ?? []
      // A string goes out untouched, so that a test can send prose or JSON that breaks off.
      if (typeof answer === 'string') return { status: 200, body: answer }
      const { status, body } = answer as { status?: number; body?: string }
      // An empty body counts as given, so the check is against undefined. A list or an object
      // without a status is sent as JSON under 200.
      return status && body !== undefined ? { status, body } : { status: 200, body: JSON.stringify(answer) }
    },
  })
  // Without `loading` no kind counts as known, as for a new account.
  return loadXtreamCatalog(requests, source, { liveExtension }, TIMER_TURNS, loading)
}

// Ids are matched as texts, so category 2 finds the row that says '2'. Category 3 goes because its
// one row has a blank name, and category 4 because it has no rows. The rows without an id, with
// the unlisted category 99 and the null are passed over.
test('builds channels under the categories that the provider lists', async () => {
  const { live } = await load(
    {
      get_live_categories: [
        { category_id: 2, category_name: ' News ' },
        { category_id: '1', category_name: '' },
        { category_id: '3', category_name: 'Without names' },
        { category_id: '4', category_name: 'Empty' },
      ],
      get_live_streams: [
        {
          stream_id: 7,
          name: ' One ',
          category_id: '2',
          stream_icon: 'ttps://a.b/c d',
          epg_channel_id: ' one ',
          plot: 'x',
        },
        { stream_id: '8', name: 'Two', category_id: 1, is_adult: '1', epg_channel_id: 101 },
        { stream_id: 9, name: ' ', category_id: '3' },
        { name: 'No id', category_id: '1' },
        { stream_id: 10, name: 'Unlisted', category_id: '99' },
        null,
      ],
    },
    'm3u8',
  )
  // encodeURIComponent turns the slash of the password into %2F, which keeps it one path segment,
  // and leaves the apostrophe as it is.
  const folder = "http://a.b:80/live/jo%20e%40/p%2F'w"
  // One row with is_adult marks its whole category, and a blank category name falls back to
  // "Live". The numeric guide id 101 comes out as text.
  expect(live).toEqual([
    {
      name: 'News',
      items: [
        {
          id: '7',
          name: 'One',
          descriptor: { url: `${folder}/7.m3u8`, live: true },
          artworkUrl: 'https://a.b/c%20d',
          guideId: 'one',
        },
      ],
    },
    {
      name: 'Live',
      adult: true,
      items: [{ id: '8', name: 'Two', descriptor: { url: `${folder}/8.m3u8`, live: true }, guideId: '101' }],
    },
  ])
})

// Limits show in the numbers: 1300 letters of plot are cut to 1200, and 90 seconds, one and a half
// minutes, become 2. Facts that are all unusable leave no metadata at all instead of an empty
// object.
test.each([
  {
    what: 'all facts',
    row: {
      year: '1999',
      plot: ` ${'x'.repeat(1300)}`,
      genre: 'A, B/ |C',
      backdrop_path: ['http://a.b/1', 'x'],
      duration_secs: '90',
      youtube_trailer: 'a1B2c3D4e5F',
    },
    metadata: {
      year: 1999,
      overview: 'x'.repeat(1200),
      genres: ['A', 'B', 'C'],
      backdropUrl: 'http://a.b/1',
      runtimeMinutes: 2,
      trailerId: 'a1B2c3D4e5F',
    },
  },
  { what: 'a date for a year', row: { releaseDate: '2020-05-01' }, metadata: { year: 2020 } },
  {
    what: 'nothing usable',
    row: { year: '0', plot: ' ', genre: ',', backdrop_path: [], duration_secs: 0, youtube_trailer: '' },
    metadata: undefined,
  },
])('a film with $what', async ({ row, metadata }) => {
  // The extension is padded to show that it is trimmed before it ends the address.
  const { vod } = await load({
    get_vod_categories: [{ category_id: 1, category_name: 'Films' }],
    get_vod_streams: [{ stream_id: 1, name: 'Film', category_id: 1, container_extension: ' mkv ', ...row }],
  })
  const film = vod[0]?.items[0]
  expect(film?.metadata).toEqual(metadata)
  expect(film?.descriptor).toEqual({ url: "http://a.b:80/movie/jo%20e%40/p%2F'w/1.mkv" })
})

// nameField turns numbers into texts first; read as plain text fields, both names would be missing
// and the film dropped.
test('a film named by a number stays in the library', async () => {
  const { vod } = await load({
    get_vod_categories: [{ category_id: 1, category_name: 90 }],
    get_vod_streams: [{ stream_id: 1, name: 1917, category_id: 1 }],
  })
  expect([vod[0]?.name, vod[0]?.items[0]?.name]).toEqual(['90', '1917'])
})

/**
 * The smallest library with one film. The later tests spread their answers over it, so that one
 * list at a time goes wrong.
 */
const films = {
  get_vod_categories: [{ category_id: 1 }],
  get_vod_streams: [{ stream_id: 1, name: 'Film', category_id: 1 }],
}
const busy = (status: number, body: string) => ({ status, body })

// The four gateway statuses fail the load for every kind, whichever of its two lists they hit. The
// reason is read from the body, and stays undefined where the body is a page or JSON.
test.each([
  { what: 'busy for the films', answers: { get_vod_streams: busy(503, '<html>\n</html>') }, reason: undefined },
  {
    what: 'busy for the categories',
    answers: { get_vod_categories: busy(429, 'upstream timed out') },
    reason: 'timeout',
  },
  { what: 'busy with JSON', answers: { get_series: busy(504, '{"error":"busy"}') }, reason: undefined },
  { what: 'busy for the channels', answers: { get_live_streams: busy(502, 'connection refused') }, reason: 'refused' },
])('a panel that is $what fails rather than emptying the library', async ({ answers, reason }) => {
  // The error is caught as a value. Should the load succeed, the catalogue has neither kind nor
  // reason, and the comparison still fails.
  const failure = await load({ ...films, ...answers }).catch(error => error)
  expect([failure.kind, failure.reason]).toEqual(['network', reason])
})

// The body is judged before the status: a proper list counts even under 503. A 404 or an object in
// place of a list means an account without films.
test.each([
  {
    what: 'a list under a busy status',
    answers: { get_vod_streams: busy(503, JSON.stringify(films.get_vod_streams)) },
    count: 1,
  },
  { what: 'no list under another status', answers: { get_vod_streams: busy(404, 'Not found') }, count: 0 },
  { what: 'an object for the categories', answers: { get_vod_categories: {} }, count: 0 },
])('$what: $count films', async ({ answers, count }) => {
  const { vod } = await load({ ...films, ...answers })
  expect(vod.flatMap(({ items }) => items)).toHaveLength(count)
})

// A status from 500 up, or a body that starts with a bracket but is no full list, counts as a
// fault. Words or a page under 404 do not, so they mean "none" even where films were known.
test.each([
  { what: 'a failed script', answers: { get_vod_streams: busy(500, '') }, known: 'network' },
  { what: 'a failed script for the categories', answers: { get_vod_categories: busy(500, '{}') }, known: 'network' },
  { what: 'a list that breaks off', answers: { get_vod_streams: '[{"stream_id":1,"name":"Fi' }, known: 'network' },
  { what: 'words', answers: { get_vod_streams: 'No package' }, known: 'none' },
  { what: 'a page', answers: { get_vod_streams: busy(404, '<html>') }, known: 'none' },
])('$what in place of the films: $known where there were some, none for a new account', async ({ answers, known }) => {
  // Loads the same answers with and without known films. The second handler of `then` turns a
  // rejection into its error kind, so all outcomes compare as words.
  const outcome = (isKnown: boolean) =>
    load({ ...films, ...answers }, 'ts', { isKnown: kind => isKnown && kind === 'vod' }).then(
      ({ vod }) => (vod.length === 0 ? 'none' : 'films'),
      error => error.kind,
    )
  expect([await outcome(true), await outcome(false)]).toEqual([known, 'none'])
})
