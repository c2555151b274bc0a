/*
 * Dims a `Pressable` while it has the focus, tracking that in its own state and then passing each
 * focus event on to the caller's handlers.
 */
import { useState } from 'react'
import { Pressable, type PressableProps } from './Pressable'

/** On a TV it dims while focused, not while pressed. */
export function TouchableOpacity({
  activeOpacity = 0.2,
  style,
  ...props
}: PressableProps & { activeOpacity?: number }) {
  const [focused, setFocused] = useState(false)
  return (
    <Pressable
      {...props}
      style={[style, focused && { opacity: activeOpacity }]}
      onFocus={event => {
        setFocused(true)
        props.onFocus?.(event)
      }}
      onBlur={event => {
        setFocused(false)
        props.onBlur?.(event)
      }}
    />
  )
}
