/*
 * Follows a source through its life on the television: shown from the kept catalogue, loaded anew
 * when old, dropped with its household, and renewed when its password changes. Most tests begin
 * with `watchedBefore`, which plays one whole run and then hands back a second root on the same
 * storage. Its clock has not moved, so a test can still change the services before the start.
 * Channel names such as `Yesterday` and `Today` tell a kept catalogue from a fresh one.
 */
import { describe, expect, test, vi } from 'vitest'
import { settled } from '../../../test/handClock'
import { catalogOf, createStorage, HOUSEHOLD, rootAtHand, xtream } from '../../../test/rootAtHand'
import { sameSource } from '../../household/sources'
import { guideWindow } from '../../live/guideDays'
import { type Catalog, type Guide, type Source, SourceError } from '../../live/records'

const HOUR_MS = 3_600_000
const assigned = xtream('assigned')
const household = { ...HOUSEHOLD, assignedSources: [assigned] }

/** A paired TV that has watched its provider's source before. */
async function watchedBefore() {
  const storage = createStorage({ 'device-id': '"tv"' })
  const first = rootAtHand(storage)
  first.world.bootstrap = () => household
  first.world.catalog = () => catalogOf('Yesterday')
  await first.clock.forward(0)
  await first.root.sourceChoice.prepare('', assigned)
  first.root.sourceChoice.startWatching()
  await first.clock.forward(0)
  first.stop()
  // A new root on the old storage acts as the next start. Nothing has run on it until the test
  // moves its clock.
  const tv = rootAtHand(storage)
  tv.world.bootstrap = () => household
  return tv
}

/**
 * A promise that is answered from outside. The executor runs at once, so `answer` is already the
 * real resolver when it is returned.
 */
const later = <T>() => {
  let answer: (value: T) => void = () => {}
  const promise = new Promise<T>(resolve => (answer = resolve))
  return { promise, answer }
}

test('the kept catalogue shows without its provider, and every step of the start is done', async () => {
  const tv = await watchedBefore()
  tv.world.catalog = () => Promise.reject(new SourceError('network', 'Gone.'))
  await tv.clock.forward(0)
  expect(await tv.channels()).toEqual(['Yesterday'])
  await tv.clock.forward(800)
  expect(tv.store.getState()).toMatchObject({ loading: false, notice: null, loginRejected: false })
  // Sorted, because only the set of finished steps matters here and not the order in which they
  // finished.
  expect([...tv.store.getState().doneSteps].sort()).toEqual(['artwork', 'channels', 'device', 'guide', 'media'])
})

test('the kept catalogue shows though the disk is full', async () => {
  const tv = await watchedBefore()
  // Only writing fails. The last source can still be read, and failing to store it again must not
  // stop the start.
  tv.storage.secret('chosen-source').write = () => Promise.reject(new Error('No space left.'))
  await tv.clock.forward(0)
  expect(await tv.channels()).toEqual(['Yesterday'])
})

test('a large kept guide does not hold up the channels, and is not downloaded again before it is read', async () => {
  const tv = await watchedBefore()
  const slow = later<Guide>()
  tv.services.guideBlocks.read = () => slow.promise
  const download = vi.spyOn(tv.services.loader, 'loadGuide')
  // The channels wait for the kept guide, but not for long: at 700 ms they are still held back, at
  // 800 ms they show without it.
  await tv.clock.forward(700)
  expect(await tv.channels()).toBeUndefined()
  await tv.clock.forward(100)
  expect(await tv.channels()).toEqual(['Yesterday'])
  const guide = { fetchedAtMs: tv.clock.now(), window: guideWindow(tv.clock.now(), 7), channels: new Map() }
  slow.answer(guide)
  await tv.clock.forward(0)
  expect(tv.store.getState().heldGuide?.guide).toBe(guide)
  // The guide was read late but fetched just now. A download at any point, also while the read was
  // pending, would fail this.
  expect(download).not.toHaveBeenCalled()
})

