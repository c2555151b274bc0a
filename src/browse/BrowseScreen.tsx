// The television's own screen. It lives under every player and sheet, so that whatever closes finds it as it was.

import {
  memo,
  type Ref,
  startTransition,
  useEffect,
  useImperativeHandle,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react'
import { type View as NativeView, StyleSheet, TVFocusGuideView, View } from 'react-native'
import type { Menu, MenuTab } from '../household/menu'
import { BrandMark } from '../ui/brand/BrandMark'
import { type HolidayMark, holidayMarks, regionOf } from '../ui/brand/holidays'
import { u } from '../ui/theme/layout'
import { useStableCallbacks } from '../ui/useStableCallbacks'
import { LiveBackdrop } from './backdrop/Backdrops'
import { type BrowseFocus, EntryGuide, FocusProvider, useBrowseFocus, useFocusAt } from './focus/context'
import { HeaderClock } from './header/HeaderClock'
import { NavRail } from './header/NavRail'
import { channelKey, contentKey, contentKeyOf, isChannelKey, isContentKey, liveCategoryKey, railKey } from './keys'
import { firstFilled } from './live/channelRows'
import { LiveDestination } from './live/LiveDestination'
import { backFrom } from './nav/back'
import { MenuKeyGate } from './nav/MenuKeyGate'
import { isChanging } from './nav/state'
import { FloatingPreview } from './preview/FloatingPreview'
import { SCREEN_MARGIN } from './sizes'
import type { CatalogBrowseHandle, CatalogBrowseProps } from './types'
import { useFocusModel } from './useFocusModel'
import { useNav } from './useNav'

export function CatalogBrowse({ ref, ...props }: CatalogBrowseProps & { ref?: Ref<CatalogBrowseHandle> }) {
  const { catalog, menu, covered, hidden, preview } = props
  const focus = useFocusModel()
  const { model, mirror, memory } = focus
  const { nav, dispatch, openTab } = useNav(menu, firstFilled(catalog.categories('live')))
  const [synced, setSynced] = useState<string | null>(null)
  const armed = useSyncExternalStore(model.subscribe, model.armed)
  const changing = isChanging(nav)

  /** Focus goes to the start tab, or under a hidden rail to the first thing there is. */
  function enterStart(): void {
    const categories = catalog.categories('live')
    if (menu.hidden && categories.some(({ size }) => size > 0)) {
      model.arm(contentKey(liveCategoryKey(firstFilled(categories))))
      return
    }
    dispatch({ type: 'show-rail' })
    model.arm(railKey(menu.start))
  }

  useCover(focus, covered, () => setSynced(null))
  useMenuChanges(menu, change => {
    dispatch({ type: 'menu-changed', menu, ...change, focusInContent: isContentKey(mirror.get()) })
    if (change.startChanged && !covered) enterStart()
  })
  // Without a rail nothing else would bring the first focus.
  // biome-ignore lint/correctness/useExhaustiveDependencies: only when the screen first shows.
  useEffect(() => {
    if (menu.hidden) enterStart()
  }, [])
  // What focus is being brought to may only now have been drawn, or be allowed to take it.
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of them can let the node take focus.
  useLayoutEffect(model.askAgain, [nav.shown, nav.category, nav.railShown, covered])

  const calls = useStableCallbacks({
    focusItem(key: string) {
      if (!model.seen(contentKey(key))) return false
      memory.lastContent = key
      if (menu.hidden) dispatch({ type: 'hide-rail' })
      return true
    },
    focusTab: (tab: MenuTab) => model.seen(railKey(tab)),
    pressTab(tab: MenuTab) {
      if (!covered) openTab(tab)
    },
    selectCategory: (category: number) => dispatch({ type: 'select-category', category }),
  })

  useImperativeHandle(ref, () => ({
    back() {
      const focused = model.armed() ?? mirror.get()
      const move = backFrom({ nav, start: menu.start, focused, inChannels: isChannelKey(focused) })
      if (move.type === 'leave') {
        props.onLeave()
        return
      }
      if (move.type === 'go-to-start') {
        openTab(menu.start)
        model.arm(railKey(menu.start))
        return
      }
      if (move.showRail) dispatch({ type: 'show-rail' })
      model.arm(move.key)
    },
    // No page or sheet opens over the lists yet.
    closeSubpage: () => false,
    syncLiveChannel(category, position, armFocus = false) {
      if (category < 0 || position < 0) return
      const key = channelKey(category, position)
      memory.lastChannels.set(category, key)
      memory.lastContent = key
      mirror.set(contentKey(key))
      const follow = () => {
        setSynced(key)
        dispatch({ type: 'follow-channel', category })
      }
      if (!armFocus) {
        // Under the full screen's picture, which must not wait for lists that nobody sees.
        startTransition(follow)
        return
      }
      follow()
      model.arm(contentKey(key))
    },
    hold() {
      const key = memory.lastContent && contentKey(memory.lastContent)
      if (key && model.has(key)) model.arm(key)
    },
  }))

  return (
    <FocusProvider focus={focus}>
      <MenuKeyGate atStart={nav.railShown && !covered && nav.selectedTab === menu.start} start={menu.start} />
      <LiveBackdrop previewing={preview !== null} />
      <TVFocusGuideView focusable={!covered} style={styles.screen}>
        <Header
          tab={nav.selectedTab}
          railShown={nav.railShown}
          tabs={menu.tabs}
          start={menu.start}
          hidden={hidden}
          onFocusTab={calls.focusTab}
          onPressTab={calls.pressTab}
        />
        <EntryGuide which="content" closed={changing} style={styles.content}>
          {nav.shown === 'live' && (
            <LiveDestination
              {...props}
              category={nav.category}
              onSelectCategory={calls.selectCategory}
              synced={synced}
              armed={contentKeyOf(armed)}
              focusItem={calls.focusItem}
            />
          )}
        </EntryGuide>
      </TVFocusGuideView>
      {preview && (
        <FloatingPreview
          name={preview.name}
          live={preview.kind === 'live'}
          waiting={props.previewWaiting}
          down={props.previewDown}
          hidden={covered}
          unsupported={props.previewUnsupported}
          onFrame={props.onPreviewFrame}
        />
      )}
    </FocusProvider>
  )
}

type HeaderProps = {
  tab: MenuTab
  railShown: boolean
  tabs: readonly MenuTab[]
  start: MenuTab
  hidden: boolean
  onFocusTab(tab: MenuTab): void
  onPressTab(tab: MenuTab): void
}

/** Focus enters the header at the selected tab, and leaves it only downwards. */
const Header = memo(function Header({ tab, railShown, tabs, start, hidden, onFocusTab, onPressTab }: HeaderProps) {
  const { model } = useBrowseFocus()
  // Another tab's node may stand under the key once focus has moved.
  const node = useFocusAt(() => model.node(railKey(tab))) as NativeView | undefined
  return (
    <TVFocusGuideView trapFocusUp trapFocusLeft trapFocusRight destinations={node ? [node] : []} style={styles.header}>
      <View style={styles.side}>
        <TodaysMark />
      </View>
      {railShown && <NavRail tabs={tabs} active={tab} start={start} onFocusTab={onFocusTab} onPressTab={onPressTab} />}
      <View style={[styles.side, styles.right]}>
        <HeaderClock paused={hidden} />
      </View>
    </TVFocusGuideView>
  )
})

function TodaysMark() {
  // Televisions run over midnight.
  const [day, setDay] = useState(today)
  useEffect(() => {
    const timer = setInterval(() => setDay(today()), 60_000)
    return () => clearInterval(timer)
  }, [])
  const marks = useMemo<HolidayMark[]>(() => holidayMarks(new Date(day), REGION), [day])
  return (
    <BrandMark
      holidays={marks.map(mark => mark.icon).join(' ')}
      holidayName={marks.map(mark => mark.name).join(' and ')}
    />
  )
}

/** The start of the local day. */
function today(): number {
  return new Date().setHours(0, 0, 0, 0)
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

/** Calls back when the operator or the viewer changed the menu, not when an equal one came. */
function useMenuChanges(menu: Menu, onChange: (change: { startChanged: boolean }) => void): void {
  const { tabs, start, hidden } = menu
  const summary = `${tabs.join(' ')}|${start}|${hidden}`
  const last = useRef({ summary, start })
  useEffect(() => {
    if (last.current.summary === summary) return
    const startChanged = last.current.start !== start
    last.current = { summary, start }
    onChange({ startChanged })
  })
}

const REGION = regionOf(localeTag())

function localeTag(): string | undefined {
  try {
    return Intl.DateTimeFormat().resolvedOptions().locale
  } catch {
    return undefined
  }
}

const styles = StyleSheet.create({
  screen: { flex: 1, paddingTop: u(22), paddingLeft: SCREEN_MARGIN },
  header: {
    height: u(72),
    marginRight: SCREEN_MARGIN,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
  },
  side: { width: u(420) },
  right: { alignItems: 'flex-end' },
  content: { flex: 1, marginTop: u(16) },
})
