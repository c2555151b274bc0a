// Several viewers before one television, and several televisions in one household: the root without its screens.

import { describe, expect, test, vi } from 'vitest'
import { settled } from '../../../test/handClock'
import { createStorage, HOUSEHOLD, rootAtHand, type Storage } from '../../../test/rootAtHand'
import { timerOf } from '../../../test/timer'
import type { CatalogBrowseHandle } from '../../browse/types'
import { memoryCatalogView } from '../../catalog/memoryView'
import type { DeviceClient, Profile } from '../../device/client'
import { ControlPlaneError } from '../../device/errors'
import { channelRef } from '../../dvr/targets'
import { favoriteSourceKey, makeFavorite } from '../../household/favorites'
import type { Catalog, Playable, Source } from '../../live/records'
import { addMultiviewChannel, multiviewChannel } from '../../playback/multiview/model'
import type { PlayItem } from '../../playback/playItem'
import { countedTimers, viewerTimers } from '../state/derived/recording'
import { browseHidden } from '../state/derived/screen'
import { browseView, viewerFavorites, viewerRecents } from '../state/derived/shown'
import { currentProfile } from '../state/derived/viewer'
import { UNREACHABLE_NOTICE } from './pairing'

/**
 * Runs the app's root on a hand-moved clock against a household kept in memory, and checks what
 * viewers can see and play as PINs, locks, profiles and providers change. Televisions made from
 * one home share its profiles and its stored category controls, but not their stores and clocks. A
 * change to the home reaches a television with a later poll or request, so tests move that
 * television's clock by about a minute, or by an hour for locks, before they look. Edits to locks
 * travel the other way after a pause of 1500 ms.
 */
const SOURCE: Source = { kind: 'xtream', baseUrl: 'http://tv.example', username: 'ann', password: 'pw' }
const OTHER_SOURCE: Source = { ...SOURCE, baseUrl: 'http://other.example' }
const channel = (name: string): Playable => ({ id: name, name, descriptor: { url: `http://tv.example/${name}` } })
/**
 * The password is part of the path, so a new one changes the address of the same film.
 */
const streamUrl = (password: string) => `http://tv.example/movie/ann/${password}/1.mp4`
/**
 * Adults is marked in the catalogue itself and is locked without a control. Harbor is both a film
 * and series 7, so the title alone doesn't tell which category is meant.
 */
const CATALOG: Catalog = {
  live: [
    { name: 'News', items: [channel('news')] },
    { name: 'Sports', items: [channel('sports')] },
    { name: 'Adults', adult: true, items: [channel('adults')] },
  ],
  vod: [{ name: '80s Rewind', items: [channel('film'), { name: 'Harbor', descriptor: { url: streamUrl('pw') } }] }],
  series: [{ name: 'Crime', items: [{ seriesId: '7', name: 'Harbor' }] }],
}
/** As Live TV plays it. */
const itemOf = (name: string, adult = false): PlayItem => ({
  name,
  kind: 'live',
  adult,
  descriptor: channel(name).descriptor,
  liveOrigin: {
    sourceKey: favoriteSourceKey(SOURCE),
    category: 0,
    name: CATALOG.live.find(({ items }) => items[0]?.name === name)?.name ?? '',
  },
})

const profile = (id: string, more: Partial<Profile> = {}): Profile => ({
  id,
  name: id,
  kids: false,
  pinSet: false,
  ...more,
})
const ANN = profile('ann', { pinSet: true })
const BEN = profile('ben')
const KIM = profile('kim', { kids: true })

/**
 * What tests change while televisions run. The client's methods and the bootstrap read the other
 * fields when called, so new values count from the next call. A client method replaced here
 * reaches only televisions started later, because television copies the methods.
 */
type Home = {
  profiles: Profile[]
  tries: string[]
  check(id: string, pin: string): Promise<boolean>
  offline: boolean
  sources: Source[]
  client: Partial<DeviceClient>
}

/** What the control plane keeps of a household, and what its televisions asked. */
function household(profiles: Profile[]) {
  const kept = new Map<string, { version: number; ciphertext: string }>()
  // Ann's is the one PIN known from the start; setFirstPin adds others.
  const pins: Record<string, string> = { ann: '1234' }
  const home: Home = {
    profiles,
    tries: [],
    check: async (id, pin) => pins[id] === pin,
    offline: false,
    sources: [SOURCE],
    client: {
      async checkProfilePin(id, pin) {
        // Noted before the check runs, so a try that is refused or stays unanswered counts as
        // sent.
        home.tries.push(pin)
        return home.check(id, pin)
      },
      async setFirstPin(_, id, pin) {
        pins[id] = pin
        home.profiles = home.profiles.map(one => (one.id === id ? { ...one, pinSet: true } : one))
      },
      async saveProfile(_, { pin, ...values }) {
        const saved = { ...values, id: values.name, pinSet: pin !== undefined }
        home.profiles = [...home.profiles, saved]
        return saved
      },
      async getCategoryControls(_, ids) {
        if (home.offline) throw new Error('offline')
        return ids.flatMap(lookupId => {
          const record = kept.get(lookupId)
          return record ? [{ lookupId, ...record }] : []
        })
      },
      async putCategoryControls(_, lookupId, { version, ciphertext }) {
        if (home.offline) throw new Error('offline')
        // Guards against lost edits: when two televisions both read version 1, the first write
        // makes it 2 and the second, still naming 1, is refused as stale. Version 0 stands for no
        // record.
        if (version !== (kept.get(lookupId)?.version ?? 0)) throw new ControlPlaneError('stale')
        kept.set(lookupId, { version: version + 1, ciphertext })
      },
    },
  }
  return home
}

/**
 * Passing the storage of a stopped television again makes this a restart of the same one; by
 * default the storage is new and knows just a device id, the viewer and the source.
 */
