// Which holiday season a day falls in, and which titles belong to it.

import { folded } from '../live/folded'
import type { TitleFacts } from '../live/records'
import { identityName, yearAt } from './identity'
import { remembered } from './remembered'
import { titleYear } from './titles'

/** A season's index is its bit in every season word, stored ones included: never reorder. */
export const SEASONS = [
  'new-years',
  'valentines',
  'st-patricks',
  'easter',
  'mothers-day',
  'fathers-day',
  'fourth-of-july',
  'halloween',
  'thanksgiving',
  'christmas',
] as const

export type Season = (typeof SEASONS)[number]

/** A title that is known to belong to a season although its name does not say so. */
export type SeasonalTitle = { name: string; kind: 'movie' | 'series'; year?: number }

/** Names select by title, genre and category; keywords by title only. A title that holds a denied phrase is out. */
type SeasonWords = { label: string; names: string[]; keywords?: string[]; deny?: string[]; genres?: string[] }

const WORDS: Record<Season, SeasonWords> = {
  'new-years': { label: "New Year's", names: ['new year', 'new years', 'new years eve'] },
  valentines: { label: "Valentine's Day", names: ['valentine', 'valentines', 'valentines day'] },
  'st-patricks': {
    label: "St. Patrick's Day",
    names: ['st patrick', 'st patricks', 'saint patrick', 'saint patricks'],
    keywords: ['leprechaun', 'shamrock'],
  },
  easter: { label: 'Easter', names: ['easter'], deny: ['easter island'] },
  'mothers-day': { label: "Mother's Day", names: ['mothers day'] },
  'fathers-day': { label: "Father's Day", names: ['fathers day'] },
  'fourth-of-july': {
    label: 'Fourth of July',
    names: ['fourth of july', '4th of july', 'july 4th', 'independence day'],
  },
  halloween: {
    label: 'Halloween',
    names: ['halloween'],
    keywords: ['hocus pocus', 'trick r treat', 'pumpkin', 'jack o lantern'],
  },
  thanksgiving: { label: 'Thanksgiving', names: ['thanksgiving'] },
  christmas: {
    label: 'Christmas',
    names: ['christmas', 'xmas'],
    keywords: ['santa', 'grinch', 'noel', 'scrooge', 'scrooged', 'nutcracker'],
    deny: [
      'santa clarita',
      'santa fe',
      'santa barbara',
      'santa monica',
      'santa evita',
      // Performers, whose shows and concerts have nothing to do with the season.
      'noel gallagher',
      'noel fielding',
    ],
    genres: ['holiday'],
  },
}

/** In a season word: the title's name was not matched when it was written, and is matched against its search words. */
export const NAME_IN_WORDS = 1 << 10
/** In a season word: the title's identity is its search words without the year at their end. */
export const IDENTITY_LESS_YEAR = 1 << 11
/** What `writtenIdentity` answers where `IDENTITY_LESS_YEAR` says all there is to keep. */
export const WORDS_LESS_YEAR = 0

export function isSeason(value: unknown): value is Season {
  return (SEASONS as readonly unknown[]).includes(value)
}

export function seasonBit(season: Season): number {
  return 1 << SEASONS.indexOf(season)
}

export function seasonLabel(season: Season): string {
  return WORDS[season].label
}

/** The season of a local day. Windows overlap where Easter is early; the first that holds the day wins. */
export function seasonFor(date: Date): Season | null {
  const year = date.getFullYear()
  const today = dayOfYear(date)
  const within = (first: Date, last: Date) => dayOfYear(first) <= today && today <= dayOfYear(last)
  const day = (month: number, dayOfMonth: number) => new Date(year, month - 1, dayOfMonth)
  const daysBefore = (from: Date, days: number) => new Date(year, from.getMonth(), from.getDate() - days)
  const mothersDay = day(5, nthWeekday(year, 5, SUNDAY, 2))
  const fathersDay = day(6, nthWeekday(year, 6, SUNDAY, 3))
  const thanksgiving = day(11, nthWeekday(year, 11, THURSDAY, 4))
  const easter = easterSunday(year)

  if (today >= 1227 || today === 101) return 'new-years'
  if (within(day(2, 1), day(2, 14))) return 'valentines'
  if (within(day(3, 10), day(3, 17))) return 'st-patricks'
  if (within(daysBefore(easter, 7), easter)) return 'easter'
  if (within(daysBefore(mothersDay, 6), mothersDay)) return 'mothers-day'
  if (within(daysBefore(fathersDay, 6), fathersDay)) return 'fathers-day'
  if (within(day(6, 28), day(7, 4))) return 'fourth-of-july'
  if (within(day(10, 1), day(10, 31))) return 'halloween'
  if (within(day(11, 1), thanksgiving)) return 'thanksgiving'
  if (within(daysBefore(thanksgiving, -1), day(12, 26))) return 'christmas'
  return null
}

