// What the storage wizard's steps are made of.

import type { ReactNode } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import type { FocusListener } from '../../ui/useFirstFocus'
import { FocusRow } from '../controls/FocusRow'
import { SheetCard } from '../controls/SheetCard'
import type { WizardStatus } from './wizard'

/**
 * Built once, so the card gets the same object on each render.
 */
const INSET = { paddingHorizontal: u(80), paddingVertical: u(56) }

type FrameProps = {
  title: string
  subtitle: string
  note?: string | undefined
  onFocus: FocusListener
  children: ReactNode
}

/**
 * The heading lies outside the scrolling body, so it stays in view over a long list. The title is
 * cut to one line, while the subtitle may wrap; an undefined or empty `note` draws nothing.
 */
export function WizardFrame({ title, subtitle, note, onFocus, children }: FrameProps) {
  const styles = useStyles()
  return (
    <SheetCard dim={0.34} inset={INSET} style={styles.card} onFocus={onFocus}>
      <View style={styles.header}>
        <BrandText style={styles.kicker}>DVR STORAGE SETUP</BrandText>
        <BrandText numberOfLines={1} style={styles.title}>
          {title}
        </BrandText>
        <BrandText style={styles.subtitle}>{subtitle}</BrandText>
        {note ? <BrandText style={styles.note}>{note}</BrandText> : null}
      </View>
      {children}
    </SheetCard>
  )
}

/** What a step shows between heading and buttons, with the status under it. */
export function WizardBody({ status, children }: { status: WizardStatus | null; children: ReactNode }) {
  const styles = useStyles()
  // A null status draws nothing. For an error, the second style comes later in the array and so
  // overrides the border color alone; with another tone the entry is `false`, which React Native
  // skips.
  return (
    <ScrollView showsVerticalScrollIndicator={false} style={styles.body} contentContainerStyle={styles.content}>
      {children}
      {status && (
        <View style={[styles.status, status.tone === 'error' && styles.error]}>
          <BrandText style={styles.statusText}>{status.text}</BrandText>
        </View>
      )}
    </ScrollView>
  )
}

/**
 * For hints that stand in place of a list, such as the text for an empty folder.
 */
export function WizardText({ children }: { children: ReactNode }) {
  return <BrandText style={useStyles().text}>{children}</BrandText>
}

/**
 * Belongs next to `WizardBody`, not inside it: as a sibling of the scroll view it stays in reach
 * however long the list gets.
 */
export function WizardFooter({ children }: { children: ReactNode }) {
  return <FocusRow style={useStyles().footer}>{children}</FocusRow>
}

/**
 * `body` may shrink but not grow, although a vertical ScrollView grows by default. A short step
 * thus keeps the card low, while a list too long for the screen makes the scroll view shrink and
 * scrolls inside it, leaving room for heading and footer.
 */
const useStyles = themedStyles(color =>
  StyleSheet.create({
    card: {
      maxWidth: u(1200),
      gap: u(20),
      paddingHorizontal: u(48),
      paddingTop: u(42),
      paddingBottom: u(36),
    },
    header: { paddingRight: u(64) },
    kicker: { color: color.live, fontFamily: font.bold, fontSize: u(18), lineHeight: u(26), letterSpacing: 1.6 },
    title: { color: color.ivory, fontFamily: font.bold, fontSize: u(40), lineHeight: u(52) },
    subtitle: { color: color.text, fontFamily: font.body, fontSize: u(22), lineHeight: u(30) },
    note: { color: color.muted, fontFamily: font.body, fontSize: u(19), lineHeight: u(26) },
    body: { flexGrow: 0, flexShrink: 1 },
    content: { gap: u(22) },
    status: {
      paddingHorizontal: u(20),
      paddingVertical: u(14),
      borderRadius: u(14),
      borderWidth: 1,
      borderColor: color.hairline,
      backgroundColor: color.raised,
    },
    error: { borderColor: color.live },
    statusText: { color: color.ivory, fontFamily: font.semi, fontSize: u(20), lineHeight: u(28) },
    footer: { gap: u(16), paddingTop: u(10), borderTopWidth: 1, borderTopColor: color.hairline },
    text: { color: color.muted, fontFamily: font.body, fontSize: u(20), lineHeight: u(28) },
  }),
)
