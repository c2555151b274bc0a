import { expect, test } from 'vitest'
import { handClock } from '../../../test/handClock'
import type { PlaybackDescriptor } from '../../live/descriptor'
import type { MediaItem } from '../../media/records'
import { createPlaybackController } from '../../playback/controller'
import { createInMemoryPlaybackAdapter } from '../../playback/inMemoryAdapter'
import type { PlayItem } from '../../playback/playItem'
import { createPlaybackSplit } from '../../playback/split'
import { createHolders } from '../holders'
import { createAppStore } from '../state/appState'
import { browseHidden } from '../state/derived/screen'
import { createPlayer } from './player'
import { createTitles } from './titles'

const film: PlayItem = { name: 'Harbor', kind: 'vod', adult: false, descriptor: { url: 'kavri-media://plex/1' } }

const CHILDREN: { [id: string]: MediaItem[] } = {
  show: [child('s1', 'season'), child('s2', 'season')],
  s1: [child('1', 'episode'), child('2', 'episode')],
  s2: [child('3', 'episode')],
}

function child(id: string, kind: MediaItem['kind']): MediaItem {
  return { connectionId: 'plex', id, kind, title: id }
}

const ofProvider = (id: string) => ({ id, name: id, descriptor: { url: id } })

function television(resolved: Partial<PlaybackDescriptor> = {}, answerMs = 0) {
  const clock = handClock()
  const store = createAppStore({ bootstrap: { status: 'active', branding: {}, profiles: [], assignedSources: [] } })
  const holders = createHolders()
  const { adapter, requests, report } = createInMemoryPlaybackAdapter()
  const trailers: ((url: string) => void)[] = []
  const titles = createTitles({
    store,
    holders,
    mediaClient: { children: async (_, id) => ({ items: CHILDREN[id] ?? [], nextOffset: null }) },
    loader: {
      loadSeries: async (_, id) => ({
        name: '',
        seasons: [{ name: '1', episodes: [`${id}/1`, `${id}/2`].map(ofProvider) }],
      }),
    },
    mediaReports: { unheard: () => null },
    channelSource: () => ({
      async resolve() {
        if (answerMs > 0) await new Promise<void>(resolve => clock.after(answerMs, resolve))
        return { url: 'http://server/film', key: 'film', ...resolved }
      },
    }),
    checkServers() {},
    trailers: { resolve: () => new Promise(done => trailers.push(url => done({ url, expiresAt: 0 }))) },
  })
  const player = createPlayer({
    store,
    clock,
    controller: createPlaybackController(adapter),
    split: createPlaybackSplit(),
    loader: { loadCatchUp: async () => [], loadNowNext: async () => ({}) },
    telemetry: { note() {} },
    onAir: () => undefined,
    browse: () => null,
    remember() {},
    mayPlay: () => true,
    ...titles,
  })
  return {
    store,
    clock,
    titles,
    player,
    holders,
    requests,
    report,
    trailers,
    settled: () => new Promise(resolve => setTimeout(resolve, 0)),
  }
}

test.each([
  { left: 60_000, watch: undefined, asked: null },
  { left: 60_001, watch: undefined, asked: 60_001 },
  { left: 3_600_000, watch: { watched: true } as const, asked: null },
])('a film left at $left ms that is marked $watch asks from $asked', async ({ left, watch, asked }) => {
  const { store, player, holders, settled } = television()
  holders.resume.current.write('film', left)
  if (watch) store.setState({ watchMarks: new Map([[film.descriptor.url, watch]]) })
  player.play(film, { asksResume: true })
  await settled()
  expect(store.getState().resumeOffer?.resumeMs ?? null).toBe(asked)
  expect(store.getState().playback.status).toBe(asked === null ? 'playing' : 'idle')
})

test('the server’s place counts before the television’s, and starting over forgets both', async () => {
  const { store, player, holders, requests, settled } = television({ resumeMs: 300_000 })
  holders.resume.current.write('film', 90_000)
  player.play(film, { asksResume: true })
  await settled()
  expect(store.getState().resumeOffer?.resumeMs).toBe(300_000)
  player.answerResume(true)
  expect(store.getState().resumeOffer).toBeNull()
  expect(requests.map(({ positionMs }) => positionMs)).toEqual([0])
})