async function television(home: ReturnType<typeof household>, watches: string, storage: Storage = stored(watches)) {
  const tv = rootAtHand(storage)
  Object.assign(tv.services.deviceClient, home.client)
  tv.world.catalog = () => CATALOG
  tv.world.bootstrap = () => ({
    ...HOUSEHOLD,
    account: { id: 'household' },
    profiles: home.profiles,
    assignedSources: home.sources,
  })
  await tv.clock.forward(2000)
  const state = () => tv.store.getState()
  return {
    ...tv,
    state,
    // Hidden categories are missing from the list and locked ones carry a mark, so one comparison
    // covers both.
    seen: () =>
      browseView(state())
        ?.categories('live')
        .map(({ name, adult }) => (adult ? `${name} (locked)` : name)),
    playing: () => (state().playback.status === 'playing' ? state().playingItem?.name : null),
    async enter(pin: string) {
      await tv.root.pins.submit(pin)
      await settled()
    },
  }
}

const stored = (watches: string, source: Source = SOURCE) =>
  createStorage({ 'device-id': '"tv"', 'current-profile': watches, 'chosen-source': JSON.stringify(source) })

test('a locked channel plays once the PIN was right, and can be tried again like any other', async () => {
  const home = household([ANN])
  const tv = await television(home, 'ann')
  expect(tv.seen()).toEqual(['News', 'Sports', 'Adults (locked)'])
  tv.root.player.play(itemOf('news'))
  tv.root.player.play(itemOf('adults', true))
  // The picture stays while the question is open; asking must not stop what may be watched.
  expect(tv.playing()).toBe('news')
  const answers: (string | null)[] = []
  // Keeps an answer only when it differs from the one before. Two equal messages therefore show up
  // twice only if the state was null in between.
  const stop = tv.store.subscribe(({ pinAnswer }) => answers.at(-1) !== pinAnswer && answers.push(pinAnswer))
  await tv.enter('0000')
  await tv.enter('0000')
  stop()
  // The second answer is the same, and has to come anew: it empties the digits.
  expect(answers).toEqual([null, 'PIN does not match.', null, 'PIN does not match.'])
  await tv.enter('1234')
  expect(tv.playing()).toBe('adults')
  tv.root.player.stop()
  tv.root.player.retry()
  expect(tv.playing()).toBe('adults')
})

/**
 * A search result names no list it came from, so its category has to be found by the channel.
 */
const { liveOrigin: _, ...found } = itemOf('news')
/**
 * Its own address is in no list; the series it names leads to the category Crime.
 */
const episode = { ...itemOf('pilot'), kind: 'series', episode: { show: 'Harbor', seriesId: '7', number: 1 } } as const

// The cases lead to their category by different ways, such as the list they came from, the channel
// itself or the series id. With the former password, the film's address differs in one path
// segment from the one the catalogue has, and the lock must hold all the same.
test.each<{ what: string; item: PlayItem; category: string }>([
  { what: 'a channel of a list', item: itemOf('news'), category: 'News' },
  { what: 'a channel that was searched for', item: found, category: 'News' },
  { what: 'a film', item: { ...itemOf('film'), kind: 'vod' }, category: '80s Rewind' },
  {
    what: 'a film whose page is older than the provider’s password',
    item: { ...itemOf('film'), kind: 'vod', descriptor: { url: streamUrl('former') } },
    category: '80s Rewind',
  },
  { what: 'an episode', item: episode, category: 'Crime' },
  {
    what: 'a trailer',
    item: { ...itemOf('Harbor · Trailer'), kind: 'series', trailerOf: '7', descriptor: { url: 'http://video/1' } },
    category: 'Crime',
  },
])('$what that was chosen before the lock asks for the PIN whenever it starts', async ({ item, category }) => {
  const tv = await television(household([ANN]), 'ann')
  // Gives back what plays and which question is open: null followed by 'play' means the item was
  // held back for the PIN.
  const start = async (how: () => unknown) => {
    how()
    await settled()
    return [tv.playing(), tv.state().pinQuestion?.kind]
  }
  const { player, controls } = tv.root
  expect(await start(() => player.play(item))).toEqual([item.name, undefined])
  player.stop()
  // Locked after the item had already played, so neither a retry nor a fresh play may rely on the
  // earlier start.
  controls.change(item.kind, { name: category, size: 1 }, 'shown', 'locked')
  expect(await start(player.retry)).toEqual([null, 'play'])
  tv.root.pins.close()
  expect(await start(() => player.play(item))).toEqual([null, 'play'])
  expect(await start(() => tv.enter('1234'))).toEqual([item.name, undefined])
  player.stop()
  expect(await start(player.retry)).toEqual([item.name, undefined])
})

test('a child who takes over ends what the parent’s PIN opened, and another adult doesn’t', async () => {
  const tv = await television(household([ANN, BEN, KIM]), 'ann')
  const handTo = async (id: string) => {
    tv.root.profiles.select(id)
    await tv.clock.forward(100)
    return currentProfile(tv.state())?.id
  }
  tv.root.pins.ask({ kind: 'unlock' })
  await tv.enter('1234')
  // Ben's turn leaves the PIN's effect in place, so Ann is let back in without a question.
  expect([await handTo('ben'), await handTo('ann')]).toEqual(['ben', 'ann'])
  // Kim's turn ends it: the switch to Ann waits for her PIN, and until then Kim remains the
  // viewer.
  expect([await handTo('kim'), await handTo('ann')]).toEqual(['kim', 'kim'])
  expect(tv.state().pinQuestion).toEqual({ kind: 'switch', profileId: 'ann' })
  await tv.enter('1234')
  await tv.clock.forward(100)
  expect(currentProfile(tv.state())?.id).toBe('ann')
})

