import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, TVFocusGuideView, View, type ViewStyle } from 'react-native'
import { GlassPane, GlassPanel, GlassScrim } from '../../ui/glass/layers'
import { useTheme } from '../../ui/theme/BrandContext'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import type { FocusListener } from '../../ui/useFirstFocus'

const RADIUS = u(28)

type Props = {
  dim: number
  /** The least distance from the edges of the screen. */
  inset: ViewStyle
  style: StyleProp<ViewStyle>
  onFocus: FocusListener
  children: ReactNode
}

/** A card over the whole screen that the arrows don't leave. */
export function SheetCard({ dim, inset, style, onFocus, children }: Props) {
  const styles = useStyles()
  const { stage } = useTheme()
  return (
    <View style={StyleSheet.absoluteFill}>
      <GlassPane cover fill={stage} />
      <GlassScrim color={stage} dim={dim} />
      <TVFocusGuideView
        trapFocusUp
        trapFocusDown
        trapFocusLeft
        trapFocusRight
        style={[styles.middle, inset]}
        onFocus={onFocus}
      >
        <View style={[styles.card, style]}>
          <GlassPanel radius={RADIUS} />
          {children}
        </View>
      </TVFocusGuideView>
    </View>
  )
}

const useStyles = themedStyles(color =>
  StyleSheet.create({
    middle: { flex: 1, alignItems: 'center', justifyContent: 'center' },
    card: { width: '100%', maxHeight: '100%', borderRadius: RADIUS, borderWidth: 1, borderColor: color.hairline },
  }),
)
