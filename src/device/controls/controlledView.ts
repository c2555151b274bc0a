// One source's catalogue as the current viewer gets it: hidden categories are gone, and locked ones carry the adult flag,
// which every screen takes for "behind the PIN". An adult category that the household unlocked loses the flag.

import { type Answer, allAnswers, answered, thenAnswer } from '../../catalog/answer'
import { inMemoryCatalog, memoryCatalogView } from '../../catalog/memoryView'
import { titleId } from '../../catalog/titles'
import type { CatalogView, CategorySummary, ItemOf, Listing } from '../../catalog/view'
import { CATALOG_KINDS, type Catalog, type CatalogKind, type Category, type Playable } from '../../live/records'
import type { CategoryDecision } from './record'

export type Decide = (kind: CatalogKind, category: CategorySummary, index: number) => CategoryDecision

/** The view itself when the decisions change nothing, so that whatever is remembered of it stays. */
export function withCategoryControls(base: CatalogView, decide: Decide): CatalogView {
  const decisionsOf = (kind: CatalogKind) =>
    base.categories(kind).map((category, index) => decide(kind, category, index))
  const decisions = { live: decisionsOf('live'), vod: decisionsOf('vod'), series: decisionsOf('series') }
  const changes = CATALOG_KINDS.some(kind =>
    base.categories(kind).some((category, index) => {
      const decision = decisions[kind][index]
      return decision?.hidden || decision?.locked !== (category.adult === true)
    }),
  )
  if (!changes) return base
  const version = `${base.version}-controls-${stampOf(CATALOG_KINDS.map(kind => decisions[kind]))}`
  const catalog = inMemoryCatalog(base)
  if (!catalog) return controlledStoreView(base, decisions, version)
  return { ...memoryCatalogView(controlledCatalog(catalog, decisions)), version }
}

type Decisions = Record<CatalogKind, CategoryDecision[]>

const FNV_BASIS = 2_166_136_261
const FNV_PRIME = 16_777_619
const KIND_END = 7

/** Another text whenever any decision is another one. */
function stampOf(kinds: readonly CategoryDecision[][]): string {
  const values = kinds.flatMap(own => [
    ...own.map(({ hidden, locked }) => (hidden ? 2 : 0) + (locked ? 1 : 0)),
    KIND_END,
  ])
  return (values.reduce((hash, value) => Math.imul(hash ^ value, FNV_PRIME), FNV_BASIS) >>> 0).toString(36)
}

function controlledCatalog(catalog: Catalog, decisions: Decisions): Catalog {
  function controlled<Item>(kind: CatalogKind, categories: readonly Category<Item>[]): Category<Item>[] {
    return categories.flatMap(({ adult: _, ...category }, index) => {
      const decision = decisions[kind][index]
      return decision?.hidden ? [] : [{ ...category, ...(decision?.locked && { adult: true as const }) }]
    })
  }
  return {
    live: controlled('live', catalog.live),
    vod: controlled('vod', catalog.vod),
    series: controlled('series', catalog.series),
  }
}

/** What the categories that list a title say of it. */
type Facts = {
  shows: boolean
  /** In some category that is neither hidden nor locked. */
  plain: boolean
  locked: boolean
}

const WALK_STEPS = 400

