import type { ReactNode, Ref } from 'react'
import { useCallback, useMemo, useState } from 'react'
import type { PressableProps, StyleProp, View, ViewStyle } from 'react-native'
import { Pressable } from 'react-native'
import { useBrand } from '../theme/BrandContext'
import { focusShadow } from '../theme/tokens'
import { GlassWash } from './GlassWash'
import { GlassLayer } from './layers'
import { layerRadiusOf } from './look'

/**
 * How a control shows the remote's focus: an accent edge with a shadow, the edge alone, a wash behind a row,
 * or not at all, for a control that draws its focus itself.
 */
export type GlassTone = 'ring' | 'fill' | 'wash' | 'plain'

export type GlassPressableProps = Omit<PressableProps, 'style' | 'children'> & {
  ref?: Ref<View>
  style?: StyleProp<ViewStyle>
  /** Draws a layer behind the content, and a thin edge at rest. */
  pane?: boolean
  glass?: boolean
  tone?: GlassTone
  held?: boolean
  restWash?: boolean
  /** Background of a focused "ring" control. */
  focusFill?: string
  children?: ReactNode | ((state: { focused: boolean }) => ReactNode)
}

/** What every control of the remote is made of. Focus is its own state, so that a step redraws two controls and no row. */
export function GlassPressable({
  style,
  pane = false,
  glass = false,
  tone = 'ring',
  held = false,
  restWash = false,
  focusFill,
  children,
  onFocus,
  onBlur,
  ...pressable
}: GlassPressableProps) {
  const { accent, color } = useBrand()
  const [focused, setFocused] = useState(false)
  const radius = useMemo(() => layerRadiusOf(style), [style])
  const look = useMemo<StyleProp<ViewStyle>>(() => {
    const edged = focused && (tone === 'ring' || tone === 'fill')
    const ringed = focused && tone === 'ring'
    return [
      style,
      pane && !focused && { borderColor: color.hairline },
      edged && { borderColor: accent },
      ringed && focusShadow,
      ringed && focusFill !== undefined && { backgroundColor: focusFill },
    ]
  }, [style, pane, focused, color, tone, accent, focusFill])
  const takeFocus = useCallback<NonNullable<PressableProps['onFocus']>>(
    event => {
      setFocused(true)
      onFocus?.(event)
    },
    [onFocus],
  )
  const loseFocus = useCallback<NonNullable<PressableProps['onBlur']>>(
    event => {
      setFocused(false)
      onBlur?.(event)
    },
    [onBlur],
  )
  return (
    <Pressable {...pressable} style={look} onFocus={takeFocus} onBlur={loseFocus}>
      {pane && <GlassLayer radius={radius} glass={glass} />}
      {tone === 'wash' && <GlassWash focused={focused} held={held} rest={restWash} radius={radius} />}
      {typeof children === 'function' ? children({ focused }) : children}
    </Pressable>
  )
}
