// One kind of a catalogue in memory, with the indexes that its reads need. Each is built when first needed: a screen of
// live channels never pays for the films.

import type { CatalogKind, Category } from '../live/records'
import { createShelfIndex } from './memoryShelves'
import { once } from './once'
import { findEntries, normalizeSearchText, type SearchHit, searchEntries } from './search'
import { type CatalogItem, titleId, titleRef } from './titles'
import type { CategorySummary, KeyedListing, Listing, RefTitle, SearchOptions, ViewOptions } from './view'

export type KindInMemory<Item extends CatalogItem> = ReturnType<typeof createKindInMemory<Item>>

export function createKindInMemory<Item extends CatalogItem>(kind: CatalogKind, categories: readonly Category<Item>[]) {
  const summaries = once(() => categories.map(summaryOf))

  // Titles are grouped by `titleId`, so a title that several categories list has one entry with
  // its places in catalogue order. Element 0 is therefore the first place, which the view's
  // `title` and `findCategory` rely on.
  const listingsById = once(() => {
    const byId = new Map<string, Listing<Item>[]>()
    eachListing(categories, listing => {
      const id = titleId(kind, listing.item)
      const known = byId.get(id)
      if (known) known.push(listing)
      else byId.set(id, [listing])
    })
    return byId
  })

  // Counts distinct titles with at least one place outside the adult categories. With A in an
  // adult and a plain category and B in an adult one alone, this gives 1 where `listingsById` has
  // size 2.
  const plainCount = once(() => {
    const plain = new Set<string>()
    eachListing(categories, ({ item }, category) => {
      if (!category.adult) plain.add(titleId(kind, item))
    })
    return plain.size
  })

  const entries = once(() =>
    searchEntries(
      categories,
      item => titleId(kind, item),
      item => item.name,
    ),
  )

  // The item comes from the first listing, even an adult one, while `plain` turns true as soon as
  // one listing stands in a category that isn't adult. Items without a ref are left out.
  const titlesByRef = once(() => {
    const byRef = new Map<string, RefTitle<Item> & { order: number }>()
    eachListing(categories, ({ item }, category) => {
      const ref = titleRef(kind, item)
      if (ref === null) return
      const known = byRef.get(ref)
      // `byRef.size` is read before the entry goes in, so titles are numbered 0, 1, 2 by first
      // appearance. `ofKeys` sorts by that number.
      if (!known) byRef.set(ref, { ref, item, plain: !category.adult, order: byRef.size })
      else if (!category.adult) known.plain = true
    })
    return byRef
  })

  return {
    categories,
    summaries,
    shelves: once(() => createShelfIndex(kind, categories, id => listingsById().get(id) ?? [])),
    count: (options?: ViewOptions) => (options?.plainOnly ? plainCount() : listingsById().size),
    page: (category: number, offset: number, limit: number) =>
      heldPage(categories[category]?.items ?? NOTHING, offset, limit),
    /** In the order in which titles first appear. */
    titles: () => listingsById().values(),
    listings: (id: string): Listing<Item>[] => listingsById().get(id) ?? [],
    // Text that normalizes to nothing finds nothing, and returns before the search entries are
    // built.
    search(text: string, { adultUnlocked, limit }: SearchOptions): SearchHit<Item>[] {
      const query = normalizeSearchText(text)
      return query === '' ? [] : findEntries(entries(), query, adultUnlocked, limit)
    },
    // `order` serves the sorting in `ofKeys` and is taken off before the titles leave.
    titlesByRef: (refs: readonly string[]): RefTitle<Item>[] =>
      ofKeys(titlesByRef(), refs).map(({ order: _, ...title }) => title),
    firstListings: (by: 'ref' | 'id', keys: readonly string[], options: ViewOptions) =>
      firstListingsIn(kind, categories, by, keys, options),
    listingsByRef: (ref: string) => listingsByRefIn(kind, categories, ref),
    // By ref, the catalogue is walked and the places come in its order. By id, the index is used
    // and the places come grouped by key, in the order the keys were given.
    allListings: (by: 'ref' | 'id', keys: readonly string[]) =>
      by === 'ref'
        ? allListingsIn(kind, categories, by, keys)
        : [...new Set(keys)].flatMap(key => (listingsById().get(key) ?? []).map(listing => ({ ...listing, key }))),
  }
}

