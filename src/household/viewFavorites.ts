// Finds the favourites of the open source again in its catalogue.

import { type Answer, allAnswers, answered, thenAnswer } from '../catalog/answer'
import type { CatalogItem } from '../catalog/titles'
import type { CatalogView, Listing } from '../catalog/view'
import { CATALOG_KINDS, type CatalogKind, type Playable, type SeriesItem, type Source } from '../live/records'
import {
  type Favorite,
  favoriteSaved,
  favoriteSourceKey,
  isMediaFavorite,
  makeFavorite,
  type Renumbered,
} from './favorites'
import { findAgain } from './foundAgain'

/** A title that the view lists, and whether any place of it is outside the categories for adults. */
type Found = { item: CatalogItem; plain: boolean }

export type FoundFavorites = {
  /** The favourites as the catalogue names them now. */
  snapshots: Favorite[]
  /** Those of the given favourites that are not listed for adults alone. */
  plain: Favorite[]
}

export function viewFavorites(
  view: CatalogView,
  source: Source,
  favorites: readonly Favorite[],
): Answer<FoundFavorites> {
  const sourceKey = favoriteSourceKey(source)
  const own = favorites.filter(favorite => favorite.sourceKey === sourceKey && !isMediaFavorite(favorite))
  const found = CATALOG_KINDS.map(kind => {
    const ids = own.filter(favorite => favorite.kind === kind).map(favorite => favorite.itemId)
    return thenAnswer(findTitles(view, source, kind, ids), titles =>
      titles.flatMap(({ item, plain }) => {
        const favorite = makeFavorite(source, { ...favoriteItem(kind, item), adult: !plain })
        return favorite ? [{ favorite, plain }] : []
      }),
    )
  })
  return thenAnswer(allAnswers(found), byKind => {
    const fresh = byKind.flat()
    const plain = fresh.filter(entry => entry.plain).map(entry => entry.favorite)
    return {
      snapshots: fresh.map(entry => entry.favorite),
      plain: favorites.filter(favorite => favoriteSaved(plain, favorite)),
    }
  })
}

/** The favourites of media servers as the libraries name them now: a server's pictures lie behind its address and login. */
export function viewMediaFavorites(libraries: CatalogView, favorites: readonly Favorite[]): Answer<Favorite[]> {
  const found = (['vod', 'series'] as const).map(kind => {
    const own = favorites.filter(favorite => favorite.kind === kind && isMediaFavorite(favorite))
    const refs = own.map(({ itemId }) => itemId)
    return thenAnswer(refs.length > 0 ? libraries.titlesByRef(kind, refs) : answered([]), titles =>
      titles.flatMap(({ ref, item: { name, artworkUrl } }) =>
        own
          .filter(({ itemId }) => itemId === ref)
          .map(({ artworkUrl: _, ...favorite }) => ({ ...favorite, name, ...(artworkUrl && { artworkUrl }) })),
      ),
    )
  })
  return thenAnswer(allAnswers(found), byKind => byKind.flat())
}

/**
 * The favourites that are listed under another id now, each with that id: a provider's channels, and all of a playlist, whose
 * new tokens are new ids. A provider's films and series share their names too often to go by them.
 */
export function renumberedFavorites(
  view: CatalogView,
  source: Source,
  favorites: readonly Favorite[],
): Answer<Renumbered[]> {
  const sourceKey = favoriteSourceKey(source)
  const kinds = source.kind === 'm3u' ? (['live', 'vod'] as const) : (['live'] as const)
  const found = kinds.map(kind => {
    const own = favorites.filter(
      favorite => favorite.kind === kind && favorite.sourceKey === sourceKey && !isMediaFavorite(favorite),
    )
    const known = own.map(({ itemId, name }) => ({ id: itemId, name }))
    return thenAnswer(findAgain(view, source, kind, known), titles =>
      own.flatMap(favorite => {
        const item = titles.get(favorite.itemId)
        const itemId = item && makeFavorite(source, favoriteItem(kind, item))?.itemId
        return itemId === undefined || itemId === favorite.itemId ? [] : [{ favorite, itemId }]
      }),
    )
  })
  return thenAnswer(allAnswers(found), byKind => byKind.flat())
}

function findTitles(view: CatalogView, source: Source, kind: CatalogKind, ids: string[]): Answer<Found[]> {
  if (ids.length === 0) return answered([])
  if (source.kind !== 'm3u' || kind === 'series') return view.titlesByRef(kind, ids)
  const categories = view.categories(kind)
  const isPlain = (listing: Listing) => !categories[listing.category]?.adult
  return thenAnswer(allAnswers(ids.map(id => view.listings(kind, id))), all =>
    all.flatMap(listings => (listings[0] ? [{ item: listings[0].item, plain: listings.some(isPlain) }] : [])),
  )
}

function favoriteItem(kind: CatalogKind, item: CatalogItem) {
  const { name, artworkUrl } = item
  if (kind === 'series') return { kind, name, artworkUrl, id: (item as SeriesItem).seriesId }
  const { id, descriptor } = item as Playable
  return { kind, name, artworkUrl, id, url: descriptor.url }
}

/** Where the favourite channels stand, in the order of the favourites. */
export function viewFavoriteChannels(
  view: CatalogView,
  source: Source,
  favorites: readonly Favorite[],
  adultUnlocked: boolean,
): Answer<Listing<Playable>[]> {
  const sourceKey = favoriteSourceKey(source)
  const ids = favorites
    .filter(favorite => favorite.kind === 'live' && favorite.sourceKey === sourceKey)
    .map(favorite => favorite.itemId)
  if (ids.length === 0) return answered([])
  const by = source.kind === 'm3u' ? 'id' : 'ref'
  return thenAnswer(view.firstListings('live', by, ids, { plainOnly: !adultUnlocked }), listings => {
    const byKey = new Map(listings.map(listing => [listing.key, listing]))
    return ids.flatMap(id => {
      const listing = byKey.get(id)
      return listing ? [{ category: listing.category, position: listing.position, item: listing.item }] : []
    })
  })
}
