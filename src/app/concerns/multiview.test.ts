/*
 * Takes the app root into several channels at once, out to one full screen and back, and checks
 * the tiles in the store beside the log of what the stream slots were told. The helper watching
 * starts one channel full screen, and expanded builds on it with two tiles, the first filling the
 * screen. Time passes only through the clock: a step of 0 lets waiting work finish, and a minute
 * is enough for a changed bootstrap answer to take effect.
 */
import { expect, test } from 'vitest'
import { createStorage, HOUSEHOLD, rootAtHand, xtream } from '../../../test/rootAtHand'
import type { CatalogBrowseHandle } from '../../browse/types'
import {
  addMultiviewChannel,
  type MultiviewChannel,
  multiviewChannel,
  setMultiviewSlotStatus,
} from '../../playback/multiview/model'
import type { PlayItem } from '../../playback/playItem'
import { browseHidden, multiviewOpen } from '../state/derived/screen'

const HOUR_MS = 3_600_000
const SCREEN = { width: 1280, height: 720 }
const source = xtream('provider')
const profiles = ['ann', 'ben'].map(id => ({ id, name: id, kids: false, pinSet: true }))

const item = (name: string, fields: Partial<PlayItem> = {}): PlayItem => ({
  name,
  kind: 'live',
  adult: false,
  channelId: name,
  descriptor: { url: `http://tv.example/${name}`, live: true },
  ...fields,
})

/** A viewer with their PIN shown, watching one channel full screen. */
async function watching(first = item('one')) {
  const tv = rootAtHand(
    createStorage({ 'device-id': '"tv"', 'chosen-source': JSON.stringify(source), 'current-profile': 'ann' }),
  )
  tv.world.bootstrap = () => ({ ...HOUSEHOLD, profiles, assignedSources: [source] })
  await tv.clock.forward(0)
  const held: string[] = []
  // Has just the two methods that these tests reach, hence the double cast. Each call of hold
  // leaves an entry in held.
  tv.root.handlers.browse = {
    hold: () => held.push('held'),
    syncLiveChannel() {},
  } satisfies Partial<CatalogBrowseHandle> as unknown as CatalogBrowseHandle
  // Both profiles have a PIN set, so the viewer is unlocked directly instead of entering one.
  tv.store.setState({ unlockedProfileId: 'ann' })
  tv.root.player.play(first)
  await tv.clock.forward(0)
  // A function, because the store replaces its state: a value taken here would stay at what it was
  // before the tiles opened.
  return { ...tv, held, tiles: () => tv.store.getState().multiview }
}

/** Two tiles, the first of which fills the screen. */
async function expanded() {
  const tv = await watching()
  tv.root.multiview.open(SCREEN)
  tv.root.multiview.changeTiles(tiles => addMultiviewChannel(tiles, multiviewChannel(item('two'), undefined)))
  tv.root.multiview.expand(tv.tiles()?.tiles.slots[0]?.channel as MultiviewChannel)
  await tv.clock.forward(0)
  return tv
}

test('the browse screen never shows between the picture and its tile', async () => {
  const tv = await watching()
  const hidden: boolean[] = []
  // Looks at every change of the store. A browse screen that showed for one step between opening
  // and leaving would be missed by a check of the final state.
  const stopListening = tv.store.subscribe(state => hidden.push(browseHidden(state)))
  tv.root.multiview.open(SCREEN)
  tv.root.multiview.exit(tv.tiles()?.tiles.slots[0]?.channel ?? null)
  stopListening()
  expect(hidden).not.toContain(false)
  expect(tv.held).toEqual([])
  // The running picture is handed to its tile, with no second opening of the stream, and leaving
  // ends the slots.
  expect(tv.world.slots).toEqual(['adopt http://tv.example/one', 'stop all'])
  expect(tv.store.getState()).toMatchObject({ multiview: null, playingItem: { name: 'one' } })
})

test('a channel comes out of its tile as it went in: for adults, and from its category', async () => {
  const channel = item('late', { adult: true, liveOrigin: { sourceKey: 'own', category: 3, name: 'Late' } })
  const tv = await watching(channel)
  tv.root.multiview.open(SCREEN)
  tv.root.multiview.exit(tv.tiles()?.tiles.slots[0]?.channel ?? null)
  await tv.clock.forward(0)
  // The item returns with all it had, plus the source key that its origin names; a lost adult flag
  // would also be missing from the recents below.
  expect(tv.store.getState().playingItem).toEqual({ ...channel, sourceKey: 'own' })
  expect(tv.store.getState().recents[0]).toMatchObject({ name: 'late', adult: true })
})

test.each<[string, (tv: Awaited<ReturnType<typeof watching>>) => void]>([
  ['a programme of the past', tv => tv.root.player.playProgramme({ url: 'http://tv.example/past' })],
  [
    'a picture that stands still',
    ({ store }) => {
      const { playback } = store.getState()
      // Only a playing state can be paused, so the status is checked first; were it another, the
      // case would go on unpaused and fail below.
      if (playback.status === 'playing') store.setState({ playback: { ...playback, paused: true } })
    },
  ],
])('%s is not taken over: the tile opens the channel', async (_, before) => {
  const tv = await watching()
  before(tv)
  tv.root.multiview.open(SCREEN)
  // Nothing was adopted, so the tile begins as loading and has to open the channel itself.
  expect(tv.world.slots).toEqual([])
  expect(tv.tiles()).toMatchObject({ adoptedSlot: null, tiles: { slots: [{ status: 'loading' }] } })
})

