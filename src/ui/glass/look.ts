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
  return lastNamed(style, 'borderRadius')
}

/** The radius of a layer that fills the inside of a control's border. The outer one would leave its corners open. */
export function layerRadiusOf(style: Styles): ViewStyle['borderRadius'] {
  const radius = borderRadiusOf(style)
  const border = lastNamed(style, 'borderWidth') ?? 0
  return typeof radius === 'number' ? Math.max(0, radius - border) : radius
}

function lastNamed<Key extends keyof ViewStyle>(style: Styles, key: Key): ViewStyle[Key] {
  if (!isList(style)) return StyleSheet.flatten(style)?.[key]
  for (let index = style.length - 1; index >= 0; index -= 1) {
    const value = lastNamed(style[index], key)
    if (value !== undefined) return value
  }
  return undefined
}

function isList(style: Styles): style is readonly Styles[] {
  return Array.isArray(style)
}
