import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { BrandText } from '../theme/BrandText'
import { font } from '../theme/fonts'
import { u } from '../theme/layout'
import { themedStyles } from '../theme/themedStyles'

/** A row that is no control itself: words at the left, the controls that they name at the right. */
export function SettingRow({ label, children }: { label: string; children?: ReactNode }) {
  const styles = useStyles()
  return (
    <View style={styles.row}>
      <BrandText style={styles.label}>{label}</BrandText>
      {children}
    </View>
  )
}

const useStyles = themedStyles(color =>
  StyleSheet.create({
    row: {
      minHeight: u(84),
      paddingLeft: u(28),
      paddingRight: u(20),
      paddingVertical: u(12),
      flexDirection: 'row',
      alignItems: 'center',
      gap: u(28),
      borderRadius: u(18),
      backgroundColor: color.surface,
    },
    label: { flex: 1, color: color.ivory, fontFamily: font.semi, fontSize: u(26), lineHeight: u(34) },
  }),
)
