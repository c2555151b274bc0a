import type { StyleProp, ViewStyle } from 'react-native'

/** A sheet's close mark. This device draws none: the Back key closes sheets. */
export function SheetClose(_mark: { onPress?(): void; style?: StyleProp<ViewStyle> }) {
  return null
}
