import type { SourceControls } from '../../device/controls/viewing'
import type { Favorite } from '../../household/favorites'
import type { Recent } from '../../household/recents'

/** What is open about the categories: the menu of one, or the editor of all. */
export type CategorySheet = { kind: 'menu'; name: string } | { kind: 'edit' }

/** A list as it was last checked, and for whom: another viewer must not see even a glimpse of it. */
export type Checked<Entry> = { profileId: string | null; list: readonly Entry[] }

export type ControlsState = {
  /** What the household hides and locks of the current source. null for a source without categories. */
  controls: SourceControls | null
  /** The recents that still show, and whether each asks for the PIN. */
  checkedRecents: Checked<Recent> | null
  /** The favourites that a guarded viewer may see. */
  plainFavorites: Checked<Favorite> | null
}

export const FIRST_CONTROLS: ControlsState = {
  controls: null,
  checkedRecents: null,
  plainFavorites: null,
}