/**
 * The flags are left out when they don't hold, since spreading `false` or `undefined` adds no
 * property.
 */
export function summaryOf({ name, items, adult, holiday }: Category): CategorySummary {
  return { name, size: items.length, ...(adult && { adult }), ...(holiday && { holiday }) }
}

/** Visits every place of a list of categories, in catalogue order. */
export function eachListing<Item>(
  categories: readonly Category<Item>[],
  visit: (listing: Listing<Item>, category: Category<Item>) => void,
): void {
  // The category number is the index in the list passed in. A filtered list would shift it, so
  // callers that need the number pass the full list and skip inside `visit`.
  categories.forEach((category, index) => {
    category.items.forEach((item, position) => {
      visit({ category: index, position, item }, category)
    })
  })
}

/** The first listing of each key, in catalogue order. */
export function firstListingsIn<Item extends CatalogItem>(
  kind: CatalogKind,
  categories: readonly Category<Item>[],
  by: 'ref' | 'id',
  keys: readonly string[],
  { plainOnly }: ViewOptions,
): KeyedListing<Item>[] {
  const wanted = new Set(keys)
  const found: KeyedListing<Item>[] = []
  eachListing(categories, (listing, category) => {
    // Leaves this one visit, not the walk. A key passed over in an adult category stays wanted, so
    // a later plain listing can still answer it.
    if (wanted.size === 0 || (plainOnly && category.adult)) return
    const key = by === 'ref' ? titleRef(kind, listing.item) : titleId(kind, listing.item)
    // `delete` is true once for a key, which is what limits the result to first listings.
    if (key !== null && wanted.delete(key)) found.push({ ...listing, key })
  })
  return found
}

/** Every place of each key, in catalogue order. */
export function allListingsIn<Item extends CatalogItem>(
  kind: CatalogKind,
  categories: readonly Category<Item>[],
  by: 'ref' | 'id',
  keys: readonly string[],
): KeyedListing<Item>[] {
  // Unlike in `firstListingsIn`, this set isn't used up: a title in three categories gives three
  // listings.
  const wanted = new Set(keys)
  const found: KeyedListing<Item>[] = []
  eachListing(categories, listing => {
    const key = by === 'ref' ? titleRef(kind, listing.item) : titleId(kind, listing.item)
    if (key !== null && wanted.has(key)) found.push({ ...listing, key })
  })
  return found
}

export function listingsByRefIn<Item extends CatalogItem>(
  kind: CatalogKind,
  categories: readonly Category<Item>[],
  ref: string,
): Listing<Item>[] {
  const found: Listing<Item>[] = []
  eachListing(categories, listing => {
    if (titleRef(kind, listing.item) === ref) found.push(listing)
  })
  return found
}

/** The entries of the keys, each once, in catalogue order. */
export function ofKeys<T extends { order: number }>(index: ReadonlyMap<string, T>, keys: readonly string[]): T[] {
  // Repeated keys count once and unknown ones drop out. `flatMap` makes a new array, so sorting
  // leaves the index alone.
  return [...new Set(keys)].flatMap(key => index.get(key) ?? []).sort((a, b) => a.order - b.order)
}

/**
 * Shared, so that a missing category is answered with the same empty list again.
 */
const NOTHING: never[] = []

/**
 * Remembers one page for a list, the last one cut, and lets it go together with the list.
 */
const lastPages = new WeakMap<readonly unknown[], { offset: number; limit: number; page: unknown[] }>()

/** One page of a held list. The same page asked again is the same list, so that rows drawn from it stay as they are. */
export function heldPage<Item>(list: Item[], offset: number, limit: number): Item[] {
  // The list itself, not a copy: 30 items with a limit of 50 come back as the held array, which
  // callers must not change.
  if (offset === 0 && limit >= list.length) return list
  const last = lastPages.get(list)
  if (last?.offset === offset && last.limit === limit) return last.page as Item[]
  const page = list.slice(offset, offset + limit)
  lastPages.set(list, { offset, limit, page })
  return page
}
