import type { CatalogView } from '../../catalog/view'
import type { MediaSettings } from '../../household/mediaSettings'
import type { MediaCatalog, MediaConnection } from '../../media/records'
import type { ArtworkHeaders } from '../../ui/artworkHeaders'

/** The screen on which a server is added, or the libraries of `start` are chosen. */
export type AddingServer = {
  /** "setup" is the first run, before there is anything to watch. */
  from: 'settings' | 'browse' | 'setup'
  start?: MediaConnection
}

export type MediaState = {
  /** This viewer's; null until they were read. */
  mediaSettings: MediaSettings | null
  mediaCatalog: MediaCatalog | null
  /** The libraries' rows in the database. Without one they are in the catalogue. */
  mediaRows: CatalogView | null
  /** Until the first refresh has ended. */
  mediaLoading: boolean
  /** null until they are known. */
  mediaServers: readonly MediaConnection[] | null
  /** Raised when a server came or went. */
  mediaReload: number
  artworkHeaders: ArtworkHeaders | null
  addingServer: AddingServer | null
}

export const NO_MEDIA = {
  mediaCatalog: null,
  mediaRows: null,
  mediaLoading: false,
} satisfies Partial<MediaState>

export const FIRST_MEDIA: MediaState = {
  ...NO_MEDIA,
  mediaSettings: null,
  mediaServers: null,
  mediaReload: 0,
  artworkHeaders: null,
  addingServer: null,
}
