import type { StyleProp, ViewStyle } from 'react-native'
import { StyleSheet } from 'react-native'
import { focusShadow } from '../theme/tokens'

/** The ring look for a control that styles itself. */
export function glassLook(focused: boolean, colour: string): StyleProp<ViewStyle> {
  return focused ? [{ borderColor: colour }, focusShadow] : undefined
}

/** The corner radius that a style gives: in a list the last entry that names one wins. */
export function borderRadiusOf(style: StyleProp<ViewStyle>): ViewStyle['borderRadius'] {
  if (!Array.isArray(style)) return StyleSheet.flatten(style)?.borderRadius
  const entries: readonly StyleProp<ViewStyle>[] = style
  for (let index = entries.length - 1; index >= 0; index -= 1) {
    const radius = borderRadiusOf(entries[index])
    if (radius !== undefined) return radius
  }
  return undefined
}
