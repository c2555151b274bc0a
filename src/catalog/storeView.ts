// The view over a catalogue in the database. It reads the generation that was shown when it was opened, for as long as
// it lives, so that a refresh never changes a screen under the viewer.

import type { CatalogKind } from '../live/records'
import type { CatalogStore } from './db/store'
import { type CatalogView, nextViewNumber } from './view'

/** null when the store shows nothing under the key. */
export async function storeCatalogView(store: CatalogStore, key: string): Promise<CatalogView | null> {
  const shown = await store.shown(key)
  if (!shown) return null
  const ref = { key, generation: shown.generation }
  const [live, vod, series] = await Promise.all([
    store.categories(ref, 'live'),
    store.categories(ref, 'vod'),
    store.categories(ref, 'series'),
  ])
  const categories = { live, vod, series }
  const countsOf = oncePerKind(kind => store.counts(ref, kind))

  return {
    version: `store:${ref.generation}:${nextViewNumber()}`,
    keep: () => store.keep(ref),
    categories: kind => categories[kind],
    count: async (kind, options) => (await countsOf(kind))[options?.plainOnly ? 'plain' : 'all'],
    page: (kind, category, offset, limit) => store.page(ref, kind, category, offset, limit),
    title: (kind, id) => store.title(ref, kind, id),
    search: (kind, text, options) => store.search(ref, kind, text, options),
    neighbours: (_kind, url, step, category, options) => store.neighbour(ref, url, step, category, options),
    guideIds: options => store.guideIds(ref, options),
    guideChannels: options => store.guideChannels(ref, options),
    titlesByRef: (kind, refs) => store.byRef(ref, kind, refs),
    findCategory: async (kind, id) => (await store.listings(ref, kind, id))[0]?.category ?? null,
    listings: (kind, id) => store.listings(ref, kind, id),
    seriesByName: name => store.seriesByName(ref, name),
    channelsByRef: (refs, options) => store.channelsByRef(ref, refs, options?.plainOnly === true),
    firstListings: (kind, by, keys, options) => store.firstListings(ref, kind, by, keys, options.plainOnly),
    listingsByRef: (kind, reference) => store.listingsByRef(ref, kind, reference),
    allListings: (kind, by, keys) => store.allListings(ref, kind, by, keys),
    gameListings: query => store.gameListings(ref, query),
    shelfCounts: (kind, queries) => store.shelfCounts(ref, kind, queries),
    shelfTitles: (kind, query) => store.shelfTitles(ref, kind, query),
    shelfItems: (kind, refs) => store.shelfItems(ref, kind, refs),
    shelfRefs: (kind, id) => store.shelfRefs(ref, kind, id),
    without(gone) {
      const leftOf = oncePerKind(kind => store.leftWithout(ref, kind, gone[kind]))
      return {
        search: async (kind, text, options) => store.search(ref, kind, text, options, await leftOf(kind)),
        shelfCounts: async (kind, queries) => store.shelfCounts(ref, kind, queries, await leftOf(kind)),
        shelfTitles: async (kind, query) => store.shelfTitles(ref, kind, query, await leftOf(kind)),
      }
    },
  }
}

/** Asks again only after a failure. */
function oncePerKind<T>(ask: (kind: CatalogKind) => Promise<T>): (kind: CatalogKind) => Promise<T> {
  const answers = new Map<CatalogKind, Promise<T>>()
  return kind => {
    const known = answers.get(kind)
    if (known) return known
    const answer = ask(kind)
    answers.set(kind, answer)
    answer.catch(() => answers.delete(kind))
    return answer
  }
}
