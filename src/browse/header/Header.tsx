// The row above everything: today's mark, the destinations, and the buttons beside the clock.

import { memo, type ReactNode, useMemo } from 'react'
import { type View as NativeView, StyleSheet, TVFocusGuideView, View } from 'react-native'
import type { MenuTab } from '../../household/menu'
import { BrandMark } from '../../ui/brand/BrandMark'
import { type HolidayMark, holidayMarks, regionOf } from '../../ui/brand/holidays'
import { u } from '../../ui/theme/layout'
import { useBrowseFocus, useFocusAt } from '../focus/context'
import { headerKey } from '../nav/back'
import type { Destination } from '../nav/state'
import { SCREEN_MARGIN } from '../sizes'
import { useToday } from '../useToday'
import { HeaderClock } from './HeaderClock'
import { NavRail } from './NavRail'

export type HeaderProps = {
  tab: Destination
  railShown: boolean
  tabs: readonly MenuTab[]
  start: MenuTab
  hidden: boolean
  onFocusTab(tab: MenuTab): void
  onPressTab(tab: MenuTab): void
  /** Search and settings, as far as the television has them. */
  buttons?: ReactNode
  /** Stands in the corner, after the clock. */
  profile: ReactNode
}

/** Focus enters the header at the selected tab, and leaves it only downwards. */
export const Header = memo(function Header(props: HeaderProps) {
  const { tab, railShown, tabs, start, hidden, onFocusTab, onPressTab, buttons, profile } = props
  const { model } = useBrowseFocus()
  // Another tab's node may stand under the key once focus has moved.
  const node = useFocusAt(() => (railShown ? model.node(headerKey(tab)) : undefined)) as NativeView | undefined
  return (
    <TVFocusGuideView trapFocusUp trapFocusLeft trapFocusRight destinations={node ? [node] : []} style={styles.header}>
      <View style={styles.side}>
        <TodaysMark />
      </View>
      {railShown && <NavRail tabs={tabs} active={tab} start={start} onFocusTab={onFocusTab} onPressTab={onPressTab} />}
      <View style={[styles.side, styles.right]}>
        {buttons}
        <HeaderClock paused={hidden} />
        {profile}
      </View>
    </TVFocusGuideView>
  )
})

function TodaysMark() {
  const day = useToday()
  const marks = useMemo<HolidayMark[]>(() => holidayMarks(new Date(day), REGION), [day])
  return (
    <BrandMark
      holidays={marks.map(mark => mark.icon).join(' ')}
      holidayName={marks.map(mark => mark.name).join(' and ')}
    />
  )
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
  header: {
    height: u(72),
    // Inside: of two regions above, the platform takes the one whose middle is nearer, and so the header must not be narrower
    // than the rows of the content.
    paddingRight: SCREEN_MARGIN,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: u(16),
  },
  // Both sides give way to a household with every tab: the mark is cut, the buttons never are.
  side: { width: u(420), flexShrink: 1 },
  right: { minWidth: u(384), flexDirection: 'row', alignItems: 'center', justifyContent: 'flex-end', gap: u(16) },
})
