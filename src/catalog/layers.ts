// Views over views: shelves put ahead of the categories, media libraries put ahead of the source, and adult categories
// hidden. Each answers at once where the view under it does.

import type { CatalogKind, Category, Playable, SeriesItem } from '../live/records'
import { type Answer, allAnswers, answered, thenAnswer } from './answer'
import { type CategorySource, categorySource, registerHiding, registerLayer, type ShelfPages } from './categorySource'
import { allListingsIn, firstListingsIn, heldPage, listingsByRefIn, summaryOf } from './memoryKind'
import { inMemoryCatalog, memoryCatalogView } from './memoryView'
import { normalizeSearchText, type SearchHit, searchRank } from './search'
import { type CatalogItem, titleId } from './titles'
import {
  type CatalogView,
  type CategorySummary,
  type ItemOf,
  type Listing,
  nextViewNumber,
  type ShelfSelection,
} from './view'

type Marks = { name: string; adult?: true; holiday?: string }

/** A category whose titles are at hand, or one that gives them page by page. */
export type ExtraCategory<Item = CatalogItem> =
  (Marks & { items: Item[] }) | (Marks & { size: number; pages: ShelfPages })

export type ExtraCategories = { vod?: ExtraCategory<Playable>[]; series?: ExtraCategory<SeriesItem>[] }

/** The view with more movie and series categories ahead of its own. */
export function withCategoriesFirst(base: CatalogView, { vod = [], series = [] }: ExtraCategories): CatalogView {
  if (vod.length + series.length === 0) return base
  const extras = { live: [], vod, series }
  const extrasOf = <K extends CatalogKind>(kind: K) => extras[kind] as ExtraCategory<ItemOf<K>>[]
  /** At their indexes; those that come page by page stand there without titles. */
  const heldOf = <K extends CatalogKind>(kind: K): Category<ItemOf<K>>[] =>
    extrasOf(kind).map(extra => ('pages' in extra ? { name: extra.name, items: [] } : extra))
  const number = nextViewNumber()
  const joined = new Map<CatalogKind, CategorySummary[]>()

  function listingsAhead<K extends CatalogKind>(kind: K, id: string): Answer<Listing<ItemOf<K>>[]> {
    const found = extrasOf(kind).map((extra, category): Answer<Listing<ItemOf<K>>[]> => {
      if ('pages' in extra) return pagedListing(extra.pages, kind, category, id)
      return answered(
        extra.items.flatMap((item, position) => (titleId(kind, item) === id ? [{ category, position, item }] : [])),
      )
    })
    return thenAnswer(allAnswers(found), lists => lists.flat())
  }

  const view: CatalogView = {
    ...base,
    heldCategories: undefined,
    without: undefined,
    get version() {
      return `${base.version}+${number}`
    },
    categories(kind) {
      const own = base.categories(kind)
      const known = joined.get(kind)
      if (known?.length === extras[kind].length + own.length) return known
      const all = [...extrasOf(kind).map(extraSummary), ...own]
      joined.set(kind, all)
      return all
    },
    page(kind, category, offset, limit) {
      const extra = extrasOf(kind)[category]
      if (!extra) return base.page(kind, category - extras[kind].length, offset, limit)
      return 'pages' in extra
        ? extra.pages.page(kind, 0, offset, limit)
        : answered(heldPage(extra.items, offset, limit))
    },
    findCategory: (kind, id) =>
      thenAnswer(listingsAhead(kind, id), ([first]) =>
        first ? first.category : thenAnswer(base.findCategory(kind, id), raisedBy(extras[kind].length)),
      ),
    listings: (kind, id) =>
      thenAnswer(allAnswers([listingsAhead(kind, id), base.listings(kind, id)]), ([ahead, own]) => [
        ...ahead,
        ...shifted(own, extras[kind].length),
      ]),
    firstListings(kind, by, keys, options) {
      const ahead = firstListingsIn(kind, heldOf(kind), by, keys, options)
      const found = new Set(ahead.map(({ key }) => key))
      const rest = keys.filter(key => !found.has(key))
      return thenAnswer(base.firstListings(kind, by, rest, options), own => [
        ...ahead,
        ...shifted(own, extras[kind].length),
      ])
    },
    listingsByRef: (kind, ref) =>
      thenAnswer(base.listingsByRef(kind, ref), own => [
        ...listingsByRefIn(kind, heldOf(kind), ref),
        ...shifted(own, extras[kind].length),
      ]),
    allListings: (kind, by, keys) =>
      thenAnswer(base.allListings(kind, by, keys), own => [
        ...allListingsIn(kind, heldOf(kind), by, keys),
        ...shifted(own, extras[kind].length),
      ]),
  }
  const isHeld = <Item>(extra: ExtraCategory<Item>): extra is Marks & { items: Item[] } => !('pages' in extra)
  return registerLayer(view, {
    resolve(kind, category): CategorySource {
      const extra = extrasOf(kind)[category]
      if (!extra) return categorySource(base, kind, category - extras[kind].length)
      return 'pages' in extra
        ? { view: extra.pages, category: 0, owner: extra.pages.owner }
        : { held: extra.items as CatalogItem[] }
    },
    over: { base, held: { vod: vod.filter(isHeld), series: series.filter(isHeld) } },
  })
}

