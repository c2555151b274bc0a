/*
 * Lays a glass layer behind its children.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { GlassPanel } from '../glass/layers'
import { u } from '../theme/layout'

/**
 * One radius for the container and the glass, so that their corners stay in line.
 */
const RADIUS = u(18)

/** The ground that a pane's rows stand on. */
export function Panel({ children }: { children?: ReactNode }) {
  return (
    <View style={styles.panel}>
      <GlassPanel radius={RADIUS} />
      {children}
    </View>
  )
}

const styles = StyleSheet.create({ panel: { borderRadius: RADIUS } })
