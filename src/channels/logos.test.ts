/*
 * Pins the naming tables and the logo search to fixed results. Names go through logoFor, which
 * falls back to a mark picked by a seed, and kinds go through channelNames, where the order of the
 * names counts too. Both draw on the same tables, so a renamed entry can break either side.
 */
import { expect, test } from 'vitest'
import { CHANNEL_LOGOS, channelNames, logoFor } from './logos'

test('every automatic name with a logo of its own finds it', () => {
  // 50 marks and 161 table names make 211. A new name raises the number, while two names that fall
  // on one slug lower it, since the list drops duplicates.
  expect(CHANNEL_LOGOS).toHaveLength(211)
  expect(new Set(CHANNEL_LOGOS).size).toBe(211)
  expect(logoFor('Velocity+', 'movie', 'x')).toBe('velocity')
  expect(logoFor('Toon Jr.', 'series', 'x')).toBe('toon-jr')
  expect(logoFor('90s Movie Vault', 'movie', 'x')).toBe('90s-movie-vault')
})

test.each([
  { name: 'Junior TV Comedy', logo: 'junior-tv', why: 'words beside the genre' },
  { name: 'The Precinct 2', logo: 'the-precinct', why: 'a number at the end' },
  { name: 'Grand Réalm', logo: 'realm', why: 'a word without its accent' },
  { name: 'The TV Channel', logo: 'movie-collection-mark-10', why: 'only words that say nothing' },
  { name: '+++', logo: 'movie-collection-mark-10', why: 'no letters at all' },
])('$name gets $logo: $why', ({ name, logo }) => {
  // The fixed seed makes the fallback repeatable: the last two cases both land on mark 10.
  expect(logoFor(name, 'movie', 'golden|one')).toBe(logo)
})

test.each([
  { kind: { kind: 'decade', decade: 1990, media: 'movie' }, names: ['90s Movies', '90s Movie Vault'] },
  { kind: { kind: 'decade', decade: 1940, media: 'series' }, names: ['Television Vault', 'Legacy TV'] },
  { kind: { kind: 'decade', decade: 2030, media: 'movie' }, names: ['Classic Cinema', 'Silver Screen'] },
  {
    kind: { kind: 'genre-decade', genre: 'Western', decade: 2000 },
    names: ['2000s Frontier TV', '2000s Range+', '2000s Mesa Network'],
  },
  {
    kind: { kind: 'kids-decade', decade: 1940, media: 'movie' },
    names: ['Classic Family Hour', 'Classic Family Channel'],
  },
  { kind: { kind: 'genre', genre: 'Opera' }, names: [] },
] as const)('names for $kind', ({ kind, names }) => {
  expect(channelNames(kind)).toEqual(names)
})