function pagedListing<K extends CatalogKind>(
  pages: ShelfPages,
  kind: K,
  category: number,
  id: string,
): Answer<Listing<ItemOf<K>>[]> {
  return thenAnswer(pages.find(id), position => {
    if (position === null) return []
    return thenAnswer(pages.page(kind, 0, position, 1), ([item]) => (item ? [{ category, position, item }] : []))
  })
}

function extraSummary(extra: ExtraCategory): CategorySummary {
  if (!('pages' in extra)) return summaryOf(extra)
  const { name, size, adult, holiday } = extra
  return { name, size, ...(adult && { adult }), ...(holiday && { holiday }) }
}

/** One view of two, with the categories of `first` ahead. Live channels are those of `base`. */
export function withViewFirst(base: CatalogView, first: CatalogView): CatalogView {
  const joined = new Map<CatalogKind, CategorySummary[]>()
  const sizeOf = (kind: CatalogKind) => first.categories(kind).length
  const view: CatalogView = {
    get version() {
      return `${first.version}>${base.version}`
    },
    keep() {
      const ends = [first.keep?.(), base.keep?.()]
      return () => {
        for (const end of ends) end?.()
      }
    },
    categories(kind) {
      const known = joined.get(kind)
      if (known) return known
      const all = [...first.categories(kind), ...base.categories(kind)]
      joined.set(kind, all)
      return all
    },
    count: (kind, options) =>
      thenAnswer(allAnswers([first.count(kind, options), base.count(kind, options)]), ([a, b]) => a + b),
    page: (kind, category, offset, limit) =>
      category < sizeOf(kind)
        ? first.page(kind, category, offset, limit)
        : base.page(kind, category - sizeOf(kind), offset, limit),
    title: (kind, id) => thenAnswer(first.title(kind, id), item => item ?? base.title(kind, id)),
    seriesByName: name => thenAnswer(first.seriesByName(name), series => series ?? base.seriesByName(name)),
    findCategory: (kind, id) =>
      thenAnswer(
        first.findCategory(kind, id),
        category => category ?? thenAnswer(base.findCategory(kind, id), raisedBy(sizeOf(kind))),
      ),
    listings: (kind, id) =>
      thenAnswer(allAnswers([first.listings(kind, id), base.listings(kind, id)]), ([a, b]) => [
        ...a,
        ...shifted(b, sizeOf(kind)),
      ]),
    listingsByRef: (kind, ref) =>
      thenAnswer(allAnswers([first.listingsByRef(kind, ref), base.listingsByRef(kind, ref)]), ([a, b]) => [
        ...a,
        ...shifted(b, sizeOf(kind)),
      ]),
    allListings: (kind, by, keys) =>
      thenAnswer(allAnswers([first.allListings(kind, by, keys), base.allListings(kind, by, keys)]), ([a, b]) => [
        ...a,
        ...shifted(b, sizeOf(kind)),
      ]),
    titlesByRef: (kind, refs) =>
      thenAnswer(allAnswers([first.titlesByRef(kind, refs), base.titlesByRef(kind, refs)]), both => both.flat()),
    firstListings: (kind, by, keys, options) =>
      thenAnswer(first.firstListings(kind, by, keys, options), ahead => {
        const found = new Set(ahead.map(({ key }) => key))
        const rest = keys.filter(key => !found.has(key))
        if (rest.length === 0) return ahead
        return thenAnswer(base.firstListings(kind, by, rest, options), own => [...ahead, ...shifted(own, sizeOf(kind))])
      }),
    search: (kind, text, options) =>
      thenAnswer(allAnswers([first.search(kind, text, options), base.search(kind, text, options)]), ([a, b]) =>
        ranked([...a, ...b], normalizeSearchText(text)).slice(0, options.limit),
      ),
    neighbours: (kind, url, step, category) =>
      category === undefined
        ? base.neighbours(kind, url, step)
        : base.neighbours(kind, url, step, category - sizeOf('live')),
    guideIds: () => base.guideIds(),
    guideChannels: () => base.guideChannels(),
    channelsByRef: (refs, options) => base.channelsByRef(refs, options),
    gameListings: query => thenAnswer(base.gameListings(query), own => shifted(own, sizeOf('live'))),
    shelfCounts: (kind, queries) =>
      thenAnswer(allAnswers([first.shelfCounts(kind, queries), base.shelfCounts(kind, queries)]), ([a, b]) =>
        queries.map((_, i) => (a[i] ?? 0) + (b[i] ?? 0)),
      ),
    // One number tells both views' references apart: those of `first` are even, those of `base` odd.
    shelfTitles: (kind, query) =>
      thenAnswer(
        allAnswers([first.shelfTitles(kind, query), base.shelfTitles(kind, query)]),
        ([a, b]): ShelfSelection => ({
          refs: [...a.refs.map(ref => 2 * ref), ...b.refs.map(ref => 2 * ref + 1)],
          years: [...a.years, ...b.years],
        }),
      ),
    shelfRefs: (kind, id) =>
      thenAnswer(allAnswers([first.shelfRefs(kind, id), base.shelfRefs(kind, id)]), ([a, b]) => [
        ...a.map(ref => 2 * ref),
        ...b.map(ref => 2 * ref + 1),
      ]),
    shelfItems(kind, refs) {
      const [even, odd] = [0, 1].map(side => refs.filter(ref => ref % 2 === side).map(ref => (ref - side) / 2))
      return thenAnswer(
        allAnswers([first.shelfItems(kind, even ?? []), base.shelfItems(kind, odd ?? [])]),
        ([ofFirst, ofBase]) => {
          const next = [0, 0]
          return refs.map(ref => {
            const side = ref % 2
            const at = next[side] ?? 0
            next[side] = at + 1
            return (side === 0 ? ofFirst : ofBase)[at] ?? null
          })
        },
      )
    },
  }
  const held = [inMemoryCatalog(first), inMemoryCatalog(base)]
  if (held[0] && held[1]) {
    const [ofFirst, ofBase] = held
    const catalog = {
      live: [...ofFirst.live, ...ofBase.live],
      vod: [...ofFirst.vod, ...ofBase.vod],
      series: [...ofFirst.series, ...ofBase.series],
    }
    view.heldCategories = kind => catalog[kind]
  }
  return registerLayer(view, {
    resolve: (kind, category) =>
      category < sizeOf(kind)
        ? categorySource(first, kind, category)
        : categorySource(base, kind, category - sizeOf(kind)),
  })
}

