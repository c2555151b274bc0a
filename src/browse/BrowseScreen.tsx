// The television's own screen. It lives under every player and sheet, so that whatever closes finds it as it was.

import {
  type Ref,
  startTransition,
  useEffect,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react'
import { StyleSheet, TVFocusGuideView } from 'react-native'
import type { Menu, MenuTab } from '../household/menu'
import { u } from '../ui/theme/layout'
import { useStableCallbacks } from '../ui/useStableCallbacks'
import { Backdrop, Content } from './Content'
import { type BrowseFocus, EntryGuide, FocusProvider } from './focus/context'
import { Header } from './header/Header'
import { SettingsButton } from './header/SettingsButton'
import {
  channelKey,
  contentKey,
  contentKeyOf,
  isChannelKey,
  isContentKey,
  liveCategoryKey,
  MY_CHANNELS,
  myChannelKey,
  railKey,
} from './keys'
import { firstFilled } from './live/channelRows'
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
    const [myChannel] = (menu.start === 'my-channels' && props.myChannels?.channels) || []
    if (menu.hidden && myChannel) {
      model.arm(contentKey(myChannelKey(myChannel.id)))
      return
    }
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
    openSettings: () => props.onOpenSettings(),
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
    syncMyChannel(channelId, armFocus = false) {
      const key = myChannelKey(channelId)
      memory.lastChannels.set(MY_CHANNELS, key)
      memory.lastContent = key
      mirror.set(contentKey(key))
      const follow = () => {
        setSynced(key)
        dispatch({ type: 'follow-my-channel' })
      }
      if (!armFocus) {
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

  // Made once, or the header would be drawn with every step of the focus.
  const [headerButtons] = useState(() => <SettingsButton onPress={calls.openSettings} />)
  const content = {
    props,
    nav,
    synced,
    armed: contentKeyOf(armed),
    focusItem: calls.focusItem,
    selectCategory: calls.selectCategory,
  }
  return (
    <FocusProvider focus={focus}>
      <MenuKeyGate atStart={nav.railShown && !covered && nav.selectedTab === menu.start} start={menu.start} />
      <Backdrop {...content} />
      <TVFocusGuideView focusable={!covered} style={styles.screen}>
        <Header
          tab={nav.selectedTab}
          railShown={nav.railShown}
          tabs={menu.tabs}
          start={menu.start}
          hidden={hidden}
          onFocusTab={calls.focusTab}
          onPressTab={calls.pressTab}
          buttons={headerButtons}
        />
        <EntryGuide which="content" closed={changing} style={styles.content}>
          <Content {...content} />
        </EntryGuide>
      </TVFocusGuideView>
      {preview && (
        <FloatingPreview
          name={preview.name}
          live={preview.kind === 'live'}
          waiting={props.previewWaiting}
          down={props.previewDown}
          hidden={covered}
          card={props.previewCard}
          unsupported={props.previewUnsupported}
          onFrame={props.onPreviewFrame}
        />
      )}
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

const styles = StyleSheet.create({
  screen: { flex: 1, paddingTop: u(22), paddingLeft: SCREEN_MARGIN },
  content: { flex: 1, marginTop: u(16) },
})
