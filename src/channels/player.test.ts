/*
 * Drives the channel player through an evening on a clock that moves only when a test moves it.
 * The television helper tunes a channel and records what is played, which states are announced and
 * what the viewer is told. Its callbacks read one changeable object, so a test can swap the
 * schedule, the libraries or the viewer midway. Opening a title is asynchronous, so a test must
 * await the clock before it looks at what was played. The last test leaves the player out and asks
 * the demo source directly.
 */
import { expect, test } from 'vitest'
import { handClock, settled } from '../../test/handClock'
import { film, libraryOf, mediaCatalog } from '../../test/mediaLibrary'
import { DEMO_VIDEO_URL } from '../live/demo/address'
import type { PlaybackDescriptor } from '../live/descriptor'
import type { MediaCatalog } from '../media/records'
import type { Slot } from './lineup'
import { type ChannelPlayerState, createChannelPlayer } from './player'
import { demoChannelSource } from './sources'

const MINUTE = 60_000
/**
 * Months count from zero in Date.UTC, and the hour is eight in the evening.
 */
const START = Date.UTC(2026, 0, 1, 20)
const catalog = mediaCatalog([libraryOf([film('A', 45), film('B', 60)])])

/**
 * Takes minutes after START. Without an itemId the slot has no item key at all, as for a wait.
 */
function slot(kind: Slot['kind'], from: number, until: number, itemId?: string): Slot {
  const item = itemId ? { item: { serverId: 's1', itemId } } : {}
  return { channelId: 'one', startMs: START + from * MINUTE, endMs: START + until * MINUTE, kind, ...item }
}

/**
 * Both films fill their slots exactly, so the minute of the evening gives the position: minute 10
 * is ten minutes into A, minute 70 ten minutes into B.
 */
const evening = [
  slot('programme', 0, 45, 'A'),
  slot('commercial', 45, 47, 'clip'),
  slot('up-next', 47, 60),
  slot('programme', 60, 120, 'B'),
]

/** A television on which a channel is tuned at ten past eight. */
function television({ titles = catalog as MediaCatalog | null, slots = evening, viewer = {}, fails = false } = {}) {
  const clock = handClock({ now: START + 10 * MINUTE })
  const played: PlaybackDescriptor[] = []
  const states: ChannelPlayerState[] = []
  const told: unknown[] = []
  // The callbacks look here on each call, so a change takes effect at the player's next question,
  // without a new player.
  const set = { titles, slots, viewer, fails, openMs: 0 }
  const player = createChannelPlayer({
    slotsFor: id => (id === 'one' ? set.slots : []),
    catalog: () => set.titles,
    async resolve({ url }) {
      // This wait runs on the hand clock too, so a slow answer arrives only when the test moves
      // time forward.
      if (set.openMs > 0) await new Promise<void>(resolve => clock.after(set.openMs, resolve))
      if (set.fails) throw new Error('gone')
      return { url: `http://server/${url.split('/').at(-1)}`, key: url }
    },
    failedToOpen: ({ title }) => told.push(`no ${title}`),
    // Converted to minutes, so that told reads as cause, minutes played, minutes missed.
    skipped: ({ cause, playedMs, shortMs }) => told.push([cause, playedMs / MINUTE, shortMs / MINUTE]),
    play: descriptor => played.push(descriptor),
    stop: () => {},
    onChange: state => states.push(state),
    viewer: () => set.viewer,
    now: clock.now,
    // The player passes the action first, the clock takes the time first.
    setTimer: (action, ms) => clock.after(ms, action),
  })
  player.tune('one')
  return { clock, player, played, states, told, set }
}

/**
 * The argument counts minutes after START, and the result is in epoch milliseconds: minute(60) is
 * nine o'clock.
 */
const minute = (ms: number) => START + ms * MINUTE

test('a channel plays on by itself: the film from where it is, the commercial, the wait, the next film', async () => {
  const { clock, played, states } = television()
  // From minute 10 to 65, across the changes at 45, 47 and 60.
  await clock.forward(55 * MINUTE)
  expect(played).toEqual([
    { url: 'http://server/A', key: 'kavri-channel://one', keepAlive: 'kavri-media://c1/A', resumeMs: 10 * MINUTE },
    { url: 'http://server/clip', key: 'kavri-channel://one', keepAlive: 'kavri-media://c1/clip', resumeMs: 0 },
    { url: 'http://server/B', key: 'kavri-channel://one', keepAlive: 'kavri-media://c1/B', resumeMs: 0 },
  ])
  expect(states.map(({ kind }) => kind)).toEqual(['playing', 'playing', 'waiting', 'playing'])
  expect(states[2]).toEqual({ kind: 'waiting', channelId: 'one', untilMs: minute(60), title: 'B' })
})

