// Every store, given text that an older version, a broken write or someone else's hand left under its key.

import { describe, expect, test } from 'vitest'
import { createJsonCommercialInventoryCache } from '../channels/inventoryStore'
import { createJsonLineupStore } from '../channels/lineupStore'
import { createJsonChannelSettings } from '../household/channelSettings'
import { createJsonCurrentProfile } from '../household/currentProfile'
import { createJsonFavorites } from '../household/favorites'
import { createJsonLibraryChoice } from '../household/libraryChoice'
import { createJsonMediaSettings } from '../household/mediaSettings'
import { createJsonMenuSettings } from '../household/menu'
import { createJsonRecents } from '../household/recents'
import { createJsonChosenSource, createJsonDeviceSession, createJsonPersonalSources } from '../household/sources'
import { createMemoryPort, type KeyedTextPort, type TextPort } from '../platform/stores/ports'
import { createJsonSportsSettings } from '../sports/settings'

/**
 * What the sports settings answer when nothing usable is stored. The cases below lay single
 * changes over it, so a changed default shows up in all of them.
 */
const leagues = {
  nfl: true,
  nba: true,
  mlb: true,
  nhl: true,
  epl: false,
  championship: false,
  laliga: false,
  'league-one': false,
  'league-two': false,
}
const sports = { enabled: true, leagues, hideScores: false }
const channelSettings = { reportWatchState: false, cornerLogo: true, channelChangeStatic: true }
/**
 * Each of these records is complete enough to be accepted as it stands. The cases spoil one field
 * at a time, so a refusal can be put down to that field.
 */
const xtream = { kind: 'xtream', baseUrl: 'http://tv.example', username: 'joe', password: 'pw' }
const heart = { sourceKey: 'demo', itemId: '7', name: 'News', kind: 'live' }
const recent = { name: 'News', descriptor: { url: 'http://a/1' }, kind: 'live', adult: false }
const clip = { connectionId: 'c', id: '1', kind: 'movie', title: 'Ad', runtimeMs: 9000 }
const clips = { serverId: 's', connectionId: 'c', library: { id: 'l', name: 'Ads', kind: 'other' }, loadedAt: 1 }
const channel = {
  id: 'a',
  origin: 'auto',
  name: 'One',
  logo: 'one',
  content: {},
  blocks: [],
  createdAt: 1,
  editedAt: 1,
}
const lineup = {
  seed: 's',
  enabled: true,
  count: 50,
  order: 'random',
  commercialLibraries: [],
  breaksInside: false,
  channels: [channel],
  editedAt: 1,
}

/**
 * Lets the stores that keep several texts run on a port that holds one. The key is ignored, so the
 * same text comes back whatever name the store asks for.
 */
const files = (port: TextPort): KeyedTextPort => ({ read: port.read, write: (_, text) => port.write(text) })

/**
 * One entry for each store: `read` opens it on the given port, `nothing` is its answer to unusable
 * text, and each case pairs a stored value with what must be read from it. A new store needs only
 * an entry here to get both groups of tests below.
 */
const stores: Record<
  string,
  { read(port: TextPort): Promise<unknown>; nothing: unknown; cases: [unknown, unknown][] }
