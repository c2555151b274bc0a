// The view over a catalogue in the database. It reads the generation that was shown when it was opened, for as long as
// it lives, so that a refresh never changes a screen under the viewer.

import type { CatalogKind } from '../live/records'
import type { CatalogStore } from './db/store'
import { type CatalogView, nextViewNumber } from './view'

type KindsOfCategories = Record<CatalogKind, readonly number[]>
type ReadsWithout = Pick<CatalogView, 'search' | 'shelfCounts' | 'shelfTitles'>

const withoutByView = new WeakMap<CatalogView, (without: KindsOfCategories) => ReadsWithout>()

/** What a view over the database answers when titles that stand in these categories alone are left out. */
export function readsWithout(view: CatalogView, without: KindsOfCategories): ReadsWithout {
  const reads = withoutByView.get(view)?.(without)
  if (!reads) throw new Error('catalog: only a view over the database leaves out categories')
  return reads
}

/** The view with other answers to some questions. One over the database can leave out categories all the same. */
export function viewWith(view: CatalogView, answers: Partial<CatalogView>): CatalogView {
  const changed = { ...view, ...answers }
  const makeReads = withoutByView.get(view)
  if (makeReads) withoutByView.set(changed, makeReads)
  return changed
}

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

  function makeReadsWithout(without: KindsOfCategories): ReadsWithout {
    const leftOf = oncePerKind(kind => store.leftWithout(ref, kind, without[kind]))
    return {
      search: async (kind, text, options) => store.search(ref, kind, text, options, await leftOf(kind)),
      shelfCounts: async (kind, queries) => store.shelfCounts(ref, kind, queries, await leftOf(kind)),
      shelfTitles: async (kind, query) => store.shelfTitles(ref, kind, query, await leftOf(kind)),
    }
  }

  const view: CatalogView = {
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
  }
  withoutByView.set(view, makeReadsWithout)
  return view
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