test('from the full screen of a tile Back leads to all of them, also after stepping through channels', async () => {
  const tv = await expanded()
  // The tiles are still in the store while one fills the screen, but they don't count as open.
  expect(multiviewOpen(tv.store.getState())).toBe(false)
  tv.root.player.play(item('three'), { quiet: true })
  tv.root.player.closeFullScreen()
  expect(tv.tiles()).toMatchObject({ open: true, openPicker: false, adoptedSlot: null })
  // The channel stepped to is not added to the tiles. Both load again, as no running picture is
  // taken over.
  expect(tv.tiles()?.tiles.slots.map(({ channel, status }) => `${channel.name} ${status}`)).toEqual([
    'one loading',
    'two loading',
  ])
})

// Each case returns what it started, so that those which move the clock are awaited before the
// tiles are looked at.
test.each<[string, (tv: Awaited<ReturnType<typeof watching>>) => unknown]>([
  ['Stop', tv => tv.root.player.stop()],
  ['the end of the stream', tv => tv.services.slots.onEnded('ended')],
  [
    'Back on a failure',
    tv => {
      tv.services.controller.stop()
      tv.services.slots.onEnded('no-frame')
      // The failure alone must keep the tiles; only leaving it drops them.
      expect(tv.tiles()).not.toBeNull()
      tv.root.player.leaveFailure()
    },
  ],
  ['another viewer', tv => tv.store.setState({ profileId: 'ben' })],
  [
    'the viewer was made a child',
    tv => {
      const children = profiles.map(profile => ({ ...profile, kids: true }))
      tv.world.bootstrap = () => ({ ...HOUSEHOLD, profiles: children, assignedSources: [source] })
      return tv.clock.forward(60_000)
    },
  ],
  [
    'another household',
    tv => {
      tv.world.bootstrap = () => ({ status: 'revoked' })
      return tv.clock.forward(60_000)
    },
  ],
])('after %s the tiles don’t come back', async (_, end) => {
  const tv = await expanded()
  // Without this the test would also pass if there had been no tiles to begin with.
  expect(tv.tiles()).not.toBeNull()
  await end(tv)
  expect(tv.tiles()).toBeNull()
})

test('a television that is paired again closes several channels too', async () => {
  const tv = await watching()
  tv.root.multiview.open(SCREEN)
  tv.world.bootstrap = () => ({ status: 'revoked' })
  await tv.clock.forward(60_000)
  expect(tv.tiles()).toBeNull()
})

test('a new password opens the tiles again that failed, and leaves the others alone', async () => {
  const tv = await watching()
  tv.root.multiview.open(SCREEN)
  tv.root.multiview.changeTiles(tiles => addMultiviewChannel(tiles, multiviewChannel(item('two'), undefined)))
  tv.root.multiview.changeTiles(tiles => setMultiviewSlotStatus(tiles, 'slot-2', 'error'))
  // Keeps the channel records themselves, since the last check compares them by identity.
  const before = tv.tiles()?.tiles.slots.map(({ channel }) => channel)
  tv.world.bootstrap = () => ({ ...HOUSEHOLD, profiles, assignedSources: [{ ...source, password: 'new' }] })
  await tv.clock.forward(60_000)
  const slots = tv.tiles()?.tiles.slots ?? []
  // The failed tile goes from error to loading, while the first plays on undisturbed.
  expect(slots.map(({ status }) => status)).toEqual(['playing', 'loading'])
  // Another record has its stream opened anew.
  expect(slots.map(({ channel }, at) => channel === before?.[at])).toEqual([true, false])
})

test('nothing heavy is loaded beside several channels', async () => {
  const tv = await watching()
  let loads = 0
  tv.root.multiview.open(SCREEN)
  const { catalog } = tv.world
  // Put in place after the first load, so only later loads are counted; they are still answered as
  // before.
  tv.world.catalog = asked => {
    loads += 1
    return catalog(asked)
  }
  await tv.clock.forward(6 * HOUR_MS)
  expect(loads).toBe(0)
  // Null leaves without a channel to go on with. The load that was held back then comes once, not
  // once for each time it was due in the six hours.
  tv.root.multiview.exit(null)
  await tv.clock.forward(0)
  expect(loads).toBe(1)
})

test('a provider that has not told how many streams it allows is asked', async () => {
  const tv = await watching()
  let limit: number | undefined
  tv.services.loader.maxConnections = () => limit
  // The limit is unknown until this has run, so the 2 in the store shows that the provider was
  // asked and the limit read afterwards.
  tv.services.loader.validate = async () => {
    limit = 2
  }
  expect(tv.store.getState().maxConnections).toBeNull()
  tv.root.multiview.open(SCREEN)
  await tv.clock.forward(0)
  expect(tv.store.getState().maxConnections).toBe(2)
})
