import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { BrandText } from '../theme/BrandText'
import { font } from '../theme/fonts'
import { u } from '../theme/layout'
import { themedStyles } from '../theme/themedStyles'

export type QuestionProps = {
  title: string
  line: string
  /** The buttons that answer it; the one that changes nothing comes first. */
  children: ReactNode
  /** Gives it the height of the row whose place it takes. */
  style?: StyleProp<ViewStyle>
}

/** Asks in a row's own place whether the viewer means it. */
export function Question({ title, line, children, style }: QuestionProps) {
  const styles = useStyles()
  return (
    <View style={[styles.question, style]}>
      <View style={styles.words}>
        <BrandText style={styles.title}>{title}</BrandText>
        <BrandText style={styles.line}>{line}</BrandText>
      </View>
      {children}
    </View>
  )
}

const useStyles = themedStyles(color =>
  StyleSheet.create({
    question: {
      minHeight: u(88),
      paddingHorizontal: u(28),
      paddingVertical: u(14),
      flexDirection: 'row',
      alignItems: 'center',
      gap: u(20),
      borderRadius: u(18),
      backgroundColor: color.raised,
    },
    words: { flex: 1, gap: u(2) },
    title: { color: color.ivory, fontFamily: font.semi, fontSize: u(26), lineHeight: u(34) },
    line: { color: color.text, fontFamily: font.body, fontSize: u(21), lineHeight: u(29) },
  }),
)
