// Which tabs the browse screen shows: the operator sets a menu, and a viewer may change it unless the operator forbids it.

import { createJsonStore } from '../platform/stores/jsonStore'
import { createMemoryPort, type TextPort } from '../platform/stores/ports'
import { isOneOf, isRecord } from '../platform/stores/shapes'

export const MENU_TABS = ['home', 'live', 'movies', 'series', 'favorites', 'recordings', 'my-channels'] as const
export type MenuTab = (typeof MENU_TABS)[number]

export const TAB_LABELS: Record<MenuTab, string> = {
  home: 'Home',
  live: 'Live TV',
  movies: 'Movies',
  series: 'Series',
  favorites: 'Favorites',
  recordings: 'Recordings',
  'my-channels': 'My Channels',
}

/** A viewer's own choices; what is absent is left to the operator. */
export type MenuSettings = {
  hiddenTabs?: MenuTab[]
  start?: MenuTab
  /** Opens the browse screen with the tab menu hidden. */
  hideMenu?: boolean
}

export type BrandingMenu = MenuSettings & { viewersCanChange?: boolean }

export type Menu = {
  /** Never empty. */
  tabs: MenuTab[]
  start: MenuTab
  hidden: boolean
  /** Whether the viewer's settings count. */
  canChange: boolean
}

export type MenuSettingsStore = ReturnType<typeof createJsonMenuSettings>

export function createJsonMenuSettings(port: TextPort) {
  const { get, set } = createJsonStore<MenuSettings>(port, menuSettingsOf)
  return { get, set }
}

export function createInMemoryMenuSettings(): MenuSettingsStore {
  return createJsonMenuSettings(createMemoryPort())
}

/** Reads the menu inside the operator's branding, which comes unchecked. */
export function parseBrandingMenu(value: unknown): BrandingMenu | null {
  if (!isRecord(value)) return null
  const { viewersCanChange } = value
  return { ...menuSettingsOf(value), ...(typeof viewersCanChange === 'boolean' && { viewersCanChange }) }
}

function menuSettingsOf(value: unknown): MenuSettings {
  if (!isRecord(value)) return {}
  const { hiddenTabs, start, hideMenu } = value
  return {
    ...(Array.isArray(hiddenTabs) && { hiddenTabs: hiddenTabs.filter(isTab) }),
    ...(isTab(start) && { start }),
    ...(typeof hideMenu === 'boolean' && { hideMenu }),
  }
}

function isTab(value: unknown): value is MenuTab {
  return isOneOf(MENU_TABS, value)
}

export function resolveMenu(
  branding: BrandingMenu | null,
  viewer: MenuSettings,
  available: readonly MenuTab[] = ['home', 'live', 'movies', 'series', 'favorites'],
): Menu {
  const canChange = branding?.viewersCanChange ?? true
  const own = canChange ? viewer : {}
  const hiddenTabs = own.hiddenTabs ?? branding?.hiddenTabs ?? []
  const start = own.start ?? branding?.start
  const hideMenu = own.hideMenu ?? branding?.hideMenu
  const shown = MENU_TABS.filter(tab => available.includes(tab) && !hiddenTabs.includes(tab))
  const first = shown[0] ?? 'home'
  const tabs = shown.length > 0 ? shown : [first]
  const opened = start && tabs.includes(start) ? start : first
  return { tabs, start: opened, hidden: opened !== 'home' && hideMenu === true, canChange }
}
