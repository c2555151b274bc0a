// What the editor's panes are made of, beside the controls of the settings.

import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'

/** Before the row that makes something new. */
export function PlusMark() {
  return <BrandText style={useStyles().plus}>+</BrandText>
}

/** A row that is no control itself, but holds some. */
export function Line({ label, children }: { label: string; children: ReactNode }) {
  const styles = useStyles()
  return (
    <View style={styles.line}>
      <BrandText style={styles.label}>{label}</BrandText>
      {children}
    </View>
  )
}

const useStyles = themedStyles(color =>
  StyleSheet.create({
    plus: {
      width: u(64),
      color: color.ivory,
      fontFamily: font.medium,
      fontSize: u(40),
      lineHeight: u(48),
      textAlign: 'center',
    },
    line: {
      minHeight: u(88),
      paddingHorizontal: u(28),
      paddingVertical: u(12),
      flexDirection: 'row',
      alignItems: 'center',
      gap: u(28),
    },
    label: { width: u(200), color: color.ivory, fontFamily: font.semi, fontSize: u(26), lineHeight: u(34) },
  }),
)
