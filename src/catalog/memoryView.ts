// The view over a catalogue held in memory: what a load gives without a database, the demo catalogue, and the lists of
// media servers. Every answer is known at once.

import type { Catalog, CatalogKind, Category, Playable } from '../live/records'
import { answered } from './answer'
import { createMemoryGames } from './memoryGames'
import { createKindInMemory, eachListing, type KindInMemory, ofKeys } from './memoryKind'
import { once } from './once'
import { liveEntries } from './search'
import {
  type CatalogView,
  type GuideChannel,
  type ItemOf,
  nextViewNumber,
  type RefChannel,
  type ViewOptions,
} from './view'

/**
 * Keyed by the object itself: an equal copy of a catalogue gets its own view and builds its own
 * indexes.
 */
const viewsOfCatalogs = new WeakMap<Catalog, CatalogView>()
/**
 * Keeps the object that `inMemoryCatalog` puts together, so that asking again for the same view
 * returns the same one.
 */
const catalogsOfViews = new WeakMap<CatalogView, Catalog>()

/** One view for each catalogue object, so that its indexes are built once however often it is asked for. */
export function memoryCatalogView(catalog: Catalog): CatalogView {
  const known = viewsOfCatalogs.get(catalog)
  if (known) return known
  const view = createMemoryView(catalog)
  viewsOfCatalogs.set(catalog, view)
  return view
}

export function catalogViewOf(source: CatalogView | Catalog): CatalogView {
  return isCatalogView(source) ? source : memoryCatalogView(source)
}

/**
 * A catalogue has `live`, `vod` and `series` but no `categories` function, which tells the two
 * apart. null and undefined give false.
 */
export function isCatalogView(value: unknown): value is CatalogView {
  return typeof (value as CatalogView | null | undefined)?.categories === 'function'
}

/** The whole catalogue behind a view that holds it in memory. */
export function inMemoryCatalog(view: CatalogView): Catalog | null {
  // Having `heldCategories` is what marks a view as held in memory. On null, `loadCatalogView`
  // skips the comparison and takes the new catalogue as changed.
  if (!view.heldCategories) return null
  const known = catalogsOfViews.get(view)
  if (known) return known
  // For a view made here this is a new object around the same three lists, not the catalogue that
  // was first passed in. Comparing the two by identity would fail.
  const catalog = {
    live: view.heldCategories('live'),
    vod: view.heldCategories('vod'),
    series: view.heldCategories('series'),
  }
  catalogsOfViews.set(view, catalog)
  return catalog
}

function createMemoryView(catalog: Catalog): CatalogView {
  const { live, vod, series } = catalog
  const kinds = {
    live: createKindInMemory('live', live),
    vod: createKindInMemory('vod', vod),
    series: createKindInMemory('series', series),
  }
  // TypeScript can't link `kinds[kind]` to the item type of a generic `K`, hence the cast. It
  // holds as long as each key above is built from the list of its own kind.
  const of = <K extends CatalogKind>(kind: K) => kinds[kind] as unknown as KindInMemory<ItemOf<K>>
  // Names are matched exactly, and where several series share one, the first in the catalogue
  // answers.
  const seriesByName = once(() => {
    const byName = new Map<string, ItemOf<'series'>>()
    eachListing(series, ({ item }) => {
      if (!byName.has(item.name)) byName.set(item.name, item)
    })
    return byName
  })
  const allChannels = once(() => channelsByRef(live))
  // Built from the plain categories instead of filtered out of `allChannels`, so a channel listed
  // first in an adult category is still found here, with the item of its plain listing.
  const plainChannels = once(() => channelsByRef(live.filter(category => !category.adult)))
  const everyChannel = once(() => oneEach(live, kinds.live, false))
  const everyPlainChannel = once(() => oneEach(live, kinds.live, true))

  return {
    version: `memory:${nextViewNumber()}`,
    categories: kind => kinds[kind].summaries(),
    count: (kind, options) => answered(kinds[kind].count(options)),
    page: (kind, category, offset, limit) => answered(of(kind).page(category, offset, limit)),
    title: (kind, id) => answered(of(kind).listings(id)[0]?.item ?? null),
    search: (kind, text, options) => answered(of(kind).search(text, options)),
    // Without a category the step runs through the channels once each, so a channel in several
    // categories doesn't come up again. With one, it follows that category's own list, and a
    // number that has no category gives null.
    neighbours(_kind, url, step, category, options) {
      const all = options?.plainOnly ? everyPlainChannel : everyChannel
      return answered(stepFrom(category === undefined ? all() : live[category]?.items, url, step))
    },
    guideIds: options => answered(guideIds(live, options)),
    guideChannels: options => answered(guideChannels(live, options)),
    titlesByRef: (kind, refs) => answered(of(kind).titlesByRef(refs)),
    findCategory: (kind, id) => answered(kinds[kind].listings(id)[0]?.category ?? null),
    listings: (kind, id) => answered(of(kind).listings(id)),
    seriesByName: name => answered(seriesByName().get(name) ?? null),
    channelsByRef: (refs, options) => answered(ofKeys(options?.plainOnly ? plainChannels() : allChannels(), refs)),
    firstListings: (kind, by, keys, options) => answered(of(kind).firstListings(by, keys, options)),
    listingsByRef: (kind, ref) => answered(of(kind).listingsByRef(ref)),
    allListings: (kind, by, keys) => answered(of(kind).allListings(by, keys)),
    gameListings: createMemoryGames(live),
    shelfCounts: (kind, queries) => answered(queries.map(query => kinds[kind].shelves().count(query))),
    shelfTitles: (kind, query) => answered(kinds[kind].shelves().select(query)),
    shelfItems: (kind, refs) => answered(of(kind).shelves().items(refs)),
    shelfRefs: (kind, id) => answered(kinds[kind].shelves().refsOf(id)),
    // Hands out the lists themselves, uncopied, so callers must leave them unchanged: the indexes
    // were derived from them.
    heldCategories: kind => catalog[kind],
  }
}

