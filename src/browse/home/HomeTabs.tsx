/*
 * Draws the tab titles above Home's shelf with a glass lens on the active one. Focusing a tab
 * reports its index, and the parent decides which tab becomes active. Pressing matters just on the
 * recent tab, where a first press asks and a second clears the history.
 */
import { memo, useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { GlassLens } from '../../ui/glass/GlassLens'
import { useLensFrames } from '../../ui/glass/lensFrames'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import { useFocusAt, useRegistered } from '../focus/context'
import { contentKey } from '../keys'
import { type HomeTab, homeTabKey, RECENT_PREFIX } from './homeRows'

type Props = {
  tabs: readonly HomeTab[]
  active: number
  onFocusTab(index: number): void
  onClearHistory?: (() => void) | undefined
}

/** The shelf below follows the focus along these. */
export const HomeTabs = memo(function HomeTabs({ tabs, active, onFocusTab, onClearHistory }: Props) {
  const { frames, track } = useLensFrames()
  // True while the focus is on any of the tabs. The literal has to match the start of what
  // contentKey makes from homeTabKey, or the lens never counts as focused.
  const focused = useFocusAt(key => key?.startsWith('item:home-tab-') === true)
  // One flag serves the whole row, since a single tab can clear and leaving a tab resets it.
  const [asking, setAsking] = useState(false)
  // The same key names the measured frame and the lens position, so the lens follows the active
  // index.
  const at = homeTabKey(active)
  return (
    <View style={styles.tabs}>
      <GlassLens frame={frames[at]} at={at} focused={focused} />
      {tabs.map(({ title, prefix }, index) => {
        // Without a handler the recent tab behaves like the others, and a press on it does
        // nothing.
        const clears = prefix === RECENT_PREFIX && onClearHistory !== undefined
        return (
          <Tab
            key={prefix}
            index={index}
            label={clears && asking ? 'Clear History?' : title}
            active={index === active}
            onLayout={track(homeTabKey(index))}
            onFocus={() => onFocusTab(index)}
            onBlur={() => setAsking(false)}
            onPress={() => {
              if (!clears) return
              setAsking(!asking)
              // asking is still this render's value here, not the one just set. The first press
              // sees false and only changes the label; the second sees true, restores the title
              // and clears.
              if (asking) onClearHistory()
            }}
          />
        )
      })}
    </View>
  )
})

type TabProps = Pick<React.ComponentProps<typeof Pressable>, 'onLayout'> & {
  index: number
  label: string
  active: boolean
  onFocus(): void
  onBlur(): void
  onPress(): void
}

/**
 * The layout, focus, blur and press handlers pass straight through to Pressable.
 */
function Tab({ index, label, active, ...pressable }: TabProps) {
  const sheet = useStyles()
  return (
    <Pressable
      {...pressable}
      ref={useRegistered(contentKey(homeTabKey(index)))}
      collapsable={false}
      accessibilityLabel={label}
      style={styles.tab}
    >
      <BrandText style={active ? sheet.active : sheet.label}>{label}</BrandText>
    </Pressable>
  )
}

/**
 * The negative left margin cancels the first tab's padding of 20, so its title lines up with the
 * content below.
 */
const styles = StyleSheet.create({
  tabs: { flexDirection: 'row', alignItems: 'flex-end', marginTop: u(12), marginBottom: u(16), marginLeft: -u(20) },
  tab: { paddingHorizontal: u(20), paddingVertical: u(10) },
})

/**
 * Both styles share a line height of 40, so the larger active title doesn't change the height of
 * the row.
 */
const useStyles = themedStyles(palette =>
  StyleSheet.create({
    label: { color: palette.muted, fontFamily: font.semi, fontSize: u(26), lineHeight: u(40) },
    active: { color: palette.ivory, fontFamily: font.semi, fontSize: u(31), lineHeight: u(40) },
  }),
)