test('too many tries hold every prompt back, whatever the wall clock says', async () => {
  const home = household([ANN, profile('eve', { pinSet: true })])
  const tv = await television(home, 'ann')
  home.check = () => Promise.reject(new ControlPlaneError('slow-down', undefined, { retryAfterMs: 30_000 }))
  tv.root.pins.ask({ kind: 'unlock' })
  await tv.enter('1234')
  // From here a try would succeed, so only the wait of 30 seconds can hold Eve's PIN back. The
  // count of tries has to stay at 1 even after the clock slept for an hour.
  home.check = async () => true
  tv.root.pins.close()
  // As it looks to the app when somebody has been to the television's own settings.
  tv.clock.sleep(3_600_000)
  tv.root.profiles.select('eve')
  await tv.enter('1234')
  expect(home.tries).toHaveLength(1)
  await tv.clock.forward(30_000)
  await tv.enter('1234')
  await tv.clock.forward(100)
  expect(currentProfile(tv.state())?.id).toBe('eve')
})

test('a service that stays silent takes no digits from a PIN being typed', async () => {
  const tv = await television(household([ANN]), 'ann')
  tv.root.pins.ask({ kind: 'unlock' })
  // Replaced after the start, so the television is up and misses only its later polls.
  tv.world.bootstrap = () => Promise.reject(new TypeError('Network request failed'))
  await tv.clock.forward(61_000)
  // A new answer would empty them.
  expect(tv.state()).toMatchObject({ notice: UNREACHABLE_NOTICE, pinAnswer: null })
})

test('one try is sent at a time, and its answer is for nobody once the prompt has closed', async () => {
  const home = household([ANN])
  const tv = await television(home, 'ann')
  let answer = (_: boolean) => {}
  home.check = () => new Promise(resolve => (answer = resolve))
  tv.root.pins.ask({ kind: 'unlock' })
  void tv.root.pins.submit('1234')
  await settled()
  await tv.enter('1234')
  expect(home.tries).toHaveLength(1)
  tv.root.pins.close()
  // The right answer comes after the close, and must unlock nothing.
  answer(true)
  await settled()
  expect(tv.state().unlockedProfileId).toBeNull()
})

// A viewer without a PIN still gets the question and is told why it can't be answered; for a child
// no question opens. In both cases no try goes out.
test.each([
  { who: 'without a PIN is told so, and nothing is sent', profiles: [BEN], watches: 'ben', prompt: 'play' },
  { who: 'who is a child is not asked', profiles: [KIM], watches: 'kim', prompt: undefined },
])('a viewer $who', async ({ profiles, watches, prompt }) => {
  const home = household(profiles)
  const tv = await television(home, watches)
  tv.root.player.play(itemOf('adults', true))
  expect(tv.state().pinQuestion?.kind).toBe(prompt)
  await tv.enter('1234')
  expect(tv.playing()).toBeNull()
  expect(home.tries).toEqual([])
  if (prompt) expect(tv.state().pinAnswer).toBe('This profile has no PIN. Set one on the site.')
})

test('a viewer whose first PIN is set elsewhere while it is asked for can enter it', async () => {
  const home = household([BEN])
  const tv = await television(home, 'ben')
  tv.root.player.play(itemOf('adults', true))
  // Called on the household, not through this television, which learns of the PIN with a later
  // poll. The open question has to survive that poll without a message.
  await home.client.setFirstPin?.('tv', 'ben', '1234')
  await tv.clock.forward(60_000)
  expect(tv.state()).toMatchObject({ pinQuestion: { kind: 'play' }, pinAnswer: null })
  await tv.enter('1234')
  expect(tv.playing()).toBe('adults')
})

// The stored id is not in the household. There is no viewer whose PIN could be asked for, so the
// profile panel opens instead.
test('where nobody was chosen yet, a locked channel asks who watches', async () => {
  const tv = await television(household([ANN]), 'gone')
  tv.root.player.play(itemOf('adults', true))
  expect(tv.state()).toMatchObject({ panel: 'profiles', notice: 'Choose a viewing profile.', pinQuestion: null })
})

test('what played and was open for a viewer ends when the household removes them', async () => {
  const home = household([ANN, BEN])
  const tv = await television(home, 'ann')
  tv.root.player.play(itemOf('adults', true))
  await tv.enter('1234')
  tv.root.pins.ask({ kind: 'pin-ask', pinAsk: 'locked' })
  // With Ann gone, the next poll moves the television to Ben. What her PIN opened and the question
  // she left open must not pass to him.
  home.profiles = [BEN]
  await tv.clock.forward(61_000)
  expect(currentProfile(tv.state())?.id).toBe('ben')
  expect(tv.playing()).toBeNull()
  expect(tv.state().pinQuestion).toBeNull()
})

// Three kinds of item that a child may not watch, two of them without the adult mark.
test.each([
  { what: 'a channel for adults', item: itemOf('adults', true) },
  { what: 'a film of its own libraries', item: { ...itemOf('film'), descriptor: { url: 'kavri-media://plex/1' } } },
  { what: 'one of My Channels', item: { ...itemOf('horror'), descriptor: { url: 'kavri-channel://horror' } } },
])('$what ends when the household makes its viewer a child, and no way leads back', async ({ item }) => {
  const home = household([ANN])
  const tv = await television(home, 'ann')
  tv.services.mediaClient.playback = async () => ({ url: 'http://plex.example/1', headers: {} })
  tv.store.setState({ unlockedProfileId: 'ann' })
  tv.root.player.play(item)
  await settled()
  expect(browseHidden(tv.state())).toBe(true)
  home.profiles = [{ ...ANN, kids: true }]
  await tv.clock.forward(61_000)
  expect(browseHidden(tv.state())).toBe(false)
  tv.root.player.play(itemOf('news'))
  await settled()
  // Before the news came the forbidden item; going back must not reach it, and the recents must
  // not list it.
  tv.root.surfing.previous()
  await settled()
  expect(tv.playing()).toBe('news')
  expect(viewerRecents(tv.state()).map(({ name }) => name)).toEqual(['news'])
})