/** The phrases that a title's name is matched with, as folded keys. */
export function seasonPhrases(season: Season): { names: readonly string[]; deny: readonly string[] } {
  const phrases = phrasesOf(season)
  return { names: phrases.title, deny: phrases.deny }
}

/** The seasons that a category's name names. */
export function categorySeasonBits(name: string): number {
  return seasonsWhere(season => holdsAny(foldedLabel(name), phrasesOf(season).category))
}

/** The seasons that one of a title's genre names names. */
export function genreSeasonBits(names: readonly string[]): number {
  return names.length === 0 ? 0 : genreBitsOfNames(names.join('\0'))
}

/** The season bits to keep for a listing. With `inWords`, its name is matched later, by query. */
export function writtenSeasonBits(
  name: string,
  inWords: boolean,
  categoryBits: number,
  genreBits: number,
  foldedName?: string,
): number {
  const given = categoryBits | genreBits
  if (inWords) return given | NAME_IN_WORDS
  const { matched, denied } = nameSeasons(foldedName ?? nameFacts(name).folded)
  return (given | matched) & ~denied
}

/** The season bits of a listing in memory. */
export function listingSeasonBits(item: { name: string; metadata?: TitleFacts }, categoryBits: number): number {
  return writtenSeasonBits(item.name, false, categoryBits, genreSeasonBits(item.metadata?.genres ?? []))
}

/** Whether a title that stands in no category belongs to the season. */
export function inSeason(season: Season, title: { name: string; metadata?: TitleFacts }): boolean {
  return (listingSeasonBits(title, 0) & seasonBit(season)) !== 0
}

/** Finds the titles of a known list by their identity. */
export function knownMatcher(known: readonly SeasonalTitle[], kind: 'movie' | 'series') {
  // The years under which a name is known; null among them stands for any year.
  const yearsByName = new Map<string, Set<number | null>>()
  for (const title of known) {
    if (title.kind !== kind) continue
    const name = folded(title.name)
    const years = yearsByName.get(name) ?? new Set()
    yearsByName.set(name, years.add(title.year ?? null))
  }
  return {
    names: [...yearsByName.keys()],
    matches(name: string, year: number | null): boolean {
      const years = yearsByName.get(name)
      return years !== undefined && (year === null || years.has(null) || years.has(year))
    },
  }
}

/** What a listed title is compared with a known list by. */
export function knownIdentity(
  item: { name: string; metadata?: TitleFacts },
  kind: 'movie' | 'series',
): { name: string; year: number | null } {
  const facts = nameFacts(item.name)
  const identity = facts[kind] ?? identityOf(item.name, kind)
  facts[kind] = identity
  return { name: identity.name, year: identity.year ?? titleYear(item) }
}

/** The identity text to keep for a listing, when its search words don't already say it. */
export function writtenIdentity(
  name: string,
  inWords: boolean,
  words: string,
  kind: 'movie' | 'series',
): string | null | typeof WORDS_LESS_YEAR {
  const identity = identityName({ name, kind }).name
  if (inWords) {
    const trimmed = name.trim()
    if (identity === trimmed) return null
    const written = yearAt(trimmed)
    if (
      written &&
      words.length > 5 &&
      words.endsWith(` ${written.year}`) &&
      identity === trimmed.slice(0, written.at).trim()
    )
      return WORDS_LESS_YEAR
  }
  return folded(identity).trim()
}

export function writtenIdentityYear(
  item: { name: string; metadata?: TitleFacts },
  kind: 'movie' | 'series',
): number | null {
  return identityName({ name: item.name, kind }).year ?? titleYear(item)
}

/** TheTVDB's lists of titles that belong to a season. */
export const SEASON_LISTS: Partial<Record<Season, readonly number[]>> = { christmas: [8707, 15647, 15934] }

