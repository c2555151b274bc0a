/*
 * Drives the whole root from outside, on a clock that the tests move by hand, and reads the
 * results from the store and the player's controller. Most tests follow one path: start from
 * storage that already knows the device and its source, let the bootstrap assign that same source,
 * and forward the clock by 0 so that pending work settles before anything is played. Answers of
 * the server, the loader and the media client are replaced on the harness to bring about slow,
 * failing or changed ones.
 */
import { expect, test } from 'vitest'
import { catalogOf, createStorage, HOUSEHOLD, rootAtHand, xtream } from '../../test/rootAtHand'
import type { CatalogBrowseHandle } from '../browse/types'
import type { Bootstrap } from '../device/client'
import { ControlPlaneError } from '../device/errors'
import { favoriteSourceKey } from '../household/favorites'
import type { Source } from '../live/records'
import { REFUSED_LOGIN } from './concerns/loginQuestion'
import { browseHidden, failedFullScreen, prompt } from './state/derived/screen'

const HOUR_MS = 3_600_000
const source = xtream('provider')
/**
 * The values are JSON text, hence the quotes within the quotes around the device id. Each call
 * makes fresh storage, so the tests share nothing.
 */
const stored = () => createStorage({ 'device-id': '"tv"', 'chosen-source': JSON.stringify(source) })

/**
 * Makes a throw usable as an expression. Its return type never fits where the table below wants a
 * Bootstrap.
 */
function fail(error: Error): never {
  throw error
}

test('a press of Back that arrives twice acts once, whatever the wall clock does', async () => {
  const { root, clock } = rootAtHand()
  // Back answers false when the press should leave the app. Nothing is stored here, so no layer or
  // view takes the press.
  const leaves = () => !root.back()
  expect(leaves()).toBe(true)
  expect(leaves()).toBe(false)
  // By the wall clock the next press would come almost an hour before the last one, and the
  // difference, being below 150 ms, would swallow it. By elapsed time it comes 200 ms later and
  // acts.
  clock.correct(-HOUR_MS)
  await clock.forward(200)
  expect(leaves()).toBe(true)
  // The opposite case: by the wall clock an hour has gone by and the echo would act a second time.
  clock.correct(HOUR_MS)
  expect(leaves()).toBe(false)
})

// The household column says what becomes of the view: null once the household is left, still there
// when it is kept. The stream and the layers go in all three cases.
test.each<{ status: string; answer: () => Bootstrap; household: 'left' | 'kept' }>([
  { status: 'removed', answer: () => ({ status: 'revoked' }), household: 'left' },
  { status: 'forgotten', answer: () => fail(new ControlPlaneError('unknown-device')), household: 'left' },
  // A newer server's word for a TV that may not play for a while.
  { status: 'paused', answer: () => ({ status: 'paused' }) as never, household: 'kept' },
])('a TV that is $status stops its stream and closes all that lay over it', async ({ answer, household }) => {
  const tv = rootAtHand(stored())
  tv.world.bootstrap = () => ({ ...HOUSEHOLD, assignedSources: [source] })
  await tv.clock.forward(0)
  const descriptor = { url: 'http://tv.example/1', live: true as const }
  tv.root.player.play({ name: 'One', kind: 'live', adult: false, descriptor })
  // Opened directly in the store, so that there is something to close when the new answer comes.
  tv.store.setState({ tracksOpen: true, drawerOpen: true, scrubbing: true })
  tv.world.bootstrap = answer
  // A minute is enough for the root to ask for the bootstrap again and meet the changed answer.
  await tv.clock.forward(60_000)
  // The controller and the store are both checked, since the store holds its own copy of the
  // playback state.
  expect(tv.services.controller.getState().status).toBe('idle')
  const closed = { tracksOpen: false, drawerOpen: false, scrubbing: false, surfBanner: null, playFailure: null }
  expect(tv.store.getState()).toMatchObject({ ...closed, playback: { status: 'idle' } })
  expect(browseHidden(tv.store.getState())).toBe(false)
  expect(tv.store.getState().view === null).toBe(household === 'left')
})

