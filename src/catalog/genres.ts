// The fourteen genres, and which shelves are made of them. Providers rarely fill in genres but often sort titles into
// categories such as "Kids Movies", so a category's name counts as much as a title's own genres.

import { folded } from '../live/folded'
import type { TitleFacts } from '../live/records'
import { remembered } from './remembered'
import { titleMinutes, titleYear } from './titles'

export type Genre = { label: string; aliases: readonly string[] }

/** A genre's index is its bit in every mask, stored ones included: never reorder. */
export const GENRES: readonly Genre[] = [
  genre('Action', 'action', 'adventure', 'martial arts'),
  genre('Comedy', 'comedy', 'comedies', 'sitcom', 'sitcoms', 'stand up'),
  genre('Drama', 'drama', 'dramas'),
  genre('Horror', 'horror'),
  genre('Sci-Fi', 'sci fi', 'scifi', 'science fiction'),
  genre('Thriller', 'thriller', 'thrillers', 'suspense', 'mystery'),
  genre('Animation', 'animation', 'animated', 'anime', 'cartoon', 'cartoons'),
  genre('Family', 'family', 'kids', 'children', 'childrens'),
  genre('Documentary', 'documentary', 'documentaries', 'docuseries'),
  genre('Romance', 'romance', 'romantic', 'romcom'),
  genre('Crime', 'crime'),
  genre('Fantasy', 'fantasy'),
  genre('Western', 'western', 'westerns'),
  genre('War', 'war', 'military'),
]

export const HORROR_BIT = 1 << GENRES.findIndex(({ label }) => label === 'Horror')

/** A kind with fewer titles gets no genre and no fun shelves. */
export const CATALOG_FLOOR = 50
/** A shelf with fewer titles is not shown. */
export const SHELF_MINIMUM = 6
export const GENRE_SHELVES = 6
export const FUN_SHELVES = 2

type FunFilter = { years: readonly [first: number, last: number] } | { maxMinutes: number } | { all: true }

type FunRule = {
  label: string
  movieOnly: boolean
  matches(title: { metadata?: TitleFacts }, currentYear: number): boolean
  /** The same choice, as a query to a catalogue view. */
  filter(currentYear: number): FunFilter
}

export const FUN: readonly FunRule[] = [
  fun('80s Rewind', () => ({ years: [1980, 1989] })),
  fun('90s Throwback', () => ({ years: [1990, 1999] })),
  fun('The 2000s', () => ({ years: [2000, 2009] })),
  fun('Under 90 Minutes', () => ({ maxMinutes: 90 }), true),
  fun('New This Year', currentYear => ({ years: [currentYear, currentYear] })),
  fun('Random Pick', () => ({ all: true })),
]

/** The genres that a title's genre names select, as a mask. */
export function genreBits(names: readonly string[]): number {
  return names.length === 0 ? 0 : bitsOfNames(names.join('\0'))
}

export function categoryGenreBits(name: string): number {
  return genreBits([name])
}

/** The genres' own labels, in their own order. */
export function genreLabels(names: readonly string[]): string[] {
  const bits = genreBits(names)
  return GENRES.filter((_, index) => bits & (1 << index)).map(({ label }) => label)
}

// Each name keeps the spaces at its ends, so no alias matches across two names.
const bitsOfNames = remembered(5000, joined => {
  const keys = joined.split('\0').map(folded).join('')
  return GENRES.reduce((bits, { aliases }, index) => {
    return aliases.some(alias => keys.includes(alias)) ? bits | (1 << index) : bits
  }, 0)
})

function genre(label: string, ...aliases: string[]): Genre {
  return { label, aliases: aliases.map(folded) }
}

function fun(label: string, filter: (currentYear: number) => FunFilter, movieOnly = false): FunRule {
  return { label, movieOnly, filter, matches: (title, currentYear) => passes(filter(currentYear), title) }
}

function passes(filter: FunFilter, title: { metadata?: TitleFacts }): boolean {
  if ('all' in filter) return true
  if ('maxMinutes' in filter) {
    const minutes = titleMinutes(title)
    return minutes !== null && minutes > 0 && minutes <= filter.maxMinutes
  }
  const year = titleYear(title)
  return year !== null && filter.years[0] <= year && year <= filter.years[1]
}
