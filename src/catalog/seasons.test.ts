/*
 * Checks which season a day falls in, which titles and categories belong to a season, and how
 * titles are compared with a known list. Season membership is a word of bits, so categories,
 * genres and names can each add to it and a denied phrase can take away. The identity tests cover
 * both matching against a list and the shortest form worth storing.
 */
import { expect, test } from 'vitest'
import { foldsToWords } from '../live/folded'
import { normalizeSearchText } from './search'
import {
  categorySeasonBits,
  holidaysFromTags,
  inSeason,
  knownIdentity,
  knownMatcher,
  listingSeasonBits,
  type Season,
  seasonBit,
  seasonFor,
  WORDS_LESS_YEAR,
  writtenIdentity,
} from './seasons'

test.each<[string, string, Season]>([
  ['2024-01-01', '2024-01-01', 'new-years'],
  ['2024-02-01', '2024-02-14', 'valentines'],
  ['2024-03-10', '2024-03-17', 'st-patricks'],
  ['2024-03-24', '2024-03-31', 'easter'],
  ['2024-05-06', '2024-05-12', 'mothers-day'],
  ['2024-06-10', '2024-06-16', 'fathers-day'],
  ['2024-06-28', '2024-07-04', 'fourth-of-july'],
  ['2024-10-01', '2024-10-31', 'halloween'],
  ['2024-11-01', '2024-11-28', 'thanksgiving'],
  ['2024-11-29', '2024-12-26', 'christmas'],
  ['2024-12-27', '2024-12-31', 'new-years'],
  ['2025-04-13', '2025-04-20', 'easter'],
  ['2025-11-28', '2025-12-26', 'christmas'],
  // Easter of 2008 began within St. Patrick's week, which comes first.
  ['2008-03-10', '2008-03-17', 'st-patricks'],
  ['2008-03-18', '2008-03-23', 'easter'],
])('%s to %s is %s, and not the days around', (first, last, season) => {
  // Noon is well inside the local day, and the Date constructor carries a shifted day over the
  // ends of months.
  const at = (day: string, shift = 0) => {
    const [year = 0, month = 0, date = 0] = day.split('-').map(Number)
    return seasonFor(new Date(year, month - 1, date + shift, 12))
  }
  expect([at(first), at(last)]).toEqual([season, season])
  // The New Year's window runs across the turn of the year, so the days beyond these two ends are
  // still in season.
  if (!first.endsWith('01-01')) expect(at(first, -1)).not.toBe(season)
  if (!last.endsWith('12-31')) expect(at(last, 1)).not.toBe(season)
})

// 'Holiday' counts for Christmas as a genre but not in a name. A denied phrase beats even a
// matching genre, as with Santa Clarita Diet.
test.each<[string, string[], Season, boolean]>([
  ["Trick 'r Treat", [], 'halloween', true],
  ["New Year's Eve", [], 'new-years', true],
  ['Noël', [], 'christmas', true],
  ['Easter Island', [], 'easter', false],
  ['Easter Parade', [], 'easter', true],
  ['The Holiday', [], 'christmas', false],
  ['The Holiday', ['Holiday'], 'christmas', true],
  ['Santa Clarita Diet', ['Christmas'], 'christmas', false],
])('%s with genres %j in %s: %s', (name, genres, season, belongs) => {
  expect(inSeason(season, { name, metadata: { genres } })).toBe(belongs)
})

test('a category gives its season to all it lists but denied titles, by its names alone', () => {
  const christmas = categorySeasonBits('Xmas Specials')
  expect(christmas).toBe(seasonBit('christmas'))
  // Santa is a keyword, and keywords are matched with titles, not with categories.
  expect(categorySeasonBits("Santa's Workshop")).toBe(0)
  expect(listingSeasonBits({ name: 'Quiet Harbor' }, christmas)).toBe(christmas)
  expect(listingSeasonBits({ name: 'Santa Clarita Diet' }, christmas)).toBe(0)
})

// A listed title without a year matches any known year, but a year that is given, in the name or
// in the metadata, must agree. Names are compared whole, so a sequel doesn't match.
test.each([
  ['Home Alone (1990)', undefined, true],
  ['Home Alone', 1990, true],
  ['Home Alone', 1992, false],
  ['Home Alone', undefined, true],
  ['Home Alone 2', undefined, false],
])('%s of %s is known: %s', (name, year, known) => {
  const { matches } = knownMatcher([{ name: 'Home Alone', kind: 'movie', year: 1990 }], 'movie')
  const identity = knownIdentity({ name, metadata: year ? { year } : undefined }, 'movie')
  expect(matches(identity.name, identity.year)).toBe(known)
})

// Null means that the search words already are the identity, and WORDS_LESS_YEAR that they are
// once the year is cut off. The 'UK:' prefix is no part of the identity, so there the text itself
// has to be kept.
test.each([
  ['Home Alone', null],
  ['Home Alone (1990)', WORDS_LESS_YEAR],
  ['UK: Home Alone (1990)', 'home alone'],
  ['Amélie (2001)', 'amelie'],
])('the identity kept for %s is %j', (name, identity) => {
  expect(writtenIdentity(name, foldsToWords(name), normalizeSearchText(name), 'movie')).toBe(identity)
})

test('tags name seasons, each once, however the apostrophe is written', () => {
  const tags = ['Holiday - Valentine\u2019s Day', ' holiday - christmas ', "holiday - valentine's day", 'Noir'].map(
    name => ({ name }),
  )
  // The null entry and 'Noir' add nothing, and the second spelling of Valentine's Day falls
  // together with the first, whose place it keeps.
  expect(holidaysFromTags([null, ...tags])).toEqual(['valentines', 'christmas'])
})
