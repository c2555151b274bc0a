// What follows from the state alone.

import { withoutAdultCategories } from '../../catalog/layers'
import type { CatalogView } from '../../catalog/view'
import { type Menu, type MenuTab, parseBrandingMenu, resolveMenu } from '../../household/menu'
import type { Guide } from '../../live/records'
import type { AppState } from './appState'

/** The destinations this television has so far. */
const TABS: readonly MenuTab[] = ['live']

type Get<T> = (state: AppState) => T

export const isActive: Get<boolean> = state => state.bootstrap?.status === 'active'

export const playsFullScreen: Get<boolean> = state => state.playback.status === 'playing' && !state.inPreview

export const failedFullScreen: Get<boolean> = state => state.playFailure !== null && !state.inPreview

export const browseHidden: Get<boolean> = state => playsFullScreen(state) || failedFullScreen(state)

/** The source's login was refused, and the viewer is somewhere where a question doesn't disturb. */
export const loginPromptShown: Get<boolean> = state =>
  state.view !== null && state.loginRejected && !state.loginPromptDismissed && !browseHidden(state)

export const drawerAllowed: Get<boolean> = state =>
  state.liveCategory !== null && playsFullScreen(state) && state.playFailure === null && !state.tracksOpen

/** What is held of the guide, when it is the current source's. */
export const currentGuide: Get<Guide | null> = ({ heldGuide, source }) =>
  heldGuide && heldGuide.source === source ? heldGuide.guide : null

export const branding = (state: AppState) => (state.bootstrap?.status === 'active' ? state.bootstrap.branding : null)

/** Nobody has shown yet that they may see adult categories, so no screen gets them. */
export const browseView: Get<CatalogView | null> = remembered(
  state => [state.view],
  ({ view }) => view && withoutAdultCategories(view),
)

export const menu: Get<Menu> = remembered(
  state => [branding(state)?.menu, state.menuChanges],
  state => resolveMenu(parseBrandingMenu(branding(state)?.menu), state.menuChanges, TABS),
)

/** Keeps the value, and its identity, until one of its inputs is another object. */
function remembered<Value>(inputs: Get<readonly unknown[]>, make: Get<Value>): Get<Value> {
  let last: { inputs: readonly unknown[]; value: Value } | undefined
  return state => {
    const now = inputs(state)
    if (!last?.inputs.every((input, index) => input === now[index])) last = { inputs: now, value: make(state) }
    return last.value
  }
}
