// Playing and surfing with the remote: the player's and the surfing concern with the root's key rules over them.

import { expect, test } from 'vitest'
import { handClock } from '../../../test/handClock'
import { memoryCatalogView } from '../../catalog/memoryView'
import type { Catalog, Playable, Source } from '../../live/records'
import { MediaServerError } from '../../media/errors'
import { createPlaybackController } from '../../playback/controller'
import { createInMemoryPlaybackAdapter } from '../../playback/inMemoryAdapter'
import type { PlayItem } from '../../playback/playItem'
import { createPlaybackSplit } from '../../playback/split'
import { handleKey } from '../input/keys'
import type { Root } from '../root'
import { createAppStore } from '../state/appState'
import { createChrome } from './chrome'
import { createPlayer } from './player'
import { createSurfing } from './surfing'

const source: Source = { kind: 'demo' }
const channel = (name: string, id?: string): Playable => ({ name, ...(id && { id }), descriptor: { url: name } })
const catalog: Catalog = {
  live: [
    { name: 'News', items: ['One', 'Two', 'Three'].map(name => channel(name, `id-${name}`)) },
    { name: 'Late', items: [channel('Night'), channel('Later')], adult: true },
    { name: 'Alone', items: [channel('Only')] },
    { name: 'Listed twice', items: ['Twin', 'Twin', 'After'].map(name => channel(name)) },
  ],
  vod: [],
  series: [],
}

/** Channels have no id where the playlist gives none: those are told apart by their address. */
const itemOf = ({ name, id, descriptor }: Playable): PlayItem => ({
  name,
  kind: 'live',
  adult: false,
  descriptor,
  ...(id && { channelId: id }),
})

type Options = { resolveTitle?(): Promise<never>; isPaged?: boolean }

function television({ resolveTitle, isPaged = false }: Options = {}) {
  const calls: string[] = []
  const { adapter, requests } = createInMemoryPlaybackAdapter(call => calls.push(call))
  const clock = handClock()
  const held = memoryCatalogView(catalog)
  const view = isPaged ? { ...held, heldCategories: undefined } : held
  const store = createAppStore({
    bootstrap: { status: 'active', branding: {}, profiles: [], assignedSources: [] },
    source,
    view,
  })
  const controller = createPlaybackController(adapter)
  const player = createPlayer({
    store,
    clock,
    controller,
    split: createPlaybackSplit(),
    loader: { loadCatchUp: async () => [], loadNowNext: async () => ({}) },
    telemetry: { note() {} },
    onAir: () => undefined,
    browse: () => null,
    remember() {},
    mayPlay: () => true,
    ...(resolveTitle && { resolveTitle }),
  })
  const surfing = createSurfing({ tunedChannel: { next: () => null }, store, player, clock, browse: () => null })
  let last = store.getState().playingItem
  // As the root's steps do whenever another item plays.
  store.subscribe(({ playingItem }) => {
    if (playingItem === last) return
    last = playingItem
    surfing.follow(playingItem)
    surfing.findCategory()
  })
  const chrome = createChrome({ store, clock, controller, player })
  const handlers = { browse: null, scrubber: null, seekPeek: null }
  const root = { store, player, surfing, handlers, chrome } as unknown as Root
  return {
    store,
    player,
    surfing,
    calls,
    clock,
    press: (key: string, action: 0 | 1 = 1) => handleKey(root, { eventType: key, eventKeyAction: action }),
    watch(name: string) {
      const found = catalog.live.flatMap(({ items }) => items).find(item => item.name === name) ?? channel(name)
      player.play(itemOf(found))
      store.setState({ chromeShown: false })
    },
    playing: () => requests.at(-1)?.url,
  }
}

test.each([
  { key: 'channelUp', from: 'One', to: 'Two', banner: 'Two' },
  { key: 'pageUp', from: 'Three', to: 'One', banner: 'One' },
  { key: 'channelDown', from: 'One', to: 'Three', banner: 'Three' },
  { key: 'pageDown', from: 'Two', to: 'One', banner: 'One' },
  // Alone in its category.
  { key: 'channelUp', from: 'Only', to: 'Only', banner: undefined },
  // Nobody has shown that they may see this.
  { key: 'channelUp', from: 'Night', to: 'Night', banner: undefined },
])('$key leads from $from to $to, whose name shows for four seconds', async ({ key, from, to, banner }) => {
  const tv = television()
  const shown = () => tv.store.getState().surfBanner?.channelName
  tv.watch(from)
  tv.press(key)
  await tv.clock.forward(3999)
  expect([tv.playing(), shown()]).toEqual([to, banner])
  await tv.clock.forward(1)
  expect(shown()).toBeUndefined()
})

test.each([
  { how: 'at once', isPaged: false, pauses: false },
  { how: 'page by page, in quick presses', isPaged: true, pauses: false },
  { how: 'page by page, in slow presses', isPaged: true, pauses: true },
])('a channel listed twice is stepped past where channels are read $how', async ({ isPaged, pauses }) => {
  const tv = television({ isPaged })
  tv.watch('Twin')
  await tv.clock.forward(0)
  const places: (number | undefined)[] = []
  for (let press = 0; press < 3; press++) {
    tv.press('channelUp')
    places.push(tv.store.getState().surfBanner?.channelNumber)
    if (pauses) await tv.clock.forward(1000)
  }
  expect(places).toEqual([2, 3, 1])
})

test('the two last channels swap, until somebody else watches', () => {
  const tv = television()
  for (const name of ['One', 'Two']) tv.watch(name)
  tv.press('left')
  expect([tv.playing(), tv.store.getState().surfBanner?.badge]).toEqual(['One', 'Previous channel'])
  tv.press('left')
  expect(tv.playing()).toBe('Two')

  tv.surfing.forget()
  tv.press('left')
  expect([tv.playing(), tv.store.getState().chromeShown]).toEqual(['Two', true])
})

test('a held Left that nothing uses does not change the channel, and neither does its release', () => {
  const tv = television()
  for (const name of ['One', 'Two']) tv.watch(name)
  tv.press('longLeft', 0)
  tv.press('longLeft', 1)
  expect(tv.playing()).toBe('Two')
})

test.each([
  { error: new Error('off'), failure: { kind: 'unavailable', cause: 'server' } },
  {
    error: new MediaServerError('unplayable', 'direct-play-unavailable'),
    failure: { kind: 'refused', reason: 'This title can’t play directly on this TV.' },
  },
  {
    error: new MediaServerError('reconnect', 'provider-auth-required'),
    failure: { kind: 'refused', reason: expect.stringContaining('needs signing in again') },
  },
  // Its server was disconnected.
  {
    error: new MediaServerError('gone', 'not-found'),
    failure: { kind: 'refused', reason: expect.stringContaining('needs signing in again') },
  },
])('a title without a stream ends the old one before it says why: $failure', async ({ error, failure }) => {
  let fail = (_: Error) => {}
  const tv = television({ resolveTitle: () => new Promise((_, reject) => (fail = reject)) })
  tv.watch('One')
  const film = { name: 'Film', kind: 'vod', adult: false, descriptor: { url: 'kavri-media://1/2' } } as const
  tv.player.play(film)
  expect(tv.calls.at(-1)).not.toBe('stop')

  fail(error)
  await Promise.resolve().then(() => {})
  expect(tv.calls).toContain('stop')
  const { playback, playFailure, playingItem } = tv.store.getState()
  expect([playback.status, playFailure, playingItem?.name]).toEqual(['idle', failure, 'Film'])
  tv.player.leaveFailure()
  expect(tv.store.getState()).toMatchObject({ playFailure: null, playback: { status: 'idle' } })
})