> = {
  'chosen source': {
    // An undefined password vanishes in `JSON.stringify`, so that case stands for a login whose
    // password is missing. It gives null, while a superfluous name or playlist is merely left out.
    read: port => createJsonChosenSource(port).get(),
    nothing: null,
    cases: [
      [{ ...xtream, name: 'Home' }, xtream],
      [{ ...xtream, password: undefined }, null],
      [{ kind: 'media', playlist: 'x' }, { kind: 'media' }],
    ],
  },
  'personal sources': {
    // A bad entry costs only itself: of four, the one with an empty id, the m3u without its
    // details and the null go, and `b` stays without its `at`.
    read: port => createJsonPersonalSources(port).list(),
    nothing: [],
    cases: [
      [
        [{ id: '', source: xtream }, { id: 'a', source: { kind: 'm3u' } }, null, { id: 'b', source: xtream, at: 1 }],
        [{ id: 'b', source: xtream }],
      ],
    ],
  },
  'device session': {
    // The empty case is stored as a pair of quotes, which is valid JSON, unlike the empty text
    // tried for every store below.
    read: port => createJsonDeviceSession(port).get(),
    nothing: null,
    cases: [
      ['tv-1', 'tv-1'],
      [7, null],
      ['', null],
    ],
  },
  favorites: {
    // A wrong kind or an empty item id loses the whole favourite. An empty artwork address or
    // empty headers lose only that field.
    read: port => createJsonFavorites(port).list(),
    nothing: [],
    cases: [
      [[{ ...heart, kind: 'episode' }, { ...heart, itemId: '' }, heart], [heart]],
      [
        [{ ...heart, artworkUrl: '', descriptor: { url: 'http://a', headers: {} } }],
        [{ ...heart, descriptor: { url: 'http://a' } }],
      ],
    ],
  },
  recents: {
    // An episode needs its show and number: with the show alone it is dropped and the recent
    // stays. A season stored as text is dropped by itself, leaving show and number 2.
    read: port => createJsonRecents(port).list(),
    nothing: [],
    cases: [
      [[{ ...recent, adult: undefined }, { ...recent, kind: 'episode' }, recent], [recent]],
      [[{ ...recent, episode: { show: 'Lost' } }], [recent]],
      [
        [{ ...recent, episode: { show: 'Lost', season: '1', number: 2 } }],
        [{ ...recent, episode: { show: 'Lost', number: 2 } }],
      ],
    ],
  },
  'menu settings': {
    // `radio` is not a tab here, so it leaves the hidden ones and cannot be the start.
    read: port => createJsonMenuSettings(port).get(),
    nothing: {},
    cases: [
      [{ hiddenTabs: ['radio', 'live'], start: 'radio', hideMenu: 'yes' }, { hiddenTabs: ['live'] }],
      [['live'], {}],
    ],
  },
  'channel settings': {
    read: port => createJsonChannelSettings(port).get(),
    nothing: channelSettings,
    cases: [
      [
        { cornerLogo: 'no', channelChangeStatic: false },
        { ...channelSettings, channelChangeStatic: false },
      ],
      [[], channelSettings],
    ],
  },
  'media settings': {
    read: port => createJsonMediaSettings(port).get(),
    nothing: { enabled: true },
    cases: [
      [{ enabled: 'no' }, { enabled: true }],
      [{ enabled: false }, { enabled: false }],
    ],
  },
  'sports settings': {
    // Leagues are merged one by one over the defaults: `epl` turns on, the unknown `cricket` goes,
    // and a list in place of the record leaves all of them at their defaults.
    read: port => createJsonSportsSettings(port).get(),
    nothing: sports,
    cases: [
      [{ leagues: { epl: true, cricket: true } }, { ...sports, leagues: { ...leagues, epl: true } }],
      [
        { enabled: false, leagues: [true] },
        { ...sports, enabled: false },
      ],
    ],
  },
  'library choice': {
    // Only what is not text is taken out of a list. The repeated `a` stays, so readers of the
    // choice must bear duplicates.
    read: port => createJsonLibraryChoice(port).get(),
    nothing: {},
    cases: [
      [{ 'plex:1': ['a', 3, 'a'], 'plex:2': 'b' }, { 'plex:1': ['a', 'a'] }],
      [['a'], {}],
    ],
  },
  'channel lineup': {
    // Unlike the lists above, a lineup is taken whole or not at all: one channel with a
    // `deletedAt` that is text makes it null, as does version 2.
    read: port => createJsonLineupStore(files(port)).get(),
    nothing: null,
    cases: [
      [{ version: 1, lineup }, lineup],
      [{ version: 2, lineup }, null],
      [{ version: 1, lineup: { ...lineup, channels: [channel, { ...channel, deletedAt: 'today' }] } }, null],
    ],
  },
  'commercial inventory': {
    // One clip without a runtime likewise refuses the whole inventory, not just the clip.
    read: port => createJsonCommercialInventoryCache(files(port)).read(),
    nothing: null,
    cases: [
      [
        { version: 1, inventory: { at: 1, libraries: [{ ...clips, items: [clip] }] } },
        { libraries: [{ ...clips, items: [clip] }] },
      ],
      [{ version: 1, inventory: { libraries: [{ ...clips, items: [{ ...clip, runtimeMs: null }] }] } }, null],
    ],
  },
}

describe.each(Object.entries(stores))('%s', (_, { read, nothing, cases }) => {
  // Nothing, empty text, JSON cut off halfway, and two texts that parse but have the wrong shape.
  // None of them may make a read throw.
  test.each([null, '', '{"half": [1, ', 'null', '12'])('reads %j as nothing stored', async text => {
    expect(await read(createMemoryPort(text))).toEqual(nothing)
  })

  // Strict equality also tells a missing field from one that is undefined, so a store must leave
  // out what it refuses, not set it to undefined.
  test.each(cases)('reads %j', async (stored, value) => {
    expect(await read(createMemoryPort(JSON.stringify(stored)))).toStrictEqual(value)
  })
})

// It stands apart from the table because any text but the empty one is a valid id. Quotes come
// back untouched, even where the text would not parse as JSON.
test('the current profile is bare text', async () => {
  expect(await createJsonCurrentProfile(createMemoryPort('')).get()).toBeNull()
  expect(await createJsonCurrentProfile(createMemoryPort('"p" 1')).get()).toBe('"p" 1')
})
