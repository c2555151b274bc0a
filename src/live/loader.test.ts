/*
 * Runs the loader against a panel and a playlist server that start once and serve the whole run,
 * with hand-made http objects where a certain failure or an exact list of requests is wanted. A
 * case picks its scenario through the address, so the servers stay as they are between tests.
 * Catalogs are mostly judged by their number of titles, errors by some of their fields. Later
 * tests take one loader through several calls, since it remembers logins.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type M3uScenario, startM3u } from '../../test/servers/m3u'
import { nodeHttp } from '../../test/servers/nodeHttp'
import { piecesOf } from '../../test/servers/pieces'
import { startXtream, type XtreamScenario } from '../../test/servers/xtream'
import { createSourceLoader } from './loader'
import type { Catalog, CatalogKind, Source } from './records'

/**
 * The panel's clock stands still here, so guide times and archive addresses come out the same on
 * each run. Months count from zero: 5 is June.
 */
const NOW = Date.UTC(2024, 5, 3, 10, 10)
const size = { channels: 60, films: 40, series: 12, days: 2 }
let xtream: Awaited<ReturnType<typeof startXtream>>
let m3u: Awaited<ReturnType<typeof startM3u>>

beforeAll(async () => {
  xtream = await startXtream({ size, now: () => NOW })
  m3u = await startM3u({ channels: 60 })
})
afterAll(async () => {
  await xtream.close()
  await m3u.close()
})

/**
 * Without 'household' in the address, replace would change nothing and each case would run against
 * the same scenario.
 */
const xtreamSource = (scenario: XtreamScenario): Source => ({
  ...xtream.source,
  baseUrl: xtream.source.baseUrl.replace('household', scenario),
})
const m3uSource = (scenario: M3uScenario): Source => ({
  kind: 'm3u',
  playlist: m3u.source.playlist.replace('household', scenario),
})

const titles = (catalog: Catalog) =>
  [catalog.live, catalog.vod, catalog.series].map(kind => kind.reduce((sum, { items }) => sum + items.length, 0))

const unreachable = { kind: 'network', message: expect.stringContaining('could not be reached') }
/**
 * A case has either titles or an error. 'odd-films' loses only its films and keeps the other 72
 * titles, while 'films-down' fails the whole catalog.
 */
const xtreamCases: { scenario: XtreamScenario; titles?: number[]; error?: object }[] = [
  { scenario: 'household', titles: [60, 40, 12] },
  { scenario: 'hls-only', titles: [60, 40, 12] },
  { scenario: 'odd-films', titles: [60, 0, 12] },
  { scenario: 'wrong-login', error: { kind: 'auth', message: 'Xtream login was rejected.' } },
  { scenario: 'refused-login', error: { kind: 'auth' } },
  { scenario: 'maintenance', error: { ...unreachable, reason: 'timeout' } },
  { scenario: 'no-panel', error: { kind: 'parse', message: 'Xtream login response was not JSON.' } },
  { scenario: 'odd-categories', error: { kind: 'parse', message: 'Xtream catalog was not a list.' } },
  { scenario: 'films-down', error: unreachable },
  { scenario: 'cut-off-categories', error: unreachable },
  { scenario: 'cut-off-channels', error: unreachable },
]

test.each(xtreamCases)('a panel, $scenario', async ({ scenario, ...expected }) => {
  // Not awaited yet, so that a rejection reaches the rejects check below and does not end the test
  // here.
  const load = createSourceLoader(nodeHttp).loadCatalog(xtreamSource(scenario))
  if (expected.titles) expect(titles(await load)).toEqual(expected.titles)
  else await expect(load).rejects.toMatchObject({ name: 'SourceError', ...expected.error })
})

/**
 * The second and third counts are 0 because a playlist's entries all become live channels. The
 * reason 'refused' is read from the body of a gateway error, which is looked at only for the
 * statuses 502, 503 and 504.
 */
const m3uCases: { scenario: M3uScenario; titles?: number[]; error?: object }[] = [
  { scenario: 'household', titles: [60, 0, 0] },
  { scenario: 'sloppy', titles: [7, 0, 0] },
  { scenario: 'empty', error: { kind: 'parse', message: 'Playlist has no channels.' } },
  { scenario: 'no-playlist', error: { kind: 'parse' } },
  { scenario: 'missing', error: { kind: 'network', message: 'Playlist could not be loaded.' } },
  { scenario: 'maintenance', error: { kind: 'network', reason: 'refused' } },
  { scenario: 'cut-off', error: unreachable },
]

test.each(m3uCases)('a playlist, $scenario', async ({ scenario, ...expected }) => {
  const load = createSourceLoader(nodeHttp).loadCatalog(m3uSource(scenario))
  if (expected.titles) expect(titles(await load)).toEqual(expected.titles)
  else await expect(load).rejects.toMatchObject({ name: 'SourceError', ...expected.error })
})

test('a list that finds no room on the disk says so, and not that the server is away', async () => {
  // This failure comes from the device itself, so it needs another kind than the network errors
  // above.
  const stream = () => Promise.reject(new Error('ENOSPC: no space left on device, write'))
  const load = createSourceLoader({ ...nodeHttp, stream }).loadCatalog(m3uSource('household'))
  await expect(load).rejects.toMatchObject({ kind: 'storage' })
})

