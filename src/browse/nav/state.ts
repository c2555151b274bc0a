// Where the viewer is in the browse screen. One function answers every move; it never touches focus.

import type { Menu, MenuTab } from '../../household/menu'
import type { CatalogKind, Playable, SeriesDetail, SeriesItem } from '../../live/records'
import type { ContentKey } from '../keys'
import type { LibraryMoves, OpenShelf } from '../library/openShelf'

/** Search has no tab: it is reached by its own button. */
export type Destination = MenuTab | 'search'

/** What lies over a destination. `from` is the tile that focus goes back to. */
export type Page = { from: ContentKey } & (
  | { kind: 'shelf'; shelf: OpenShelf }
  | { kind: 'movie'; item: Playable; adult: boolean }
  /** Its episodes come later, to whoever still holds the ticket. */
  | { kind: 'series'; series: SeriesItem; adult: boolean; detail: SeriesDetail | null; ticket: object }
  | { kind: 'season'; season: number }
)

export type BrowseNav = {
  /** Marked in the rail at once. */
  selectedTab: Destination
  /** Drawn a moment later: a newer press may overtake it. */
  shown: Destination
  railShown: boolean
  category: number
  /** The last one is in front. */
  pages: readonly Page[]
  /** The sort of favourites that the viewer chose to see; null until then. */
  segment: CatalogKind | null
  /** What was searched last; `number` tells two searches for the same words apart. */
  search: { query: string; number: number }
  /** The control that the open search sheet was opened from. */
  searchFrom: string | null
  /** One line under the header. */
  notice: string | null
}

export type NavAction =
  | { type: 'select-tab'; tab: MenuTab }
  | { type: 'show-tab'; tab: MenuTab }
  | { type: 'show-rail' | 'hide-rail' }
  | { type: 'select-category'; category: number }
  | { type: 'follow-channel'; category: number }
  | { type: 'follow-my-channel' }
  | { type: 'menu-changed'; menu: Menu; startChanged: boolean; focusInContent: boolean }
  | { type: 'open-page'; page: Page }
  | { type: 'close-page' }
  | { type: 'series-loaded'; ticket: object; detail: SeriesDetail }
  | { type: 'series-failed'; ticket: object; notice: string }
  /** The library lists its categories and titles in other places now. */
  | ({ type: 'library-moved' } & LibraryMoves)
  | { type: 'select-segment'; segment: CatalogKind }
  | { type: 'open-search'; from: string }
  | { type: 'close-search' }
  | { type: 'search'; query: string }

/** Nothing of the destination before stays. */
const ARRIVED = { pages: [], notice: null, searchFrom: null } satisfies Partial<BrowseNav>

export function firstNav(menu: Menu, category: number): BrowseNav {
  return {
    ...ARRIVED,
    selectedTab: menu.start,
    shown: menu.start,
    railShown: !menu.hidden,
    category,
    segment: null,
    search: { query: '', number: 0 },
  }
}

export function navAfter(nav: BrowseNav, action: NavAction): BrowseNav {
  switch (action.type) {
    case 'select-tab':
      return { ...nav, selectedTab: action.tab }
    case 'show-tab':
      // Another tab was pressed since: this one is no longer wanted.
      return action.tab === nav.selectedTab ? { ...nav, ...ARRIVED, shown: action.tab } : nav
    case 'show-rail':
      return nav.railShown ? nav : { ...nav, railShown: true }
    case 'hide-rail':
      return nav.railShown ? { ...nav, railShown: false } : nav
    case 'select-category':
      return action.category === nav.category ? nav : { ...nav, category: action.category }
    case 'follow-channel':
      return { ...nav, ...ARRIVED, selectedTab: 'live', shown: 'live', category: action.category }
    case 'follow-my-channel':
      return { ...nav, ...ARRIVED, selectedTab: 'my-channels', shown: 'my-channels' }
    case 'menu-changed': {
      const { menu, startChanged, focusInContent } = action
      const railShown = !(menu.hidden && focusInContent)
      const isGone = nav.selectedTab !== 'search' && !menu.tabs.includes(nav.selectedTab)
      if (!startChanged && !isGone) return { ...nav, railShown }
      return { ...nav, ...ARRIVED, selectedTab: menu.start, shown: menu.start, railShown }
    }
    case 'open-page':
      return { ...nav, pages: [...nav.pages, action.page], notice: null }
    case 'close-page':
      return { ...nav, pages: nav.pages.slice(0, -1) }
    case 'series-loaded': {
      const { ticket, detail } = action
      if (!hasTicket(nav, ticket)) return nav
      const pages = nav.pages.map(page =>
        page.kind === 'series' && page.ticket === ticket ? { ...page, detail } : page,
      )
      return { ...nav, pages }
    }
    case 'series-failed': {
      const { ticket, notice } = action
      if (!hasTicket(nav, ticket)) return nav
      return { ...nav, pages: nav.pages.filter(page => page.kind !== 'series' || page.ticket !== ticket), notice }
    }
    case 'library-moved': {
      const { keys, shelves } = action
      const isMoved = (page: Page) => keys.has(page.from) || (page.kind === 'shelf' && shelves.has(page.shelf))
      if (!nav.pages.some(isMoved)) return nav
      const pages = nav.pages.flatMap((page): Page[] => {
        const from = keys.get(page.from) ?? page.from
        if (page.kind !== 'shelf') return [{ ...page, from }]
        const shelf = shelves.has(page.shelf) ? shelves.get(page.shelf) : page.shelf
        return shelf ? [{ ...page, from, shelf }] : []
      })
      return { ...nav, pages }
    }
    case 'select-segment':
      return { ...nav, segment: action.segment }
    case 'open-search':
      return { ...nav, searchFrom: action.from }
    case 'close-search':
      return { ...nav, searchFrom: null }
    case 'search': {
      const search = { query: action.query, number: nav.search.number + 1 }
      return { ...nav, ...ARRIVED, selectedTab: 'search', shown: 'search', search }
    }
  }
}

/** The series page that asked is still open. */
export function hasTicket({ pages }: BrowseNav, ticket: object): boolean {
  return pages.some(page => page.kind === 'series' && page.ticket === ticket)
}

/** The rail already marks another destination than the one still drawn, which therefore takes no focus. */
export function isChanging(nav: BrowseNav): boolean {
  return nav.selectedTab !== nav.shown
}
