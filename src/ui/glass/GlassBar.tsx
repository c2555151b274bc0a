import type { ReactNode } from 'react'
import { useMemo } from 'react'
import type { StyleProp, ViewStyle } from 'react-native'
import { StyleSheet, View } from 'react-native'
import { themedStyles } from '../theme/themedStyles'
import { GlassLayer } from './layers'
import { layerRadiusOf } from './look'

export type GlassBarProps = { style?: StyleProp<ViewStyle>; glass?: boolean; children?: ReactNode }

/** A framed bar: a rail, a top bar, a row of choices. The controls inside take the focus. */
export function GlassBar({ style, glass = false, children }: GlassBarProps) {
  const styles = useStyles()
  const radius = useMemo(() => layerRadiusOf(style), [style])
  return (
    <View style={[styles.bar, style]}>
      <GlassLayer radius={radius} glass={glass} />
      {children}
    </View>
  )
}

const useStyles = themedStyles(color => StyleSheet.create({ bar: { borderWidth: 1, borderColor: color.hairline } }))
