import { expect, test } from 'vitest'
import { createStorage, HOUSEHOLD, rootAtHand, xtream } from '../../../test/rootAtHand'
import { timerOf } from '../../../test/timer'
import { channelUrl } from '../../channels/address'
import { DEFAULT_DVR_SETTINGS, type DvrLocks, type DvrRecording, type DvrSchedule } from '../../dvr/records'
import { favoriteSourceKey } from '../../household/favorites'
import type { Source } from '../../live/records'
import type { PlayItem } from '../../playback/playItem'
import { handleKey } from '../input/keys'
import { viewerNotice } from '../state/derived/recording'
import { prompt } from '../state/derived/screen'
import { viewerRecents } from '../state/derived/shown'

const HOUR = 3_600_000
const START = Date.UTC(2050, 0)
const source = xtream('provider')
const RECORDS = { ...DEFAULT_DVR_SETTINGS, enabled: true, storage: { kind: 'local', path: '/videos' } }

const channel = (name: string, url = `http://tv.example/${name}`): PlayItem => ({
  name,
  kind: 'live',
  adult: false,
  channelId: name,
  descriptor: { url, live: true },
})

const timer = (fields: Partial<DvrSchedule>) => timerOf({ sourceId: favoriteSourceKey(source), ...fields })

const recorded = (title: string, locks: DvrLocks = {}): DvrRecording => ({
  id: title,
  scheduleId: 's',
  title,
  channelName: 'One',
  status: 'finished',
  startedAtMs: 0,
  durationMs: 0,
  bytes: 1,
  playbackUrl: `http://r/${title}`,
  ...locks,
})

async function television({
  settings = {},
  schedules = [] as DvrSchedule[],
  prepare = (_: Tv) => {},
  plays = source,
} = {}) {
  const tv = rootAtHand(
    createStorage({
      'device-id': '"tv"',
      'chosen-source': JSON.stringify(plays),
      'dvr-settings': JSON.stringify(settings),
      'dvr-schedules': JSON.stringify(schedules),
    }),
  )
  tv.world.bootstrap = () => ({ ...HOUSEHOLD, assignedSources: [plays] })
  prepare(tv)
  await tv.clock.forward(0)
  const press = (eventType: string) => handleKey(tv.root, { eventType, eventKeyAction: 1 })
  return { ...tv, press, state: tv.store.getState }
}

type Tv = ReturnType<typeof rootAtHand>

test('"Record" asks for a folder first, and goes on with the programme that was meant', async () => {
  const tv = await television()
  tv.root.player.play(channel('One'))
  tv.root.recording.recordNow()
  expect(tv.state()).toMatchObject({ storageSetup: {}, recordingSheet: null })
  tv.root.recording.storageChosen()
  const { recordingSheet, storageSetup } = tv.state()
  expect(storageSetup).toBeNull()
  expect(recordingSheet).toMatchObject({
    kind: 'programme',
    target: { channelId: 'One', programme: { title: 'One' }, isLiveNow: true },
  })
  // Left without a folder, nothing goes on.
  tv.root.recording.closeSheet()
  tv.root.recording.recordNow()
  await tv.clock.forward(1000)
  expect(tv.root.back()).toBe(true)
  expect(tv.state()).toMatchObject({ storageSetup: null, recordingSheet: null })
})

test('no recorder can open one of My Channels', async () => {
  const tv = await television({ settings: RECORDS })
  tv.store.setState({ playingItem: channel('Mine', channelUrl('mine')) })
  tv.root.recording.recordNow()
  expect(tv.state()).toMatchObject({ storageSetup: null, recordingSheet: null })
})

test('over the picture a sheet keeps the keys, and no question of the app comes up over it', async () => {
  const tv = await television({ settings: RECORDS })
  tv.root.player.play(channel('One'))
  tv.root.player.play(channel('Two'))
  tv.root.recording.recordNow()
  tv.store.setState({
    chromeShown: false,
    liveCategory: { index: 0, name: 'News', category: { name: 'News', items: [] } },
  })
  for (const key of ['left', 'right', 'channelUp', 'playPause']) tv.press(key)
  expect(tv.state()).toMatchObject({ playingItem: { name: 'Two' }, drawerOpen: false, chromeShown: false })

  tv.root.player.stop()
  tv.store.setState({ loginRejected: true })
  expect(prompt(tv.state())).toBeNull()
  tv.root.recording.closeSheet()
  expect(prompt(tv.state())).toBe('login')
})

