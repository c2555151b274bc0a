// Which media servers this household watches, and what of them shows.

import { memoryCatalogView } from '../../../catalog/memoryView'
import type { CatalogView } from '../../../catalog/view'
import type { MediaCatalog } from '../../../media/records'
import { recentlyAdded } from '../../../media/titles/catalog'
import type { AppState } from '../appState'
import { isActive } from './device'
import { type Get, remembered } from './remembered'
import { isKids } from './viewer'

/** The household watches its media servers alone: there are no channels of a provider. */
export const isMediaOnly: Get<boolean> = state => state.source?.kind === 'media'

/** `load`: the libraries are read and followed. `shelves`: this viewer sees them among films and series. */
export const mediaUse: Get<{ load: boolean; shelves: boolean }> = remembered(
  state => [isActive(state), isKids(state), state.mediaSettings?.enabled, state.lineup?.enabled],
  state => {
    const shelves = isActive(state) && !isKids(state) && state.mediaSettings?.enabled === true
    // My Channels are made of the libraries, for whoever sees no shelves of them too.
    return { load: shelves || (isActive(state) && state.lineup?.enabled === true), shelves }
  },
)

export const shownMedia: Get<MediaCatalog | null> = state => (mediaUse(state).shelves ? state.mediaCatalog : null)

export const hasLibraries = ({ mediaCatalog }: AppState) => (mediaCatalog?.libraries.length ?? 0) > 0

/** The names of the servers that are off, in one text. None has answered while the libraries load for the first time. */
export const serversOff: Get<string> = ({ mediaCatalog, mediaLoading }) =>
  mediaLoading ? 'all' : (mediaCatalog?.unavailable.map(({ name }) => name).join() ?? '')

export const newestMedia: Get<ReturnType<typeof recentlyAdded> | undefined> = remembered(
  state => [shownMedia(state)?.libraries],
  state => {
    const media = shownMedia(state)
    return media ? recentlyAdded(media) : undefined
  },
)

export const mediaView: Get<CatalogView | null> = remembered(
  state => [state.mediaRows, state.mediaCatalog?.vod, state.mediaCatalog?.series],
  ({ mediaRows, mediaCatalog }) => {
    if (mediaRows || !mediaCatalog) return mediaRows
    const { vod, series } = mediaCatalog
    return vod.length + series.length > 0 ? memoryCatalogView({ live: [], vod, series }) : null
  },
)