test('another source is chosen among those of the household, while the channels stay', async () => {
  const tv = rootAtHand(stored())
  tv.world.bootstrap = () => ({ ...HOUSEHOLD, assignedSources: [source] })
  await tv.clock.forward(0)
  // Stands in for a provider that refused the login, which is what raises the question.
  tv.store.setState({ loginRejected: true })
  expect(prompt(tv.store.getState())).toBe('login')
  tv.root.loginQuestion.changeSource()
  expect(tv.store.getState()).toMatchObject({ panel: 'settings', settingsSection: 'sources', notice: REFUSED_LOGIN })
  // This Back closes the settings, and the notice that explained why they opened goes with them.
  expect(tv.root.back()).toBe(true)
  expect(tv.store.getState()).toMatchObject({ panel: null, notice: null })
  expect(await tv.channels()).toEqual(['xtream'])
  // The question doesn't come back once the settings are closed, although no other source was
  // chosen.
  expect(prompt(tv.store.getState())).toBe(null)
})

test('a channel that fails as soon as it is tuned is the one that Back leads to', async () => {
  const tv = rootAtHand(stored())
  tv.world.bootstrap = () => ({ ...HOUSEHOLD, assignedSources: [source] })
  await tv.clock.forward(0)
  const places: number[][] = []
  // Keeps the first two arguments of each call. The handle has just the methods this test needs,
  // hence the cast.
  const syncLiveChannel = (...place: [number, number]) => places.push(place.slice(0, 2))
  tv.root.handlers.browse = { syncLiveChannel, hold() {} } as unknown as CatalogBrowseHandle
  const descriptor = { url: 'http://xtream.example/1', live: true as const }
  tv.root.player.play({ name: 'xtream', kind: 'live', adult: false, channelId: '1', descriptor })
  // Ends the stream by hand in two steps: the controller goes idle, then the root is told why.
  // Nothing is awaited since play, so the failure comes before the root's pending work has run.
  tv.services.controller.stop()
  tv.services.slots.onEnded({ kind: 'unsupported', codec: 'HEVC' })
  await tv.clock.forward(0)
  expect(failedFullScreen(tv.store.getState())).toBe(true)
  // Other calls may come before or after; it is enough that one of them led browse to the channel.
  expect(places).toContainEqual([0, 0])
})

test('the guide tells what is on where the provider doesn’t', async () => {
  const tv = rootAtHand(stored())
  tv.world.bootstrap = () => ({ ...HOUSEHOLD, assignedSources: [source] })
  await tv.clock.forward(0)
  const { source: current } = tv.store.getState()
  const now = tv.clock.now()
  const window = { fromMs: now, toMs: now + HOUR_MS }
  const channels = new Map([['1', [{ title: 'The News', startMs: now, endMs: now + HOUR_MS }]]])
  // The guide is held together with the source it belongs to, so it gets the very source in the
  // store. Its programmes go by channel id, here 1, which the item below carries as well.
  if (current) tv.store.setState({ heldGuide: { source: current, guide: { fetchedAtMs: now, window, channels } } })
  tv.root.player.play({
    name: 'One',
    kind: 'live',
    adult: false,
    channelId: '1',
    descriptor: { url: 'http://xtream.example/1' },
    liveOrigin: { sourceKey: favoriteSourceKey(source), category: 0, name: 'All' },
  })
  // Checked before anything is awaited: the title comes from the held guide at once. The second
  // check, after pending work has settled, shows that the provider's answer doesn't wipe it out.
  expect(tv.store.getState().playingNowNext?.now).toBe('The News')
  await tv.clock.forward(0)
  expect(tv.store.getState().playingNowNext?.now).toBe('The News')
})