test('a child sees nothing from a page that was open since before the lock, which then closes', async () => {
  const home = household([KIM])
  const tv = await television(home, 'kim')
  const closeSubpage = vi.fn(() => true)
  // The cast lets one method stand for the browse page; the root has to call it so that the old
  // page closes.
  tv.root.handlers.browse = { closeSubpage } as Partial<CatalogBrowseHandle> as CatalogBrowseHandle
  // The item comes without the adult mark, as a page from before the lock would send it, so the
  // refusal has to come from the catalogue.
  tv.root.player.play(itemOf('adults'))
  await settled()
  expect(tv.playing()).toBeNull()
  expect(closeSubpage).toHaveBeenCalledOnce()
})

test('the channel before this one and its past programmes ask for the PIN once it was locked', async () => {
  const tv = await television(household([ANN]), 'ann')
  tv.root.player.play(itemOf('sports'))
  tv.root.player.play(itemOf('news'))
  tv.root.controls.lockFromMenu('Sports', true)
  // Sports was watched freely before its lock, but returning to it is a new start and asks, while
  // the news plays on.
  tv.root.surfing.previous()
  await settled()
  expect([tv.playing(), tv.state().pinQuestion?.kind]).toEqual(['news', 'play'])
  await tv.enter('1234')
  expect(tv.playing()).toBe('sports')

  // Somebody else's PIN counts no more, though the picture is still there.
  tv.store.setState({ unlockedProfileId: null })
  // The channel still plays, but the permission behind it was just taken away; its past programme
  // is a start of its own and asks.
  tv.root.player.playProgramme({ url: 'http://tv.example/yesterday' })
  expect(tv.state().pinQuestion?.kind).toBe('program')
  await tv.enter('1234')
  expect(tv.state().playback).toMatchObject({ descriptor: { url: 'http://tv.example/yesterday' } })

  // Whoever wants to see none of it gets none back, though the PIN was right.
  tv.root.player.play(itemOf('news'))
  // Hiding adult content outranks the PIN entered above: the way back to Sports is closed and the
  // news stays.
  tv.root.viewer.hideAdult(true)
  tv.root.surfing.previous()
  await settled()
  expect(tv.playing()).toBe('news')
})

test('a viewer just added stays, though an older poll answers after it', async () => {
  const home = household([BEN])
  const tv = await television(home, 'ben')
  const before = { ...HOUSEHOLD, profiles: [BEN] }
  let answer = () => {}
  tv.world.bootstrap = () => new Promise(resolve => (answer = () => resolve(before)))
  await tv.clock.forward(61_000)
  const { id } = await tv.root.profiles.add({ name: 'Eve', colour: null, kids: false })
  tv.root.profiles.select(id)
  await tv.clock.forward(100)
  // The delayed list lacks Eve. Taking it as the newest would drop the viewer who was just chosen.
  answer()
  await settled()
  expect(currentProfile(tv.state())?.name).toBe('Eve')
})

test('hidden for one viewer, locked for all, on every television', async () => {
  const home = household([ANN, BEN])
  const one = await television(home, 'ann')
  // Hides belong to one viewer and locks to the household: Ben's list below still has News, but
  // Sports is locked there too.
  one.root.controls.hideFromMenu('News')
  one.root.controls.lockFromMenu('Sports', true)
  expect(one.seen()).toEqual(['Sports (locked)', 'Adults (locked)'])
  await one.clock.forward(1500)

  const storage = stored('ben')
  const other = await television(home, 'ben', storage)
  expect(other.seen()).toEqual(['News', 'Sports (locked)', 'Adults (locked)'])

  // Both edit, one of them without a line to the household.
  home.offline = true
  other.root.controls.hideFromMenu('Adults')
  await other.clock.forward(5000)
  home.offline = false
  one.root.controls.lockFromMenu('News', true)
  await one.clock.forward(1500)
  // Stopped before its clock moves again, so the hide made offline is still unsent and survives in
  // the storage alone. The restart has to join it with the lock that came in the meantime and not
  // let one replace the other.
  other.stop()
  const again = await television(home, 'ben', storage)
  expect(again.seen()).toEqual(['News (locked)', 'Sports (locked)'])
})

test('a lock reaches the other television within the hour, and ends what a child watches there', async () => {
  const home = household([ANN, KIM])
  const { getCategoryControls } = home.client
  // The other television's first question is lost on its way, and never answered.
  const one = await television(home, 'ann')
  // Ann's television already copied the working method; this one is met by Kim's television alone,
  // whose start must not hang on it.
  home.client.getCategoryControls = () => new Promise(() => {})
  const other = await television(home, 'kim')
  // From now on the question is answered; the television has to ask again by itself.
  Object.assign(other.services.deviceClient, { getCategoryControls })
  other.root.player.play(itemOf('news'))
  one.root.controls.lockFromMenu('News', true)
  await one.clock.forward(1500)
  await other.clock.forward(3_600_000)
  // Locked categories don't show for a child, so News and Adults are both missing.
  expect(other.seen()).toEqual(['Sports'])
  expect(other.playing()).toBeNull()
})

