import { type Answer, answered, thenAnswer } from '../catalog/answer'
import type { CatalogView } from '../catalog/view'
import { channelIdOf } from '../channels/address'
import { type Favorite, makeFavorite } from '../household/favorites'
import type { Source } from '../live/records'
import type { PlayItem } from '../playback/playItem'

/** What the heart over the picture stands for; null where there is nothing to be found by again. */
export function playingFavorite(source: Source, view: CatalogView, item: PlayItem): Answer<Favorite | null> {
  const { kind, name, channelId, descriptor, adult } = item
  // An episode's own picture is a still, of which a poster shows the middle third.
  const artworkUrl = item.posterUrl ?? item.artworkUrl
  const { url } = descriptor
  // One of My Channels is in no catalogue to be found in again.
  if (descriptor.trailer || channelIdOf(url) !== null) return answered(null)
  const favoriteWith = (id: string | undefined) =>
    makeFavorite(source, { kind, name, url, adult, ...(id && { id }), ...(artworkUrl && { artworkUrl }) })
  // A playing film carries only its address, and favourites go by the provider's id.
  if (kind === 'vod') return thenAnswer(view.title('vod', url), film => favoriteWith(film?.id))
  return answered(favoriteWith(kind === 'live' ? channelId : undefined))
}
