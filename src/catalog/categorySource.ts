// Sees through the views that are laid over one another, for the page cache and the shelves: where the items of a
// category come from, and which view is under the shelves that the browse screen adds.

import type { CatalogKind, Category, Playable, SeriesItem } from '../live/records'
import type { Answer } from './answer'
import type { CatalogItem } from './titles'
import type { CatalogView, ItemOf } from './view'

/** The titles of a generated shelf, made page by page. It is read like the one category of a view. */
export type ShelfPages = {
  version: string
  /** The view whose readers hear when these pages change. */
  owner: CatalogView
  page<K extends CatalogKind>(kind: K, category: number, offset: number, limit: number): Answer<ItemOf<K>[]>
  /** Where a title stands on the shelf. */
  find(id: string): Answer<number | null>
}

export type PageSource = CatalogView | ShelfPages

export type CategorySource =
  | { held: CatalogItem[] }
  /** With `owner`, the view is a shelf's pages. */
  | { view: PageSource; category: number; owner?: CatalogView }

type HeldShelves = { vod: Category<Playable>[]; series: Category<SeriesItem>[] }

type Layer = {
  resolve(kind: CatalogKind, category: number): CategorySource
  /** Only layers that put categories first have these. */
  over?: { base: CatalogView; held: HeldShelves }
}

const layers = new WeakMap<CatalogView, Layer>()
const hiddenFrom = new WeakMap<CatalogView, CatalogView>()
const NOTHING: CatalogItem[] = []

export function registerLayer<View extends CatalogView>(view: View, layer: Layer): View {
  layers.set(view, layer)
  return view
}

export function registerHiding(view: CatalogView, from: CatalogView): void {
  hiddenFrom.set(view, from)
}

export function categorySource(view: CatalogView, kind: CatalogKind, category: number): CategorySource {
  if (category < 0 || category >= view.categories(kind).length) return { held: NOTHING }
  const layer = layers.get(view)
  if (layer) return layer.resolve(kind, category)
  if (view.heldCategories) return { held: view.heldCategories(kind)[category]?.items ?? NOTHING }
  return { view, category }
}

/** The first view that is no layer of added categories. */
export function ownView(view: CatalogView): CatalogView {
  const over = layers.get(view)?.over
  return over ? ownView(over.base) : view
}

/** What a generated shelf draws from: the categories held ahead of the view, and the view under them. */
export function shelfParts(view: CatalogView): { held: HeldShelves; own: CatalogView } {
  const held: HeldShelves = { vod: [], series: [] }
  let own = view
  let hidesAdult = false
  let current: CatalogView | undefined = view
  while (current) {
    const over: Layer['over'] = layers.get(current)?.over
    if (over) {
      held.vod.push(...over.held.vod.filter(({ adult }) => !(hidesAdult && adult)))
      held.series.push(...over.held.series.filter(({ adult }) => !(hidesAdult && adult)))
      if (!hidesAdult) own = over.base
      current = over.base
    } else {
      current = hiddenFrom.get(current)
      hidesAdult ||= current !== undefined
    }
  }
  return { held, own }
}
