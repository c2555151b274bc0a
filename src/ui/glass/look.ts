import type { StyleProp, ViewStyle } from 'react-native'
import { StyleSheet } from 'react-native'
import { focusShadow } from '../theme/tokens'

/** The ring look for a control that styles itself. */
export function glassLook(focused: boolean, colour: string): StyleProp<ViewStyle> {
  return focused ? [{ borderColor: colour }, focusShadow] : undefined
}

type Styles = StyleProp<ViewStyle> | readonly Styles[]

/** The corner radius that a style gives: in a list the last entry that names one wins. */
export function borderRadiusOf(style: Styles): ViewStyle['borderRadius'] {
  if (!isList(style)) return StyleSheet.flatten(style)?.borderRadius
  for (let index = style.length - 1; index >= 0; index -= 1) {
    const radius = borderRadiusOf(style[index])
    if (radius !== undefined) return radius
  }
  return undefined
}

function isList(style: Styles): style is readonly Styles[] {
  return Array.isArray(style)
}
