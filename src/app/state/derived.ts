// What follows from the state alone. Whoever needs one of these asks here, so that every screen and key agrees.

import { withoutAdultCategories } from '../../catalog/layers'
import type { CatalogView } from '../../catalog/view'
import type { Profile } from '../../device/client'
import type { Favorite } from '../../household/favorites'
import { type Menu, type MenuTab, parseBrandingMenu, resolveMenu } from '../../household/menu'
import type { Recent } from '../../household/recents'
import type { Guide } from '../../live/records'
import type { AppState } from './appState'

/** The destinations this television has so far. */
const TABS: readonly MenuTab[] = ['live']

type Get<T> = (state: AppState) => T

// Device and viewer

export const isActive: Get<boolean> = state => state.bootstrap?.status === 'active'

export const branding = (state: AppState) => (state.bootstrap?.status === 'active' ? state.bootstrap.branding : null)

export const currentProfile: Get<Profile | null> = ({ bootstrap, profileId }) =>
  (bootstrap?.status === 'active' && bootstrap.profiles.find(profile => profile.id === profileId)) || null

/** Nobody can show yet that they may see what is for adults. */
export const adultUnlocked: Get<boolean> = () => false

export const menu: Get<Menu> = remembered(
  state => [branding(state)?.menu, state.menuChanges],
  state => resolveMenu(parseBrandingMenu(branding(state)?.menu), state.menuChanges, TABS),
)

// What this viewer may see. No screen reads `view`, `recents` or `favorites` itself.

export const browseView: Get<CatalogView | null> = remembered(
  state => [state.view],
  ({ view }) => view && withoutAdultCategories(view),
)

export const viewerRecents: Get<readonly Recent[]> = remembered(
  state => [state.recents],
  ({ recents }) => recents.filter(({ adult }) => !adult),
)

export const viewerFavorites: Get<readonly Favorite[]> = state => state.favorites

/** What is held of the guide, when it is the current source's. */
export const currentGuide: Get<Guide | null> = ({ heldGuide, source }) =>
  heldGuide && heldGuide.source === source ? heldGuide.guide : null

// The picture

export const playsFullScreen: Get<boolean> = state => state.playback.status === 'playing' && !state.inPreview

/** A failure, or a trailer still being looked up, in the picture's place. */
export const failedFullScreen: Get<boolean> = state => state.playFailure !== null && !state.inPreview
export const trailerFullScreen: Get<boolean> = state => state.trailerLoading && !state.inPreview

export const browseHidden: Get<boolean> = state =>
  playsFullScreen(state) || failedFullScreen(state) || trailerFullScreen(state)

export const drawerAllowed: Get<boolean> = state =>
  state.liveCategory !== null && playsFullScreen(state) && state.playFailure === null && !state.tracksOpen

// What lies over it

/** The viewer is setting something: a preview stops, and no question comes up. */
export const settingsOpen: Get<boolean> = state => state.panel !== null

/** A question that has to be answered before anything else goes on. */
export const questionOpen: Get<boolean> = state => state.resumeOffer !== null

/** Nothing is open or playing that a question of the app's own would disturb. */
export const promptRoom: Get<boolean> = state =>
  state.view !== null && !settingsOpen(state) && !questionOpen(state) && !browseHidden(state)

/** The source's login was refused. */
export const loginPromptShown: Get<boolean> = state =>
  state.loginRejected && !state.loginPromptDismissed && promptRoom(state)

/** Something over the picture has the keys, so that none of them steps to another channel. */
export const overlayOpen: Get<boolean> = state =>
  state.tracksOpen || state.drawerOpen || settingsOpen(state) || questionOpen(state) || loginPromptShown(state)

/** Something is drawn over the browse screen: it takes no focus. */
export const covered: Get<boolean> = state =>
  browseHidden(state) || settingsOpen(state) || questionOpen(state) || loginPromptShown(state)

/** Keeps the value, and its identity, until one of its inputs is another object. */
export function remembered<Value>(inputs: Get<readonly unknown[]>, make: Get<Value>): Get<Value> {
  let last: { inputs: readonly unknown[]; value: Value } | undefined
  return state => {
    const now = inputs(state)
    if (!last?.inputs.every((input, index) => input === now[index])) last = { inputs: now, value: make(state) }
    return last.value
  }
}
