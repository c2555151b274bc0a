/*
 * Draws the row of menu tabs, marking the active destination and the tab that has the focus. Two
 * signals drive the look: the focus key from the focus context, and a hold shared by the tabs of
 * one rail, which lets go a turn later than the focus does. A tab takes the hold on focus and
 * drops it on blur, and the accent colour shows while both signals agree.
 */
import { memo, useState, useSyncExternalStore } from 'react'
import { StyleSheet, View } from 'react-native'
import { MENU_TABS, type MenuTab, TAB_LABELS } from '../../household/menu'
import { GlassBar } from '../../ui/glass/GlassBar'
import { GlassPressable } from '../../ui/glass/GlassPressable'
import { useBrand } from '../../ui/theme/BrandContext'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import { useFocusAt, useRegistered } from '../focus/context'
import { isRailKey, railKey } from '../keys'
import type { Destination } from '../nav/state'
import { createRailHold, type RailHold } from './railHold'

type Props = {
  tabs: readonly MenuTab[]
  active: Destination
  start: MenuTab
  onFocusTab(tab: MenuTab): void
  onPressTab(tab: MenuTab): void
}

/**
 * The order on screen comes from MENU_TABS; the tabs prop decides membership alone, so its own
 * order has no effect.
 */
export const NavRail = memo(function NavRail({ tabs, active, start, onFocusTab, onPressTab }: Props) {
  // createRailHold is passed uncalled, so React runs it as the initializer and the same hold lasts
  // as long as this rail is mounted.
  const [hold] = useState(createRailHold)
  // The start tab asks for the preferred focus just while nothing has it, so a later render
  // doesn't ask for it again.
  const nothingFocused = useFocusAt(key => key === null)
  return (
    <GlassBar glass style={styles.rail}>
      {MENU_TABS.filter(id => tabs.includes(id)).map(id => (
        <RailTab
          key={id}
          id={id}
          label={TAB_LABELS[id]}
          active={id === active}
          preferred={nothingFocused && id === start}
          hold={hold}
          onFocusTab={onFocusTab}
          onPressTab={onPressTab}
        />
      ))}
    </GlassBar>
  )
})

type TabProps = {
  id: MenuTab
  label: string
  active: boolean
  preferred: boolean
  hold: RailHold
  onFocusTab(tab: MenuTab): void
  onPressTab(tab: MenuTab): void
}

const RailTab = memo(function RailTab({ id, label, active, preferred, hold, onFocusTab, onPressTab }: TabProps) {
  const sheet = useStyles()
  const { accent } = useBrand()
  const focus = useFocusAt(key => (isRailKey(key) ? (key === railKey(id) ? 'here' : 'other') : 'none'))
  // The snapshot is a plain string, so a tab re-renders from the hold just when its own answer
  // changes. With home active and live holding, live reads 'here', home reads 'other' and the
  // remaining tabs read 'none'.
  const held = useSyncExternalStore(hold.subscribe, () => {
    const holder = hold.get()
    return holder === id ? 'here' : holder !== null && active ? 'other' : 'none'
  })
  // With home active and the focus on live, both tabs are highlighted: home's pill turns accent
  // and live gets the ring.
  const highlighted = focus !== 'none' && held !== 'none'
  // Once the focus is on the rail, the active tab is lit only if it is the focused one. On an
  // active tab the ink label colour comes last in the style list and wins over the lit one.
  const lit = focus === 'here' || (focus === 'none' && active)
  return (
    <GlassPressable
      ref={useRegistered(railKey(id))}
      accessibilityLabel={label}
      hasTVPreferredFocus={preferred}
      tone="plain"
      style={styles.tab}
      onFocus={() => {
        // Taking the hold also cancels the release that the previous tab's blur has scheduled.
        hold.take(id)
        onFocusTab(id)
      }}
      onBlur={() => hold.drop(id)}
      onPress={() => onPressTab(id)}
    >
      {active && <View style={[styles.pill, highlighted ? { backgroundColor: accent } : sheet.restPill]} />}
      {highlighted && held === 'here' && <View style={[styles.pill, styles.ring, { borderColor: accent }]} />}
      <BrandText style={[sheet.label, lit && sheet.litLabel, active && sheet.activeLabel]}>{label}</BrandText>
    </GlassPressable>
  )
})

const styles = StyleSheet.create({
  rail: { flexDirection: 'row', gap: u(4), padding: u(8), borderRadius: u(44) },
  tab: { paddingVertical: u(14), paddingHorizontal: u(28), borderRadius: u(36) },
  pill: { position: 'absolute', top: 0, right: 0, bottom: 0, left: 0, borderRadius: u(36) },
  ring: { borderWidth: u(3) },
})

const useStyles = themedStyles(palette =>
  StyleSheet.create({
    restPill: { backgroundColor: palette.ivory },
    label: { color: palette.text, fontFamily: font.semi, fontSize: u(24), lineHeight: u(32) },
    litLabel: { color: palette.ivory },
    activeLabel: { color: palette.ink },
  }),
)
