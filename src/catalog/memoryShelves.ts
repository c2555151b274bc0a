// Which titles of a catalogue in memory a shelf holds. Listings are numbered, and a listing's number is what a shelf
// keeps of it.

import type { CatalogKind, Category } from '../live/records'
import { categoryGenreBits, genreBits, HORROR_BIT } from './genres'
import { once } from './once'
import { categorySeasonBits, knownIdentity, knownMatcher, listingSeasonBits, seasonBit } from './seasons'
import { type CatalogItem, titleId, titleMinutes, titleYear } from './titles'
import type { Listing, ShelfQuery, ShelfSelection } from './view'

/**
 * `ref` is the number of the title's first listing outside the adult categories, and `genres` is a
 * bit mask.
 */
type ShelfTitle = { ref: number; genres: number; year: number | null; minutes: number | null }
type NumberedListing<Item> = { id: string; item: Item; category: string; adult: boolean }
type SeasonQuery = Extract<ShelfQuery, { season: unknown }>

export function createShelfIndex<Item extends CatalogItem>(
  kind: CatalogKind,
  categories: readonly Category<Item>[],
  listingsOf: (id: string) => readonly Listing<Item>[],
) {
  // Adult listings are numbered too. Leaving them out would break the sum of a category's first
  // number and a position that `refsOf` relies on.
  const listings: NumberedListing<Item>[] = []
  // Categories of 3 and 2 items begin at 0 and 3, so position 1 of the second has number 4.
  const firstNumbers: number[] = []
  for (const { name, adult, items } of categories) {
    firstNumbers.push(listings.length)
    for (const item of items) listings.push({ id: titleId(kind, item), item, category: name, adult: adult === true })
  }

  const titles = once(() => {
    const byId = new Map<string, ShelfTitle>()
    listings.forEach(({ id, item, category, adult }, ref) => {
      if (adult) return
      const known = byId.get(id)
      // Later listings add the genres of their category. The item's own genres, year and minutes
      // stay those of the first listing.
      if (known) known.genres |= categoryGenreBits(category)
      else {
        const genres = genreBits(item.metadata?.genres ?? []) | categoryGenreBits(category)
        byId.set(id, { ref, genres, year: titleYear(item), minutes: titleMinutes(item) })
      }
    })
    return [...byId.values()]
  })

  /** The numbers of the first listing of each title that passes, adult listings aside. */
  function choose(passes: (listing: NumberedListing<Item>) => boolean, without?: Set<string>) {
    const ids = new Set<string>()
    const refs: number[] = []
    listings.forEach((listing, ref) => {
      // An id is noted once a listing has passed, so a title whose first listing fails can still
      // come in through a later one.
      if (listing.adult || ids.has(listing.id) || without?.has(listing.id) || !passes(listing)) return
      ids.add(listing.id)
      refs.push(ref)
    })
    return { ids, refs }
  }

  function seasonRefs({ season, known, horror }: SeasonQuery): number[] {
    const titleKind = kind === 'vod' ? 'movie' : 'series'
    const { matches } = knownMatcher(known, titleKind)
    const bit = seasonBit(season)
    const chosen = choose(({ item, category }) => {
      // The bits of item and category are tried first; the name and year are worked out just for
      // listings they don't settle.
      if (listingSeasonBits(item, categorySeasonBits(category)) & bit) return true
      const identity = knownIdentity(item, titleKind)
      return matches(identity.name, identity.year)
    })
    // With `horror`, a second pass appends horror titles after the seasonal ones. Passing
    // `chosen.ids` keeps a title from appearing twice.
    if (!horror) return chosen.refs
    return choose(({ item, category }) => {
      return ((genreBits(item.metadata?.genres ?? []) | categoryGenreBits(category)) & HORROR_BIT) !== 0
    }, chosen.ids).refs
  }

  const yearOf = (ref: number) => {
    const listing = listings[ref]
    return listing ? titleYear(listing.item) : null
  }

  return {
    select(query: ShelfQuery): ShelfSelection {
      const refs =
        'season' in query
          ? seasonRefs(query)
          : titles()
              .filter(title => passesQuery(query, title))
              .map(({ ref }) => ref)
      // `years` runs parallel to `refs`, with null where the year is unknown.
      return { refs, years: refs.map(yearOf) }
    },
    count: (query: ShelfQuery): number => titles().filter(title => passesQuery(query, title)).length,
    // A number without a listing gives null instead of being dropped, so answers stay aligned with
    // `refs`.
    items: (refs: readonly number[]): (Item | null)[] => refs.map(ref => listings[ref]?.item ?? null),
    // Gives the numbers of the title's plain listings, not just the first, because a season shelf
    // may hold the title under a later one.
    refsOf: (id: string): number[] =>
      listingsOf(id).flatMap(({ category, position }) =>
        categories[category]?.adult ? [] : [(firstNumbers[category] ?? 0) + position],
      ),
  }
}

function passesQuery(query: ShelfQuery, { genres, year, minutes }: ShelfTitle): boolean {
  // One shared bit is enough: genres 0b0110 pass a query of 0b0100.
  if ('genre' in query) return (genres & query.genre) !== 0
  // Both ends belong to the range, and a title of unknown year stays out.
  if ('years' in query) return year !== null && query.years[0] <= year && year <= query.years[1]
  // Zero minutes is treated like an unknown length, or such titles would pass as short ones.
  if ('maxMinutes' in query) return minutes !== null && minutes > 0 && minutes <= query.maxMinutes
  return true
}
