// Where the viewer is in the browse screen. One function answers every move; it never touches focus.

import type { Menu, MenuTab } from '../../household/menu'

export type BrowseNav = {
  /** Marked in the rail at once. */
  selectedTab: MenuTab
  /** Drawn a moment later: a newer press may overtake it. */
  shown: MenuTab
  railShown: boolean
  category: number
}

export type NavAction =
  | { type: 'select-tab'; tab: MenuTab }
  | { type: 'show-tab'; tab: MenuTab }
  | { type: 'show-rail' | 'hide-rail' }
  | { type: 'select-category'; category: number }
  | { type: 'follow-channel'; category: number }
  | { type: 'follow-my-channel' }
  | { type: 'menu-changed'; menu: Menu; startChanged: boolean; focusInContent: boolean }

export function firstNav(menu: Menu, category: number): BrowseNav {
  return { selectedTab: menu.start, shown: menu.start, railShown: !menu.hidden, category }
}

export function navAfter(nav: BrowseNav, action: NavAction): BrowseNav {
  switch (action.type) {
    case 'select-tab':
      return { ...nav, selectedTab: action.tab }
    case 'show-tab':
      // Another tab was pressed since: this one is no longer wanted.
      return action.tab === nav.selectedTab ? { ...nav, shown: action.tab } : nav
    case 'show-rail':
      return { ...nav, railShown: true }
    case 'hide-rail':
      return nav.railShown ? { ...nav, railShown: false } : nav
    case 'select-category':
      return action.category === nav.category ? nav : { ...nav, category: action.category }
    case 'follow-channel':
      return { ...nav, selectedTab: 'live', shown: 'live', category: action.category }
    case 'follow-my-channel':
      return { ...nav, selectedTab: 'my-channels', shown: 'my-channels' }
    case 'menu-changed': {
      const { menu, startChanged, focusInContent } = action
      const railShown = !(menu.hidden && focusInContent)
      const isGone = !menu.tabs.includes(nav.selectedTab)
      if (!startChanged && !isGone) return { ...nav, railShown }
      return { ...nav, selectedTab: menu.start, shown: menu.start, railShown }
    }
  }
}

/** The rail already marks another destination than the one still drawn, which therefore takes no focus. */
export function isChanging(nav: BrowseNav): boolean {
  return nav.selectedTab !== nav.shown
}
