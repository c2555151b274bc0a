// What the sheets over the tiles are drawn in: a card in the middle that the arrows don't leave.

import type { ReactNode } from 'react'
import { StyleSheet, TVFocusGuideView, View, type ViewStyle } from 'react-native'
import { GlassPanel, GlassScrim } from '../../ui/glass/layers'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { color } from '../../ui/theme/palette'
import type { FocusListener } from '../../ui/useFirstFocus'

/**
 * Shared by the card's border and the glass inside it, so that their corners coincide.
 */
const RADIUS = u(28)

type Props = {
  title: string
  subtitle?: string
  width: number
  /**
   * Needed when the children fill the space with flex, as the picker's columns do. Without it the
   * card is as high as what it holds, as in the connection limit sheet.
   */
  height?: number
  onFocus: FocusListener
  children: ReactNode
}

/**
 * The order of the layers matters: the scrim is drawn over the tiles, the card over the scrim, and
 * the glass comes first inside the card so that title and children lie on top of it.
 */
export function Sheet({ title, subtitle, width, height, onFocus, children }: Props) {
  // Spreading false adds nothing, so the style has no height key at all when none was given.
  const size: ViewStyle = { width, ...(height !== undefined && { height }) }
  return (
    <View style={styles.layer}>
      <GlassScrim color={color.carbon} dim={0.7} />
      <TVFocusGuideView
        trapFocusUp
        trapFocusDown
        trapFocusLeft
        trapFocusRight
        style={[styles.panel, size]}
        onFocus={onFocus}
      >
        <GlassPanel radius={RADIUS} />
        <BrandText numberOfLines={1} style={styles.title}>
          {title}
        </BrandText>
        {subtitle !== undefined && (
          <BrandText numberOfLines={1} style={styles.subtitle}>
            {subtitle}
          </BrandText>
        )}
        {children}
      </TVFocusGuideView>
    </View>
  )
}

/**
 * The layer covers its whole parent and centres the card, so callers give a size but no position.
 */
const styles = StyleSheet.create({
  layer: { position: 'absolute', top: 0, right: 0, bottom: 0, left: 0, alignItems: 'center', justifyContent: 'center' },
  panel: { padding: u(40), borderRadius: RADIUS, borderWidth: 1, borderColor: color.hairline },
  title: { color: color.ivory, fontFamily: font.display, fontSize: u(42), lineHeight: u(52) },
  subtitle: { color: color.muted, fontFamily: font.medium, fontSize: u(22), lineHeight: u(30) },
})
