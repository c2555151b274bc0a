/*
 * Follows the state of the browse screen through chains of actions and checks where Back leads
 * from it. States come from folding actions with `navAfter` over a first state on the home tab,
 * and Back is then read from the result by `backFrom` or `closingMove`. Further cases cover what
 * may close, move or fill open pages, and what happens when the menu changes under the shown tab.
 */
import { expect, test } from 'vitest'
import { memoryCatalogView } from '../../catalog/memoryView'
import type { MenuTab } from '../../household/menu'
import { plainLibrary } from '../library/library'
import { backFrom, closingMove } from './back'
import { withoutFavoritesTab } from './menuInUse'
import { type BrowseNav, firstNav, type NavAction, navAfter, type Page } from './state'

const menu = { tabs: ['home', 'live'] as MenuTab[], start: 'home' as const, hidden: false, canChange: true }
/**
 * The 3 is the live category, which is why Back from a channel leads to `live-category-3`.
 */
const onHome = firstNav(menu, 3)
const onLive: BrowseNav = { ...onHome, selectedTab: 'live', shown: 'live' }

// Cases without `nav` start on the live tab, and those without `inChannels` have focus outside the
// channels. The start is home throughout, so the same press on the rail leads to home from live
// and out of the app from home.
test.each([
  { from: 'a channel', focused: 'item:live-3-9', inChannels: true, move: { focus: 'item:live-category-3' } },
  {
    from: 'a category',
    focused: 'item:live-category-3',
    move: { action: { type: 'show-rail' }, focus: 'rail:live' },
  },
  { from: 'another tab than the first', focused: 'rail:live', move: 'go-to-start' },
  { from: 'the first tab', focused: 'rail:home', nav: onHome, move: 'leave' },
  {
    from: 'a screen whose rail is hidden',
    focused: 'rail:live',
    nav: { ...onLive, railShown: false },
    move: { action: { type: 'show-rail' }, focus: 'rail:live' },
  },
  {
    from: 'a search result',
    focused: 'item:search-live-a',
    nav: navAfter(onLive, { type: 'search', query: 'harbor' }),
    move: { action: { type: 'show-rail' }, focus: 'search' },
  },
])('Back from $from', ({ focused, inChannels = false, nav = onLive, move }) => {
  expect(backFrom({ nav, start: 'home', focused, inChannels })).toEqual(move)
})

const after = (...actions: NavAction[]) => actions.reduce(navAfter, onHome)
const film = { kind: 'movie', item: { name: 'Harbor', descriptor: { url: 'harbor' } }, adult: false } as const
const openFilm: NavAction = { type: 'open-page', page: { ...film, from: 'shelf-40' } }
/**
 * A ticket is compared as an object: another `{}` is another ticket, though it looks the same.
 */
const ticket = {}
const seriesPage: Page = {
  kind: 'series',
  series: { name: 'A', seriesId: 'a' },
  adult: false,
  detail: null,
  ticket,
  from: 'series-2-1',
}
const openSeries: NavAction = { type: 'open-page', page: seriesPage }
const openSeason: NavAction = { type: 'open-page', page: { kind: 'season', season: 22, from: 'season-22' } }

test('Back closes one thing at a time, from the top', () => {
  let nav = after(openSeries, openSeason, { type: 'open-search', from: 'search' })
  const ways: unknown[] = []
  // Applies each move before asking for the next. The loop ends when nothing is open; the check
  // for an object is there because a move may also be a plain word.
  for (let move = closingMove(nav); move !== null && typeof move === 'object'; move = closingMove(nav)) {
    ways.push(move.focus)
    if (move.action) nav = navAfter(nav, move.action)
  }
  // Search lies over the pages and its key is used as it is. The pages follow from the last opened
  // to the first, their keys prefixed with `item:`.
  expect(ways).toEqual(['search', 'item:season-22', 'item:series-2-1'])
})

