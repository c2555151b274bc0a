import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { GlassPanel, GlassScrim } from '../../ui/glass/layers'
import { useTheme } from '../../ui/theme/BrandContext'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'

export type PromptFrameProps = {
  eyebrow: string
  title: string
  notes?: string
  /** Keeps its height when it changes length, so that the buttons stay where they are. */
  status: string
  /** The row of buttons. */
  children: ReactNode
}

/** A question over the whole screen, which is dimmed behind it. */
export function PromptFrame({ eyebrow, title, notes, status, children }: PromptFrameProps) {
  const styles = useStyles()
  const { carbon } = useTheme()
  return (
    <View style={styles.screen}>
      <GlassScrim color={carbon} dim={0.7} />
      <View style={styles.panel}>
        <GlassPanel radius={u(28)} />
        <BrandText style={styles.eyebrow}>{eyebrow}</BrandText>
        <BrandText style={styles.title}>{title}</BrandText>
        {notes ? <BrandText style={styles.notes}>{notes}</BrandText> : null}
        <BrandText style={styles.status}>{status}</BrandText>
        <View style={styles.buttons}>{children}</View>
      </View>
    </View>
  )
}

const useStyles = themedStyles((color, shadow) =>
  StyleSheet.create({
    screen: {
      position: 'absolute',
      top: 0,
      right: 0,
      bottom: 0,
      left: 0,
      alignItems: 'center',
      justifyContent: 'center',
    },
    panel: {
      maxWidth: u(1220),
      alignItems: 'center',
      paddingHorizontal: u(72),
      paddingVertical: u(60),
      borderRadius: u(28),
      boxShadow: shadow,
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