test('what is watched is reported under its title, commercials never', async () => {
  const { clock, played } = television({ viewer: { report: true } })
  // Minute 46 lies within the commercial. The film has its own address as key and needs no
  // keepAlive, while the commercial stays under the channel's key.
  await clock.forward(36 * MINUTE)
  expect(played.map(({ key, keepAlive }) => [key, keepAlive])).toEqual([
    ['kavri-media://c1/A', undefined],
    ['kavri-channel://one', 'kavri-media://c1/clip'],
  ])
})

test('a film that breaks down leaves one card up until the next one, over whatever can be played between', async () => {
  const { clock, player, played, states, told } = television()
  await clock.forward(5 * MINUTE)
  player.failed()
  // The second report of the same failure must add neither a message nor a state.
  player.failed()
  // Played from minute 10 to 15, and 30 minutes short of the end at 45.
  expect(told).toEqual([['failed', 5, 30]])
  const card = { kind: 'waiting', channelId: 'one', untilMs: minute(60), title: 'B', skipped: true, failed: 'A' }
  expect(states.slice(1)).toEqual([card])
  // At minute 46 the commercial does play, although the card promised the film at 60.
  await clock.forward(31 * MINUTE)
  expect(played.at(-1)?.url).toBe('http://server/clip')
})

test('a title that cannot be opened is told and waited for once', async () => {
  const { clock, played, states, told, set } = television({
    fails: true,
    slots: [slot('programme', 0, 45, 'A'), slot('up-next', 45, 60), slot('programme', 60, 120, 'B')],
  })
  // Moves no time, but lets the rejected opening reach the player. 35 minutes are lost, from 10 to
  // 45.
  await clock.forward(0)
  expect(told).toEqual([['open', 0, 35], 'no A'])
  set.fails = false
  await clock.forward(51 * MINUTE)
  // One wait covers both the rest of A and the up-next slot; a second card at minute 45 would show
  // up here.
  expect(states.map(({ kind }) => kind)).toEqual(['waiting', 'playing'])
  expect(played.map(({ url }) => url)).toEqual(['http://server/B'])
})

test('an answer that comes after the viewer left plays nothing, and a slow one begins later', async () => {
  const { clock, player, played, states, set } = television()
  set.openMs = 3000
  // The helper has already tuned once, so this replaces a request under way. Leaving after one
  // second of the three must silence both.
  player.tune('one')
  await clock.forward(1000)
  player.leave()
  await clock.forward(60 * MINUTE)
  expect([played, states]).toEqual([[], [{ kind: 'idle' }]])
  player.tune('one')
  await clock.forward(3000)
  // Now it is minute 70 and one second, so B is on, ten minutes and one second in. The three
  // seconds of opening are added, because the channel went on meanwhile.
  expect(played).toMatchObject([{ resumeMs: 10 * MINUTE + 1000 + 3000 }])
})

test('without libraries the channel tries again each second, and says so once', async () => {
  const { clock, states, set } = television({ titles: null })
  await clock.forward(5000)
  // Several attempts fail within the five seconds, but an unchanged state is not announced again.
  expect(states).toEqual([{ kind: 'idle', channelId: 'one', reason: 'loading' }])
  set.titles = catalog
  await clock.forward(1000)
  expect(states.at(-1)?.kind).toBe('playing')
})

test.each([
  { why: 'nothing is on', slots: [], titles: catalog, reason: 'nothing-scheduled' },
  { why: 'its server is gone', slots: evening, titles: { ...catalog, servers: [] }, reason: 'not-linked' },
])('a channel cannot be tuned when $why', ({ slots, titles, reason }) => {
  // Read without awaiting anything: a refusal is known as soon as tune returns.
  expect(television({ slots, titles }).states).toEqual([{ kind: 'idle', channelId: 'one', reason }])
})

test('a film goes on after a break whose commercials are on a server that is gone', async () => {
  const clip = { ...slot('commercial', 20, 23), item: { serverId: 's2', itemId: 'clip' } }
  // Minutes 23 to 48 of the evening show minutes 20 to 45 of the film, so fromMs has to be added
  // to the time since the slot began.
  const rest = { ...slot('programme', 23, 48, 'A'), fromMs: 20 * MINUTE, part: true as const }
  const { clock, played, states } = television({ slots: [slot('programme', 0, 20, 'A'), clip, rest] })
  await clock.forward(13 * MINUTE)
  // The commercial cannot be reached, so its slot turns into a wait that names the film to come.
  expect(states[1]).toEqual({ kind: 'waiting', channelId: 'one', untilMs: minute(23), title: 'A' })
  expect(played.at(-1)).toMatchObject({ url: 'http://server/A', resumeMs: 20 * MINUTE })
})