test('a catalogue is loaded anew once it is four hours old, but not while a picture fills the screen', async () => {
  const tv = await watchedBefore()
  tv.world.catalog = () => catalogOf('Today')
  // At exactly four hours the old catalogue still stands. The test after this one sees the first
  // request at five hours, so age alone doesn't trigger it at that instant.
  await tv.clock.forward(4 * HOUR_MS)
  expect(await tv.channels()).toEqual(['Yesterday'])
  tv.root.player.play({
    name: 'One',
    kind: 'live',
    adult: false,
    descriptor: { url: 'http://tv.example/1', live: true },
  })
  // Six hours in, the reload is due but the full picture holds it back. Stopping the player lets
  // it through without any further time passing.
  await tv.clock.forward(2 * HOUR_MS)
  expect(await tv.channels()).toEqual(['Yesterday'])
  tv.root.player.stop()
  await tv.clock.forward(0)
  expect(await tv.channels()).toEqual(['Today'])
})

test('a provider that cannot be reached is asked once more after a minute, one that refuses the login is not', async () => {
  const tv = await watchedBefore()
  const asked: number[] = []
  const refuse = (kind: 'network' | 'auth') => () => {
    asked.push(tv.clock.elapsed())
    return Promise.reject(new SourceError(kind, 'No.'))
  }
  tv.world.catalog = refuse('network')
  // Ten minutes past the fifth hour leave room for more tries, yet there are just two: the first
  // and the one a minute later.
  await tv.clock.forward(5 * HOUR_MS + 10 * 60_000)
  expect(asked).toEqual([5 * HOUR_MS, 5 * HOUR_MS + 60_000])
  expect(tv.store.getState().loginRejected).toBe(false)
  tv.world.catalog = refuse('auth')
  await tv.clock.forward(HOUR_MS)
  // One more request in a whole hour: the refused login was not tried again after a minute. The
  // kept channels stay in spite of it.
  expect(asked).toHaveLength(3)
  expect(tv.store.getState().loginRejected).toBe(true)
  expect(await tv.channels()).toEqual(['Yesterday'])
})

test('what still loads for a household that left is neither shown nor kept', async () => {
  const tv = rootAtHand(createStorage({ 'device-id': '"tv"' }))
  tv.world.bootstrap = () => household
  await tv.clock.forward(0)
  const slow = later<Catalog>()
  tv.world.catalog = () => slow.promise
  const preparing = tv.root.sourceChoice.prepare('', assigned)
  // The load has to be under way before the household goes, or there would be no late answer to
  // throw away.
  await settled()
  tv.world.bootstrap = () => ({ status: 'revoked' })
  await tv.clock.forward(60_000)
  tv.world.bootstrap = () => ({ status: 'unpaired' })
  slow.answer(catalogOf('Old household'))
  await preparing
  expect(tv.store.getState()).toMatchObject({ source: null, view: null, gettingReady: null })
  expect(await tv.storage.catalogs.keys()).toEqual([])
  expect(await tv.services.chosenSource.get()).toBeNull()
})

test('an own source entered while another opens is told so', async () => {
  const tv = rootAtHand()
  const slow = later<Catalog>()
  const own = xtream('own')
  tv.world.catalog = (source: Source) => (sameSource(source, own) ? catalogOf('Own') : slow.promise)
  const opening = tv.root.sources.open(assigned, false)
  // The form that sent the own source needs an answer, so the second opening is rejected and not
  // silently ignored. The first goes on undisturbed.
  await expect(tv.root.sources.open(own, true)).rejects.toMatchObject({
    kind: 'network',
    message: 'Source loading cancelled.',
  })
  slow.answer(catalogOf('Assigned'))
  await opening
  expect(tv.store.getState().source).toBe(assigned)
  expect(await tv.services.personalSources.list()).toEqual([])
})