// Two tiles minus News leave one, so the tiles close and Sports plays as a single picture. Three
// minus News leave two, and the tiles stay; Weather is in no category and is untouched.
test.each([
  { tiles: ['news', 'sports'], left: [], playing: 'sports' },
  { tiles: ['sports', 'news', 'weather'], left: ['sports', 'weather'], playing: null },
])('of the tiles $tiles a lock on News ends just its own', async ({ tiles: [first = '', ...more], left, playing }) => {
  const home = household([ANN, KIM])
  const [one, other] = [await television(home, 'ann'), await television(home, 'kim')]
  const { player, multiview } = other.root
  player.play(itemOf(first))
  multiview.open({ width: 1280, height: 720 })
  for (const name of more) {
    multiview.changeTiles(tiles => addMultiviewChannel(tiles, multiviewChannel(itemOf(name), undefined)))
  }
  one.root.controls.lockFromMenu('News', true)
  await one.clock.forward(1500)
  await other.clock.forward(3_600_000)
  expect(other.state().multiview?.tiles.slots.map(({ channel }) => channel.name) ?? []).toEqual(left)
  expect(other.playing()).toBe(playing)
})

describe('what was locked, hidden and marked of a source', () => {
  const MOVED: Source = { ...SOURCE, baseUrl: 'http://new.example' }
  // The password sits in the playlist's address, so a renewed one looks like a different source.
  const link = (password: string): Source => ({ kind: 'm3u', playlist: `http://tv.example/?password=${password}` })
  const renewed = link('new')
  // What the other source shows when nothing is carried over; the list below it has Ann's hide of
  // News and her lock on Sports.
  const all = ['News', 'Sports', 'Adults (locked)']
  const same = ['Sports (locked)', 'Adults (locked)']

  // The flags bend one shared course of events. The field seen is the list at the first moment the
  // new source is open, later the one after a further minute if it differs, and hearts how many
  // favourites, recents and recordings are found under the new source.
  test.each([
    { when: 'it moved', seen: same, hearts: 1 },
    { when: 'it moved while the television was off', isOff: true, seen: same, hearts: 1 },
    { when: 'nothing was chosen at the first start after it moved', isOff: true, isAgain: true, seen: same, hearts: 1 },
    {
      when: 'its catalogue is gone, so that it may be another provider’s',
      isOff: true,
      isGone: true,
      seen: ['News', 'Sports (locked)', 'Adults (locked)'],
    },
    { when: 'it moved, and no other television can be heard', isSilent: true, seen: same, hearts: 1 },
    { when: 'its link has a new password', from: link('old'), to: renewed, seen: same, hearts: 1 },
    { when: 'something else was open in between', opensDemo: true, seen: same, hearts: 1 },
    { when: 'another television followed it first', isSecond: true, seen: same, hearts: 1 },
    { when: 'it was given up after the other had been opened', isLate: true, seen: all, later: same, hearts: 1 },
    { when: 'the household keeps it beside the other', isKept: true, seen: all },
    {
      when: 'the other lists something else',
      names: ['Kino', 'Kids', 'Sports'],
      seen: ['Kino', 'Kids', 'Sports (locked)'],
    },
    { when: 'the other had a lock before', locked: 'News', seen: ['News (locked)', 'Sports', 'Adults (locked)'] },
  ])('where $when: the first look shows $seen', async ({ from = SOURCE, to = MOVED, seen, hearts = 0, ...row }) => {
    // A copy with its own sources; the client in it is the same, so controls still go to the one
    // shared store.
    const home = { ...household([ANN]), sources: [from] }
    const storage = stored('ann', from)
    let tv = await television(home, 'ann', storage)
    // Gives the new source a lock of its own before Ann's television follows. That lock then
    // counts, and what was set for the old source isn't carried over.
    if (row.locked) {
      const other = await television({ ...home, sources: [to] }, 'ann', stored('ann', to))
      other.root.controls.lockFromMenu(row.locked, true)
      await other.clock.forward(1500)
    }
    tv.root.player.play({ ...found, name: 'sports', channelId: 'sports', descriptor: channel('sports').descriptor })
    await settled()
    tv.root.player.stop()
    // A place of 7 in the film, kept under its address at the old host.
    tv.services.holders.resume.current.write(streamUrl('pw'), 7)
    tv.root.controls.hideFromMenu('News')
    tv.root.controls.lockFromMenu('Sports', true)
    const saved = makeFavorite(from, { ...channel('sports'), kind: 'live', url: channel('sports').descriptor.url })
    if (saved) await tv.root.keptTitles.toggleFavorite(saved)
    const match = { title: 'Match', startMs: Date.UTC(2030, 0), endMs: Date.UTC(2030, 0, 2) }
    await tv.root.dvr.scheduleRecording({ ...channelRef(from, channel('sports')), ...match })

    // Without these flags the old source disappears from the household, which is what lets the new
    // one count as its successor.
    home.sources = row.isKept || row.isLate ? [from, to] : [to]
    // Without a stored catalogue there is nothing to compare the new one with. The lock on Sports
    // is still expected to come along, but not the hide or the marked titles.
    if (row.isGone) await Promise.all((await storage.catalogs.keys()).map(key => storage.catalogs.drop(key)))
    // One restart for isOff, two with isAgain, on the same storage and with the household already
    // changed.
    for (const _ of [row.isOff, row.isAgain].filter(Boolean)) {
      tv.stop()
      tv = await television(home, 'ann', storage)
    }
    // A demo source with an empty catalogue comes in between, so the old source is no longer the
    // one open right before the new.
    if (row.opensDemo) {
      home.sources = [{ kind: 'demo' }]
      await tv.clock.forward(61_000)
      tv.world.catalog = () => ({ live: [], vod: [], series: [] })
      await tv.root.settings.openSource({ kind: 'demo' })
      home.sources = [to]
    }
    const { names = [] } = row
    // The same channels at new addresses. The names replace the old ones by position, so the third
    // category keeps its adult mark under the name Sports.
    const live = CATALOG.live.map((category, at) => ({
      ...category,
      name: names[at] ?? category.name,
      items: category.items.map(item => ({ ...item, descriptor: { url: `http://new.example/${item.id}` } })),
    }))
    const catalog = { ...CATALOG, live, vod: row.names ? [] : CATALOG.vod }
    tv.world.catalog = () => catalog
    // The first television sends its edits, then a second one moves to the new source and sends
    // what it carried over. The first now finds controls already stored for that source and must
    // reach the same result.
    if (row.isSecond) {
      await tv.clock.forward(1500)
      const quicker = { ...home, sources: [from] }
      const other = await television(quicker, 'ann', stored('ann', from))
      quicker.sources = [to]
      other.world.catalog = () => catalog
      await other.clock.forward(61_000)
      await other.root.settings.openSource(to)
      await other.clock.forward(1500)
    }
    // Carrying over must then rest on what the television itself has, without waiting for the
    // household.
    if (row.isSilent) tv.services.deviceClient.getCategoryControls = () => new Promise(() => {})
    // A child may sit there.
    let first: unknown
    // Catches the very first state with the new source. Checking later would miss a moment in
    // which a locked category showed open.
    tv.store.subscribe(({ source }) => {
      if (source === to) first ??= tv.seen()
    })
    await tv.clock.forward(61_000)
    if (!first) void tv.root.settings.openSource(to)
    await tv.clock.forward(3000)
    expect(first).toEqual(seen)
    // In the late case the old source is given up here; the next poll then brings what the first
    // look lacked.
    if (row.isLate) home.sources = [to]
    await tv.clock.forward(61_000)
    expect(tv.seen()).toEqual(row.later ?? seen)
    const key = favoriteSourceKey(to)
    const marked = viewerFavorites(tv.state()).filter(({ sourceKey }) => sourceKey === key)
    expect(marked.map(({ descriptor }) => descriptor?.url)).toEqual(Array(hearts).fill('http://new.example/sports'))
    const watched = viewerRecents(tv.state()).filter(({ sourceKey }) => sourceKey === key)
    expect(watched.map(({ descriptor }) => descriptor.url)).toEqual(Array(hearts).fill('http://new.example/sports'))
    expect(tv.state().dvr.schedules.filter(({ sourceId }) => sourceId === key)).toHaveLength(hearts)
    // With a new link the film's address keeps its host, so the place of 7 is expected under the
    // new host only for the move.
    const isMoved = to === MOVED && hearts > 0
    const filmNow = streamUrl('pw').replace('tv.example', 'new.example')
    expect(tv.services.holders.resume.current.read(filmNow)).toBe(isMoved ? 7 : null)
  })
})