test('a series is found days ahead, and only in the guide of its own source', async () => {
  const title = 'Castle Keep'
  const rule = (id: string, sourceId: string) =>
    timer({ id, sourceId, title, repeat: 'all_episodes', status: 'completed' })
  const tv = await television({
    settings: RECORDS,
    schedules: [rule('own', favoriteSourceKey(source)), rule('foreign', 'xtream:http://other.example|ann')],
    prepare({ services, clock }) {
      services.loader.loadGuide = async (_source, _channels, window, _progress, blocks) => {
        const startMs = clock.now() + 70 * HOUR
        blocks?.spill?.('xtream.tv', { title: 'Castle Keep', startMs, endMs: startMs + HOUR })
        return { fetchedAtMs: clock.now(), window, channels: new Map() }
      }
    },
  })
  await tv.clock.forward(1000)
  const added = tv.state().dvr.schedules.filter(({ status }) => status === 'scheduled')
  expect(added.map(({ sourceId, startMs }) => [sourceId, Math.round((startMs - tv.clock.now()) / HOUR)])).toEqual([
    [favoriteSourceKey(source), 70],
  ])
})

test('timers wait for their source from the moment the television is removed until it is back', async () => {
  const own = xtream('own')
  const film = (id: string, of: Source) => timer({ id, sourceId: favoriteSourceKey(of), status: 'failed' })
  const tv = await television({ settings: RECORDS, schedules: [film('assigned', source), film('own', own)] })
  const waiting = async () => {
    await tv.clock.forward(61_000)
    return tv.state().dvr.schedules.flatMap(({ id, sourceLost }) => (sourceLost ? [id] : []))
  }
  tv.world.bootstrap = () => Promise.reject(new Error('no answer'))
  expect(await waiting()).toEqual([])
  tv.world.bootstrap = () => ({ status: 'revoked' })
  expect(await waiting()).toEqual(['assigned', 'own'])
  tv.world.bootstrap = () => HOUSEHOLD
  expect(await waiting()).toEqual(['assigned', 'own'])
  await tv.services.personalSources.save(own)
  await tv.root.sources.readPersonal()
  expect(await waiting()).toEqual(['assigned'])
  tv.world.bootstrap = () => ({ ...HOUSEHOLD, assignedSources: [source] })
  expect(await waiting()).toEqual([])
})

test('timers go on with a renewed password, and with their channel under its new number', async () => {
  const address = (password: string, id: string) => `http://provider.example/live/ann/${password}/${id}.ts`
  const names = ['Shopping', 'One']
  const items = names.map((name, index) => {
    const id = `${index + 1}`
    return { id, name, descriptor: { url: address('secret', id), live: true as const } }
  })
  const startMs = Date.UTC(2050, 0)
  const tv = await television({
    settings: RECORDS,
    schedules: [timer({ streamUrl: address('older', '1'), startMs, endMs: startMs + HOUR })],
    prepare({ world }) {
      world.catalog = () => ({ live: [{ name: 'All', items }], vod: [], series: [] })
    },
  })
  await tv.clock.forward(1000)
  const place = () => tv.state().dvr.schedules.map(({ channelId, streamUrl }) => [channelId, streamUrl])
  expect(place()).toEqual([['2', address('secret', '2')]])
  tv.world.bootstrap = () => ({ ...HOUSEHOLD, assignedSources: [{ ...source, password: 'new' }] })
  await tv.clock.forward(61_000)
  expect(place()).toEqual([['2', address('new', '2')]])
  // A sheet may lie open since before.
  tv.root.recording.save(timer({ streamUrl: address('secret', '1'), startMs, endMs: startMs + HOUR }), null)
  await tv.clock.forward(0)
  expect(place()).toContainEqual(['1', address('new', '1')])
  // The service that records without a page reads what was written.
  expect(await tv.storage.secret('dvr-schedules').read()).toContain(address('new', '2'))
})