test('a guide of fewer days than the viewer wants is not fetched again for its length', async () => {
  const tv = await watchedBefore()
  // Two days, where the test above takes a window of seven. It was fetched just now, so only its
  // length could be a reason to load it again.
  const window = { fromMs: tv.clock.now(), toMs: tv.clock.now() + 48 * HOUR_MS }
  const guide = { fetchedAtMs: tv.clock.now(), window, channels: new Map() }
  tv.services.guideBlocks.read = async () => guide
  const download = vi.spyOn(tv.services.loader, 'loadGuide')
  await tv.clock.forward(3 * HOUR_MS)
  expect(tv.store.getState().heldGuide?.guide).toBe(guide)
  expect(download).not.toHaveBeenCalled()
})

describe('a new password', () => {
  const renewed: Source = { ...assigned, password: 'new' } as Source
  // The same kind of login inside a playlist address. The password comes last, so `passwordOf` can
  // take all that follows `password=`.
  const link = (password: string): Source => ({
    kind: 'm3u',
    playlist: `http://assigned.example/get.php?username=ann&password=${password}`,
  })
  const passwordOf = (source: Source) =>
    source.kind === 'xtream' ? source.password : source.kind === 'm3u' ? source.playlist.split('password=')[1] : ''
  // The password is part of the stream address, so the address shows which login is in use: `new`
  // gives `/live/ann/new/1.ts`.
  const channelOf = (source: Source) => ({
    id: '1',
    name: 'One',
    descriptor: { url: `http://assigned.example/live/ann/${passwordOf(source)}/1.ts`, live: true as const },
  })
  // First the address that is really played, then the one of the item on screen. They may differ
  // for a while, and the first is `false` when nothing plays.
  const playing = ({ store }: ReturnType<typeof rootAtHand>) => {
    const { playback, playingItem } = store.getState()
    return [playback.status === 'playing' && playback.descriptor.url, playingItem?.descriptor.url]
  }

  test.each([
    { of: 'a provider', former: assigned, now: renewed },
    { of: 'a link', former: link('secret'), now: link('new') },
  ])('of $of is followed by whatever is open, but not in the middle of a full picture', async ({ former, now }) => {
    const tv = rootAtHand(createStorage({ 'device-id': '"tv"', 'chosen-source': JSON.stringify(former) }))
    tv.world.bootstrap = () => ({ ...HOUSEHOLD, assignedSources: [former] })
    tv.world.catalog = source => ({ live: [{ name: 'All', items: [channelOf(source)] }], vod: [], series: [] })
    await tv.clock.forward(0)
    // Changed only after the start, so the new password reaches a television that already has the
    // former source open.
    tv.world.bootstrap = () => ({ ...HOUSEHOLD, assignedSources: [now] })
    const item = { ...channelOf(former), kind: 'live', adult: false } as const
    tv.root.player.play(item)
    tv.sleep(8 * HOUR_MS)
    await tv.clock.forward(61_000)
    expect(tv.store.getState().source).toEqual(former)
    // The provider may take only the new one by now.
    tv.root.player.retry()
    // The retry plays from the new address while the item keeps the old one, because the open
    // source has not been replaced yet.
    expect(playing(tv)).toEqual([channelOf(now).descriptor.url, channelOf(former).descriptor.url])

    // Leaving the full picture is what lets the waiting change through. Source, stored choice,
    // stream and item then all move to the new login.
    tv.root.player.present('preview')
    await tv.clock.forward(0)
    expect(tv.store.getState()).toMatchObject({ source: now, inPreview: true })
    expect(await tv.services.chosenSource.get()).toEqual(now)
    expect(playing(tv)).toEqual([channelOf(now).descriptor.url, channelOf(now).descriptor.url])
    // Screens look for what they showed by its old address.
    const { view } = tv.store.getState()
    expect(await view?.listings('live', channelOf(former).descriptor.url)).toMatchObject([{ item: channelOf(now) }])
    await tv.clock.forward(60_000)
    // The renewed login must not leave a second catalogue behind.
    expect(await tv.storage.catalogs.keys()).toHaveLength(1)
  })

  test('at the site is followed by a login that was first typed here', async () => {
    const tv = rootAtHand(createStorage({ 'device-id': '"tv"' }))
    await tv.clock.forward(0)
    await tv.root.sourceChoice.connectOwn(assigned)
    tv.root.sourceChoice.startWatching()
    // There and back again: the third round shows that a password used before is followed just
    // like a new one.
    for (const named of [assigned, renewed, assigned]) {
      tv.world.bootstrap = () => ({ ...household, assignedSources: [named] })
      await tv.clock.forward(61_000)
      expect(tv.store.getState().source).toEqual(named)
    }
  })

  test.each([
    { where: 'in the settings', isFull: false },
    { where: 'on the first screen', isFull: false },
    { where: 'while the disk is full', isFull: true },
  ])('gives way to the one at the site for whoever chooses that $where', async ({ where, isFull }) => {
    const tv = await watchedBefore()
    await tv.clock.forward(0)
    await tv.root.settings.connect(renewed)
    expect(tv.store.getState().source).toEqual(renewed)
    if (isFull) {
      // From here on neither the chosen source nor the personal list can be stored, so the storage
      // keeps what it had after `renewed` was connected.
      for (const key of ['chosen-source', 'list']) {
        tv.storage.secret(key).write = () => Promise.reject(new Error('No space left.'))
      }
    }
    if (where === 'on the first screen') {
      await tv.root.sourceChoice.prepare('', assigned)
      tv.root.sourceChoice.startWatching()
    } else await tv.root.settings.openSource(assigned)
    // An hour gives later checks the time to bring back the typed password, which they must not
    // do.
    await tv.clock.forward(HOUR_MS)
    expect(tv.store.getState().source).toEqual(assigned)
    // The choice could not be written to the full disk, so what a restart would open is not
    // checked.
    if (isFull) return
    tv.stop()
    const next = rootAtHand(tv.storage)
    next.world.bootstrap = () => household
    await next.clock.forward(HOUR_MS)
    expect(next.store.getState().source).toEqual(assigned)
  })

  test('is what a channel is asked for with that no longer answers to the former one', async () => {
    const tv = await watchedBefore()
    await tv.clock.forward(0)
    const url = () => playing(tv)[0]
    tv.root.player.play({ ...channelOf(assigned), kind: 'live', adult: false })
    tv.world.bootstrap = () => ({ ...household, assignedSources: [renewed] })
    // The new password is known by now, but a picture that runs well is left alone.
    await tv.clock.forward(61_000)
    expect(url()).toBe(channelOf(assigned).descriptor.url)
    const { playback } = tv.store.getState()
    // Stands in for a stream that has stalled. The address is read right after it without moving
    // the clock, so the switch must happen within the state change itself.
    if (playback.status === 'playing') tv.store.setState({ playback: { ...playback, buffering: true } })
    expect(url()).toBe(channelOf(renewed).descriptor.url)
  })

  test('that came while the television was off holds up no start', async () => {
    const tv = await watchedBefore()
    tv.world.bootstrap = () => ({ ...household, assignedSources: [renewed] })
    const slow = later<Catalog>()
    tv.world.catalog = () => slow.promise
    await tv.clock.forward(0)
    expect(await tv.channels()).toEqual(['Yesterday'])
    // Opened before the new catalogue arrives, to show that the change of source in the background
    // leaves the panel open.
    tv.root.panel.open('settings', 'sources')
    slow.answer(catalogOf('Today'))
    await tv.clock.forward(0)
    expect(await tv.channels()).toEqual(['Today'])
    expect(tv.store.getState()).toMatchObject({ source: renewed, panel: 'settings' })
  })
})