function ranked<Item extends { name: string }>(hits: SearchHit<Item>[], query: string): SearchHit<Item>[] {
  const ranks: [SearchHit<Item>[], SearchHit<Item>[], SearchHit<Item>[]] = [[], [], []]
  for (const hit of hits) ranks[searchRank(normalizeSearchText(hit.item.name), query)].push(hit)
  return ranks.flat()
}

const withoutAdult = new WeakMap<CatalogView, CatalogView>()

/** The view as one sees it who may not see its adult categories. */
export function withoutAdultCategories(view: CatalogView): CatalogView {
  const known = withoutAdult.get(view)
  if (known) return known
  const catalog = inMemoryCatalog(view)
  const made = catalog
    ? memoryCatalogView({
        live: catalog.live.filter(({ adult }) => !adult),
        vod: catalog.vod.filter(({ adult }) => !adult),
        series: catalog.series.filter(({ adult }) => !adult),
      })
    : createAdultHidden(view)
  withoutAdult.set(view, made)
  return made
}

const PLAIN = { plainOnly: true }

function createAdultHidden(inner: CatalogView): CatalogView {
  /** The categories that are left, and the index of each in the inner view. */
  type Left = { shown: CategorySummary[]; own: number[]; shownAt: Map<number, number> }
  const leftByKind = new Map<CatalogKind, Left>()

  function left(kind: CatalogKind): Left {
    const known = leftByKind.get(kind)
    if (known) return known
    const all = inner.categories(kind)
    const own = all.flatMap(({ adult }, index) => (adult ? [] : [index]))
    const made = {
      shown: all.filter(({ adult }) => !adult),
      own,
      shownAt: new Map(own.map((index, shown) => [index, shown])),
    }
    leftByKind.set(kind, made)
    return made
  }

  function mapped<L extends Listing<unknown>>(kind: CatalogKind, listings: L[]): L[] {
    return listings.flatMap(listing => {
      const category = left(kind).shownAt.get(listing.category)
      return category === undefined ? [] : [{ ...listing, category }]
    })
  }

  const listings = <K extends CatalogKind>(kind: K, id: string): Answer<Listing<ItemOf<K>>[]> =>
    thenAnswer(inner.listings(kind, id), own => mapped(kind, own))

  const view: CatalogView = {
    // Shelves never hold adult titles, so their members stay as they are.
    ...inner,
    heldCategories: undefined,
    without: undefined,
    get version() {
      return `${inner.version}-adult-hidden`
    },
    categories: kind => left(kind).shown,
    count: kind => inner.count(kind, PLAIN),
    page(kind, category, offset, limit) {
      const own = left(kind).own[category]
      return own === undefined ? answered([]) : inner.page(kind, own, offset, limit)
    },
    search: (kind, text, options) => inner.search(kind, text, { ...options, adultUnlocked: false }),
    guideIds: () => inner.guideIds(PLAIN),
    guideChannels: () => inner.guideChannels(PLAIN),
    channelsByRef: refs => inner.channelsByRef(refs, PLAIN),
    firstListings: (kind, by, keys) => thenAnswer(inner.firstListings(kind, by, keys, PLAIN), own => mapped(kind, own)),
    listings,
    listingsByRef: (kind, ref) => thenAnswer(inner.listingsByRef(kind, ref), own => mapped(kind, own)),
    allListings: (kind, by, keys) => thenAnswer(inner.allListings(kind, by, keys), own => mapped(kind, own)),
    gameListings: query => thenAnswer(inner.gameListings(query), own => mapped('live', own)),
    title: (kind, id) => thenAnswer(listings(kind, id), ([first]) => first?.item ?? null),
    findCategory: (kind, id) => thenAnswer(listings(kind, id), ([first]) => first?.category ?? null),
    titlesByRef: (kind, refs) =>
      thenAnswer(inner.titlesByRef(kind, refs), titles => titles.filter(({ plain }) => plain)),
    seriesByName: name =>
      thenAnswer(inner.seriesByName(name), series => {
        if (!series) return null
        return thenAnswer(listings('series', series.seriesId), ([first]) => (first ? series : null))
      }),
    neighbours(kind, url, step, category) {
      if (category === undefined) return inner.neighbours(kind, url, step, undefined, PLAIN)
      const own = left(kind).own[category]
      return own === undefined ? answered(null) : inner.neighbours(kind, url, step, own)
    },
  }
  registerHiding(view, inner)
  return view
}

function raisedBy(count: number) {
  return (category: number | null) => (category === null ? null : category + count)
}

function shifted<L extends Listing<unknown>>(listings: readonly L[], by: number): L[] {
  return listings.map(listing => ({ ...listing, category: listing.category + by }))
}
