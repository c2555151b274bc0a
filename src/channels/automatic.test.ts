/*
 * Checks how a lineup is filled from a small made-up library. One catalog and one lineup, made
 * from it in March with a fixed seed, are shared by the tests, which pass edited copies or other
 * dates back in. This shows what a second run keeps, drops and adds, so the lineup itself must not
 * be changed by any test.
 */
import { expect, test } from 'vitest'
import { episodes, film, libraryOf, mediaCatalog, series } from '../../test/mediaLibrary'
import { atOnce } from '../live/steps'
import { automaticLineup, idFor, kidsChannelsDueSteps } from './automatic'
import { editLineup } from './edits'
import type { Channel, Lineup } from './lineup'

/**
 * Months count from zero, so 2 is March. The ten minutes past noon matter: new channels are
 * expected to be dated 12:00.
 */
const MARCH = new Date(2026, 2, 3, 12, 10)
const DECEMBER = new Date(2026, 11, 3, 12, 10)

/**
 * The two westerns are too few for a channel, and the Christmas films earn a holiday channel only
 * in December.
 */
const films = [
  ...many(20, 'war', { genres: ['War'], year: 1985 }),
  ...many(20, 'fun', { genres: ['Comedy'], year: 2021 }),
  ...many(20, 'toy', { genres: ['Animation'], year: 2021, contentRating: 'G' }),
  ...many(15, 'Christmas', { year: 2021 }),
  ...many(2, 'western', { genres: ['Western'] }),
]
const shows = [series('The Precinct', { genres: ['Crime'], year: 2012 })]
const catalog = mediaCatalog([libraryOf(films), libraryOf(shows, episodes('The Precinct', [20, 20, 20], 45))])

function many(count: number, id: string, more: Parameters<typeof film>[2]) {
  return Array.from({ length: count }, (_, index) => film(`${id} ${index}`, 100, more))
}

const made = automaticLineup(catalog, null, MARCH, () => 'seed')
const named = (lineup: Lineup, name: string) => lineup.channels.find(channel => channel.name === name) as Channel
const names = ({ channels }: Lineup) => channels.filter(({ deletedAt }) => !deletedAt).map(({ name }) => name)

test('channels come of what a library has a day of, each set of titles once', () => {
  expect(names(made)).toEqual([
    // Animated films come as a kids channel, and 1980s films are the same as war films.
    'Chuckle TV',
    'Valor TV',
    '2020s Movies',
    '2010s TV',
    'Whimsy TV',
  ])
  // Pins the id format. If the same seed and identity gave another id, automatic channels in
  // existing lineups would no longer be recognised.
  expect(idFor('golden', '{"kinds":["movie"],"genres":["Action"]}')).toBe('auto-0ge0oy70uvy5vs')
  expect(new Set(made.channels.map(({ createdAt }) => createdAt))).toEqual(
    new Set([new Date(2026, 2, 3, 12).getTime()]),
  )
  // A second run over the same catalog changes nothing, edit times included.
  expect(automaticLineup(catalog, made, MARCH)).toEqual(made)
  expect(automaticLineup(mediaCatalog([]), null, MARCH, () => 'seed')).toMatchObject({ seed: 'seed', channels: [] })
})

test('what the viewer changed or deleted stays, and what no longer fills a channel goes', () => {
  const nowMs = MARCH.getTime()
  const deleted = editLineup(made, { channelId: named(made, 'Valor TV').id, kind: 'delete' }, nowMs)
  const edited = editLineup(deleted, { channelId: named(made, 'Chuckle TV').id, kind: 'rename', name: 'Ha' }, nowMs)
  const again = automaticLineup(catalog, edited, MARCH)
  expect(names(again)).toEqual(['Ha', '2020s Movies', '2010s TV', 'Whimsy TV'])
  // With no titles at all, only the renamed channel survives.
  expect(names(automaticLineup(mediaCatalog([]), edited, MARCH))).toEqual(['Ha'])
})

test('a taken name leads to the next one', () => {
  // Lower case on purpose: names are compared without regard to case.
  const custom = editLineup(
    { ...made, channels: [] },
    { channelId: 'x', kind: 'create', name: 'valor tv', logo: '' },
    0,
  )
  expect(names(automaticLineup(catalog, custom, MARCH))).toContain('Frontline+')
})

test('a holiday channel comes and goes with its season', () => {
  const festive = automaticLineup(catalog, made, DECEMBER)
  expect(names(festive).filter(name => !names(made).includes(name))).toEqual(['Yuletide Cinema'])
  expect(festive.channels.at(-1)?.content.include).toHaveLength(15)
  expect(names(automaticLineup(catalog, festive, MARCH))).toEqual(names(made))
})

test('a wish for so many film and so many series channels is kept', () => {
  // Kids come first: Whimsy TV and Chuckle TV use up the two film places, Valor TV is passed over,
  // and 2010s TV takes the series place.
  const wish = { ...made, channels: [], count: 3, seriesCount: 1, movieCount: 2 }
  expect(names(automaticLineup(catalog, wish, MARCH))).toEqual(['Chuckle TV', '2010s TV', 'Whimsy TV'])
})

test('a missing kids channel is found once', () => {
  const without = { ...made, channels: made.channels.filter(({ content }) => !content.kids) }
  expect(atOnce(kidsChannelsDueSteps(without, catalog, MARCH))).toBe(true)
  // The first call noted this lineup's shape with the catalog, so the answer is now no without
  // another run.
  expect(atOnce(kidsChannelsDueSteps(without, catalog, MARCH))).toBe(false)
  // One kids channel is below the quota of 10, so this does a full run, which finds no new one.
  expect(atOnce(kidsChannelsDueSteps(made, catalog, MARCH))).toBe(false)
})
