/*
 * Shows a row of days where one `GlassLens` marks the current choice. Each day reports its layout
 * through `track`, and the lens takes its position from the frame stored under that day's name.
 * Focus and choice are kept apart: focus moves the lens for the moment, and a press decides where
 * it rests.
 */
import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { GlassBar } from '../../../../src/ui/glass/GlassBar'
import { GlassLens } from '../../../../src/ui/glass/GlassLens'
import { GlassPressable } from '../../../../src/ui/glass/GlassPressable'
import { useLensFrames } from '../../../../src/ui/glass/lensFrames'
import { useTheme } from '../../../../src/ui/theme/BrandContext'
import { BrandText } from '../../../../src/ui/theme/BrandText'
import { font } from '../../../../src/ui/theme/fonts'
import { u } from '../../../../src/ui/theme/layout'

const DAYS = ['Today', 'Tomorrow', 'Sunday', 'Wednesday 30 December', 'Fri']

/** A bar of choices whose focus is one lens that slides along. */
export function Choices() {
  const { ivory, muted } = useTheme()
  const { frames, track } = useLensFrames()
  const [chosen, setChosen] = useState('Today')
  // Undefined while no day has focus. On blur a day clears this only if it still holds that day's
  // name, so if the next day's focus arrives before the old one's blur, the new focus survives.
  const [focused, setFocused] = useState<string>()
  // With Today chosen and Sunday focused, this is Sunday; once focus leaves the bar it falls back
  // to Today. It picks both the lens's frame and the day drawn in ivory.
  const at = focused ?? chosen
  return (
    <GlassBar style={styles.bar}>
      <GlassLens frame={frames[at]} at={at} focused={focused !== undefined} />
      {DAYS.map(day => (
        <GlassPressable
          key={day}
          tone="plain"
          style={styles.choice}
          onLayout={track(day)}
          onFocus={() => setFocused(day)}
          onBlur={() => setFocused(old => (old === day ? undefined : old))}
          onPress={() => setChosen(day)}
        >
          <BrandText style={[styles.text, { color: day === at ? ivory : muted }]}>{day}</BrandText>
        </GlassPressable>
      ))}
    </GlassBar>
  )
}

const styles = StyleSheet.create({
  bar: { flexDirection: 'row', alignSelf: 'flex-start', padding: u(6), borderRadius: u(28) },
  choice: { paddingHorizontal: u(32), paddingVertical: u(16) },
  text: { fontFamily: font.medium, fontSize: u(26) },
})
