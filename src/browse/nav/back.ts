// Back inside the browse screen: from a channel to its category, to the rail, to the first tab, and out.

import type { MenuTab } from '../../household/menu'
import { contentKey, isContentKey, liveCategoryKey, railKey } from '../keys'
import { type BrowseNav, isChanging } from './state'

export type BackSituation = {
  nav: BrowseNav
  start: MenuTab
  /** Where focus is, or where it is being brought. */
  focused: string | null
  /** The channels shown, as far as focus is among them. */
  inChannels: boolean
}

export type BackMove = { type: 'focus'; key: string; showRail?: true } | { type: 'go-to-start' } | { type: 'leave' }

export function backFrom({ nav, start, focused, inChannels }: BackSituation): BackMove {
  if (!isChanging(nav) && inChannels) return { type: 'focus', key: contentKey(liveCategoryKey(nav.category)) }
  if (isContentKey(focused) || !nav.railShown) return { type: 'focus', key: railKey(nav.selectedTab), showRail: true }
  return nav.selectedTab === start ? { type: 'leave' } : { type: 'go-to-start' }
}