test('a channel that stays on tells what is on, and what was, for as long as it plays', async () => {
  const tv = rootAtHand(stored())
  tv.world.bootstrap = () => ({ ...HOUSEHOLD, assignedSources: [source] })
  await tv.clock.forward(0)
  // Counts the questions and numbers the answers. The past programme is always one behind, so a
  // stale list shows up as a wrong number.
  let asked = 0
  tv.services.loader.loadNowNext = async () => {
    asked += 1
    return { 1: { now: `Programme ${asked}`, next: null } }
  }
  tv.services.loader.loadCatchUp = async () => [{ name: `Programme ${asked - 1}`, descriptor: { url: '' } }]
  const past = () => tv.store.getState().catchUpProgrammes[0]?.name
  tv.root.player.play({
    name: 'One',
    kind: 'live',
    adult: false,
    channelId: '1',
    descriptor: { url: 'http://xtream.example/1' },
  })
  // One question as the channel starts and two more within the hour make three, so Programme 3 is
  // on and Programme 2 is past.
  await tv.clock.forward(HOUR_MS)
  expect(tv.store.getState().playingNowNext?.now).toBe('Programme 3')
  expect(past()).toBe('Programme 2')
  // Timers stand still during the sleep. Waking brings a single question, the fourth, and not one
  // for each half hour missed.
  tv.sleep(8 * HOUR_MS)
  await tv.clock.forward(0)
  expect(tv.store.getState().playingNowNext?.now).toBe('Programme 4')
  expect(past()).toBe('Programme 3')
  // Not while somebody chooses from them.
  tv.store.setState({ tracksOpen: true, tracksSection: 'catch-up' })
  // The fifth question is asked in this half hour, and the list would move on to Programme 4 if it
  // were not open.
  await tv.clock.forward(HOUR_MS / 2)
  expect(past()).toBe('Programme 3')
  tv.root.player.stop()
  await tv.clock.forward(HOUR_MS)
  // Three in the first hour, one on waking and one with the list open: the hour after the stop
  // adds none.
  expect(asked).toBe(5)
})

test('the start waits for pictures, but not for long', async () => {
  const tv = rootAtHand(stored())
  const film = {
    id: '1',
    name: 'Film',
    artworkUrl: 'http://tv.example/1.jpg',
    descriptor: { url: 'http://tv.example/1' },
  }
  tv.world.bootstrap = () => ({ ...HOUSEHOLD, assignedSources: [source] })
  tv.world.catalog = () => ({ ...catalogOf('One'), vod: [{ name: 'Films', items: [film] }] })
  const asked: string[] = []
  // The promise stays pending for good, so only the time limit can end the wait.
  tv.services.prefetch = url => {
    asked.push(url)
    return new Promise(() => {})
  }
  // Ten milliseconds short of the limit the step is still open; at 800 ms in all it is done
  // without the picture.
  await tv.clock.forward(790)
  expect(asked).toEqual(['http://tv.example/1.jpg'])
  expect(tv.store.getState().doneSteps.has('artwork')).toBe(false)
  await tv.clock.forward(10)
  expect(tv.store.getState().doneSteps.has('artwork')).toBe(true)
})

test('a channel of another source is asked for no programmes, which would be those of whichever has its number here', async () => {
  const tv = rootAtHand(stored())
  tv.world.bootstrap = () => ({ ...HOUSEHOLD, assignedSources: [source] })
  await tv.clock.forward(0)
  const asked: string[] = []
  tv.services.loader.loadNowNext = async () => {
    asked.push('now and next')
    return {}
  }
  tv.services.loader.loadCatchUp = async () => {
    asked.push('catch-up')
    return []
  }
  // Both addresses get the same channel id, so the id alone can't tell the two sources apart.
  const play = (url: string) =>
    tv.root.player.play({ name: url, kind: 'live', adult: false, channelId: '1', descriptor: { url } })
  play('http://elsewhere.example/1')
  await tv.clock.forward(0)
  expect(asked).toEqual([])
  play('http://xtream.example/1')
  await tv.clock.forward(0)
  expect(asked).toEqual(['now and next', 'catch-up'])
  // Somebody may know later what is on.
  await tv.clock.forward(HOUR_MS)
  // The first question and two repeats within the hour. The other entries are filtered out, as
  // catch-up may have been asked for again too.
  expect(asked.filter(what => what === 'now and next')).toHaveLength(3)

  // Nor does Left lead from a new source into the old one.
  tv.store.setState({ source: xtream('other') })
  await tv.clock.forward(0)
  // Two channels have been played by now, so there would be one to go back to had the source
  // stayed the same.
  expect(tv.root.surfing.previous()).toBe(false)
})