test.each([
  { where: 'it was typed', isNewAtSite: false, isOff: false },
  { where: 'the site named it', isNewAtSite: true, isOff: false },
  { where: 'the site named it while the television was off', isNewAtSite: true, isOff: true },
])('of two passwords the newer one records, whatever is open and at each start, where $where', async row => {
  const login = (password: string) => ({ ...source, password }) as Source
  const other = xtream('other')
  const streamUrl = 'http://provider.example/live/ann/secret/1.ts'
  const startMs = Date.UTC(2050, 0)
  const storage = createStorage({
    'device-id': '"tv"',
    'chosen-source': JSON.stringify(source),
    'dvr-settings': JSON.stringify(RECORDS),
    'dvr-schedules': JSON.stringify([timer({ streamUrl, startMs, endMs: startMs + HOUR })]),
  })
  let site = [source, other]
  const start = async () => {
    const tv = rootAtHand(storage)
    tv.world.bootstrap = () => ({ ...HOUSEHOLD, assignedSources: site })
    tv.world.catalog = () => ({ live: [], vod: [], series: [] })
    await tv.clock.forward(1000)
    return tv
  }
  let page = await start()
  const asked: string[] = []
  const follow = (tv: Awaited<ReturnType<typeof start>>) =>
    tv.store.subscribe(({ dvr }) => {
      for (const { streamUrl: url } of dvr.schedules) if (url !== asked.at(-1)) asked.push(url)
    })
  follow(page)
  await page.root.settings.connect(login('typed'))
  if (row.isNewAtSite) site = [login('named'), other]
  if (row.isOff) {
    page.stop()
    page = await start()
    follow(page)
  }
  await page.clock.forward(61_000)
  await page.root.settings.openSource(other)
  await page.clock.forward(1000)
  page.stop()
  // Another page of the same television, and one more start.
  for (const _ of [1, 2]) {
    const next = await start()
    follow(next)
    await next.root.settings.openSource(other)
    await next.clock.forward(1000)
    next.stop()
  }
  const now = (password: string) => streamUrl.replace('secret', password)
  expect(asked).toEqual([streamUrl, now('typed'), ...(row.isNewAtSite ? [now('named')] : [])])
})

test('a start never asks for a timer with the other password than was watched, though nothing tells which is newer', async () => {
  const typed = { ...source, password: 'typed' } as Source
  const streamUrl = 'http://provider.example/live/ann/typed/1.ts'
  const asked = new Set<string>()
  await television({
    settings: RECORDS,
    schedules: [timer({ streamUrl })],
    prepare({ storage, store, world }) {
      void storage.secret('chosen-source').write(JSON.stringify(typed))
      void storage.secret('list').write(JSON.stringify([{ id: 'mine', source: typed }]))
      world.catalog = () => ({ live: [], vod: [], series: [] })
      store.subscribe(({ dvr }) => {
        for (const schedule of dvr.schedules) asked.add(schedule.streamUrl)
      })
    },
  })
  expect([...asked]).toEqual([streamUrl])
})

test("timers of a playlist go on with its channels' new addresses, whose passwords may be others than the link's", async () => {
  const plays: Source = { kind: 'm3u', playlist: 'http://tv.example/get.php?username=ann&password=secret' }
  const [before, now] = ['http://tv.example/ann/t1/7', 'http://tv.example/ann/t2/7']
  const tv = await television({
    plays,
    settings: RECORDS,
    schedules: [timer({ sourceId: favoriteSourceKey(plays), channelId: before, streamUrl: before })],
    prepare({ world }) {
      const items = [{ name: 'One', descriptor: { url: now, live: true as const } }]
      world.catalog = () => ({ live: [{ name: 'All', items }], vod: [], series: [] })
    },
  })
  await tv.clock.forward(61_000)
  expect(tv.state().dvr.schedules).toMatchObject([{ channelId: now, streamUrl: now }])
})

