// Back inside the browse screen, from the top layer down: it closes what is open, then leads from a channel to its
// category, to the rail, to the first tab, and out.

import type { MenuTab } from '../../household/menu'
import { contentKey, isContentKey, liveCategoryKey, railKey, SEARCH_KEY } from '../keys'
import { type BrowseNav, type Destination, isChanging, type NavAction } from './state'

export type BackSituation = {
  nav: BrowseNav
  start: MenuTab
  /** Where focus is, or where it is being brought. */
  focused: string | null
  /** The channels shown, as far as focus is among them. */
  inChannels: boolean
}

/** What changes, and where focus goes. */
export type BackMove = { action?: NavAction; focus: string } | 'go-to-start' | 'leave'

/** Closes the top layer; null when none is open. */
export function closingMove(nav: BrowseNav): BackMove | null {
  if (nav.searchFrom !== null) return { action: { type: 'close-search' }, focus: nav.searchFrom }
  const page = nav.pages.at(-1)
  // Pages of a destination that is being left go with it.
  if (!page || isChanging(nav)) return null
  return { action: { type: 'close-page' }, focus: contentKey(page.from) }
}

export function backFrom({ nav, start, focused, inChannels }: BackSituation): BackMove {
  const closing = closingMove(nav)
  if (closing) return closing
  if (!isChanging(nav) && inChannels) return { focus: contentKey(liveCategoryKey(nav.category)) }
  if (isContentKey(focused) || !nav.railShown) {
    return { action: { type: 'show-rail' }, focus: headerKey(nav.selectedTab) }
  }
  return nav.selectedTab === start ? 'leave' : 'go-to-start'
}

/** The control in the header that stands for a destination. */
export function headerKey(destination: Destination): string {
  return destination === 'search' ? SEARCH_KEY : railKey(destination)
}
