/*
 * Runs the settings' work on a whole app root: removing, opening and connecting sources, asking
 * for link and move codes, and unlinking. `watching` starts a television on given storage, and
 * handing the same storage in again stands for switching it on again. The tests call the root's
 * methods, move a clock by hand so that pending work and timers run, then read the store, the
 * channels or the storage. `world` plays the outside services, so changing its answers in mid-test
 * is how news reaches the television.
 */
import { expect, test } from 'vitest'
import { createStorage, HOUSEHOLD, rootAtHand, type Storage, xtream } from '../../../test/rootAtHand'
import { catalogStoreKey } from '../../catalog/load'
import { favoriteSourceKey, makeFavorite } from '../../household/favorites'
import { type Source, SourceError } from '../../live/records'
import { codePending, tvClaim, tvLink } from '../state/derived/device'

const own = xtream('own')
const provider = xtream('provider')
/**
 * `own` is both the source watched last and the personal entry `mine`. The values are stored as
 * JSON, hence the quotes inside the string of the device id.
 */
const stored = () =>
  createStorage({
    'device-id': '"tv"',
    'chosen-source': JSON.stringify(own),
    list: JSON.stringify([{ id: 'mine', source: own }]),
  })

async function watching(storage: Storage) {
  const tv = rootAtHand(storage)
  // Set before the clock first moves, so the start already sees it. Only `provider` is assigned,
  // which leaves the personal list as the one place that offers `own`.
  tv.world.bootstrap = () => ({ ...HOUSEHOLD, assignedSources: [provider] })
  await tv.clock.forward(0)
  return tv
}

const kept = async (storage: Storage) => (await storage.catalogs.keys()).includes(catalogStoreKey(own) ?? '')

test('a removed source plays on until another one is open, and only then goes its kept catalogue', async () => {
  const storage = stored()
  const tv = await watching(storage)
  tv.root.settings.open('sources')
  await tv.root.settings.removeSource('mine')
  expect(tv.store.getState().personalSources).toEqual([])
  // `removeSource` starts the clean-up without closing anything, so the open channels and their
  // catalogue are both still there.
  expect([await tv.channels(), await kept(storage)]).toEqual([['xtream'], true])
  await tv.root.settings.openSource(provider)
  expect(tv.store.getState()).toMatchObject({ source: provider, panel: null })
  await tv.clock.forward(0)
  expect(await kept(storage)).toBe(false)
})

test('where no other was opened, it waits through the next starts for the one that is', async () => {
  const storage = stored()
  const tv = await watching(storage)
  // `makeFavorite` can come back empty. Failing here stops the test with a clear cause and leaves
  // `heart` with a definite type.
  const heart = makeFavorite(own, { kind: 'live', id: '1', name: 'xtream' }) ?? expect.fail()
  await tv.root.keptTitles.toggleFavorite(heart)
  await tv.root.settings.removeSource('mine')
  tv.stop()
  ;(await watching(storage)).stop()
  const next = await watching(storage)
  // `chosen-source` still names `own`, but neither the personal list nor the household offers it
  // now, so the start asks the viewer to choose.
  expect(next.store.getState()).toMatchObject({ view: null, choosing: true })
  expect(await kept(storage)).toBe(true)
  // The television may be switched off before the first look at its channels.
  await next.root.sourceChoice.prepare('Acme', provider)
  await next.clock.forward(0)
  expect(await kept(storage)).toBe(false)
  // `startWatching` was not called: preparing `provider` is enough to drop the old catalogue and
  // to move the favourite to the new source's key.
  expect(next.store.getState().favorites).toMatchObject([{ sourceKey: favoriteSourceKey(provider) }])
})

test.each([
  { what: 'a removed source takes its guide along', password: undefined, isKept: false },
  { what: 'the same login with a new password goes on with the guide', password: 'new', isKept: true },
])('$what', async ({ password, isKept }) => {
  const storage = stored()
  const tv = await watching(storage)
  await storage.guides.begin(own)?.finish({ fetchedAtMs: 0, window: { fromMs: 0, toMs: 1 } })
  if (password) await tv.root.settings.connect({ ...own, password } as Source)
  else await tv.root.settings.openSource(provider)
  await tv.root.settings.removeSource('mine')
  await tv.clock.forward(0)
  // Looked up by `own`, which still has the old password. In the second case the guide must be
  // found although the login was renewed.
  expect((await storage.guides.header(own)) !== null).toBe(isKept)
})