test('a film watched at both addresses of a provider goes on from the new one’s place, for each viewer', async () => {
  const moved: Source = { ...SOURCE, baseUrl: 'http://new.example' }
  const home = { ...household([ANN, BEN]), sources: [SOURCE, moved] }
  const [before, now] = [streamUrl('pw'), streamUrl('pw').replace('tv.example', 'new.example')]
  const storage = stored('ann')
  // Written before the start. Ann has a place at both addresses, 5 and 60, and keeps 60; Ben has 7
  // at the old one, which moves over.
  await storage.secret('resume:ann').write(JSON.stringify({ [before]: 5, [now]: 60 }))
  await storage.secret('resume:ben').write(JSON.stringify({ [before]: 7 }))
  const tv = await television(home, 'ann', storage)
  const watch = async (url: string) => {
    tv.root.player.play({ ...found, name: 'Harbor', kind: 'vod', descriptor: { url } })
    await settled()
    tv.root.player.stop()
  }
  await watch(before)
  await tv.root.settings.openSource(moved)
  await watch(now)
  home.sources = [moved]
  await tv.clock.forward(61_000)
  expect(viewerRecents(tv.state()).map(({ descriptor }) => descriptor.url)).toEqual([now])
  expect(tv.services.holders.resume.current.read(now)).toBe(60)
  tv.store.setState({ profileId: 'ben' })
  await settled()
  expect(tv.services.holders.resume.current.read(now)).toBe(7)
})

test('whoever returns to the tiles gets those back that were not locked meanwhile', async () => {
  const tv = await television(household([ANN]), 'ann')
  const { player, multiview, controls } = tv.root
  player.play(itemOf('news'))
  multiview.open({ width: 1280, height: 720 })
  for (const name of ['sports', 'weather']) {
    multiview.changeTiles(tiles => addMultiviewChannel(tiles, multiviewChannel(itemOf(name), undefined)))
  }
  controls.lockFromMenu('Sports', true)
  tv.world.slots.length = 0
  const tiles = () => tv.state().multiview?.tiles.slots ?? []
  const rect = { x: 0, y: 0, width: 640, height: 360 }
  // Stands for the screen starting its tiles again. The loop goes over the tiles as they were,
  // Sports included, and the refusal of that one takes it out of the state.
  for (const { id, channel } of tiles()) multiview.adapter.play(id, channel.descriptor, false, rect)
  await settled()
  expect(tv.world.slots).toEqual(['play http://tv.example/news', 'play http://tv.example/weather'])
  expect(tiles().map(({ channel }) => channel.name)).toEqual(['news', 'weather'])
})

