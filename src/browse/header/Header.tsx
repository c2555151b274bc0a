// The row above everything: today's mark, the destinations, and the buttons beside the clock.

import { memo, type ReactNode, useEffect, useMemo, useState } from 'react'
import { type View as NativeView, StyleSheet, TVFocusGuideView, View } from 'react-native'
import type { MenuTab } from '../../household/menu'
import { BrandMark } from '../../ui/brand/BrandMark'
import { type HolidayMark, holidayMarks, regionOf } from '../../ui/brand/holidays'
import { u } from '../../ui/theme/layout'
import { useBrowseFocus, useFocusAt } from '../focus/context'
import { railKey } from '../keys'
import { SCREEN_MARGIN } from '../sizes'
import { HeaderClock } from './HeaderClock'
import { NavRail } from './NavRail'

export type HeaderProps = {
  tab: MenuTab
  railShown: boolean
  tabs: readonly MenuTab[]
  start: MenuTab
  hidden: boolean
  onFocusTab(tab: MenuTab): void
  onPressTab(tab: MenuTab): void
  /** Search, settings and profile, as far as the television has them. */
  buttons?: ReactNode
}

/** Focus enters the header at the selected tab, and leaves it only downwards. */
export const Header = memo(function Header(props: HeaderProps) {
  const { tab, railShown, tabs, start, hidden, onFocusTab, onPressTab, buttons } = props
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
        {buttons}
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
    marginRight: SCREEN_MARGIN,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
  },
  side: { width: u(420) },
  right: { flexDirection: 'row', alignItems: 'center', justifyContent: 'flex-end', gap: u(16) },
})