test('a source that doesn’t open leaves everything as it was, with the reason above the sources', async () => {
  const tv = await watching(stored())
  tv.world.catalog = () => {
    throw new SourceError('network', 'No answer.', 'refused')
  }
  tv.root.settings.open('sources')
  // Not awaited yet, because `openingSource` is set before the first wait inside `openSource` and
  // is cleared again at its end.
  const opening = tv.root.settings.openSource(provider)
  expect(tv.store.getState().openingSource).toBe(true)
  await opening
  expect(tv.store.getState()).toMatchObject({
    openingSource: false,
    panel: 'settings',
    notice: 'This source isn’t answering. Check the port, or ask your provider if it’s down.',
  })
  expect(await tv.channels()).toEqual(['xtream'])
})

test('from a channel to the settings, where codes are asked for and an answer shows within seconds', async () => {
  const tv = await watching(stored())
  expect(tvLink(tv.store.getState())).toEqual({ state: 'unlinked' })
  const news = { name: 'News', kind: 'live', adult: false, descriptor: { url: 'http://tv.example/1' } } as const
  const controls = () => tv.store.getState().chromeShown
  tv.root.player.play(news)
  await tv.clock.forward(3_000)
  // Each stream that starts is shown with its controls for the whole time.
  tv.root.player.play({ ...news, name: 'Sports', descriptor: { url: 'http://tv.example/2' } })
  // The controls stay for 5,000 ms from the second start. A timer left over from the first stream
  // would have hidden them 2,000 ms into this wait.
  await tv.clock.forward(4_999)
  expect(controls()).toBe(true)
  await tv.clock.forward(1)
  expect(controls()).toBe(false)
  tv.root.player.present('preview')
  tv.root.settings.open()
  await tv.clock.forward(0)
  // The small picture would lie over them.
  expect(tv.store.getState().playback.status).toBe('idle')
  // It was `unlinked` before the settings opened; opening them is what asks for the code.
  expect(tvLink(tv.store.getState())).toEqual({ state: 'code', code: 'LINK23' })
  expect(codePending(tv.store.getState())).toBe(true)
  const owner = { kind: 'organization', id: 'sky' } as const
  tv.world.bootstrap = () => ({ ...HOUSEHOLD, assignedSources: [provider], secretLinked: true, owner })
  // While a code is pending, two seconds are enough for the changed answer to be noticed. An
  // organization as owner then leads to the offer to move.
  await tv.clock.forward(2_000)
  expect(tvLink(tv.store.getState())).toEqual({ state: 'linked' })
  expect(tvClaim(tv.store.getState())).toEqual({ state: 'offer' })

  tv.root.deviceCodes.move()
  await tv.clock.forward(0)
  expect(tvClaim(tv.store.getState())).toEqual({ state: 'code', code: 'MOVE45' })
  tv.world.bootstrap = () => ({
    ...HOUSEHOLD,
    assignedSources: [provider],
    secretLinked: true,
    account: { id: 'ann' },
  })
  await tv.clock.forward(2_000)
  expect(tvClaim(tv.store.getState())).toEqual({ state: 'done' })
  // It is told once: there is nothing left to move.
  tv.root.panel.close()
  tv.root.settings.open()
  await tv.clock.forward(0)
  expect(tvClaim(tv.store.getState())).toBe(null)
})

test('an unlinked television starts over, with the settings closed', async () => {
  const tv = await watching(stored())
  // Opened first, so that `panel: null` below proves that unlinking closes it.
  tv.root.settings.open('this-tv')
  await tv.root.pairing.unlink()
  expect(tv.store.getState()).toMatchObject({
    bootstrap: null,
    view: null,
    panel: null,
    notice: 'This TV was unlinked.',
  })
})
