import type { Favorite } from '../../household/favorites'
import type { MenuSettings } from '../../household/menu'
import type { Recent } from '../../household/recents'
import type { SportsSettings } from '../../household/sportsSettings'

export type ViewerState = {
  profileId: string | null
  profileRead: boolean
  menuChanges: MenuSettings
  /** null until it was read. */
  sports: SportsSettings | null
  /** As stored. Screens read `viewerRecents` and `viewerFavorites`. */
  recents: readonly Recent[]
  favorites: readonly Favorite[]
}

export const FIRST_VIEWER: ViewerState = {
  profileId: null,
  profileRead: false,
  menuChanges: {},
  sports: null,
  recents: [],
  favorites: [],
}