/**
 * A is rated R here, which is what makes the player stop it once the viewer is a child.
 */
const unrated = mediaCatalog([libraryOf([film('A', 45, { contentRating: 'R' }), film('B', 60)])])
const waits = slot('up-next', 0, 600)

// Several cases pass copies with equal content, so the player must compare what is on, not object
// identity. Libraries that are null for a moment must not interrupt a film either.
test.each([
  { why: 'what is on is still on', change: { titles: { ...catalog } }, told: [] },
  { why: 'the libraries are read anew', change: { titles: null }, told: [] },
  { why: 'something else is on', change: { slots: [slot('programme', 0, 60, 'B')] }, told: ['playing'] },
  { why: 'a child takes over', change: { viewer: { kids: true }, titles: unrated }, told: ['waiting'] },
  {
    why: 'a child’s film was deleted, and its schedule follows',
    change: { viewer: { kids: true }, titles: mediaCatalog([libraryOf([film('B', 60)])]) },
    told: [],
  },
  { why: 'a wait goes on', slots: [waits], change: { slots: [{ ...waits }] }, told: [] },
  { why: 'a wait ends early', slots: [waits], change: { slots: evening }, told: ['playing'] },
  { why: 'a film was over early', ends: true, change: { slots: [...evening] }, told: [] },
])('what follows when $why', async ({ slots, ends, change, told }) => {
  const { clock, player, states, set } = television({ ...(slots && { slots }) })
  await clock.forward(MINUTE)
  if (ends) player.ended()
  // Counted after ended(), so a state which that call brings is not taken for an effect of
  // reconsider.
  const before = states.length
  Object.assign(set, change)
  player.reconsider('one')
  await clock.forward(0)
  expect(states.slice(before).map(({ kind }) => kind)).toEqual(told)
})

test('a clock that runs a little behind the timer does not open the last moment of a film', async () => {
  const { clock, played } = television()
  await settled()
  clock.correct(-5)
  // The timer for minute 45 fires when the clock still reads 5 ms before it. Asking the schedule
  // at that moment would give A again, and A would appear twice in the list.
  await clock.forward(35 * MINUTE + 10)
  expect(played.map(({ url }) => url)).toEqual(['http://server/A', 'http://server/clip'])
})

// Each position includes the minute that passes after the correction: 10 + 65 + 1 is minute 76,
// which is 16 minutes into B, and 10 - 9 + 1 is minute 2 of A.
test.each([
  { why: 'to the next film', minutes: 65, plays: { url: 'http://server/B', resumeMs: 16 * MINUTE } },
  { why: 'to a later part of the film', minutes: 20, plays: { url: 'http://server/A', resumeMs: 31 * MINUTE } },
  { why: 'back to its beginning', minutes: -9, plays: { url: 'http://server/A', resumeMs: 2 * MINUTE } },
])('a clock that is set right $why takes the channel along', async ({ minutes, plays }) => {
  const { clock, played } = television()
  // Lets A begin before the clock changes, so that slice(1) holds only what the correction caused.
  await settled()
  clock.correct(minutes * MINUTE)
  await clock.forward(MINUTE)
  expect(played.slice(1)).toMatchObject([plays])
})

test('the demo plays its sample again until the film is over, and never begins in its last seconds', async () => {
  const source = demoChannelSource({ client: {} as never })
  const asked: string[] = []
  const player = { tune: (id: string) => asked.push(`tune ${id}`), ended: () => asked.push('ended') }
  // The limit is 5000: below it the item counts as over, from it on the channel is tuned again and
  // the sample restarts.
  source.onItemEnded(player, 'one', 4999)
  source.onItemEnded(player, 'one', 5000)
  expect(asked).toEqual(['ended', 'tune one'])
  const film = await source.resolve({ url: 'kavri-media://kavri-demo/orbitfall' })
  // The keepAlive given here is missing from the expected result, so place has to drop it.
  const placed = (resumeMs: number) => source.place?.({ ...film, resumeMs, keepAlive: 'x' })
  // The position wraps around: 310 000 becomes 10 000, one round of 300 000 less. A start at 295
  // 000 is kept, but one millisecond later fewer than five seconds would remain, so it goes back
  // to 0.
  expect(placed(310_000)).toEqual({ ...film, url: `${DEMO_VIDEO_URL}#movie/orbitfall`, resumeMs: 10_000 })
  expect(placed(295_000)?.resumeMs).toBe(295_000)
  expect(placed(295_001)?.resumeMs).toBe(0)
})