test('a channel that was kept by its address plays as a channel, each time with the login of now', async () => {
  const tv = rootAtHand(stored())
  tv.world.bootstrap = () => ({ ...HOUSEHOLD, assignedSources: [source] })
  await tv.clock.forward(0)
  // The login is part of the address, so an address that was kept goes stale when the password
  // changes.
  const withPassword = (password: string) => `http://provider.example/live/ann/${password}/1.ts`
  tv.root.player.play({ name: 'One', kind: 'live', adult: false, descriptor: { url: withPassword('former') } })
  const playing = () => tv.services.controller.getState()
  // The former password has given way to the one of the assigned source, and live is set although
  // the item didn't say so.
  expect(playing()).toMatchObject({ descriptor: { url: withPassword('secret'), live: true } })
  const renewed = { ...source, password: 'renewed' } as Source
  // Only the bootstrap changes and the item stays as it was, so retry has to work out the address
  // again instead of repeating the last one.
  tv.store.setState({ bootstrap: { ...HOUSEHOLD, assignedSources: [renewed] } })
  tv.root.player.retry()
  expect(playing()).toMatchObject({ descriptor: { url: withPassword('renewed'), live: true } })
})

test('after a programme of its past, OK on a channel tunes the channel', async () => {
  const tv = rootAtHand(stored())
  tv.world.bootstrap = () => ({ ...HOUSEHOLD, assignedSources: [source] })
  await tv.clock.forward(0)
  const item = { name: 'One', kind: 'live', adult: false, descriptor: { url: 'http://xtream.example/1' } } as const
  const playing = () => {
    const { playback, inPreview } = tv.store.getState()
    return [playback.status === 'playing' && playback.descriptor.url, inPreview]
  }
  tv.root.player.play(item)
  // The picture now comes from another address than the item's, though it belongs to the same
  // channel.
  tv.root.player.playProgramme({ url: 'http://xtream.example/past/1' })
  tv.root.player.present('preview')
  expect(playing()).toEqual(['http://xtream.example/past/1', true])
  // The same item again. Were it taken to be on already, the preview would merely grow and the
  // past programme would run on.
  tv.root.player.play(item)
  expect(playing()).toEqual(['http://xtream.example/1', false])
})

test('a film that Back left before its slow server had answered doesn’t begin', async () => {
  const tv = rootAtHand(stored())
  tv.world.bootstrap = () => ({ ...HOUSEHOLD, assignedSources: [source] })
  await tv.clock.forward(0)
  const presses: string[] = []
  tv.root.handlers.browse = { back: () => presses.push('back'), hold() {} } as unknown as CatalogBrowseHandle
  const film = (id: string) =>
    ({ name: id, kind: 'vod', adult: false, descriptor: { url: `kavri-media://plex/${id}` } }) as const
  const playing = () => tv.store.getState().playback.status
  // Answers after 900 ms of the test's clock, so a Back at 500 ms falls into the wait.
  tv.services.mediaClient.playback = async () => {
    await new Promise<void>(resolve => tv.clock.after(900, resolve))
    return { url: 'http://plex.example/1', headers: {} }
  }
  tv.root.player.play(film('one'))
  await tv.clock.forward(500)
  tv.root.back()
  await tv.clock.forward(5_000)
  // The answer arrived at 900 ms and was ignored. Ending the search didn't use up the press, which
  // went on to browse.
  expect([playing(), presses]).toEqual(['idle', ['back']])

  // The next episode is looked for while the one that ended still fills the screen: Back leaves that.
  tv.root.player.play({ ...film('one'), upNext: [film('two')] })
  // Longer than the 900 ms of the answer, so this time the film does begin.
  await tv.clock.forward(1_000)
  tv.services.controller.stop()
  tv.services.slots.onEnded('ended')
  await tv.clock.forward(500)
  // The controller has stopped, yet the store still counts the ended film as playing, which keeps
  // browse hidden during the search.
  expect([playing(), browseHidden(tv.store.getState())]).toEqual(['playing', true])
  // With the controls shown, Back would only hide them.
  tv.store.setState({ chromeShown: false })
  tv.root.back()
  await tv.clock.forward(5_000)
  // The second film was due 400 ms after the press and didn't start. Browse still has just the one
  // press from before, as this one closed the full screen.
  expect([playing(), browseHidden(tv.store.getState()), presses]).toEqual(['idle', false, ['back']])
})
