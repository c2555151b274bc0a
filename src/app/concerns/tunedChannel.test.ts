import { expect, test, vi } from 'vitest'
import { settled } from '../../../test/handClock'
import { createStorage, HOUSEHOLD, rootAtHand } from '../../../test/rootAtHand'
import type { CatalogBrowseHandle } from '../../browse/types'
import type { Slot } from '../../channels/lineup'
import type { Source } from '../../live/records'
import { cardShown, listedMyChannels } from '../state/derived/channels'
import { myChannelItem } from './tunedChannel'

const MINUTE = 60_000
const demo: Source = { kind: 'demo' }

/** A television in demo mode, switched on at midnight. */
async function television() {
  const tv = rootAtHand(createStorage({ 'device-id': '"tv"', 'chosen-source': JSON.stringify(demo) }))
  const placed: [string, boolean | undefined][] = []
  tv.root.handlers.browse = {
    syncMyChannel: (id: string, armed?: boolean) => placed.push([id, armed]),
    hold() {},
  } as Partial<CatalogBrowseHandle> as CatalogBrowseHandle
  tv.world.bootstrap = () => ({ ...HOUSEHOLD, assignedSources: [demo] })
  await tv.clock.forward(0)
  tv.store.setState({ startupDone: true })
  await vi.waitFor(() => expect(tv.store.getState().programming).not.toBeNull())
  const channel = (place: number) => listedMyChannels(tv.store.getState())[place] ?? { id: '', name: '' }
  const tune = async (place: number, mode: 'full' | 'preview' = 'full') => {
    tv.root.player.play(myChannelItem(channel(place)), { mode })
    await tv.clock.forward(0)
  }
  const handToChild = async (finds = ['Pebble+']) => {
    const kid = { id: 'kid', name: 'Kim', kids: true, pinSet: false }
    const bootstrap = { ...HOUSEHOLD, profiles: [kid], assignedSources: [demo] }
    tv.world.bootstrap = () => bootstrap
    tv.store.setState({ bootstrap, profileId: 'kid' })
    await vi.waitFor(() => expect(listedMyChannels(tv.store.getState()).map(({ name }) => name)).toEqual(finds))
  }
  return { ...tv, placed, channel, tune, handToChild, state: tv.store.getState }
}

const titleOf = (tv: { state(): ReturnType<Awaited<ReturnType<typeof television>>['state']> }) =>
  tv.state().playingNowNext?.now

test('a tuned channel plays what is on, and steps lead around the lineup', async () => {
  const tv = await television()
  await tv.tune(0)
  expect(tv.state()).toMatchObject({ playback: { status: 'playing' }, tunedChannelId: tv.channel(0).id, recents: [] })
  const first = titleOf(tv)
  expect(first).toBeTruthy()
  expect(tv.root.surfing.stepTuned(-1)).toBe(true)
  await tv.clock.forward(0)
  expect(tv.state()).toMatchObject({
    tunedChannelId: tv.channel(7).id,
    surfBanner: { channelNumber: 8 },
    chromeShown: false,
  })
  expect(titleOf(tv)).not.toBe(first)
  tv.root.surfing.previous()
  await tv.clock.forward(0)
  expect([titleOf(tv), tv.state().surfBanner?.badge]).toEqual([first, 'Previous channel'])
  tv.root.player.closeFullScreen()
  expect(tv.state()).toMatchObject({ inPreview: true, playback: { status: 'playing' } })
  expect(tv.placed.at(-1)).toEqual([tv.channel(0).id, true])
})

test('the next title starts by itself, in the window where the viewer left the channel', async () => {
  const tv = await television()
  await tv.tune(0)
  const first = titleOf(tv)
  tv.root.player.closeFullScreen()
  await tv.clock.forward(150 * MINUTE)
  expect(titleOf(tv)).not.toBe(first)
  expect(tv.state()).toMatchObject({ inPreview: true, playingItem: { name: tv.channel(0).name } })
})

