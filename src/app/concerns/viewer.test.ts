import { expect, test } from 'vitest'
import { createStorage, HOUSEHOLD, rootAtHand } from '../../../test/rootAtHand'
import type { Profile } from '../../device/client'
import { createMemoryPort, type TextPort } from '../../platform/stores/ports'
import { createPlaybackController } from '../../playback/controller'
import { createInMemoryPlaybackAdapter } from '../../playback/inMemoryAdapter'
import { createHolders } from '../holders'
import { createAppStore } from '../state/appState'
import { createViewer } from './viewer'

const ann: Profile = { id: 'ann', name: 'Ann', kids: false, pinSet: true }
const ben: Profile = { id: 'ben', name: 'Ben', kids: false, pinSet: false }

test.each([
  { last: 'ann', profiles: [ann, ben], watches: 'ann' },
  { last: 'gone', profiles: [ann, ben], watches: 'ben' },
  { last: '', profiles: [ann], watches: null },
])('after "$last", $watches watches', async ({ last, profiles, watches }) => {
  const tv = rootAtHand(createStorage({ 'device-id': '"tv"', 'current-profile': last }))
  tv.world.bootstrap = () => ({ ...HOUSEHOLD, profiles })
  await tv.clock.forward(0)
  expect(tv.store.getState().profileId).toBe(watches)
  expect(await tv.services.currentProfile.get()).toBe(watches)
})

/** Stores whose reads wait until the test lets them go. */
function slowStores() {
  const ports = new Map<string, TextPort>()
  const waiting = new Map<string, () => void>()
  const store = createAppStore()
  const holders = createHolders()
  const { adapter, report } = createInMemoryPlaybackAdapter()
  const controller = createPlaybackController(adapter, holders.forwarders.resume)
  const viewer = createViewer({
    controller,
    store,
    holders,
    currentProfile: { get: async () => null, set: async () => {} },
    secret(key) {
      const port = ports.get(key) ?? createMemoryPort()
      ports.set(key, port)
      return {
        ...port,
        read: () => new Promise(resolve => waiting.set(key, () => resolve(port.read()))),
      }
    },
  })
  return {
    store,
    holders,
    viewer,
    controller,
    report,
    write: (key: string, value: unknown) => ports.set(key, createMemoryPort(JSON.stringify(value))),
    async answer(...keys: string[]) {
      // Reading begins a moment after it was asked for.
      await new Promise(resolve => setImmediate(resolve))
      for (const key of keys) {
        const go = waiting.get(key)
        if (!go) throw new Error(`Nobody reads ${key}.`)
        go()
      }
      await new Promise(resolve => setImmediate(resolve))
    },
  }
}

test('what a former viewer’s stores answer late reaches nobody else', async () => {
  const { store, holders, viewer, write, answer } = slowStores()
  write('menu:ann', { hidden: ['live'] })
  write('audio:ann', { language: 'de' })
  const leave = viewer.openStores('ann')
  leave()
  viewer.openStores('ben')
  await answer('menu:ann', 'audio:ann', 'resume:ann', 'subtitles:ann')
  expect(store.getState().menuChanges).toEqual({})
  expect(holders.audio.current.read()).toEqual({ language: null })
})

test('a film that plays on for the next viewer keeps its place for the one who began it', async () => {
  const { holders, viewer, controller, report, answer } = slowStores()
  const watchTo = (positionMs: number) =>
    report.timeline({ positionMs, durationMs: 6_000_000, audioTracks: [], subtitleTracks: [] })
  viewer.openStores('ann')
  await answer('resume:ann')
  controller.play({ url: 'film' })
  report.buffering(false)
  watchTo(2_400_000)

  viewer.openStores('ben')
  await answer('resume:ben')
  expect(holders.resume.current.read('film')).toBeNull()
  watchTo(3_000_000)
  controller.stop()
  expect(holders.resume.current.read('film')).toBe(3_000_000)
  viewer.openStores('ann')
  await answer('resume:ann')
  expect(holders.resume.current.read('film')).toBe(2_400_000)
})
