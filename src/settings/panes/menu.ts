import { MENU_TABS, type Menu, type MenuSettings, type MenuTab, TAB_LABELS } from '../../household/menu'
import { count, joined } from './words'

export type MenuSection = {
  menu: Menu
  /** What this profile changed of its provider's menu. */
  changes: MenuSettings
  /** The tabs that this television has at the moment. */
  tabs: readonly MenuTab[]
  onChange(changes: MenuSettings): void
}

export function menuSummary({ menu, tabs }: Pick<MenuSection, 'menu' | 'tabs'>): string {
  const start = `starts on ${TAB_LABELS[menu.start]}`
  return joined(menuTabsSummary(menu, tabs.length, start), menu.hidden && 'Menu hidden', !menu.canChange && BY_PROVIDER)
}

const BY_PROVIDER = 'set by your provider'

function menuTabsSummary({ tabs, hidden }: Menu, available: number, start: string): string {
  if (tabs.length < available) return joined(count(tabs.length, 'tab', 'tabs'), start)
  // "All tabs" beside "Menu hidden" would contradict itself.
  return hidden ? `S${start.slice(1)}` : joined('All tabs', start)
}

/** The tabs to hide once `tab` is switched over. A tab that is away for now keeps the viewer's choice. */
export function hiddenTabsAfter(tab: MenuTab, { menu, changes, tabs }: Omit<MenuSection, 'onChange'>): MenuTab[] {
  const shown = (each: MenuTab) => menu.tabs.includes(each)
  const isHidden = (each: MenuTab) =>
    tabs.includes(each) ? !shown(each) : (changes.hiddenTabs?.includes(each) ?? false)
  return MENU_TABS.filter(each => (each === tab ? shown(tab) : isHidden(each)))
}
