import type { Menu } from '../../household/menu'

/** Without favourites there is no tab for them, unless it is the only one. */
export function withoutFavoritesTab(menu: Menu): Menu {
  const tabs = menu.tabs.filter(tab => tab !== 'favorites')
  const [first] = tabs
  if (first === undefined || tabs.length === menu.tabs.length) return menu
  const start = menu.start === 'favorites' ? first : menu.start
  return { ...menu, tabs, start, hidden: menu.hidden && start !== 'home' }
}