test('a film that breaks down gives way to a card, over which the next channel can be tuned', async () => {
  const tv = await television()
  await tv.tune(0)
  const failed = titleOf(tv)
  await tv.clock.forward(MINUTE)
  tv.services.slots.onEnded('no-frame')
  expect(tv.state()).toMatchObject({ playFailure: { kind: 'card', card: { failed } }, playback: { status: 'idle' } })
  expect(tv.root.surfing.stepTuned(1)).toBe(true)
  await tv.clock.forward(0)
  expect(tv.state()).toMatchObject({ playFailure: null, tunedChannelId: tv.channel(1).id })
  tv.services.slots.onEnded('dismissed')
  expect(tv.state()).toMatchObject({ tunedChannelId: null, playFailure: null, playback: { status: 'idle' } })
})

test('a film that broke down goes on when its server is back', async () => {
  const tv = await television()
  const checkServers = vi.spyOn(tv.root.media, 'check')
  await tv.tune(0)
  tv.services.slots.onEnded('no-frame')
  expect(checkServers).toHaveBeenCalledOnce()
  const { programming, playFailure } = tv.state()
  expect(playFailure?.kind).toBe('card')
  tv.store.setState({ programming: programming && { ...programming } })
  await tv.clock.forward(0)
  expect(tv.state()).toMatchObject({ playFailure: null, playback: { status: 'playing' } })
  // It is the film that is broken.
  tv.services.slots.onEnded('no-frame')
  expect(checkServers).toHaveBeenCalledOnce()
})

test('a channel without anything to play is tuned again when that changes', async () => {
  const tv = await television()
  const channelId = 'new'
  await tv.root.channels.edit({ kind: 'create', channelId, name: 'New', logo: '' })
  await tv.tune(0)
  expect(tv.state()).toMatchObject({
    tunedChannelId: channelId,
    playFailure: { card: { cantTune: 'nothing-scheduled' } },
  })
  const part = { kind: 'genre', genre: 'Comedy' } as const
  await tv.root.channels.edit({ kind: 'add', channelId, part })
  await tv.clock.forward(0)
  expect(tv.state()).toMatchObject({ playFailure: null, playback: { status: 'playing' } })
})

test('a channel that waits for its timed block waits no longer than its newest schedule says', async () => {
  const tv = await television()
  const channelId = 'new'
  const content = { genres: ['Comedy'] }
  await tv.root.channels.edit({ kind: 'create', channelId, name: 'New', logo: '' })
  const block = { days: [0, 1, 2, 3, 4, 5, 6], start: '05:00', end: '07:00', content }
  await tv.root.channels.edit({ kind: 'block', channelId, block })
  await tv.clock.forward(MINUTE)
  await tv.tune(0)
  const waitMinutes = () => ((cardShown(tv.state()) as { untilMs: number }).untilMs - tv.clock.now()) / MINUTE
  expect(waitMinutes()).toBeGreaterThan(60)
  await tv.root.channels.edit({ kind: 'add', channelId, part: { kind: 'genre', genre: 'Comedy' } })
  expect(waitMinutes()).toBe(29)
})

test('an edit shows at once, and goes back when it cannot be stored', async () => {
  const tv = await television()
  const [before, { id: channelId }] = [tv.state().lineup, tv.channel(0)]
  const { lineups } = tv.services.channelSources.demo
  const set = vi.spyOn(lineups, 'set').mockRejectedValueOnce(new Error('full'))
  const edited = tv.root.channels.edit({ kind: 'rename', channelId, name: 'Mine' })
  expect(tv.channel(0).name).toBe('Mine')
  await edited
  expect(tv.state().lineup).toEqual(before)
  set.mockRestore()
  await tv.root.channels.edit({ kind: 'rename', channelId, name: 'Mine' })
  expect(tv.channel(0).name).toBe('Mine')
})

test('edits in a row are stored one by one, and laid out together', async () => {
  const tv = await television()
  const { lineups, programmings } = tv.services.channelSources.demo
  const [{ id: channelId }, before] = [tv.channel(0), tv.state().programming]
  const set = vi.spyOn(programmings, 'set')
  const edits = ['Comedy', 'Drama', 'War'].map(genre =>
    tv.root.channels.edit({ kind: 'add', channelId, part: { kind: 'genre', genre } }),
  )
  await edits[0]
  expect((await lineups.get())?.outdated).toEqual([channelId])
  await Promise.all(edits)
  expect(set).toHaveBeenCalledTimes(1)
  expect(tv.state().lineup?.channels[0]?.content.genres).toEqual(expect.arrayContaining(['Comedy', 'Drama', 'War']))
  expect(tv.state().programming?.channels[channelId]).not.toEqual(before?.channels[channelId])
})

