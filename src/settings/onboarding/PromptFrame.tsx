/*
 * Lays out a question in a dialog: a small line, a large title, optional notes, a status text and
 * a row of buttons, stacked and centred in that order. It holds no state and handles no presses;
 * the caller supplies the texts and passes the buttons as children. The styles come from a themed
 * hook, so the colours are taken from the theme handed to it.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { Dialog } from '../../ui/glass/Dialog'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'

export type PromptFrameProps = {
  eyebrow: string
  title: string
  /**
   * Absent and empty are treated alike: neither draws a text, so the margin above the notes goes
   * too.
   */
  notes?: string
  /** Keeps its height when it changes length, so that the buttons stay where they are. */
  status: string
  /** The row of buttons. */
  children: ReactNode
}

/** A question over the whole screen, which is dimmed behind it. */
export function PromptFrame({ eyebrow, title, notes, status, children }: PromptFrameProps) {
  const styles = useStyles()
  return (
    <Dialog style={styles.panel}>
      <BrandText style={styles.eyebrow}>{eyebrow}</BrandText>
      <BrandText style={styles.title}>{title}</BrandText>
      {notes ? <BrandText style={styles.notes}>{notes}</BrandText> : null}
      <BrandText style={styles.status}>{status}</BrandText>
      <View style={styles.buttons}>{children}</View>
    </Dialog>
  )
}

/**
 * The status has a line height of 36 and a minimum height of 72, so one line takes the same room
 * as two. A third line would push the buttons down.
 */
const useStyles = themedStyles(color =>
  StyleSheet.create({
    panel: {
      maxWidth: u(1220),
      alignItems: 'center',
      paddingHorizontal: u(72),
      paddingVertical: u(60),
    },
    eyebrow: {
      color: color.muted,
      fontFamily: font.semi,
      fontSize: u(22),
      letterSpacing: u(3),
      textTransform: 'uppercase',
    },
    title: {
      marginTop: u(14),
      color: color.ivory,
      fontFamily: font.display,
      fontSize: u(84),
      lineHeight: u(96),
      textAlign: 'center',
    },
    notes: {
      maxWidth: u(1100),
      marginTop: u(18),
      color: color.text,
      fontFamily: font.body,
      fontSize: u(30),
      lineHeight: u(42),
      textAlign: 'center',
    },
    status: {
      minHeight: u(72),
      marginTop: u(18),
      color: color.muted,
      fontFamily: font.body,
      fontSize: u(26),
      lineHeight: u(36),
      textAlign: 'center',
    },
    buttons: { flexDirection: 'row', gap: u(24), marginTop: u(24) },
  }),
)