test.each([
  { why: 'had begun', shown: true, from: 2_400_000 },
  { why: 'never showed a picture', shown: false, from: 0 },
])('a film from its beginning that $why is tried again from $from', ({ shown, from }) => {
  const { player, requests, report } = television()
  player.play({ ...film, descriptor: { url: 'http://provider/film', resumeMs: 0 } })
  if (shown) {
    report.buffering(false)
    report.timeline({ positionMs: 2_400_000, durationMs: 6_000_000, audioTracks: [], subtitleTracks: [] })
  }
  const reason = shown ? undefined : 'no-frame'
  report.stop(reason)
  player.onEnded(reason)
  player.retry()
  expect(requests.map(({ positionMs }) => positionMs)).toEqual([0, from])
})

test('an answer that comes after the question was closed plays nothing', async () => {
  const { store, player, holders, settled } = television()
  holders.resume.current.write('film', 90_000)
  player.play(film, { asksResume: true })
  await settled()
  player.closeResume()
  player.answerResume(false)
  expect(store.getState().playback.status).toBe('idle')
})

test('a trailer that is still looked up hides the lists, and Back drops it', async () => {
  const { store, player, trailers, settled } = television()
  player.play({ ...film, descriptor: { url: 'kavri-yt-trailer://abcdefghijk', trailer: true } })
  expect(browseHidden(store.getState())).toBe(true)
  player.leaveFailure()
  expect(browseHidden(store.getState())).toBe(false)
  trailers[0]?.('http://video/1')
  await settled()
  expect(store.getState().playback.status).toBe('idle')
})

test('a film of a slow server is waited for where it will play, and Back drops it', async () => {
  const { store, player, clock, holders } = television({}, 5000)
  const hidden = () => browseHidden(store.getState())
  player.play(film)
  expect(hidden()).toBe(false)
  await clock.forward(1000)
  expect(hidden()).toBe(true)
  player.leaveFailure()
  expect(hidden()).toBe(false)
  await clock.forward(5000)
  expect(store.getState().playback.status).toBe('idle')

  holders.resume.current.write('film', 90_000)
  player.play(film, { asksResume: true })
  await clock.forward(5000)
  expect([hidden(), store.getState().resumeOffer?.resumeMs]).toEqual([false, 90_000])
})

test('an episode played from a shelf is followed by the rest of its series, unless the viewer has gone on', async () => {
  const { store, titles } = television()
  const episode = (id: string): PlayItem => ({
    ...film,
    kind: 'series',
    descriptor: { url: `kavri-media://plex/${id}` },
    series: { id: 'kavri-media://plex/show', name: 'Show' },
  })
  const next = () => store.getState().playingItem?.upNext?.map(({ descriptor }) => descriptor.url)

  store.setState({ playingItem: episode('2') })
  await titles.findNextEpisodes()
  expect(next()).toEqual(['kavri-media://plex/3'])

  // Watched before, it knows its series by its place alone.
  const { series, ...watched } = episode('2')
  store.setState({ playingItem: { ...watched, episode: { show: 'Show', seriesId: series?.id, number: 2 } } })
  await titles.findNextEpisodes()
  expect(next()).toEqual(['kavri-media://plex/3'])

  // So does one of the provider. Another source may have another series under the same id.
  const place = { show: 'Show', seriesId: '77', number: 1 }
  for (const [url, following] of [
    ['77/1', ['77/2']],
    ['http://elsewhere/1', []],
  ] as const) {
    store.setState({ source: { kind: 'demo' }, playingItem: { ...watched, descriptor: { url }, episode: place } })
    await titles.findNextEpisodes()
    expect(next()).toEqual(following)
  }

  store.setState({ playingItem: episode('2') })
  const late = titles.findNextEpisodes()
  store.setState({ playingItem: episode('1') })
  await late
  expect(next()).toBeUndefined()
})
