// Which names an automatic channel may take, and which packaged logo suits a name.

import type { Season } from '../catalog/seasons'
import { random } from '../live/random'
import {
  CLASSIC_NAMES,
  DECADE_NAMES,
  FIRST_LOGO_DECADE,
  GENRE_NAMES,
  HOLIDAY_NAMES,
  KIDS_DECADE_NAMES,
  KIDS_GENRE_NAMES,
  KIDS_GROUP_NAMES,
  type KidsGroup,
  LAST_LOGO_DECADE,
  MARATHON_NAMES,
  type Media,
} from './names'

/** What an automatic channel is made of. */
export type CandidateKind =
  | { kind: 'genre' | 'mixed-series' | 'kids-genre'; genre: string }
  | { kind: 'decade' | 'kids-decade'; decade: number; media: Media }
  | { kind: 'genre-decade'; genre: string; decade: number }
  | { kind: 'marathon' }
  | { kind: 'kids'; group: KidsGroup }
  | { kind: 'holiday'; season: Season }

/** Which marks a channel may get whose name has no logo. */
export type LogoPool = 'movie' | 'series' | 'mixed'

/**
 * logoFor reads the length from the list itself, so a pool may grow, but it must not be empty or
 * there would be no mark to return.
 */
const MARKS: Readonly<Record<LogoPool, readonly string[]>> = {
  movie: marks('movie', 20),
  series: marks('tv', 20),
  mixed: marks('curated', 10),
}

/**
 * Both ends count, hence the + 1: (2020 - 1950) / 10 + 1 gives eight decades.
 */
const LOGO_DECADES = Array.from(
  { length: (LAST_LOGO_DECADE - FIRST_LOGO_DECADE) / 10 + 1 },
  (_, index) => FIRST_LOGO_DECADE + index * 10,
)

/** The slug of every packaged logo, in the order in which they are offered. */
export const CHANNEL_LOGOS: readonly string[] = [
  ...new Set([
    ...MARKS.movie,
    ...MARKS.series,
    ...MARKS.mixed,
    ...[
      ...Object.values(GENRE_NAMES).flatMap(({ movie }) => movie),
      ...Object.values(GENRE_NAMES).flatMap(({ series }) => series),
      ...LOGO_DECADES.flatMap(decade => [...decadeNames(decade, 'movie'), ...decadeNames(decade, 'series')]),
      ...CLASSIC_NAMES.movie,
      ...CLASSIC_NAMES.series,
      ...MARATHON_NAMES,
      ...Object.values(KIDS_GROUP_NAMES).flat(),
      ...Object.values(HOLIDAY_NAMES).flat(),
    ].map(name => slug(name)),
  ]),
]

const HAS_LOGO = new Set(CHANNEL_LOGOS)

/** The names to try, in order. */
export function channelNames(kind: CandidateKind): string[] {
  // Lists are copied because the tables are readonly and the caller gets an array it may change. A
  // genre without an entry gives an empty list, so callers must be ready for no name at all.
  switch (kind.kind) {
    case 'genre':
      return [...(GENRE_NAMES[kind.genre]?.movie ?? [])]
    case 'mixed-series':
      return [...(GENRE_NAMES[kind.genre]?.series ?? [])]
    case 'genre-decade':
      // These full names have no logo of their own; nameCandidates finds the one of the genre name
      // behind the decade.
      return behind(decadeLabel(kind.decade), GENRE_NAMES[kind.genre]?.movie ?? [])
    case 'decade':
      return decadeNames(kind.decade, kind.media)
    case 'marathon':
      return [...MARATHON_NAMES]
    case 'kids':
      return [...KIDS_GROUP_NAMES[kind.group]]
    case 'kids-genre':
      return KIDS_GENRE_NAMES.map(name => `${name} ${kind.genre}`)
    case 'kids-decade':
      // Only the lower bound matters here: 1940 gives 'Classic Family Hour', 2030 gives '2030s
      // Family Hour'.
      return behind(
        kind.decade < FIRST_LOGO_DECADE ? 'Classic' : decadeLabel(kind.decade),
        KIDS_DECADE_NAMES[kind.media],
      )
    case 'holiday':
      return [...HOLIDAY_NAMES[kind.season]]
  }
}

