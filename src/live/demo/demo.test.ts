/*
 * Checks demo mode from end to end: the catalogue, guide and seasons that the source loader
 * answers, the sample video that stands behind each title, and the drawn posters. The loader gets
 * a fixed clock where the time matters, so the results do not depend on when the tests run.
 * Several expectations are plain counts and names from the demo titles and change along with them.
 */
import { expect, test } from 'vitest'
import { titleUrl } from '../../household/titleUrl'
import { demoMediaCatalog, demoSampleAt, demoTitlePlayback } from '../../media/demoServer'
import { DEMO_VIDEO_URL, demoDurationMs, demoEpisodeUrl, demoPosterUri } from './address'
import { demoArtwork } from './artwork'
import { demoProgrammes } from './channels'
import { createDemoSourceLoader, DEMO_SOURCE } from './source'

const HALF_HOUR = 1_800_000
/**
 * Ten minutes past a half hour on purpose: a range from here has to cut the programme that is
 * already running.
 */
const noon = Date.UTC(2026, 4, 3, 12, 10)

test('the catalogue holds every channel, film and series once, and stays the same object', async () => {
  const loader = createDemoSourceLoader(() => noon)
  const catalog = await loader.loadCatalog(DEMO_SOURCE)
  expect(await loader.loadCatalog(DEMO_SOURCE)).toBe(catalog)
  // Each pair is the number of categories and the number of items in them together. A title whose
  // category is missing from the list would lower the second number.
  const sizes = [catalog.live, catalog.vod, catalog.series].map(kind => [
    kind.length,
    kind.reduce((sum, { items }) => sum + items.length, 0),
  ])
  expect(sizes).toEqual([
    [7, 33],
    [10, 67],
    [7, 26],
  ])
  // Depends on the order of both the categories and the titles: the fourth series of the seventh
  // category.
  expect(catalog.series[6]?.items[3]).toMatchObject({ seriesId: 'moss-and-pebble-go-further' })
})

test('the guide has no gaps, keeps to half hours inside the window and fits whole films', () => {
  const window = { fromMs: noon, toMs: noon + 48 * HALF_HOUR }
  // A channel with its own programmes, the first one that shows films, and the last in the list.
  for (const channel of [0, 12, 32]) {
    const programmes = demoProgrammes(channel, window)
    expect([programmes[0]?.startMs, programmes.at(-1)?.endMs]).toEqual([window.fromMs, window.toMs])
    // The list is shifted by one, so index i is the programme before. The first is left out of the
    // half-hour check because it is cut to 12:10.
    programmes.slice(1).forEach((programme, i) => {
      expect(programme.startMs).toBe(programmes[i]?.endMs)
      expect(programme.startMs % HALF_HOUR).toBe(0)
    })
  }
  // 1000 hours, to give the film looked for below time to come up. The first and last are dropped,
  // since the range may have cut them short.
  const films = demoProgrammes(12, { fromMs: noon, toMs: noon + 2000 * HALF_HOUR }).slice(1, -1)
  const shortest = films.find(({ title }) => title === 'Moss and Pebble')
  // Were the film not found, undefined would be compared with 3 and the test would fail.
  expect(shortest && (shortest.endMs - shortest.startMs) / HALF_HOUR).toBe(3)
})

test('now and next answer for the demo channels only', async () => {
  // '99' lies past the last channel. The empty id matters because Number('') is 0, which would
  // otherwise answer for the first channel.
  const answer = await createDemoSourceLoader(() => noon).loadNowNext(DEMO_SOURCE, ['3', '99', ''])
  expect(Object.keys(answer)).toEqual(['3'])
  const { now, next, programmes = [] } = answer['3'] ?? {}
  const current = programmes.findIndex(({ startMs, endMs }) => startMs <= noon && noon < endMs)
  expect([now, next]).toEqual([programmes[current]?.title, programmes[current + 1]?.title])
})

test('seasons name their episodes in turn', async () => {
  const detail = await createDemoSourceLoader().loadSeries(DEMO_SOURCE, 'harbor-lights')
  // The counts come from the series, the names from season and episode together, which is why each
  // season opens with a different one.
  expect(detail.seasons.map(({ episodes }) => [episodes.length, episodes[0]?.name])).toEqual([
    [8, 'Pilot'],
    [8, 'Old Friends'],
    [10, 'Crossroads'],
  ])
})

test('demo titles play the sample at a place inside it, keyed by the title', () => {
  const url = titleUrl('kavri-demo', 'orbitfall')
  // The position wraps at 300 seconds, so 310,000 becomes 10,000. The key keeps the title's own
  // address, as the sample's is shared.
  expect(demoTitlePlayback({ url, resumeMs: 310_000 })).toEqual({
    url: `${DEMO_VIDEO_URL}#movie/orbitfall`,
    key: url,
    resumeMs: 10_000,
  })
  // A negative position counts back from the end, where a bare remainder would stay at -1000.
  expect(demoSampleAt({ url: DEMO_VIDEO_URL, resumeMs: -1000 }).resumeMs).toBe(299_000)
  const other = { url: 'http://tv.example/a', resumeMs: 310_000 }
  // An address from elsewhere comes back as the very same object.
  expect(demoTitlePlayback(other)).toBe(other)
  // The length belongs to the series; season and episode numbers play no part in it.
  expect(demoDurationMs(demoEpisodeUrl('robo-pals', 1, 2))).toBe(12 * 60_000)
})

test('the kids titles run for more than a day, enough for a channel of their own', () => {
  // Episodes carry no rating of their own here, so they count by the series they belong to. Other
  // titles add 0.
  const minutes = demoMediaCatalog().libraries.flatMap(library => {
    const titles = 'episodes' in library ? library.episodes : library.items
    const kids = new Set(library.items.filter(({ contentRating }) => /^(G|TV-Y)$/.test(contentRating)).map(i => i.id))
    return titles.map(title =>
      kids.has('seriesId' in title ? title.seriesId : title.id) ? title.runtimeMs / 60_000 : 0,
    )
  })
  expect(minutes.reduce((sum, value) => sum + value, 0)).toBeGreaterThan(24 * 60)
})

test('posters are described by their titles, and what names no title has no picture', () => {
  expect(demoArtwork(demoPosterUri('ironwake'))).toMatchObject({ label: 'Action', year: 2026, titleOnTop: false })
  expect(demoArtwork(demoPosterUri('the-ledger'))).toMatchObject({ label: 'Crime · Series', titleOnTop: true })
  // In turn: a slug that no title has, a kind that doesn't exist, and an escape that
  // decodeURIComponent throws on.
  expect(['poster/nothing', 'cover/ironwake', 'backdrop/%E0'].map(uri => demoArtwork(`kavri-demo:${uri}`))).toEqual([
    null,
    null,
    null,
  ])
})