test.each<{ when: string; before: Partial<DvrSchedule>[]; anew: Partial<DvrSchedule>; left: string[] }>([
  { when: 'it is the same', before: [{}], anew: {}, left: ['0'] },
  {
    when: 'the channel has another number there',
    before: [{ channelId: '9' }],
    anew: { channelId: '3' },
    left: ['0'],
  },
  {
    when: 'two channels have one name',
    before: [{ channelId: '1' }, { channelId: '2' }],
    anew: { channelId: '2' },
    left: ['0', '1'],
  },
  { when: 'only half of it was set anew', before: [{}], anew: { endMs: START + HOUR / 2 }, left: ['0', 'anew'] },
  { when: 'it was the whole series before', before: [{ repeat: 'all_episodes' }], anew: {}, left: ['0', 'anew'] },
  {
    when: 'it was cancelled there',
    before: [{ repeat: 'all_episodes' }],
    anew: { repeat: 'all_episodes', status: 'cancelled' },
    left: ['0', 'anew'],
  },
  {
    when: 'the former address broke off and the new one records',
    before: [{ nextRetryAtMs: START }],
    anew: { status: 'recording' },
    left: ['anew'],
  },
  {
    when: 'the former address records',
    before: [{ status: 'recording' }],
    anew: { nextRetryAtMs: START },
    left: ['0', 'anew'],
  },
])(
  'of what was set at both addresses of a provider that moved, $left stay where $when',
  async ({ before, anew, left }) => {
    const former = xtream('former')
    const names = ['Sport', 'Sport', 'News']
    const place = (of: Source, id: string) => `${of.kind === 'xtream' ? of.baseUrl : ''}/live/ann/secret/${id}.ts`
    const set = (of: Source, id: string, fields: Partial<DvrSchedule>) => {
      const { channelId = '1' } = fields
      const [channelName = 'News', streamUrl] = [names[Number(channelId) - 1], place(of, channelId)]
      return timer({ sourceId: favoriteSourceKey(of), channelName, startMs: START, streamUrl, ...fields, id })
    }
    const tv = await television({
      plays: former,
      schedules: [...before.map((fields, index) => set(former, `${index}`, fields)), set(source, 'anew', anew)],
      prepare({ world }) {
        world.catalog = of => {
          const items = names.map((name, index) => {
            const id = `${index + 1}`
            return { id, name, descriptor: { url: place(of, id), live: true as const } }
          })
          return { live: [{ name: 'All', items }], vod: [], series: [] }
        }
      },
    })
    tv.world.bootstrap = () => ({ ...HOUSEHOLD, assignedSources: [former, source] })
    await tv.clock.forward(61_000)
    await tv.root.settings.openSource(source)
    tv.world.bootstrap = () => ({ ...HOUSEHOLD, assignedSources: [source] })
    await tv.clock.forward(61_000)
    const timers = tv.state().dvr.schedules
    expect(timers.map(({ id }) => id)).toEqual(left)
    expect(new Set(timers.map(({ sourceId }) => sourceId))).toEqual(new Set([favoriteSourceKey(source)]))
  },
)

test('what was recorded behind the PIN stays behind it', async () => {
  const tv = await television({ settings: RECORDS })
  tv.store.setState({
    bootstrap: { ...HOUSEHOLD, profiles: [{ id: 'ann', name: 'Ann', kids: false, pinSet: true }] },
    profileId: 'ann',
  })
  tv.root.recording.play(recorded('Late film', { adult: true }))
  expect(tv.state().playingItem).toBeNull()
  expect(tv.state().pinQuestion).toMatchObject({ kind: 'play' })
})

test('a child is not told the names of what is for adults', async () => {
  const tv = await television({
    settings: RECORDS,
    prepare({ services }) {
      services.recorder.deleteRecording = () => Promise.reject(new Error('Permission denied'))
    },
  })
  await tv.root.dvr.deleteRecording(recorded('Late film', { adult: true }))
  tv.store.setState({ hideAdult: false })
  expect(viewerNotice(tv.state())).toMatchObject({ title: 'Late film' })
  tv.store.setState({ hideAdult: true })
  expect(viewerNotice(tv.state())).toBeNull()
})

test('a recording that was deleted is no longer offered to anybody', async () => {
  const tv = await television({
    settings: RECORDS,
    prepare({ services }) {
      services.recorder.deleteRecording = async () => {}
    },
  })
  const profiles = ['ann', 'ben'].map(id => ({ id, name: id, kids: false, pinSet: false }))
  tv.world.bootstrap = () => ({ ...HOUSEHOLD, assignedSources: [source], profiles })
  await tv.clock.forward(61_000)
  const film = recorded('Film')
  const recentsOf = async (id: string) => {
    tv.root.profiles.select(id)
    await tv.clock.forward(100)
    return tv.state().recents.map(({ name }) => name)
  }
  for (const { id } of profiles) {
    await recentsOf(id)
    tv.root.recording.play(film)
    await tv.clock.forward(0)
    expect(await recentsOf(id)).toEqual(['Film'])
  }
  expect(tv.state().playback.status).toBe('playing')
  tv.root.recording.remove(film)
  await tv.clock.forward(0)
  expect(tv.state().playback.status).toBe('idle')
  expect([await recentsOf('ben'), await recentsOf('ann')]).toEqual([[], []])
})

