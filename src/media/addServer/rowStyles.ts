import { StyleSheet } from 'react-native'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'

/** The rows in which servers and libraries are picked. */
export const useRowStyles = themedStyles(color =>
  StyleSheet.create({
    row: {
      minHeight: u(96),
      flexDirection: 'row',
      alignItems: 'center',
      gap: u(28),
      paddingHorizontal: u(28),
      paddingVertical: u(6),
      borderRadius: u(18),
    },
    words: { flex: 1, gap: u(2) },
    title: { color: color.ivory, fontFamily: font.semi, fontSize: u(30), lineHeight: u(40) },
    line: { color: color.text, fontFamily: font.body, fontSize: u(23), lineHeight: u(32) },
  }),
)