/** The seasons that TheTVDB's tags of a title name. */
export function holidaysFromTags(tags: unknown): Season[] {
  const seasons = (Array.isArray(tags) ? tags : []).flatMap(tag => {
    const name: unknown = tag?.name
    return (
      (typeof name === 'string' &&
        HOLIDAY_TAGS.get(
          name
            .trim()
            .toLowerCase()
            .replace(/\u2019/g, "'"),
        )) ||
      []
    )
  })
  return [...new Set(seasons)]
}

const HOLIDAY_TAGS = new Map<string, Season>([
  ['holiday - christmas', 'christmas'],
  ['holiday - halloween', 'halloween'],
  ["holiday - valentine's day", 'valentines'],
])

// One catalogue lists the same categories, genres and titles again and again; folding them once each is what makes
// matching a whole catalogue affordable.

const foldedLabel = remembered(5000, folded)

const genreBitsOfNames = remembered(5000, joined => {
  const names = joined.split('\0').map(foldedLabel)
  return seasonsWhere(season => names.some(name => holdsAny(name, phrasesOf(season).genre)))
})

type Identity = { name: string; year: number | undefined }
type NameFacts = { folded: string; movie?: Identity; series?: Identity }

const nameFacts = remembered<NameFacts>(100_000, name => ({ folded: folded(name) }))

function identityOf(name: string, kind: 'movie' | 'series'): Identity {
  const identity = identityName({ name, kind })
  return { name: folded(identity.name), year: identity.year }
}

type Phrases = { category: string[]; genre: string[]; title: string[]; deny: string[] }

const foldedPhrases = new Map<Season, Phrases>()

function phrasesOf(season: Season): Phrases {
  const known = foldedPhrases.get(season)
  if (known) return known
  const { names, keywords = [], deny = [], genres = [] } = WORDS[season]
  const phrases = {
    category: names.map(folded),
    genre: [...names, ...genres].map(folded),
    title: [...names, ...keywords].map(folded),
    deny: deny.map(folded),
  }
  foldedPhrases.set(season, phrases)
  return phrases
}

function seasonsWhere(holds: (season: Season) => boolean): number {
  return SEASONS.reduce((bits, season) => (holds(season) ? bits | seasonBit(season) : bits), 0)
}

function holdsAny(text: string, phrases: readonly string[]): boolean {
  return phrases.some(phrase => text.includes(phrase))
}

type NamePhrase = { phrase: string; bit: number; denies: boolean }

let phrasesByFirstWord: Map<string, NamePhrase[]> | undefined

// Most names hold no word that begins a phrase, so one look-up a word settles all ten seasons.
function nameSeasons(foldedName: string): { matched: number; denied: number } {
  phrasesByFirstWord ??= namePhrases()
  let matched = 0
  let denied = 0
  for (const word of foldedName.split(' ')) {
    for (const { phrase, bit, denies } of phrasesByFirstWord.get(word) ?? []) {
      if (!foldedName.includes(phrase)) continue
      if (denies) denied |= bit
      else matched |= bit
    }
  }
  return { matched, denied }
}

function namePhrases(): Map<string, NamePhrase[]> {
  const byWord = new Map<string, NamePhrase[]>()
  for (const season of SEASONS) {
    const { title, deny } = phrasesOf(season)
    for (const phrase of [...title, ...deny]) {
      const word = phrase.split(' ')[1] ?? ''
      const entry = { phrase, bit: seasonBit(season), denies: !title.includes(phrase) }
      byWord.set(word, [...(byWord.get(word) ?? []), entry])
    }
  }
  return byWord
}

const SUNDAY = 0
const THURSDAY = 4

function dayOfYear(date: Date): number {
  return (date.getMonth() + 1) * 100 + date.getDate()
}

function nthWeekday(year: number, month: number, weekday: number, nth: number): number {
  const first = new Date(year, month - 1, 1).getDay()
  return 1 + ((weekday - first + 7) % 7) + 7 * (nth - 1)
}

// The anonymous Gregorian computus.
function easterSunday(year: number): Date {
  const a = year % 19
  const century = Math.floor(year / 100)
  const yearOfCentury = year % 100
  const f = Math.floor((century + 8) / 25)
  const g = Math.floor((century - f + 1) / 3)
  const h = (19 * a + century - Math.floor(century / 4) - g + 15) % 30
  const l = (32 + 2 * (century % 4) + 2 * Math.floor(yearOfCentury / 4) - h - (yearOfCentury % 4)) % 7
  const m = Math.floor((a + 11 * h + 22 * l) / 451)
  const sum = h + l - 7 * m + 114
  return new Date(year, Math.floor(sum / 31) - 1, (sum % 31) + 1)
}
