/*
 * Shows the drawing for each holiday at three heights, with its key written beneath. The list
 * comes from `holidayArt` itself, so a holiday added there turns up here without a change.
 */
import { StyleSheet, View } from 'react-native'
import { HolidayIcon } from '../../../../src/ui/brand/HolidayIcon'
import { type HolidayKey, holidayArt } from '../../../../src/ui/brand/holidayArt'
import { useTheme } from '../../../../src/ui/theme/BrandContext'
import { BrandText } from '../../../../src/ui/theme/BrandText'
import { font } from '../../../../src/ui/theme/fonts'
import { u } from '../../../../src/ui/theme/layout'

/**
 * `Object.keys` is typed as plain strings, so the cast restores the key type that `HolidayIcon`
 * asks for.
 */
const KEYS = Object.keys(holidayArt) as HolidayKey[]

/** Each holiday large, as the brand mark wears it, and as a shelf's title does. The first one draws itself on. */
export function Holidays() {
  const { muted } = useTheme()
  return (
    <View style={styles.grid}>
      {KEYS.map(key => (
        <View key={key} style={styles.holiday}>
          <View style={styles.sizes}>
            <HolidayIcon icon={key} height={u(110)} arrive />
            <HolidayIcon icon={key} height={u(40)} />
            <HolidayIcon icon={key} height={u(30)} />
          </View>
          <BrandText style={[styles.name, { color: muted }]}>{key}</BrandText>
        </View>
      ))}
    </View>
  )
}

/**
 * `flex-end` stands the three sizes on one bottom line, so 110, 40 and 30 units can be compared
 * from the same base.
 */
const styles = StyleSheet.create({
  grid: { flexDirection: 'row', flexWrap: 'wrap', gap: u(28) },
  holiday: { width: u(260), gap: u(10), paddingVertical: u(12) },
  sizes: { flexDirection: 'row', alignItems: 'flex-end', gap: u(16) },
  name: { fontFamily: font.body, fontSize: u(20) },
})