function controlledStoreView(base: CatalogView, decisions: Decisions, version: string): CatalogView {
  const kinds = { live: keptOf('live'), vod: keptOf('vod'), series: keptOf('series') }
  const without = (isGone: (decision: CategoryDecision) => boolean) => {
    const of = (kind: CatalogKind) => decisions[kind].flatMap((decision, index) => (isGone(decision) ? [index] : []))
    const reads = base.without?.({ live: of('live'), vod: of('vod'), series: of('series') })
    if (!reads) throw new Error('controls: this view cannot leave out categories')
    return reads
  }
  const shown = without(({ hidden }) => hidden)
  const plain = without(({ hidden, locked }) => hidden || locked)

  /** The categories that are left, and their places in the base view. */
  function keptOf(kind: CatalogKind) {
    const own = decisions[kind].flatMap(({ hidden }, index) => (hidden ? [] : [index]))
    return {
      own,
      shown: own.map((index): CategorySummary => {
        const { adult: _, ...summary } = base.categories(kind)[index] ?? { name: '', size: 0 }
        return { ...summary, ...(decisions[kind][index]?.locked && { adult: true as const }) }
      }),
      shownAt: new Map(own.map((index, shown) => [index, shown])),
    }
  }

  function factsOf(kind: CatalogKind, listings: readonly Listing<unknown>[]): Facts {
    const shown = listings.flatMap(({ category }) => decisions[kind][category] ?? []).filter(({ hidden }) => !hidden)
    return {
      shows: shown.length > 0,
      plain: shown.some(({ locked }) => !locked),
      locked: shown.some(({ locked }) => locked),
    }
  }

  function mapped<L extends Listing<unknown>>(kind: CatalogKind, listings: readonly L[]): L[] {
    return listings.flatMap(listing => {
      const category = kinds[kind].shownAt.get(listing.category)
      return category === undefined ? [] : [{ ...listing, category }]
    })
  }

  /** The places of many titles, by their keys. One question for all of them: each goes to the database. */
  async function placesOf<K extends CatalogKind>(kind: K, by: 'ref' | 'id', keys: readonly string[]) {
    const places = new Map<string, Listing<ItemOf<K>>[]>()
    if (keys.length === 0) return places
    for (const { key, ...listing } of await base.allListings(kind, by, keys)) {
      const known = places.get(key)
      if (known) known.push(listing)
      else places.set(key, [listing])
    }
    return places
  }

  /** The first place that the viewer may see, or may see without the PIN. */
  function firstOf<L extends Listing<unknown>>(kind: CatalogKind, listings: readonly L[] = [], plainOnly = false) {
    return listings.find(({ category }) => {
      const decision = decisions[kind][category]
      return decision && !decision.hidden && !(plainOnly && decision.locked)
    })
  }

  async function walk(url: string, step: number, plainOnly: boolean): Promise<Playable | null> {
    const fits = async (address: string) => {
      const facts = factsOf('live', await base.listings('live', address))
      return plainOnly ? facts.plain : facts.shows
    }
    if (!(await fits(url))) return null
    let at = url
    for (let steps = 0; steps < WALK_STEPS; steps += 1) {
      const next = await base.neighbours('live', at, step)
      if (!next || next.descriptor.url === url) return null
      at = next.descriptor.url
      if (await fits(at)) return next
    }
    return null
  }

  const listings = <K extends CatalogKind>(kind: K, id: string): Answer<Listing<ItemOf<K>>[]> =>
    thenAnswer(base.listings(kind, id), own => mapped(kind, own))

  return {
    version,
    keep: base.keep,
    categories: kind => kinds[kind].shown,
    count: base.count,
    page(kind, category, offset, limit) {
      const own = kinds[kind].own[category]
      return own === undefined ? answered([]) : base.page(kind, own, offset, limit)
    },
    title: (kind, id) => thenAnswer(listings(kind, id), ([first]) => first?.item ?? null),
    async search(kind, text, { adultUnlocked, limit }) {
      // Categories that the household unlocked still count as adult below.
      const hits = await (adultUnlocked ? shown : plain).search(kind, text, { adultUnlocked: true, limit })
      if (!adultUnlocked) return hits.map(({ item }) => ({ item, adult: false }))
      const ids = hits.map(({ item }) => titleId(kind, item))
      const places = await placesOf(kind, 'id', ids)
      return hits.map(({ item }, index) => ({
        item,
        adult: factsOf(kind, places.get(ids[index] ?? '') ?? []).locked,
      }))
    },
    neighbours(kind, url, step, category, options) {
      if (category === undefined) return walk(url, step, options?.plainOnly === true)
      const own = kinds[kind].own[category]
      return own === undefined ? answered(null) : base.neighbours(kind, url, step, own)
    },
    guideIds: base.guideIds,
    guideChannels: base.guideChannels,
    async titlesByRef(kind, refs) {
      const [titles, places] = await allAnswers([base.titlesByRef(kind, refs), placesOf(kind, 'ref', refs)])
      return titles.flatMap(title => {
        const facts = factsOf(kind, places.get(title.ref) ?? [])
        return facts.shows ? [{ ...title, plain: facts.plain }] : []
      })
    },
    findCategory: (kind, id) => thenAnswer(listings(kind, id), ([first]) => first?.category ?? null),
    listings,
    seriesByName: name =>
      thenAnswer(base.seriesByName(name), series =>
        series
          ? thenAnswer(base.listings('series', series.seriesId), own => (factsOf('series', own).shows ? series : null))
          : null,
      ),
    async channelsByRef(refs, options) {
      const [channels, places] = await allAnswers([base.channelsByRef(refs), placesOf('live', 'ref', refs)])
      return channels.flatMap(channel => {
        const own = places.get(channel.ref) ?? []
        const first = firstOf('live', own, options?.plainOnly)
        if (!first) return []
        const adult = decisions.live[first.category]?.locked === true
        return [{ ...channel, item: first.item, adult, plain: factsOf('live', own).plain }]
      })
    },
    async firstListings(kind, by, keys, options) {
      const places = await placesOf(kind, by, keys)
      return keys.flatMap(key => {
        const first = firstOf(kind, places.get(key), options.plainOnly)
        return first ? mapped(kind, [{ ...first, key }]) : []
      })
    },
    listingsByRef: (kind, ref) => thenAnswer(base.listingsByRef(kind, ref), own => mapped(kind, own)),
    allListings: (kind, by, keys) => thenAnswer(base.allListings(kind, by, keys), own => mapped(kind, own)),
    gameListings: query =>
      thenAnswer(base.gameListings(query), own =>
        mapped(
          'live',
          own.filter(({ category }) => !decisions.live[category]?.locked),
        ),
      ),
    shelfCounts: plain.shelfCounts,
    shelfTitles: plain.shelfTitles,
    shelfItems: base.shelfItems,
    shelfRefs: base.shelfRefs,
  }
}
