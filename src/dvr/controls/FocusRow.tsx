import type { ReactNode } from 'react'
import type { StyleProp, ViewStyle } from 'react-native'
import { StyleSheet, TVFocusGuideView } from 'react-native'
import { u } from '../../ui/theme/layout'

/** A line of controls. Coming back to it leads to the one that had the focus last. */
export function FocusRow({ style, children }: { style?: StyleProp<ViewStyle>; children: ReactNode }) {
  return (
    <TVFocusGuideView autoFocus style={[styles.row, style]}>
      {children}
    </TVFocusGuideView>
  )
}

const styles = StyleSheet.create({
  row: { width: '100%', flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: u(12) },
})