test('edits in a row travel once, and those made under way once more', async () => {
  const home = household([ANN])
  const { putCategoryControls } = home.client
  let arrive = () => {}
  const sent: number[] = []
  // Keeps a write under way until arrive is called; the next write puts its own release in place.
  home.client.putCategoryControls = async (...record) => {
    sent.push(tv.clock.elapsed())
    await new Promise<void>(resolve => (arrive = resolve))
    return putCategoryControls?.(...record)
  }
  const tv = await television(home, 'ann')
  const startMs = tv.clock.elapsed()
  for (const name of ['News', 'Sports', 'Adults']) {
    tv.root.controls.hideFromMenu(name)
    await tv.clock.forward(1000)
  }
  await tv.clock.forward(500)
  // Edits come at 0, 1000 and 2000 ms and the pause counts from the last one: 2000 + 1500 = 3500.
  expect(sent.map(at => at - startMs)).toEqual([3500])
  tv.root.controls.lockFromMenu('News', true)
  tv.root.controls.lockFromMenu('Sports', true)
  await tv.clock.forward(5000)
  // Both locks wait while the first write is open, though the pause has long passed.
  expect(sent).toHaveLength(1)
  arrive()
  await tv.clock.forward(5000)
  arrive()
  await tv.clock.forward(5000)
  expect(sent).toHaveLength(2)
})

test('a series is recorded for adults once its channel was locked', async () => {
  const storage = stored('ann')
  const [startMs, { id: channelId = '', name: channelName, descriptor }] = [Date.UTC(2026, 0, 2), channel('news')]
  const timer = timerOf({
    sourceId: favoriteSourceKey(SOURCE),
    channelId,
    channelName,
    streamUrl: descriptor.url,
    startMs,
    repeat: 'daily',
  })
  // The second timer belongs to a channel that no list has, and shows that a lock marks just its
  // own channel's timers.
  await storage
    .secret('dvr-schedules')
    .write(
      JSON.stringify([
        timer,
        { ...timer, id: 'two', channelId: 'elsewhere', channelName: 'Elsewhere', streamUrl: 'elsewhere' },
      ]),
    )
  const tv = await television(household([ANN]), 'ann', storage)
  const adult = () => tv.state().dvr.schedules.map(schedule => schedule.adult)
  expect(adult()).toEqual([undefined, undefined])
  tv.root.controls.lockFromMenu('News', true)
  await settled()
  expect(adult()).toEqual([true, undefined])
  tv.store.setState({ unlockedProfileId: 'ann' })
  tv.root.controls.lockFromMenu('News', false)
  await settled()
  expect(adult()).toEqual([undefined, undefined])
})

test('what is recorded from an adult category that the parents unlocked is not for a child', async () => {
  const home = household([ANN])
  const tv = await television(home, 'ann')
  tv.store.setState({ unlockedProfileId: 'ann' })
  // Unlocking the category lets its items play without a PIN, but the recording below carries a
  // guarded mark that still shuts out a child.
  tv.root.controls.lockFromMenu('Adults', false)
  await tv.clock.forward(0)
  tv.root.recording.save(
    {
      sourceId: favoriteSourceKey(SOURCE),
      channelId: 'adults',
      channelName: 'adults',
      title: 'Late film',
      streamUrl: channel('adults').descriptor.url,
      startMs: Date.UTC(2030, 0),
      endMs: Date.UTC(2030, 0) + 1,
    },
    null,
  )
  await settled()
  const timers = () => viewerTimers(tv.state()).map(({ title, adult = false }) => ({ title, adult }))
  expect(timers()).toEqual([{ title: 'Late film', adult: false }])

  // Its recording, as the recorder lists it: it plays without a PIN, and shows in what was watched last.
  const film = {
    ...itemOf('Late film'),
    kind: 'vod',
    guarded: true,
    descriptor: { url: 'http://recordings/1' },
  } as const
  tv.store.setState(({ dvr }) => ({
    dvr: { ...dvr, lockedRecordings: [{ playbackUrl: film.descriptor.url, guarded: true }] },
  }))
  tv.root.player.play(film)
  await settled()
  expect([tv.playing(), viewerRecents(tv.state()).length]).toEqual(['Late film', 1])
  home.profiles = [{ ...ANN, kids: true }]
  await tv.clock.forward(61_000)
  expect([tv.playing(), viewerRecents(tv.state()).length, timers().length]).toEqual([null, 0, 0])
  // Nor once the recorder lists another storage.
  tv.store.setState(({ dvr }) => ({ dvr: { ...dvr, lockedRecordings: [] } }))
  // The recorder's list is empty now, so the mark kept with the recent entry has to be enough.
  expect(viewerRecents(tv.state())).toEqual([])
  // It takes one of the provider's streams all the same, and warns the child by no name.
  expect(countedTimers(tv.state()).map(({ title }) => title)).toEqual(['a locked recording'])
})

test('a first lock needs a PIN to lock with', async () => {
  const home = household([BEN])
  const tv = await television(home, 'ben')
  // The lock is held back until a PIN is chosen; entering one both saves it and carries the lock
  // out.
  tv.root.controls.lockFromMenu('News', true)
  expect(tv.seen()).toEqual(['News', 'Sports', 'Adults (locked)'])
  expect(tv.state().pinQuestion?.kind).toBe('new-pin')
  await tv.enter('4321')
  expect(tv.seen()).toEqual(['News (locked)', 'Sports', 'Adults (locked)'])
  expect(currentProfile(tv.state())?.pinSet).toBe(true)
})

test('favourites and recents from before a lock ask for the PIN too', async () => {
  const tv = await television(household([ANN]), 'ann')
  const saved = makeFavorite(SOURCE, { ...channel('sports'), kind: 'live', url: channel('sports').descriptor.url })
  if (saved) await tv.root.keptTitles.toggleFavorite(saved)
  tv.root.player.play(itemOf('sports'))
  await settled()
  tv.root.controls.lockFromMenu('Sports', true)
  // Hiding it as well asks for nothing, and must not open it.
  tv.root.controls.hideFromMenu('Sports')
  await settled()
  // A hidden category keeps its favourites, marked for the PIN, but its entries leave the recents.
  expect(viewerFavorites(tv.state())).toMatchObject([{ name: 'sports', adult: true }])
  expect(viewerRecents(tv.state())).toEqual([])
  // Ends the hiding alone: the entry returns with its adult mark, so the lock outlasted the hide.
  tv.root.controls.change('live', { name: 'Sports', size: 1 }, 'hidden', 'shown')
  await settled()
  expect(viewerRecents(tv.state())).toMatchObject([{ name: 'sports', adult: true }])
  tv.root.viewer.hideAdult(true)
  await settled()
  expect([viewerFavorites(tv.state()), viewerRecents(tv.state())]).toEqual([[], []])
})

