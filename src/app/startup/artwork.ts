// Fetches a few pictures before the first screen shows, so that it doesn't open on empty tiles.

import type { CatalogView } from '../../catalog/view'
import type { Recent } from '../../household/recents'
import { isDemoArtwork } from '../../live/demo/address'
import { isProxyArtwork } from '../../media/proxyArtwork'
import { artworkUri } from '../../ui/artworkUri'

const ARTWORK_PREFETCH_LIMIT = 16
const TITLES_LOOKED_AT = 10

export async function prefetchArtwork(
  recents: readonly Recent[],
  view: CatalogView | null,
  prefetch: (url: string) => Promise<unknown>,
): Promise<void> {
  const hasFilms = view !== null && view.categories('vod').length > 0
  const films = hasFilms ? await view.page('vod', 0, 0, TITLES_LOOKED_AT) : []
  // Recents go first, so they take the 16 places before any film does. Demo and proxy addresses
  // drop out ahead of the cut and use up no place: 12 usable recents leave room for 4 films.
  const addresses = [...recents, ...films]
    .map(item => artworkUri(item.artworkUrl))
    .filter((url): url is string => url !== undefined && !isDemoArtwork(url) && !isProxyArtwork(url))
  // A prefetch that rejects neither stops the others nor makes this function reject.
  await Promise.allSettled(addresses.slice(0, ARTWORK_PREFETCH_LIMIT).map(prefetch))
}
