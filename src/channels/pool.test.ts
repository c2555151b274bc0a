/*
 * Checks which titles a channel's content takes, whether a channel counts as one for kids, and
 * what the picker offers, all against one small catalogue. That catalogue is built once and shared
 * by the tests. What is worked out from it is remembered, so the kids test depends on the order of
 * its calls.
 */
import { expect, test } from 'vitest'
import { episodes, film, libraryOf, mediaCatalog, series } from '../../test/mediaLibrary'
import { atOnce } from '../live/steps'
import { catalogDecades, takenBy, titleChoices } from './choices'
import { kidsCanSeeSteps, kidsChannelsLater, kidsKnown } from './kids'
import type { ChannelContent } from './lineup'
import { catalogTitles, contentPool } from './pool'

/**
 * Stored references name the server's own id, s1, and not the connection id c1.
 */
const ref = (itemId: string) => ({ serverId: 's1', itemId })

/**
 * The last two stay out of every pool: one has a running time of 0, the other a connection without
 * a server id. The rating ' pg ' still counts, as ratings are trimmed and put in capitals before
 * they are compared.
 */
const films = [
  film('space', 90, { genres: ['science fiction'], year: 1999 }),
  film('robots', 80, { genres: ['Sci-Fi', 'Animation'], year: 2003, contentRating: ' pg ' }),
  film('endless', 0),
  film('elsewhere', 90, { connectionId: 'proxy' }),
]
const shows = [series('Bears', { genres: ['Family'], year: 2011, contentRating: 'TV-Y' })]
/**
 * The season 0 episode is dropped as a special. Lost has no series in the catalogue, so its
 * episode is judged by its own year: 2015 falls into the decade 2010.
 */
const parts = [
  ...episodes('Bears', [2], 20),
  ...episodes('Bears', [1], 20, { id: 'Bears-0-1', seasonNumber: 0 }),
  ...episodes('Lost', [1], 20, { year: 2015 }),
]
const servers = [
  { id: 'c1', provider: 'plex', name: 'Den', serverId: 's1' },
  { id: 'proxy', provider: 'plex', name: 'Far' },
]
const catalog = mediaCatalog([libraryOf(films), libraryOf(shows, parts)], { servers })

test.each<{ why: string; content: ChannelContent; takes: string }>([
  {
    why: 'nothing but what can be named and played',
    content: { kinds: ['movie', 'series'] },
    takes: 'space robots Bears-1-1 Bears-1-2 Lost-1-1',
  },
  { why: 'no filter, no titles', content: {}, takes: '' },
  { why: 'a genre by any of its names', content: { genres: ['Sci-Fi'] }, takes: 'space robots' },
  { why: 'genre and year of the show', content: { genres: ['Family'], decades: [2010] }, takes: 'Bears-1-1 Bears-1-2' },
  {
    why: 'an episode without its show goes by its own year',
    content: { decades: [2010] },
    takes: 'Bears-1-1 Bears-1-2 Lost-1-1',
  },
  {
    why: 'a show brings its episodes',
    content: { kinds: ['movie'], include: [ref('Bears')] },
    takes: 'space robots Bears-1-1 Bears-1-2',
  },
  {
    why: 'left out wins over taken in',
    content: { include: [ref('Bears'), ref('space')], exclude: [ref('Bears-1-1')] },
    takes: 'space Bears-1-2',
  },
  {
    why: 'kids get what is rated for them',
    content: { kinds: ['movie', 'series'], kids: true },
    takes: 'robots Bears-1-1 Bears-1-2',
  },
])('a pool holds $why', ({ content, takes }) => {
  // A pool keeps the order of the catalogue, so the joined ids check order as well as membership.
  const pool = contentPool(content, catalogTitles(catalog))
  expect(pool.map(({ ref: { itemId } }) => itemId).join(' ')).toBe(takes)
})

test('a channel is for kids when everything it can play is, in its blocks too', async () => {
  const block = (content: ChannelContent) => ({ days: [1], start: '20:00', end: '21:00', content })
  const bears = { content: { include: [ref('Bears')] }, blocks: [] }
  const nothing = { content: {}, blocks: [] }
  const late = { ...bears, blocks: [block({ include: [ref('space')] })] }
  // Asking does not work anything out, so this has to come before the run that finishes.
  expect(kidsKnown(bears, catalog)).toBeUndefined()
  expect(await kidsChannelsLater([bears], catalog, { signal: { aborted: true } })).toBe(false)
  expect(await kidsChannelsLater([bears, nothing, late], catalog, { signal: { aborted: false } })).toBe(true)
  // An empty channel is not for kids, and one unrated film in a block is enough to spoil the whole
  // channel.
  expect([bears, nothing, late].map(channel => kidsKnown(channel, catalog))).toEqual([true, false, false])
  // A refresh answers a new catalogue around the lists that did not change.
  const reloaded = { ...catalog, libraries: catalog.libraries.map(library => ({ ...library, checkedAt: 1 })) }
  expect(kidsKnown(bears, reloaded)).toBe(true)
  expect(catalogTitles(reloaded)).toBe(catalogTitles(catalog))
  // With the server now s2, the stored key s1|Bears matches no title. The channel has nothing left
  // to play, which makes the answer false.
  const renamed = { ...catalog, servers: [{ id: 'c1', provider: 'plex', name: 'Den', serverId: 's2' }] }
  expect(atOnce(kidsCanSeeSteps(bears, renamed))).toBe(false)
})

test('the picker lists a show once, marked when any of its episodes is taken', () => {
  const choices = titleChoices(catalog)
  // Only one episode is named, yet the choice for the whole show must answer true.
  const isOn = takenBy({ include: [ref('Bears-1-2')] })
  expect(choices.map(choice => `${choice.key} ${choice.name} ${choice.kind} ${isOn(choice)}`)).toEqual([
    's1|Bears Bears series true',
    's1|Lost-1-1 Part 1 movie false',
    's1|robots robots movie false',
    's1|space space movie false',
  ])
  expect(titleChoices(catalog)).toBe(choices)
  // 1999 gives 1990 and 2003 gives 2000, while 2011 and 2015 share 2010.
  expect(catalogDecades(catalog)).toEqual([1990, 2000, 2010])
})