test('what a child watched of another provider is back only with that provider, and with its locks', async () => {
  const home = household([KIM])
  const tv = await television(home, 'kim')
  tv.root.player.play(itemOf('sports'))
  await settled()
  const names = () => viewerRecents(tv.state()).map(({ name }) => name)
  expect(names()).toEqual(['sports'])
  await tv.root.sources.open(OTHER_SOURCE, false)
  await settled()
  // The entry is set aside, not deleted: it is back once its provider is open again.
  expect(names()).toEqual([])
  await tv.root.sources.open(SOURCE, false)
  await settled()
  expect(names()).toEqual(['sports'])
})

test('a channel that was hearted or watched stays the same channel when its provider numbers them anew', async () => {
  const tv = await television(household([ANN]), 'ann')
  const numbered = (id: string, name: string): Playable => ({
    id,
    name,
    descriptor: { url: `http://tv.example/${id}` },
  })
  const show = (...items: Playable[]) => {
    tv.store.setState({ view: memoryCatalogView({ live: [{ name: 'All', items }], vod: [], series: [] }) })
    return settled()
  }
  await show(numbered('1', 'news'), numbered('2', 'shopping'))
  for (const id of ['1', '2']) {
    const saved = makeFavorite(SOURCE, { kind: 'live', name: id === '1' ? 'news' : 'shopping', id })
    if (saved) await tv.root.keptTitles.toggleFavorite(saved)
  }
  tv.root.player.play({ ...itemOf('news'), channelId: '1', descriptor: { url: 'http://tv.example/1' } })
  await settled()
  // Two things change at once, and the favourites are looked up for both.
  const anew = show(numbered('1', 'shopping'), numbered('2', 'news'))
  // Changes the state before the first lookup is done. Numbers 1 and 2 have swapped channels, so
  // moving a favourite twice would turn it back to the wrong one.
  tv.store.setState({ mediaServers: [] })
  await anew
  // The name decides: shopping follows from 2 to 1 and news from 1 to 2. The favourite added last
  // comes first.
  expect(tv.state().favorites).toMatchObject([
    { itemId: '1', name: 'shopping', descriptor: { url: 'http://tv.example/1' } },
    { itemId: '2', name: 'news' },
  ])
  const watched = () =>
    viewerRecents(tv.state()).map(({ name, channelId, descriptor }) => [name, channelId, descriptor.url])
  expect(watched()).toEqual([['news', '2', 'http://tv.example/2']])
  await show(numbered('2', 'news 24'), numbered('3', 'shopping'))
  // Shopping is found by name under 3. No channel is called news any more, so number 2 holds and
  // the new name is taken over.
  expect(tv.state().favorites).toMatchObject([
    { itemId: '3', name: 'shopping' },
    { itemId: '2', name: 'news 24' },
  ])
  expect(watched()).toEqual([['news 24', '2', 'http://tv.example/2']])
})

test.each([
  { what: 'password', url: streamUrl('pw'), source: { ...SOURCE, password: 'new' } },
  { what: 'address', url: 'http://tv.example/film?token=new', source: SOURCE },
])('what was watched shows all the while a new $what is taken over', async ({ url, source }) => {
  const tv = await television(household([ANN]), 'ann')
  tv.root.player.play({ ...itemOf('film'), kind: 'vod', descriptor: { url: streamUrl('pw') } })
  await settled()
  const [watched] = tv.state().recents
  // Source and entry disagree for this moment, in the password or in the address, and the recents
  // are read before anything can settle.
  tv.store.setState({ source, recents: watched ? [{ ...watched, descriptor: { url } }] : [] })
  expect(viewerRecents(tv.state())).toHaveLength(1)
})

test('names and pictures of a media server’s favourites follow its libraries', async () => {
  const tv = await television(household([ANN]), 'ann')
  const [film, gone, show] = ['film', 'gone', 'show'].map(id => `kavri-media://den/${id}`) as [string, string, string]
  const item = (id: string, artworkUrl: string) => ({ id, name: id, descriptor: { url: id }, artworkUrl })
  for (const id of [film, gone]) {
    const saved = makeFavorite(SOURCE, { ...item(id, 'http://old/poster'), kind: 'vod', url: id })
    if (saved) await tv.root.keptTitles.toggleFavorite(saved)
  }
  const series = makeFavorite(SOURCE, { kind: 'series', id: show, name: 'Show', artworkUrl: 'http://old/poster' })
  if (series) await tv.root.keptTitles.toggleFavorite(series)
  // The new rows know the film and the show, not the third title, which keeps its old name and
  // picture and stays in the list.
  tv.store.setState({
    mediaRows: memoryCatalogView({
      live: [],
      vod: [{ name: 'Films', items: [item(film, 'http://new/poster')] }],
      series: [{ name: 'Series', items: [{ seriesId: show, name: 'Show (1999)', artworkUrl: 'http://new/poster' }] }],
    }),
  })
  await settled()
  expect(tv.state().favorites.map(({ itemId, name, artworkUrl }) => [itemId, name, artworkUrl])).toEqual([
    [show, 'Show (1999)', 'http://new/poster'],
    [gone, gone, 'http://old/poster'],
    [film, film, 'http://new/poster'],
  ])
})