function decadeNames(decade: number, media: Media): string[] {
  // Outside the range the names carry no decade, so 1940 and 2030 get the same list.
  if (decade < FIRST_LOGO_DECADE || decade > LAST_LOGO_DECADE) return [...CLASSIC_NAMES[media]]
  return behind(decadeLabel(decade), DECADE_NAMES[media])
}

function behind(label: string, names: readonly string[]): string[] {
  return names.map(name => `${label} ${name}`)
}

function decadeLabel(decade: number): string {
  // From 2000 on the year is written in full, as '00s' would not tell the century: 1990 becomes
  // '90s', 2000 becomes '2000s'.
  return decade >= 2000 ? `${decade}s` : `${String(decade % 100).padStart(2, '0')}s`
}

/** The logo whose slug the name suggests, else one of the pool's marks, which the seed chooses. */
export function logoFor(name: string, pool: LogoPool, seed: string): string {
  // The first hit wins, so the order of the candidates is their precedence.
  const suggested = nameCandidates(name).find(candidate => HAS_LOGO.has(candidate))
  const ofPool = MARKS[pool]
  // Only the first draw of the generator is used. With 20 marks, a draw of 0.45 gives index 9,
  // which is mark 10.
  return suggested ?? (ofPool[Math.floor(random(seed)() * ofPool.length)] as string)
}

/** Words that say nothing about a channel. */
const WEAK_WORDS = ['tv', 'channel', 'network', 'the', 'plus', 'prime', 'hd', 'uhd', 'fm', 'am']

/** A slug without letters becomes this, which no name may match by chance. */
const NO_SLUG = 'channel'

/**
 * Goes from close to loose: the whole name, the name without its last number, its last and first
 * word, then runs of neighbouring words. '2000s Frontier TV' is found by its last two words,
 * 'frontier-tv'.
 */
function nameCandidates(name: string): string[] {
  const words = name.trim().split(/\s+/)
  const from = (start: number, end?: number) => slug(words.slice(start, end).join(' '))
  // Dropping length - 1 words leaves one entry for each run: four words give two runs of three,
  // starting at 0 and 1.
  const runs = (length: number) => words.slice(length - 1).map((_, start) => from(start, start + length))
  const candidates = [
    slug(name),
    slug(name, true),
    ...[from(-1), from(0, 1)].filter(word => !WEAK_WORDS.includes(word)),
    ...(words.length >= 2 ? [from(-2), from(0, 2), from(0, -1), from(1)] : []),
    ...(words.length > 3 ? runs(3) : []),
    ...(words.length >= 3 ? runs(2) : []),
  ]
  // A Set keeps the order of first insertion, so removing duplicates does not change the
  // precedence.
  return [...new Set(candidates)].filter(candidate => candidate !== NO_SLUG)
}

function slug(text: string, stripNumber = false): string {
  const trimmed = text.trim()
  // Decomposing comes first, so that 'é' becomes 'e' and a separate accent that can be removed;
  // otherwise the accent would turn into a hyphen within the word. The number goes only if a space
  // precedes it: 'The Precinct 2' loses it, 'Precinct2' does not.
  const plain = (stripNumber ? trimmed.replace(/\s\d+$/, '') : trimmed)
    .normalize('NFKD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '')
  // NO_SLUG is read only when nothing is left. The tables are slugged while the module loads,
  // before that constant has its value, so each name in them needs an unaccented Latin letter or a
  // digit.
  return plain || NO_SLUG
}

function marks(kind: string, count: number): string[] {
  return Array.from({ length: count }, (_, index) => `${kind}-collection-mark-${String(index + 1).padStart(2, '0')}`)
}
