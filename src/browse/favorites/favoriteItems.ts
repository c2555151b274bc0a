// What a favourite plays, and how the favourites of one sort stand in rows.

import { type Answer, allAnswers, answered, thenAnswer } from '../../catalog/answer'
import type { CatalogView } from '../../catalog/view'
import { type Favorite, favoriteSourceKey, isMediaFavorite } from '../../household/favorites'
import type { CatalogKind, Playable, SeriesItem, Source } from '../../live/records'
import type { PlayItem } from '../../playback/playItem'
import type { ContentKey } from '../keys'
import { CARD_PITCH, POSTER_PITCH, SCREEN_MARGIN } from '../sizes'

export const FAVORITE_SEGMENTS: readonly { kind: CatalogKind; label: string }[] = [
  { kind: 'live', label: 'Channels' },
  { kind: 'vod', label: 'Films' },
  { kind: 'series', label: 'Series' },
]

/** The first sort that there is something of, so that nobody is told that there are no favourites while there are. */
export function firstSegment(favorites: readonly Favorite[]): CatalogKind {
  const filled = FAVORITE_SEGMENTS.find(({ kind }) => favorites.some(favorite => favorite.kind === kind))
  return filled?.kind ?? 'live'
}

export const segmentKey = (kind: CatalogKind): ContentKey => `favorites-segment:${kind}`
export const favoriteKey = ({ sourceKey, kind, itemId }: Favorite): ContentKey =>
  `favorites-tile:${sourceKey}:${kind}:${itemId}`

/**
 * What a press on a favourite of the open source, or of a media server, leads to. A title that is gone from there opens its
 * page: with a remote that is where the heart is taken away. What the viewer hid isn't gone: `withHidden` lists it. A
 * recording from a playlist's channel counts as the playlist's, though no catalogue lists it: `isRecording` tells it by its
 * address.
 */
export function openedFavorite(
  view: CatalogView,
  withHidden: CatalogView,
  source: Source,
  favorite: Favorite,
  isRecording: (url: string) => Answer<boolean>,
): Answer<OpenedFavorite | null> {
  const { kind, descriptor, itemId, name, artworkUrl, adult = false } = favorite
  const picture = artworkUrl !== undefined && { artworkUrl }
  if (kind === 'series' && !descriptor) {
    // Where the viewer's own lists have it, no lock of another category counts.
    return thenAnswer(allAnswers([listedSeries(view, itemId), listedSeries(withHidden, itemId)]), ([shown, hidden]) => {
      const gone = { kind: 'series', item: { seriesId: itemId, name, ...picture }, adult, isGone: true } as const
      return shown ?? hidden ?? gone
    })
  }
  const isTitleGone = thenAnswer(isUnlisted([view, withHidden], source, favorite), unlisted =>
    unlisted && descriptor ? thenAnswer(isRecording(descriptor.url), isRecorded => !isRecorded) : false,
  )
  return thenAnswer(allAnswers([favoriteItem(view, favorite), isTitleGone]), ([item, gone]) => {
    if (!item || !descriptor || !gone) return item && { kind: 'play', item }
    return { kind: 'movie', item: { id: itemId, name, descriptor, ...picture }, adult: item.adult }
  })
}

export type OpenedFavorite =
  | { kind: 'play'; item: PlayItem }
  | { kind: 'movie'; item: Playable; adult: boolean }
  | { kind: 'series'; item: SeriesItem; adult: boolean; isGone?: true }

function listedSeries(view: CatalogView, id: string): Answer<OpenedFavorite | null> {
  return thenAnswer(view.listings('series', id), ([first]) => {
    if (!first) return null
    return { kind: 'series', item: first.item, adult: view.categories('series')[first.category]?.adult === true }
  })
}

/** Only films: an episode stands in no catalogue, and a channel has no page. */
function isUnlisted(views: readonly CatalogView[], source: Source, favorite: Favorite): Answer<boolean> {
  const { kind, itemId, sourceKey, descriptor } = favorite
  const isHere = isMediaFavorite(favorite) || sourceKey === favoriteSourceKey(source)
  if (kind !== 'vod' || !isHere || !descriptor) return answered(false)
  return thenAnswer(
    allAnswers(views.flatMap(view => [view.listings('vod', descriptor.url), view.listingsByRef('vod', itemId)])),
    found => found.flat().length === 0,
  )
}

/** null for what has nothing to be played by, as a series. An episode that was liked over the picture has its address. */
export function favoriteItem(view: CatalogView, favorite: Favorite): Answer<PlayItem | null> {
  const { kind, descriptor, name, artworkUrl, sourceKey, itemId } = favorite
  if (!descriptor) return answered(null)
  return thenAnswer(listedForAdults(view, favorite, descriptor.url), adult => ({
    name,
    descriptor: { url: descriptor.url },
    kind,
    adult,
    ...(artworkUrl && { artworkUrl }),
    ...(!isMediaFavorite(favorite) && { sourceKey }),
    ...(kind === 'live' && sourceKey.startsWith('xtream:') && { channelId: itemId }),
  }))
}

/** By address and by id: a provider that moved to another address keeps its ids. */
function listedForAdults(view: CatalogView, { kind, itemId, adult }: Favorite, url: string): Answer<boolean> {
  if (adult) return answered(true)
  const categories = view.categories(kind)
  return thenAnswer(allAnswers([view.listings(kind, url), view.listingsByRef(kind, itemId)]), found =>
    found.flat().some(({ category }) => categories[category]?.adult === true),
  )
}

export function favoriteRows(favorites: readonly Favorite[], kind: CatalogKind, width: number): Favorite[][] {
  const shown = favorites.filter(favorite => favorite.kind === kind)
  const pitch = kind === 'live' ? CARD_PITCH : POSTER_PITCH
  const columns = Math.max(1, Math.floor((width - SCREEN_MARGIN) / pitch))
  return Array.from({ length: Math.ceil(shown.length / columns) }, (_, row) =>
    shown.slice(row * columns, (row + 1) * columns),
  )
}