test('a child finds only the channels that are made of what is rated for kids, and watches no other to its end', async () => {
  const tv = await television()
  await tv.tune(0)
  await tv.handToChild()
  await vi.waitFor(() => expect(tv.state()).toMatchObject({ tunedChannelId: null, playback: { status: 'idle' } }))
})

test.each(['a grown-up', 'a child'])('%s sees a film to its end when its channel leaves the lineup', async who => {
  const tv = await television()
  if (who === 'a child') await tv.handToChild()
  const { id: channelId } = listedMyChannels(tv.state()).find(({ name }) => name === 'Pebble+') ?? { id: '' }
  const [film] = tv.state().programming?.channels[channelId] ?? []
  const slot = (from: number, until: number, more: Partial<Slot>): Slot => {
    const startMs = tv.clock.now() + from * MINUTE
    return { channelId, startMs, endMs: tv.clock.now() + until * MINUTE, kind: 'programme', item: film?.item, ...more }
  }
  const slots = [
    slot(0, 5, {}),
    slot(5, 8, { kind: 'up-next' }),
    slot(8, 15, { part: true, fromMs: 5 * MINUTE }),
    slot(15, 30, {}),
  ]
  tv.store.setState({ programming: { untilMs: 0, channels: { [channelId]: slots } } })
  tv.root.player.play(myChannelItem({ id: channelId, name: 'Pebble+' }))
  await tv.clock.forward(MINUTE)
  const title = titleOf(tv)
  expect(title).toBeTruthy()

  await tv.root.channels.apply({ seriesCount: 0 })
  expect(tv.state().lineup?.channels.map(({ id }) => id)).not.toContain(channelId)
  await settled()
  for (const minutes of [0, 8]) {
    await tv.clock.forward(minutes * MINUTE)
    expect(tv.state()).toMatchObject({ playFailure: null, playback: { status: 'playing' } })
    expect(titleOf(tv)).toBe(title)
  }
  await tv.clock.forward(7 * MINUTE)
  expect(tv.state().playFailure).toMatchObject({ card: { cantTune: 'nothing-scheduled' } })
})

test('a film that was deleted itself ends with its channel', async () => {
  const tv = await television()
  const { id: channelId } = tv.channel(7)
  const [now, serverId] = [tv.clock.now(), tv.state().programming?.channels[channelId]?.[0]?.item?.serverId ?? '']
  const slot = {
    channelId,
    startMs: now,
    endMs: now + 60 * MINUTE,
    kind: 'programme',
    item: { serverId, itemId: 'gone' },
  } as const
  tv.store.setState({ programming: { untilMs: 0, channels: { [channelId]: [slot] } } })
  await tv.tune(7)
  expect(tv.state().playback.status).toBe('playing')
  await tv.root.channels.apply({ seriesCount: 0 })
  await settled()
  expect(tv.state().playFailure).toMatchObject({ card: { cantTune: 'nothing-scheduled' } })
})

test('a channel that the viewer deletes stops at once', async () => {
  const tv = await television()
  await tv.tune(0)
  await tv.root.channels.edit({ kind: 'delete', channelId: tv.channel(0).id })
  expect(tv.state()).toMatchObject({
    playFailure: { card: { cantTune: 'nothing-scheduled' } },
    playback: { status: 'idle' },
  })
})

test('a channel stops for a child once it also plays what is not for kids', async () => {
  const tv = await television()
  const [channelId, pebble] = ['new', tv.channel(7).id]
  const ref = tv.state().programming?.channels[pebble]?.[0]?.item ?? { serverId: '', itemId: '' }
  await tv.root.channels.edit({ kind: 'create', channelId, name: 'New', logo: '' })
  await tv.root.channels.edit({ kind: 'add', channelId, part: { kind: 'title', ref } })
  await tv.handToChild(['New', 'Pebble+'])
  await tv.tune(0)
  expect(tv.state()).toMatchObject({ tunedChannelId: channelId, playback: { status: 'playing' } })
  await tv.root.channels.edit({ kind: 'add', channelId, part: { kind: 'genre', genre: 'Thriller' } })
  await vi.waitFor(() => expect(tv.state()).toMatchObject({ tunedChannelId: null, playback: { status: 'idle' } }))
})
