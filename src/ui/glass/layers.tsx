// The flat fills that controls, panels and sheets are drawn over. They never take touches or focus.
// `glass`, `cover` and `body` shape native glass, which this device does not draw.

import type { ViewStyle } from 'react-native'
import { StyleSheet, View } from 'react-native'
import { useTheme } from '../theme/BrandContext'

type Radius = ViewStyle['borderRadius']

export type GlassPaneProps = { fill: string; radius?: Radius; cover?: boolean; glass?: boolean; body?: number }

export function GlassPane({ fill, radius }: GlassPaneProps) {
  return <View pointerEvents="none" style={[styles.fill, { backgroundColor: fill, borderRadius: radius }]} />
}

export type GlassLayerProps = { radius?: Radius; glass?: boolean }

/** Behind a control's content. */
export function GlassLayer({ radius, glass = false }: GlassLayerProps) {
  return <GlassPane fill={useTheme().raised} radius={radius} glass={glass} />
}

/** Behind a panel or sheet. */
export function GlassPanel({ radius, glass = true }: GlassLayerProps) {
  return <GlassPane fill={useTheme().surface} radius={radius} glass={glass} />
}

export type GlassScrimProps = { color: string; dim: number }

/** Over the screen behind a sheet. */
export function GlassScrim({ color, dim }: GlassScrimProps) {
  return <View pointerEvents="none" style={[styles.fill, { backgroundColor: color, opacity: dim }]} />
}

const styles = StyleSheet.create({
  fill: { position: 'absolute', top: 0, right: 0, bottom: 0, left: 0, overflow: 'hidden' },
})
