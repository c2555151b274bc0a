// What Movies and Series show: shelves that the television composes, ahead of the provider's own categories.

import { type Answer, answered, thenAnswer } from '../../catalog/answer'
import { type ExtraCategory, withCategoriesFirst } from '../../catalog/layers'
import { type CatalogItem, titleId } from '../../catalog/titles'
import type { CatalogView } from '../../catalog/view'
import type { Playable, SeriesItem } from '../../live/records'
import { type ContentKey, keyOfPlace, type ShelfPlace, shelfPlaceOf } from '../keys'

export type LibraryKind = 'vod' | 'series'
type Shelves = { vod: ExtraCategory<Playable>[]; series: ExtraCategory<SeriesItem>[] }

export type ComposedShelves = { seasonal: Shelves; fun: Shelves; genre: Shelves }

export type Library = {
  /** The catalogue that this was made from. */
  catalog: CatalogView
  view: CatalogView
  /** How many categories of the view are composed shelves. */
  composed: { vod: number; series: number }
}

export function plainLibrary(catalog: CatalogView): Library {
  return { catalog, view: catalog, composed: { vod: 0, series: 0 } }
}

export function composedLibrary(catalog: CatalogView, { seasonal, fun, genre }: ComposedShelves): Library {
  const ahead = <Shelf extends { name: string }>(ofSeason: Shelf[], ofDay: Shelf[], ofGenre: Shelf[]) => {
    const taken = new Set(ofSeason.map(({ name }) => name))
    return [...ofSeason, ...ofDay, ...ofGenre.filter(({ name }) => !taken.has(name))]
  }
  const vod = ahead(seasonal.vod, fun.vod, genre.vod)
  const series = ahead(seasonal.series, fun.series, genre.series)
  return {
    catalog,
    view: withCategoriesFirst(catalog, { vod, series }),
    composed: { vod: vod.length, series: series.length },
  }
}

/** Titles that a shelf reads. Of more than these it shows one less, and the tile that leads to all. */
export const SHELF_LIMIT = 10

export const cardsShown = (size: number): number => (size > SHELF_LIMIT ? SHELF_LIMIT - 1 : size)

export const kindOf = (destination: 'movies' | 'series'): LibraryKind => (destination === 'movies' ? 'vod' : 'series')

/**
 * The key that a focused poster, or a poster that a page leads back to, has in the library that takes the place of
 * another: keys hold places, and a refresh or late shelves move them. Where the title left its shelf, the shelf's first
 * poster; where that left too, nothing.
 */
export function keyAfterChange(before: Library, after: Library, key: ContentKey): Answer<ContentKey | null> {
  const place = shelfPlaceOf(key)
  if (!place || before.view === after.view) return answered(key)
  const kind = kindOf(place.destination)
  const row = rowAfterChange(before, after, kind, place.row)
  if (row === null) return answered(null)
  const first: ShelfPlace = { ...place, row, card: 0 }
  if (place.card === 'more') return answered(keyOfPlace({ ...place, row }))
  return thenAnswer(before.view.page(kind, place.row, place.card, 1), ([item]) =>
    thenAnswer(item ? cardOf(after.view, kind, row, item) : answered(null), card =>
      keyOfPlace(card === null ? first : { ...first, card }),
    ),
  )
}

/** By name, and by sort: "Action" may be a shelf of the genre and a category of the provider's. */
export function rowAfterChange(before: Library, after: Library, kind: LibraryKind, row: number): number | null {
  const categories = before.view.categories(kind)
  const name = categories[row]?.name
  const isComposed = row < before.composed[kind]
  const isSame = (library: Library, at: number) =>
    library.view.categories(kind)[at]?.name === name && at < library.composed[kind] === isComposed
  // Providers repeat names. The same one of them is meant.
  const repeated = categories.slice(0, row).filter((_, at) => isSame(before, at)).length
  const rows = after.view.categories(kind).flatMap(({ size }, at) => (size > 0 && isSame(after, at) ? [at] : []))
  return rows[repeated] ?? rows[0] ?? null
}

function cardOf(view: CatalogView, kind: LibraryKind, row: number, item: CatalogItem): Answer<number | null> {
  const shown = cardsShown(view.categories(kind)[row]?.size ?? 0)
  return thenAnswer(positionOf(view, kind, row, item), position =>
    position !== null && position < shown ? position : null,
  )
}

/** Where a title stands in a category. */
export function positionOf(
  view: CatalogView,
  kind: LibraryKind,
  row: number,
  item: CatalogItem,
): Answer<number | null> {
  return thenAnswer(
    view.listings(kind, titleId(kind, item)),
    listings => listings.find(({ category }) => category === row)?.position ?? null,
  )
}