/** Every channel once, however many categories list it. */
function oneEach(
  live: readonly Category<Playable>[],
  channels: KindInMemory<Playable>,
  plainOnly: boolean,
): Playable[] {
  // `category` is an index into `live`, so `channels` must have been built from that same list.
  // With `plainOnly`, a channel with nothing but adult listings drops out, and another is
  // represented by its first plain one.
  return [...channels.titles()].flatMap(listings => {
    const listing = plainOnly ? listings.find(({ category }) => !live[category]?.adult) : listings[0]
    return listing ? [listing.item] : []
  })
}

function stepFrom(channels: readonly Playable[] = [], url: string, step: number): Playable | null {
  const from = channels.findIndex(({ descriptor }) => descriptor.url === url)
  // null when the channel isn't in the list, or when there is no other to step to.
  if (from < 0 || channels.length < 2) return null
  // Wraps at both ends. Of 5 channels, a step of -1 from 0 gives (0 - 1 + 5) % 5 = 4, and a step
  // of 1 from 4 gives 0. Adding the length once keeps the index from going negative for steps back
  // of up to one whole list.
  return channels[(from + step + channels.length) % channels.length] ?? null
}

function guideIds(live: readonly Category<Playable>[], options?: ViewOptions): string[] {
  const ids = new Set<string>()
  eachListing(live, ({ item }, category) => {
    // Adult listings are skipped one by one, so a guide id that a plain channel also carries stays
    // in.
    if (item.guideId && !(options?.plainOnly && category.adult)) ids.add(item.guideId)
  })
  return [...ids]
}

function guideChannels(live: readonly Category<Playable>[], options?: ViewOptions): GuideChannel[] {
  const taken = new Set<string>()
  const channels: GuideChannel[] = []
  eachListing(live, ({ item: { id, guideId, descriptor } }, category) => {
    // Channels are told apart by URL. It is marked as taken after these checks, so a listing
    // without an id or guide id doesn't block a later, complete one with the same URL.
    if (!id || !guideId || taken.has(descriptor.url) || (options?.plainOnly && category.adult)) return
    taken.add(descriptor.url)
    channels.push({ id, guideId })
  })
  return channels
}

function channelsByRef(live: readonly Category<Playable>[]): Map<string, RefChannel> {
  const byRef = new Map<string, RefChannel>()
  // `order` is the place among the live entries. It may have gaps where a repeated id is passed
  // over, which does no harm, since `ofKeys` just compares the numbers.
  liveEntries(live).forEach(({ item, adult, plain }, order) => {
    if (item.id && !byRef.has(item.id)) byRef.set(item.id, { ref: item.id, item, adult, plain, order })
  })
  return byRef
}