test('what the recorder deletes by itself is no longer offered either, but what is only absent is', async () => {
  const deleted = new Set<string>()
  const tv = await television({
    settings: RECORDS,
    prepare({ root }) {
      root.dvr.engine.deletedAmong = async urls => urls.filter(url => deleted.has(url))
    },
  })
  const profiles = ['ann', 'ben'].map(id => ({ id, name: id, kids: false, pinSet: false }))
  tv.world.bootstrap = () => ({ ...HOUSEHOLD, assignedSources: [source], profiles })
  await tv.clock.forward(61_000)
  const films = [recorded('Old'), recorded('Unplugged')]
  for (const { id } of profiles) {
    tv.root.profiles.select(id)
    await tv.clock.forward(100)
    for (const film of films) {
      tv.root.recording.play(film)
      await tv.clock.forward(0)
    }
  }
  for (const { title: name, playbackUrl: url } of films) {
    await tv.root.keptTitles.toggleFavorite({ sourceKey: 'm3u:a', itemId: url, name, kind: 'vod', descriptor: { url } })
  }
  tv.root.dvr.recordings.setState(films, true)
  deleted.add('http://r/Old')
  tv.root.dvr.recordings.setState([], true)
  await tv.clock.forward(0)
  const names = () => [tv.state().recents, tv.state().favorites].map(list => list.map(({ name }) => name))
  expect(names()).toEqual([['Unplugged'], ['Unplugged']])
  tv.root.profiles.select('ann')
  await tv.clock.forward(100)
  expect(names()).toEqual([['Unplugged'], ['Unplugged']])

  // While the television is off, the recorder goes on deleting.
  deleted.add('http://r/Unplugged')
  const next = rootAtHand(tv.storage)
  next.world.bootstrap = tv.world.bootstrap
  next.root.dvr.engine.deletedAmong = tv.root.dvr.engine.deletedAmong
  await next.clock.forward(100)
  expect([next.store.getState().recents, next.store.getState().favorites]).toEqual([[], []])
})

test('a hearted recording stays itself beside a film of its name in the playlist', async () => {
  const film = recorded('Night Train')
  const tv = await television({
    plays: { kind: 'm3u', playlist: 'http://tv.example/list' },
    prepare({ root, world }) {
      root.services.recorder.recordingsAmong = async urls => urls.filter(url => url === film.playbackUrl)
      const other = { name: film.title, descriptor: { url: 'http://tv.example/film' } }
      world.catalog = () => ({ live: [], vod: [{ name: 'Films', items: [other] }], series: [] })
    },
  })
  const { playbackUrl: url } = film
  const sourceKey = 'm3u:http://tv.example/list'
  await tv.root.keptTitles.toggleFavorite({
    sourceKey,
    itemId: url,
    name: film.title,
    kind: 'vod',
    descriptor: { url },
  })
  await tv.root.keptTitles.refreshFavorites()
  expect(tv.state().favorites).toMatchObject([{ itemId: url, descriptor: { url } }])
})

test('what a child has watched of a recording stays locked when another storage is chosen', async () => {
  const tv = await television({ settings: RECORDS })
  const kim = { id: 'kim', name: 'Kim', kids: true, pinSet: false }
  tv.world.bootstrap = () => ({ ...HOUSEHOLD, assignedSources: [source], profiles: [kim] })
  await tv.clock.forward(61_000)
  const list = async (...recordings: DvrRecording[]) => {
    tv.root.dvr.recordings.setState(recordings, true)
    await tv.clock.forward(0)
    return viewerRecents(tv.state()).map(({ name }) => name)
  }
  tv.root.recording.play(recorded('Film'))
  expect(await list(recorded('Film'))).toEqual(['Film'])
  expect(await list(recorded('Film', { guarded: true }))).toEqual([])
  expect(await list()).toEqual([])
})

test('what changes at one time about the films that somebody else has watched is all kept', async () => {
  const tv = await television()
  const profiles = ['ann', 'ben'].map(id => ({ id, name: id, kids: false, pinSet: false }))
  tv.world.bootstrap = () => ({ ...HOUSEHOLD, assignedSources: [source], profiles })
  await tv.clock.forward(61_000)
  const history = tv.storage.secret('recents:ben')
  const watched = ['old', 'new'].map(name => ({ name, kind: 'vod', adult: false, descriptor: { url: name } }))
  await history.write(JSON.stringify(watched))
  const { keptTitles } = tv.root
  await Promise.all([keptTitles.forget(['old']), keptTitles.lockRecordings(new Map([['new', { guarded: true }]]))])
  expect(JSON.parse((await history.read()) ?? '')).toEqual([{ ...watched[1], guarded: true }])
})