test.each([
  { kind: 'panel', source: () => xtreamSource('household') },
  { kind: 'playlist', source: () => m3uSource('household') },
])("a $kind's kinds are handed over one by one", async ({ source }) => {
  const loader = createSourceLoader(nodeHttp)
  const whole = await loader.loadCatalog(source())
  const handed: Partial<Record<CatalogKind, unknown>> = {}
  // True while a kind is being taken. The 5 ms wait leaves time for a second call to start too
  // early, and that call would find it true and fail.
  let isTaking = false
  const rest = await loader.loadCatalog(source(), {
    async onKind(kind, categories) {
      expect(isTaking).toBe(false)
      isTaking = true
      await new Promise(resolve => setTimeout(resolve, 5))
      handed[kind] = categories
      isTaking = false
    },
  })
  // Keys keep the order in which they were set, so this also checks the order of the calls.
  expect(Object.keys(handed)).toEqual(['live', 'vod', 'series'])
  expect(handed).toEqual(whole)
  expect(rest).toEqual({ live: [], vod: [], series: [] })
})

test('a panel gives its connections, seasons, short guide, archive and guide', async () => {
  const loader = createSourceLoader(nodeHttp)
  const source = xtreamSource('household')
  // The number is known only after a login, which loading the catalog brings about.
  expect(loader.maxConnections(source)).toBeUndefined()
  const { live, series } = await loader.loadCatalog(source)
  expect(loader.maxConnections(source)).toBe(3)

  const detail = await loader.loadSeries(source, series[0]?.items[0]?.seriesId ?? '')
  expect(detail.seasons[0]?.episodes.map(({ name }) => name)[3]).toBe('Episode 4')

  const shortGuide = await loader.loadNowNext(source, ['1', '2'])
  const guide = await loader.loadGuide(
    source,
    live.flatMap(({ items }) => items),
    { fromMs: NOW, toMs: NOW + 86_400_000 },
  )
  // The panel's two ways of telling the same programmes, one plain and one in Base64.
  expect(shortGuide['1']?.now).toBe(guide.channels.get('1')?.[0]?.title)
  expect(shortGuide['1']?.next).toBe(guide.channels.get('1')?.[1]?.title)
  expect(guide.channels.get('2')).toEqual(guide.channels.get('1'))

  const archive = await loader.loadCatchUp(source, '1')
  expect(archive[0]?.descriptor.url).toMatch(/\/timeshift\/viewer\/viewer\/30\/2024-06-01:00-00\/1\.m3u8$/)
  // The pattern above checks only the form of the address; this asks the server whether it answers
  // there.
  expect((await fetch(archive[0]?.descriptor.url ?? '')).status).toBe(200)
  expect(await loader.loadCatchUp(source, '2')).toEqual([])
})

test('only guides trust an earlier login', async () => {
  // The action of each request in turn, or 'login' for an address without one.
  const asked: string[] = []
  const loader = createSourceLoader({
    async get(url) {
      asked.push(/action=(\w+)/.exec(url)?.[1] ?? 'login')
      return { status: 200, body: '{"user_info":{"auth":"1"},"epg_listings":[]}' }
    },
  })
  const source = { kind: 'xtream', baseUrl: 'panel.example', username: 'a b', password: '/' } as const
  // No ids, yet this logs in. The next two calls rely on that login and send one request per id, 2
  // and then 1. The archive call logs in again before its own request, which makes six.
  await loader.loadNowNext(source, [])
  await loader.loadNowNext(source, ['1', '2'])
  await loader.loadNowNext(source, ['1'])
  await loader.loadCatchUp(source, '1')
  expect(asked).toEqual(['login', 'get_short_epg', 'get_short_epg', 'get_short_epg', 'login', 'get_simple_data_table'])
})

test('a byte order mark before every answer hides nothing', async () => {
  // One row that serves as a category and as a channel, because the same text answers every
  // request with an action.
  const rows = '[{"category_id":1,"category_name":"News","stream_id":1,"name":"One"}]'
  const bodyOf = (url: string) => `\uFEFF${url.includes('action') ? rows : '{"user_info":{"auth":1}}'}`
  const get = async (url: string) => ({ status: 200, body: bodyOf(url) })
  // An empty piece first and then one character at a time, so the mark arrives alone.
  const stream = async (url: string) => ({ status: 200, reader: piecesOf(['', ...bodyOf(url)]) })
  for (const http of [{ get }, { get, stream }]) {
    const { live } = await createSourceLoader(http).loadCatalog(xtreamSource('household'))
    expect(live).toMatchObject([{ name: 'News', items: [{ name: 'One' }] }])
  }
})

test('sources without listings answer none, and have no series', async () => {
  // Any request would reject, so the empty answers below prove that nothing was asked.
  const loader = createSourceLoader({ get: () => Promise.reject(new Error('asked')) })
  const window = { fromMs: 0, toMs: 1 }
  for (const source of [{ kind: 'media' }, { kind: 'm3u', playlist: 'a.b' }] as const) {
    expect(await loader.loadNowNext(source, ['1'])).toEqual({})
    expect(await loader.loadCatchUp(source, '1')).toEqual([])
    expect(await loader.loadGuide(source, [{ id: '1', guideId: '1' }], window)).toMatchObject({ channels: new Map() })
    await expect(loader.loadSeries(source, '1')).rejects.toMatchObject({ kind: 'parse' })
  }
})
