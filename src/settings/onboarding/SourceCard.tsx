/*
 * Draws the large pressable cards from which a source is chosen: one for the operator's source and
 * one for the household's own. Both pass their press handler and focus wish through to the same
 * glass pressable and share the card's height, padding and text styles. The provider card takes
 * its name from the brand context, while the personal card gets its words from its caller. Neither
 * keeps state, so what happens after a press is up to the caller.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { GlassPressable } from '../../ui/glass/GlassPressable'
import { useBrand } from '../../ui/theme/BrandContext'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import { brandInitials } from './brandInitials'

/**
 * What both cards hand on untouched to the pressable. The cards spread it before their own label
 * and style.
 */
type Press = { hasTVPreferredFocus?: boolean; onPress(): void }

/** A source that the operator set up. All of them carry the operator's name. */
export function ProviderCard(press: Press) {
  const styles = useStyles()
  const { name } = useBrand()
  // A name of nothing but spaces trims to an empty string, which is falsy, so the fallback is
  // shown. The tile then reads "YP", because the initials are made from this shown name and not
  // from the raw one.
  const shownName = name.trim() || 'Your provider'
  return (
    <GlassPressable
      pane
      {...press}
      accessibilityLabel={`${name} provider source`}
      style={[styles.card, styles.provider]}
    >
      <View style={styles.top}>
        <Kicker>From your provider</Kicker>
        <View style={styles.pill}>
          <BrandText style={styles.pillText}>Recommended</BrandText>
        </View>
      </View>
      <View style={styles.bottom}>
        <View style={styles.operator}>
          <View style={styles.tile}>
            <BrandText style={styles.initials}>{brandInitials(shownName)}</BrandText>
          </View>
          <BrandText numberOfLines={1} style={styles.operatorName}>
            {shownName}
          </BrandText>
        </View>
        <BrandText style={styles.text}>Set up for you. Channels, guide and updates arrive automatically.</BrandText>
      </View>
    </GlassPressable>
  )
}

/**
 * The card's words plus the press props. Each chip's text is also its React key, so the chips of
 * one card must differ from each other.
 */
type PersonalCardProps = Press & {
  kicker: string
  mark: string
  title: string
  text: string
  chips: readonly string[]
  /** Beside provider cards there is less room. */
  narrow: boolean
}

/** Something of the household's own. */
export function PersonalCard({ kicker, mark, title, text, chips, narrow, ...press }: PersonalCardProps) {
  // After the card's own props are taken out, the rest holds just the press handler and the focus
  // wish. Narrow changes two things: the width, 500 instead of 510, and the title, which drops
  // from size 54 to 46. The title stays on one line in both cases, so a long one is cut short and
  // does not push the text below it down.
  const styles = useStyles()
  return (
    <GlassPressable
      pane
      {...press}
      accessibilityLabel={title}
      style={[styles.card, narrow ? styles.narrow : styles.wide]}
    >
      <Kicker>{kicker}</Kicker>
      <View style={styles.mark}>
        <BrandText style={styles.markText}>{mark}</BrandText>
      </View>
      <View style={styles.bottom}>
        <BrandText numberOfLines={1} style={narrow ? styles.narrowTitle : styles.title}>
          {title}
        </BrandText>
        <BrandText style={styles.text}>{text}</BrandText>
        <View style={styles.chips}>
          {chips.map(chip => (
            <View key={chip} style={styles.chip}>
              <BrandText style={styles.chipText}>{chip}</BrandText>
            </View>
          ))}
        </View>
      </View>
    </GlassPressable>
  )
}

/**
 * The small line at the top of both cards. Sharing it keeps their first lines at one height, with
 * or without a pill beside it.
 */
function Kicker({ children }: { children: ReactNode }) {
  return <BrandText style={useStyles().kicker}>{children}</BrandText>
}

/**
 * Both cards have the fixed height of 470, so they line up in a row whatever their texts. The
 * automatic top margin of the bottom block takes up the free space and holds that block against
 * the lower edge. The operator's name may shrink because React Native does not shrink items by
 * default; without that, a long name would run past the card instead of being cut to its one line.
 */
const useStyles = themedStyles(color =>
  StyleSheet.create({
    card: {
      height: u(470),
      padding: u(40),
      borderRadius: u(28),
      borderWidth: u(3),
      borderColor: 'transparent',
    },
    provider: { width: u(600), justifyContent: 'space-between' },
    wide: { width: u(510) },
    narrow: { width: u(500) },
    top: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
    bottom: { marginTop: 'auto' },
    kicker: {
      color: color.muted,
      fontFamily: font.semi,
      fontSize: u(20),
      // As high as the pill beside it, so that the cards' first lines agree.
      lineHeight: u(38),
      letterSpacing: u(2),
      textTransform: 'uppercase',
    },
    pill: { paddingHorizontal: u(18), borderRadius: 999, backgroundColor: color.ivory },
    pillText: { color: color.ink, fontFamily: font.semi, fontSize: u(20), lineHeight: u(38) },
    operator: { flexDirection: 'row', alignItems: 'center', gap: u(24) },
    tile: {
      width: u(96),
      height: u(96),
      alignItems: 'center',
      justifyContent: 'center',
      borderRadius: u(22),
      backgroundColor: color.ivory,
    },
    initials: { color: color.ink, fontFamily: font.semi, fontSize: u(44) },
    operatorName: { flexShrink: 1, color: color.ivory, fontFamily: font.display, fontSize: u(60) },
    mark: {
      width: u(72),
      height: u(72),
      marginTop: u(16),
      alignItems: 'center',
      justifyContent: 'center',
      borderRadius: u(18),
      borderWidth: 1,
      borderColor: color.hairline,
      backgroundColor: color.surface,
    },
    markText: { color: color.ivory, fontFamily: font.medium, fontSize: u(36), lineHeight: u(44) },
    title: { color: color.ivory, fontFamily: font.display, fontSize: u(54), lineHeight: u(64) },
    narrowTitle: { color: color.ivory, fontFamily: font.display, fontSize: u(46), lineHeight: u(56) },
    text: { marginTop: u(12), color: color.text, fontFamily: font.body, fontSize: u(26), lineHeight: u(36) },
    chips: { flexDirection: 'row', gap: u(12), marginTop: u(24) },
    chip: {
      paddingHorizontal: u(16),
      paddingVertical: u(6),
      borderRadius: 999,
      borderWidth: 1,
      borderColor: color.outline,
    },
    chipText: { color: color.text, fontFamily: font.medium, fontSize: u(20) },
  }),
)
