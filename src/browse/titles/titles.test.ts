/*
 * Checks the pure functions behind title pages: how seasons and episodes are named, which episode
 * Play leads to, what follows it, and how facts are joined into a line. Small builders make
 * episodes whose url is also their id and name, so expected results can be written as single
 * letters. Nothing is rendered; apart from one limit on processor time, the tests compare returned
 * values.
 */
import { expect, test } from 'vitest'
import { cpuMs } from '../../../test/cpuTime'
import type { Episode, SeriesDetail } from '../../live/records'
import type { WatchMarks } from '../../media/records'
import {
  episodeLabel,
  episodesAfter,
  nextUp,
  nextUpIndex,
  playedEpisode,
  seasonEntries,
  seasonLabel,
  seasonNumber,
} from './episodes'
import { runtimeLabel, titleFacts } from './facts'

// seasonNumber reads more forms than episodeLabel does: 'season02' and 'S02' both give 2, but only
// "Season" followed by a space puts S2 into the label. Leading zeros stay in the season's label
// and drop out of the number.
test.each([
  { name: '1', label: 'Season 1', number: 1, episode: 'E5' },
  { name: ' 02 ', label: 'Season 02', number: 2, episode: 'E5' },
  { name: 'Season 02', label: 'Season 02', number: 2, episode: 'S2 E5' },
  { name: 'season02', label: 'season02', number: 2, episode: 'E5' },
  { name: 'S02', label: 'S02', number: 2, episode: 'E5' },
  { name: 'Specials', label: 'Specials', number: undefined, episode: 'E5' },
  { name: '0', label: 'Season 0', number: 0, episode: 'E5' },
])('a season named "$name"', ({ name, label, number, episode }) => {
  expect(seasonLabel(name)).toBe(label)
  expect(seasonNumber(name)).toBe(number)
  expect(episodeLabel({ name: 'Pilot', episode: 5 }, name)).toBe(episode)
  expect(episodeLabel({ name: 'Pilot' }, name)).toBe('Pilot')
})

/**
 * Episodes are told apart by descriptor.url alone, so each url must be unique within a test. The
 * episode number is 1 for all of them.
 */
const episode = (url: string, watch?: Episode['watch']): Episode => ({
  id: url,
  name: url,
  episode: 1,
  descriptor: { url },
  ...(watch && { watch }),
})
const seen = { watched: true } as const

// The search runs from the last episode back. A seen finale at index 2 gives (2 + 1) % 3 = 0, back
// to the start. In the last case the empty mark for b still wins over the episode's own watch,
// since only a missing mark falls through.
test.each([
  { when: 'nothing was watched', marks: {}, next: 0 },
  { when: 'the second was seen', marks: { b: seen }, next: 2 },
  { when: 'the finale was seen', marks: { c: seen }, next: 0 },
  { when: 'an earlier one was begun and a later one seen', marks: { a: { progress: 0.3 }, b: seen }, next: 2 },
  { when: 'only the first was begun', marks: { a: { progress: 0.5 } }, next: 0 },
  { when: 'the seen one was unmarked since', marks: { b: {} }, own: seen, next: 0 },
])('goes on where the viewer is when $when', ({ marks, own, next }) => {
  const episodes = [episode('a'), episode('b', own), episode('c')]
  expect(nextUpIndex(episodes, new Map(Object.entries(marks)) as WatchMarks)).toBe(next)
})

// A series nobody has begun starts at the first season whose number isn't 0, and the bare name '0'
// counts as that number. Once a special is begun, the order of the page decides instead. With
// specials alone no such season is found, and index 0 is left.
test.each([
  { when: 'nobody has begun it', specials: { name: 'Extras', number: 0 }, plays: 'pilot' },
  {
    when: 'nobody has begun a provider’s, which names seasons by their number',
    specials: { name: '0' },
    plays: 'pilot',
  },
  { when: 'a special was begun', specials: { name: '0' }, marks: { special: { progress: 0.5 } }, plays: 'special' },
  { when: 'there is nothing but specials', specials: { name: '0' }, rest: [], plays: 'special' },
])('Play on a series with specials leads to $plays when $when', ({ specials, rest, marks = {}, plays }) => {
  const first = { name: 'Staffel 1', number: 1, episodes: [episode('pilot')] }
  const seasons = [{ ...specials, episodes: [episode('special')] }, ...(rest ?? [first])]
  const entries = seasonEntries({ name: 'Harbour', seasons }, [], undefined)
  expect(nextUp(entries, new Map(Object.entries(marks)))?.episode.id).toBe(plays)
})

/**
 * The empty season comes first on purpose: it takes index 0 and adds nothing to the run of
 * episodes a, b, c.
 */
const detail: SeriesDetail = {
  name: 'Harbour',
  seasons: [
    { name: '0', episodes: [] },
    { name: '1', episodes: [episode('a'), episode('b')] },
    { name: '2', episodes: [episode('c')] },
  ],
}
const show = { name: 'Harbour', adult: false, posterUrl: 'poster' }

// The trailing x makes the match fail only after all the zeros are read. It stays quick because
// the pattern can't split a run of zeros in many ways: digits after the leading zeros must start
// with 1 to 9, or be a single 0.
test('a season’s name of nothing but zeros takes no longer than another', async () => {
  const name = `Season ${'0'.repeat(200_000)}x`
  expect(await cpuMs(() => expect(seasonNumber(name)).toBeUndefined())).toBeLessThan(1000)
})

test('episodes play on into the next season, and the last one ends', () => {
  expect(episodesAfter(detail, show, 'a')?.map(({ descriptor }) => descriptor.url)).toEqual(['b', 'c'])
  expect(episodesAfter(detail, show, 'gone')).toBeNull()
  // The season is named by the bare '1', so the label has no S1, yet the number 1 still reaches
  // the episode's place.
  expect(playedEpisode(detail, show, episode('b'))).toMatchObject({
    name: 'Harbour · E1',
    episode: { show: 'Harbour', season: 1, number: 1 },
    upNext: [{ descriptor: { url: 'c' }, episode: { season: 2 } }],
  })
  // The key is left out altogether, not set to an empty list.
  expect(playedEpisode(detail, show, episode('c'))).not.toHaveProperty('upNext')
})

// Places are given before empty seasons are dropped, so the first one shown has index 1. Season 1
// has no poster of its own and takes the cover.
test('an empty season is not shown, and the others keep their places', () => {
  const seasons = seasonEntries(detail, [{ number: 2, posterUrl: 'second' }], 'cover')
  expect(seasons).toMatchObject([
    { index: 1, name: 'Season 1', artworkUrl: 'cover' },
    { index: 2, artworkUrl: 'second' },
  ])
})

// Only the first two genres are used, and 135 minutes become 2h 15m. Null extras vanish without
// leaving a separator, and an hour is split off from 60 minutes on.
test('the line of facts leaves out what is unknown', () => {
  expect(titleFacts({ year: 2019, genres: ['Drama', 'Crime', 'Thriller'], runtimeMinutes: 135 }, ['2 seasons'])).toBe(
    '2019 · Drama · Crime · 2h 15m · 2 seasons',
  )
  expect(titleFacts(undefined, [null])).toBe('')
  expect([0, 59, 60].map(runtimeLabel)).toEqual(['0m', '59m', '1h 0m'])
})
