import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, TVFocusGuideView, View, type ViewStyle } from 'react-native'
import { useTheme } from '../theme/BrandContext'
import { u } from '../theme/layout'
import { themedStyles } from '../theme/themedStyles'
import { GlassPanel, GlassScrim } from './layers'

type Props = {
  style: StyleProp<ViewStyle>
  radius?: number
  /** How much of the screen behind it is hidden. */
  dim?: number
  /** The arrows don't leave it. For a screen whose controls behind it can still take the focus. */
  trapsFocus?: boolean
  children: ReactNode
}

/** A card in the middle of the screen, which is dimmed behind it. */
export function Dialog({ style, radius = u(28), dim = 0.7, trapsFocus = false, children }: Props) {
  const styles = useStyles()
  const { carbon } = useTheme()
  const card = [styles.card, { borderRadius: radius }, style]
  const content = (
    <>
      <GlassPanel radius={radius} />
      {children}
    </>
  )
  return (
    <View style={styles.screen}>
      <GlassScrim color={carbon} dim={dim} />
      {trapsFocus ? (
        <TVFocusGuideView autoFocus trapFocusUp trapFocusDown trapFocusLeft trapFocusRight style={card}>
          {content}
        </TVFocusGuideView>
      ) : (
        <View style={card}>{content}</View>
      )}
    </View>
  )
}

const useStyles = themedStyles((_, shadow) =>
  StyleSheet.create({
    screen: { ...StyleSheet.absoluteFill, alignItems: 'center', justifyContent: 'center' },
    card: { boxShadow: shadow },
  }),
)
