/*
 * Lays out one row of a list of instructions, a number inside a ring and the text beside it. Both
 * components take their styles from the hook at the bottom, so a step and its emphasised words
 * follow the same theme colours.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { BrandText } from '../ui/theme/BrandText'
import { font } from '../ui/theme/fonts'
import { u } from '../ui/theme/layout'
import { themedStyles } from '../ui/theme/themedStyles'

/** One numbered instruction. Its text may hold `Emphasis`. */
export function Step({ number, children }: { number: number; children: ReactNode }) {
  const styles = useStyles()
  return (
    <View style={styles.step}>
      <View style={styles.ring}>
        <BrandText style={styles.number}>{number}</BrandText>
      </View>
      <BrandText style={styles.text}>{children}</BrandText>
    </View>
  )
}

/**
 * Sets only colour and font family; size and line height are left to the text it stands in.
 */
export function Emphasis({ children }: { children: ReactNode }) {
  return <BrandText style={useStyles().emphasis}>{children}</BrandText>
}

/**
 * The ring's radius is half its width, 26 of 52, which makes it a circle.
 */
const useStyles = themedStyles(color =>
  StyleSheet.create({
    step: { flexDirection: 'row', alignItems: 'center', gap: u(24) },
    ring: {
      width: u(52),
      height: u(52),
      alignItems: 'center',
      justifyContent: 'center',
      borderRadius: u(26),
      borderWidth: u(2),
      borderColor: color.outline,
    },
    number: { color: color.ivory, fontFamily: font.semi, fontSize: u(24), lineHeight: u(32) },
    text: { flex: 1, color: color.text, fontFamily: font.body, fontSize: u(30), lineHeight: u(42) },
    emphasis: { color: color.ivory, fontFamily: font.semi },
  }),
)
