import type { Favorite } from '../../household/favorites'
import type { MenuSettings } from '../../household/menu'
import type { Recent } from '../../household/recents'
import type { AudioChoice } from '../../playback/languages'
import type { SportsSettings } from '../../sports/settings'

export type ViewerState = {
  profileId: string | null
  profileRead: boolean
  /** null until it was read, which counts as hidden. */
  hideAdult: boolean | null
  menuChanges: MenuSettings
  /** null until they were read: a choice made before would be lost with the first answer. */
  audio: AudioChoice | null
  sports: SportsSettings | null
  /** As stored. Screens read `viewerRecents` and `viewerFavorites`. */
  recents: readonly Recent[]
  favorites: readonly Favorite[]
}

export const FIRST_VIEWER: ViewerState = {
  profileId: null,
  profileRead: false,
  hideAdult: null,
  menuChanges: {},
  audio: null,
  sports: null,
  recents: [],
  favorites: [],
}
