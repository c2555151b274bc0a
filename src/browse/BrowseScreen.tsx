// The television's own screen. It lives under every player and sheet, so that whatever closes finds it as it was.

import {
  type Ref,
  startTransition,
  useEffect,
  useEffectEvent,
  useImperativeHandle,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react'
import { StyleSheet, TVFocusGuideView } from 'react-native'
import type { CatalogView } from '../catalog/view'
import { favoriteSourceKey } from '../household/favorites'
import type { Menu, MenuTab } from '../household/menu'
import { u } from '../ui/theme/layout'
import { useStableCallbacks } from '../ui/useStableCallbacks'
import { Backdrop, Content } from './Content'
import { type BrowseFocus, EntryGuide, FocusProvider } from './focus/context'
import { Header } from './header/Header'
import { HeaderButtons } from './header/HeaderButtons'
import { Notice } from './header/Notice'
import { ProfileButton } from './header/ProfileButton'
import {
  channelKey,
  contentKey,
  contentKeyOf,
  isChannelKey,
  isContentKey,
  MY_CHANNELS,
  myChannelKey,
  railKey,
} from './keys'
import { useLibrary } from './library/useLibrary'
import { usePrefetch } from './library/usePrefetch'
import { useSeason } from './library/useSeason'
import { categoryAfterRefresh } from './live/afterRefresh'
import { firstFilled } from './live/channelRows'
import { createGuidePlaces, GuidePlacesProvider } from './live/guide/place'
import { type BackMove, backFrom, closingMove } from './nav/back'
import { firstContentKey } from './nav/enter'
import { MenuKeyGate } from './nav/MenuKeyGate'
import { withoutFavoritesTab } from './nav/menuInUse'
import { type BrowseNav, isChanging, type NavAction } from './nav/state'
import { useEarlyDown } from './nav/useEarlyDown'
import { Preview } from './preview/Preview'
import { SearchLayer } from './search/SearchLayer'
import { SCREEN_MARGIN } from './sizes'
import { TitleScope } from './titles/TitleScope'
import type { CatalogBrowseHandle, CatalogBrowseProps } from './types'
import { useFocusModel } from './useFocusModel'
import { useNav } from './useNav'
import { usePages } from './usePages'

export function CatalogBrowse({ ref, ...props }: CatalogBrowseProps & { ref?: Ref<CatalogBrowseHandle> }) {
  const { catalog, covered, hidden, favorites } = props
  const focus = useFocusModel()
  const { model, mirror, memory } = focus
  const { nav, dispatch, openTab } = useNav(props.menu, firstFilled(catalog.categories('live')))
  const [synced, setSynced] = useState<string | null>(null)
  const armed = useSyncExternalStore(model.subscribe, model.armed)
  const changing = isChanging(nav)
  const [guidePlaces] = useState(createGuidePlaces)
  // Taking away the last favourite must not take the tab from under the viewer.
  const hasFavorites = favorites.length > 0 || nav.selectedTab === 'favorites' || nav.shown === 'favorites'
  const menu = useMemo(() => (hasFavorites ? props.menu : withoutFavoritesTab(props.menu)), [props.menu, hasFavorites])

  const { lookup, ...season } = useSeason(props.seasonal, props.metadata, nav.shown)
  const library = useLibrary(
    {
      ...season,
      catalog,
      source: props.source,
      covered,
      variant: props.profile ?? '',
      owner: `${favoriteSourceKey(props.source)} ${props.profile}`,
      returnKeys: nav.pages.map(({ from }) => from),
      shelf: nav.pages.find(page => page.kind === 'shelf')?.shelf ?? null,
      onMoved: moves => dispatch({ type: 'library-moved', ...moves }),
    },
    focus,
  )
  usePrefetch(library.view, mirror)
  const pages = usePages({ props, nav, library, focus, dispatch })

  /** Focus goes to the start tab, or under a hidden rail to the first thing there is. */
  function enterStart(): void {
    const key = menu.hidden ? firstContentKey(menu.start, props, library) : null
    if (key === null) dispatch({ type: 'show-rail' })
    model.arm(key === null ? railKey(menu.start) : contentKey(key))
  }

  /** Makes the playing channel the place to come back to in its list. */
  function followChannel(list: number, key: string, move: NavAction, armFocus: boolean): void {
    memory.lastChannels.set(list, key)
    memory.lastContent = key
    mirror.set(contentKey(key))
    const follow = () => {
      setSynced(key)
      dispatch(move)
    }
    if (armFocus) {
      follow()
      model.arm(contentKey(key))
    } else {
      // Under the full screen's picture, which must not wait for lists that nobody sees.
      startTransition(follow)
    }
  }

  useCover(focus, covered, () => setSynced(null))
  useFollowCategories(catalog, nav, category => {
    // Its places are those of other categories now. My Channels has a list of its own.
    for (const list of memory.lastChannels.keys()) if (list !== MY_CHANNELS) memory.lastChannels.delete(list)
    dispatch({ type: 'select-category', category })
  })
  useMenuChanges(menu, ({ startChanged, from }) => {
    const focused = mirror.get()
    // A heart pressed somewhere may bring or take the start tab. That moves only a viewer who is still at the start.
    const moves =
      startChanged && (menu.start !== 'favorites' && from !== 'favorites' ? true : focused === railKey(from))
    const isGone = nav.selectedTab !== 'search' && !menu.tabs.includes(nav.selectedTab)
    dispatch({ type: 'menu-changed', menu, startChanged: moves, focusInContent: isContentKey(focused) })
    if ((moves || isGone) && !covered) enterStart()
  })
  // Without a rail nothing else would bring the first focus.
  // biome-ignore lint/correctness/useExhaustiveDependencies: only when the screen first shows.
  useEffect(() => {
    if (menu.hidden) enterStart()
  }, [])
  // What focus is being brought to may only now have been drawn, or be allowed to take it.
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of them can let the node take focus.
  useLayoutEffect(model.askAgain, [nav.shown, nav.category, nav.railShown, nav.pages, nav.searchFrom, covered])
  const hidesRail = menu.hidden && nav.railShown
  useEffect(() => {
    if (!hidesRail) return undefined
    const hide = () => {
      if (isContentKey(mirror.get())) dispatch({ type: 'hide-rail' })
    }
    return mirror.subscribe(hide)
  }, [hidesRail, mirror, dispatch])
  const shownPages = nav.pages.length
  useLayoutEffect(() => {
    // Lists of channels tell more themselves.
    const isList = nav.shown === 'live' || nav.shown === 'my-channels'
    if (!isList || shownPages > 0) focus.describe({ shown: nav.shown, hasPage: shownPages > 0 })
  }, [focus, nav.shown, shownPages])
  useEarlyDown(focus, changing, covered)

  const calls = useStableCallbacks({
    focusTab: (tab: MenuTab) => model.seen(railKey(tab)),
    pressTab(tab: MenuTab) {
      if (!covered) openTab(tab)
    },
    selectCategory: (category: number) => dispatch({ type: 'select-category', category }),
    openSettings: () => props.onOpenSettings(),
    openProfiles: () => props.onOpenProfiles(),
    openSearch() {
      if (!covered) pages.openSearch()
    },
    back(move: BackMove) {
      if (move === 'leave') {
        props.onLeave()
      } else if (move === 'go-to-start') {
        openTab(menu.start)
        model.arm(railKey(menu.start))
      } else {
        if (move.action) dispatch(move.action)
        model.arm(move.focus)
      }
    },
  })

  useImperativeHandle(ref, () => ({
    back() {
      if (guidePlaces.backToNow()) return
      const focused = model.armed() ?? mirror.get()
      calls.back(backFrom({ nav, start: menu.start, focused, inChannels: isChannelKey(focused) }))
    },
    closeSubpage() {
      if (guidePlaces.backToNow()) return true
      const move = closingMove(nav)
      if (move) calls.back(move)
      return move !== null
    },
    syncLiveChannel(category, position, armFocus = false) {
      if (category < 0 || position < 0) return
      followChannel(category, channelKey(category, position), { type: 'follow-channel', category }, armFocus)
    },
    syncMyChannel(channelId, armFocus = false) {
      // A channel that has left the lineup plays its film to the end, but has no row to go to.
      if (!props.myChannels?.channels.some(({ id }) => id === channelId)) return
      followChannel(MY_CHANNELS, myChannelKey(channelId), { type: 'follow-my-channel' }, armFocus)
    },
    hold() {
      const key = memory.lastContent && contentKey(memory.lastContent)
      if (key && model.has(key)) model.arm(key)
    },
  }))

  // Made once, or the header would be drawn with every step of the focus.
  const [headerButtons] = useState(() => (
    <HeaderButtons onSearch={calls.openSearch} onOpenSettings={calls.openSettings} />
  ))
  const profileButton = useMemo(
    () => <ProfileButton name={props.profile} colour={props.profileColour} onPress={calls.openProfiles} />,
    [props.profile, props.profileColour, calls],
  )
  const content = {
    props,
    nav,
    dispatch,
    library,
    pages,
    synced,
    armed: contentKeyOf(armed),
    focusItem: focus.focusItem,
    selectCategory: calls.selectCategory,
  }
  const searching = nav.searchFrom !== null
  const atStart = nav.railShown && !covered && !searching && nav.selectedTab === menu.start && shownPages === 0
  const notice = nav.notice ?? (nav.shown === 'my-channels' ? (props.myChannels?.notice ?? null) : null)
  return (
    <FocusProvider focus={focus}>
      <TitleScope
        nav={nav}
        library={library}
        focus={focus}
        lookup={lookup}
        mediaTitles={props.mediaTitles}
        covered={covered}
      >
        <MenuKeyGate atStart={atStart} start={menu.start} />
        <Backdrop {...content} />
        <TVFocusGuideView focusable={!covered && !searching} style={styles.screen}>
          <Header
            tab={nav.selectedTab}
            railShown={nav.railShown}
            tabs={menu.tabs}
            start={menu.start}
            hidden={hidden}
            onFocusTab={calls.focusTab}
            onPressTab={calls.pressTab}
            buttons={headerButtons}
            profile={profileButton}
          />
          {notice !== null && <Notice text={notice} />}
          {/* Nothing lies to its right but the header, which is as wide as the screen: Right moves a guide or ends a row. */}
          <EntryGuide which="content" closed={changing} trapFocusRight style={styles.content}>
            <GuidePlacesProvider value={guidePlaces}>
              <Content {...content} />
            </GuidePlacesProvider>
          </EntryGuide>
        </TVFocusGuideView>
        <Preview props={props} nav={nav} />
        {searching && (
          <SearchLayer
            props={props}
            lastQuery={nav.search.query}
            pages={pages}
            onClose={() => calls.back(closingMove(nav) ?? 'go-to-start')}
          />
        )}
      </TitleScope>
    </FocusProvider>
  )
}

/** While something covers the screen it takes no focus; afterwards focus returns to where it was. */
function useCover({ model, mirror }: BrowseFocus, covered: boolean, onUncovered: () => void): void {
  const was = useRef(covered)
  useLayoutEffect(() => {
    model.setCovered(covered)
    const uncovered = was.current && !covered
    was.current = covered
    if (!uncovered) return
    const key = mirror.get()
    if (key) model.arm(key)
    onUncovered()
  })
}

/** While the viewer is elsewhere a refresh may list Live TV's categories in other places. Live TV itself looks after more. */
function useFollowCategories(catalog: CatalogView, nav: BrowseNav, select: (category: number) => void): void {
  const before = useRef(catalog)
  const follow = useEffectEvent((old: CatalogView) => {
    if (old === catalog || nav.shown === 'live') return
    const next = categoryAfterRefresh(old.categories('live'), catalog.categories('live'), nav.category)
    if (next !== nav.category) select(next)
  })
  useEffect(() => {
    const old = before.current
    before.current = catalog
    follow(old)
  }, [catalog])
}

/** Calls back when the operator or the viewer changed the menu, not when an equal one came. */
function useMenuChanges(menu: Menu, onChange: (change: { startChanged: boolean; from: MenuTab }) => void): void {
  const { tabs, start, hidden } = menu
  const summary = `${tabs.join(' ')}|${start}|${hidden}`
  const last = useRef({ summary, start })
  useEffect(() => {
    if (last.current.summary === summary) return
    const from = last.current.start
    last.current = { summary, start }
    onChange({ startChanged: from !== start, from })
  })
}

const styles = StyleSheet.create({
  screen: { flex: 1, paddingTop: u(22), paddingLeft: SCREEN_MARGIN },
  content: { flex: 1, marginTop: u(16) },
})
