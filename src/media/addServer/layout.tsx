// How the steps are laid out: one block, or instructions on the left and a card on the right.

import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { GlassPanel } from '../../ui/glass/layers'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'

type HeadProps = {
  kicker: string
  title: string
  /** For titles with a server's name, above as much as fits on the screen. */
  titleLines?: number
  lede?: string
}

/**
 * A longer title is cut off after `titleLines`. Leaving `lede` out renders nothing, while an empty
 * string still renders its text element with the margin above it.
 */
export function Head({ kicker, title, titleLines = 2, lede }: HeadProps) {
  const styles = useStyles()
  return (
    <>
      <BrandText style={styles.kicker}>{kicker}</BrandText>
      <BrandText numberOfLines={titleLines} style={styles.title}>
        {title}
      </BrandText>
      {lede !== undefined && <BrandText style={styles.lede}>{lede}</BrandText>}
    </>
  )
}

/**
 * Pinned on all four sides, so its size follows from its parent and not from its children. It
 * doesn't scroll; a step with a long list has to bring its own scroll view.
 */
export function Block({ children }: { children: ReactNode }) {
  return <View style={useStyles().block}>{children}</View>
}

/**
 * Both columns are placed absolutely and don't push each other: the instructions run from 120 to
 * 980, and the card starts at 1080. The glass is rendered before `card`, so the card's content is
 * painted over it.
 */
export function Columns({ card, children }: { card: ReactNode; children: ReactNode }) {
  const styles = useStyles()
  return (
    <>
      <View style={styles.instructions}>{children}</View>
      <View style={styles.card}>
        <GlassPanel radius={CARD_RADIUS} />
        {card}
      </View>
    </>
  )
}

/**
 * Shares the `kicker` style with Head, so a change to that style shows in both.
 */
export function CardHeading({ children }: { children: string }) {
  return <BrandText style={useStyles().kicker}>{children}</BrandText>
}

export function Buttons({ children }: { children: ReactNode }) {
  return <View style={useStyles().buttons}>{children}</View>
}

/** What went wrong. Nothing while all is well. */
export function ErrorLine({ apart = false, children }: { apart?: boolean; children: string | null }) {
  // The styles are fetched before the null check because a hook must run on every render. Only
  // null hides the box; an empty string would still render it.
  const styles = useStyles()
  return children === null ? null : (
    <View accessibilityLiveRegion="polite" style={[styles.errorBox, apart && styles.apart]}>
      <BrandText style={styles.error}>{children}</BrandText>
    </View>
  )
}

/**
 * Used for the glass and for the card's own border, so that their corners agree. Columns may stand
 * above it, since it reads the value only when rendering.
 */
const CARD_RADIUS = u(32)

const useStyles = themedStyles(color =>
  StyleSheet.create({
    block: { position: 'absolute', left: u(120), right: u(120), top: u(230), bottom: u(110) },
    instructions: { position: 'absolute', left: u(120), top: u(230), width: u(860) },
    card: {
      position: 'absolute',
      left: u(1080),
      top: u(230),
      width: u(720),
      padding: u(48),
      borderRadius: CARD_RADIUS,
      borderWidth: 1,
      borderColor: color.hairline,
    },
    kicker: { color: color.muted, fontFamily: font.semi, fontSize: u(22), lineHeight: u(30), letterSpacing: u(4) },
    title: { marginTop: u(8), color: color.ivory, fontFamily: font.display, fontSize: u(84), lineHeight: u(100) },
    lede: { marginTop: u(8), color: color.text, fontFamily: font.body, fontSize: u(30), lineHeight: u(42) },
    buttons: { flexDirection: 'row', alignItems: 'center', gap: u(24), marginTop: u(44) },
    errorBox: { flexShrink: 1 },
    apart: { marginTop: u(24) },
    error: { color: color.notice, fontFamily: font.medium, fontSize: u(28), lineHeight: u(38) },
  }),
)