// Each action starts with a film page open. The menu keeps its tabs in the last case; that its
// start changed is enough to close the page.
test.each<NavAction>([
  { type: 'search', query: 'harbor' },
  { type: 'follow-channel', category: 1 },
  { type: 'show-tab', tab: 'home' },
  { type: 'menu-changed', menu, startChanged: true, focusInContent: true },
])('nothing stays open over the destination that comes with $type', action => {
  expect(navAfter(after(openFilm), action).pages).toEqual([])
})

test('episodes that come for a page that is gone change nothing', () => {
  const detail = { name: 'A', seasons: [] }
  // The same series opened again, but under a new ticket.
  const openAgain: NavAction = { type: 'open-page', page: { ...seriesPage, ticket: {} } }
  const gone = after(openSeries, { type: 'close-page' }, openAgain)
  // The late answer carries the old ticket, so the very same state must come back, with the
  // reopened page untouched. The last check shows that the answer does fill a page whose ticket it
  // carries.
  expect(navAfter(gone, { type: 'series-loaded', ticket, detail })).toBe(gone)
  expect(navAfter(gone, { type: 'series-failed', ticket, notice: 'No' })).toBe(gone)
  expect(navAfter(after(openSeries), { type: 'series-loaded', ticket, detail }).pages).toMatchObject([{ detail }])
})

test('a page leads back to its tile after the tile has moved', () => {
  // `keys` maps old tile keys to new ones, and the open page's `from` is rewritten with it.
  const nav = after(openFilm, { type: 'library-moved', keys: new Map([['shelf-40', 'shelf-41']]), shelves: new Map() })
  expect(closingMove(nav)).toMatchObject({ focus: 'item:shelf-41' })
})

test('a page whose shelf was locked closes under the film that was opened from it', () => {
  const library = plainLibrary(memoryCatalogView({ live: [], vod: [], series: [] }))
  const shelf = { library, source: { kind: 'demo' }, destination: 'movies', row: 3 } as const
  const nav = after({ type: 'open-page', page: { kind: 'shelf', shelf, from: 'movies-3-more' } }, openFilm, {
    type: 'library-moved',
    keys: new Map([['shelf-40', 'movies-0-0']]),
    shelves: new Map([[shelf, null]]),
  })
  expect(nav.pages).toMatchObject([{ kind: 'movie', from: 'movies-0-0' }])
})

// The last action stands for the live tab's content being ready after home was pressed. It must
// not bring live back.
test('a tab pressed later overtakes the one whose content is still being drawn', () => {
  const nav = after(
    { type: 'select-tab', tab: 'live' },
    { type: 'select-tab', tab: 'home' },
    { type: 'show-tab', tab: 'live' },
  )
  expect(nav).toMatchObject({ selectedTab: 'home', shown: 'home' })
})

test('a menu that loses the shown tab goes to its start, and any other change stays', () => {
  const change = { type: 'menu-changed', startChanged: false, focusInContent: false } as const
  expect(navAfter(onLive, { ...change, menu })).toEqual(onLive)
  expect(navAfter(onLive, { ...change, menu: { ...menu, tabs: ['home'] } })).toMatchObject({ shown: 'home' })
})

test('the tab of favourites goes with the last of them, unless it is the only one', () => {
  const tabs: MenuTab[] = ['home', 'live', 'favorites']
  // Favourites was the start of a hidden menu. With it gone the start falls to home, and the menu
  // shows again.
  expect(withoutFavoritesTab({ ...menu, tabs, start: 'favorites', hidden: true })).toMatchObject({
    tabs: ['home', 'live'],
    start: 'home',
    hidden: false,
  })
  const only = { ...menu, tabs: ['favorites'] as MenuTab[], start: 'favorites' as const }
  // Both a menu with no other tab and one without favourites come back as the same object, so
  // nothing counts as changed.
  expect(withoutFavoritesTab(only)).toBe(only)
  expect(withoutFavoritesTab(menu)).toBe(menu)
})
