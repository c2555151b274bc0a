import type { ViewStyle } from 'react-native'
import { StyleSheet, View } from 'react-native'
import { useBrand } from '../theme/BrandContext'
import { u } from '../theme/layout'
import { accentTint } from '../theme/palette'

export type GlassWashProps = {
  focused?: boolean
  /** Marks the row whose content is open elsewhere on the screen. */
  held?: boolean
  /** Keeps a quiet fill on a row that has nothing else to mark it. */
  rest?: boolean
  radius?: ViewStyle['borderRadius']
}

/** The fill that marks one row of a list, menu or sheet. */
export function GlassWash({ focused = false, held = false, rest = false, radius }: GlassWashProps) {
  const { accent, color } = useBrand()
  if (!focused && !held && !rest) return null
  const fill = focused ? accentTint(accent, color) : held ? color.raised : color.surface
  return (
    <View pointerEvents="none" style={[styles.wash, { backgroundColor: fill, borderRadius: radius }]}>
      {focused && <View style={[styles.bar, { backgroundColor: accent }]} />}
    </View>
  )
}

const styles = StyleSheet.create({
  wash: { position: 'absolute', top: 0, right: 0, bottom: 0, left: 0, overflow: 'hidden' },
  bar: { position: 'absolute', top: 0, bottom: 0, left: 0, width: u(5) },
})
