// What both recording sheets are made of.

import type { ReactNode } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { LogoTile } from '../../ui/LogoTile'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import type { FocusListener } from '../../ui/useFirstFocus'
import { FocusRow } from '../controls/FocusRow'
import { SheetCard } from '../controls/SheetCard'

const INSET = { paddingHorizontal: u(72), paddingVertical: u(44) }

/**
 * These names are also keys of the style sheet below: `styles[size]` picks the width and the gap.
 * A new size needs an entry of the same name there, and gets the dimming of 'manual' unless
 * SheetFrame is told otherwise.
 */
export type SheetSize = 'programme' | 'manual'

type FrameProps = { size: SheetSize; onFocus: FocusListener; children: ReactNode }

/**
 * Lays the size's style over the common one, so 'programme' ends at u(1080) wide with gaps of
 * u(18), and 'manual' at u(1280) with u(16). The gap spaces header, body and actions, which
 * therefore should be direct children.
 */
export function SheetFrame({ size, onFocus, children }: FrameProps) {
  const styles = useStyles()
  return (
    <SheetCard
      dim={size === 'programme' ? 0.36 : 0.34}
      inset={INSET}
      style={[styles.sheet, styles[size]]}
      onFocus={onFocus}
    >
      {children}
    </SheetCard>
  )
}

/**
 * Three texts are required; the rest has defaults or is left out when missing.
 */
export type SheetHeaderProps = {
  kicker: string
  title: string
  meta: string
  /** Draws the kicker as something that runs now. */
  live?: boolean
  /**
   * One line unless given; the programme sheet allows two for long titles.
   */
  titleLines?: number
  /**
   * `undefined` is spelled out for uri so that a caller can hand on a logo address it may not
   * have, even where the compiler tells a missing property from an undefined one.
   */
  logo?: { label: string; uri?: string | undefined }
}

/**
 * The words take the width that the logo leaves, or the whole row without one. `styles.live`
 * stands after `styles.kicker` because the later colour wins; the other way round the kicker would
 * stay muted.
 */
export function SheetHeader({ kicker, title, meta, live = false, titleLines = 1, logo }: SheetHeaderProps) {
  const styles = useStyles()
  return (
    <View style={styles.header}>
      {logo && <LogoTile size="row" label={logo.label} uri={logo.uri} />}
      <View style={styles.words}>
        <BrandText numberOfLines={1} style={[styles.kicker, live && styles.live]}>
          {kicker}
        </BrandText>
        <BrandText numberOfLines={titleLines} style={styles.title}>
          {title}
        </BrandText>
        <BrandText style={styles.meta}>{meta}</BrandText>
      </View>
    </View>
  )
}

/** Lists and options: what is too long for the sheet scrolls. */
export function SheetBody({ children }: { children: ReactNode }) {
  // The body style doesn't grow but may shrink: a short body keeps the sheet small, and a long one
  // gives way and scrolls while header and actions keep their height.
  const styles = useStyles()
  return (
    <ScrollView showsVerticalScrollIndicator={false} style={styles.body} contentContainerStyle={styles.content}>
      {children}
    </ScrollView>
  )
}

/**
 * Puts the buttons in one focus row under a hairline. It belongs beside SheetBody, not inside it,
 * or the buttons would scroll away with the content.
 */
export function SheetActions({ children }: { children: ReactNode }) {
  return <FocusRow style={useStyles().actions}>{children}</FocusRow>
}

/** A label with what belongs to it. */
export function SheetSection({ label, children }: { label: string; children: ReactNode }) {
  const styles = useStyles()
  return (
    <View style={styles.section}>
      <BrandText style={styles.sectionLabel}>{label}</BrandText>
      {children}
    </View>
  )
}

/** Rows that stand close together, under a heading if there is one. */
export function SheetRows({ label, children }: { label?: string; children: ReactNode }) {
  // Tests for undefined, not for empty: a label of '' still draws a heading line. These rows sit
  // u(10) apart, against u(12) in a SheetSection, and their heading is smaller and muted.
  const styles = useStyles()
  return (
    <View style={styles.rows}>
      {label !== undefined && <BrandText style={styles.subLabel}>{label}</BrandText>}
      {children}
    </View>
  )
}

/**
 * `kind` picks both the style and the length: a description stops after three lines, a helper text
 * runs as long as it needs.
 */
export function SheetText({ kind = 'helper', children }: { kind?: 'helper' | 'description'; children: ReactNode }) {
  const styles = useStyles()
  return (
    <BrandText numberOfLines={kind === 'description' ? 3 : undefined} style={styles[kind]}>
      {children}
    </BrandText>
  )
}

/**
 * Draws whatever it is given; the decision to warn lies with the caller, as in ConflictWarning,
 * which renders nothing when there is no conflict.
 */
export function SheetWarning({ children }: { children: ReactNode }) {
  const styles = useStyles()
  return (
    <View style={styles.warning}>
      <BrandText style={styles.warningText}>{children}</BrandText>
    </View>
  )
}

/**
 * Built from the theme's colours, so components get it through a hook and have to call it while
 * rendering. The keys programme, manual, helper and description are looked up by prop value;
 * renaming one means changing SheetSize or the kinds of SheetText with it.
 */
const useStyles = themedStyles(color =>
  StyleSheet.create({
    sheet: {
      paddingHorizontal: u(46),
      paddingTop: u(38),
      paddingBottom: u(32),
    },
    programme: { maxWidth: u(1080), gap: u(18) },
    manual: { maxWidth: u(1280), gap: u(16) },
    header: { flexDirection: 'row', alignItems: 'center', gap: u(20), paddingRight: u(64) },
    words: { flex: 1 },
    kicker: {
      color: color.muted,
      fontFamily: font.semi,
      fontSize: u(17),
      lineHeight: u(24),
      letterSpacing: u(2.4),
    },
    live: { color: color.live },
    title: { color: color.ivory, fontFamily: font.display, fontSize: u(42), lineHeight: u(48) },
    meta: { color: color.text, fontFamily: font.medium, fontSize: u(21), lineHeight: u(29) },
    body: { flexGrow: 0, flexShrink: 1 },
    content: { gap: u(20) },
    actions: { paddingTop: u(10), borderTopWidth: 1, borderTopColor: color.hairline },
    section: { gap: u(12) },
    sectionLabel: { color: color.ivory, fontFamily: font.semi, fontSize: u(22), lineHeight: u(30) },
    rows: { gap: u(10) },
    subLabel: {
      color: color.muted,
      fontFamily: font.semi,
      fontSize: u(17),
      lineHeight: u(24),
      letterSpacing: u(1.4),
    },
    helper: { color: color.muted, fontFamily: font.body, fontSize: u(19), lineHeight: u(26) },
    description: { color: color.muted, fontFamily: font.body, fontSize: u(20), lineHeight: u(28) },
    warning: {
      paddingHorizontal: u(18),
      paddingVertical: u(12),
      borderRadius: u(12),
      borderWidth: 1,
      borderColor: color.notice,
      backgroundColor: color.raised,
    },
    warningText: { color: color.notice, fontFamily: font.medium, fontSize: u(20), lineHeight: u(28) },
  }),
)
