/*
 * Makes a view that can be focused and pressed by remote. Handlers and press settings go to the
 * focus node as traits, not to the web view, and the node's calls come back here to update `state`
 * and then tell the caller. `state` feeds `children` and `style` when these are functions.
 */
import { memo, useCallback, useState } from 'react'
import { View as WebView } from 'react-native-web'
import type { FocusEvent, FocusTraits } from '../focus/node'
import { useFocusNode } from '../focus/useFocusNode'
import { useLayoutEvents } from './layoutEvents'
import { traitsOf } from './traits'
import type { TVProps } from './types'

type State = { focused: boolean; pressed: boolean }

export type PressableProps = Omit<TVProps, 'children' | 'style'> & {
  children?: unknown
  style?: unknown
  disabled?: boolean | null
  delayLongPress?: number
  onPress?: (event: unknown) => void
  onPressIn?: (event: unknown) => void
  onPressOut?: (event: unknown) => void
  onLongPress?: (event: unknown) => void
}

function PressableView(props: PressableProps) {
  const { ref, children, style, disabled, delayLongPress, onPress, onPressIn, onPressOut, onLongPress, ...view } = props
  const [state, setState] = useState<State>({ focused: false, pressed: false })
  // Only a look that depends on the state is worth a draw of its own.
  const drawsState = typeof children === 'function' || typeof style === 'function'
  // Worked out before the traits, because they need the resulting style and not the function.
  const look = typeof style === 'function' ? style(state) : style
  // With a fixed look the state stays at its first value, and moving the focus across many buttons
  // causes no draws here.
  const change = useCallback(
    (part: Partial<State>) => {
      if (drawsState) setState(old => ({ ...old, ...part }))
    },
    [drawsState],
  )
  // `onFocus`, `onBlur` and `press` come after the spread, so they replace whatever `traitsOf`
  // answers under those names.
  const traits: FocusTraits = {
    // A disabled control keeps the focus on a TV; it just does nothing.
    ...traitsOf({ ...view, style: look, focusable: props.focusable !== false }),
    onFocus(event: FocusEvent) {
      // Focus events of something inside also arrive here. They don't make this control look
      // focused, but the caller's handler still hears of them.
      if (event.target === event.currentTarget) change({ focused: true })
      props.onFocus?.(event)
    },
    onBlur(event: FocusEvent) {
      if (event.target === event.currentTarget) change({ focused: false })
      props.onBlur?.(event)
    },
    press: {
      disabled: disabled === true,
      longPressMs: delayLongPress,
      onPressIn() {
        change({ pressed: true })
        onPressIn?.(PRESS)
      },
      onPressOut() {
        change({ pressed: false })
        onPressOut?.(PRESS)
      },
      onPress: onPress && (() => onPress(PRESS)),
      onLongPress: onLongPress && (() => onLongPress(PRESS)),
    },
  }
  const host = useFocusNode(traits, ref, useLayoutEvents(props.onLayout))
  // `view` still carries the focus and layout props, so the `undefined` ones must stay after the
  // spread to keep them from the web view.
  return (
    <WebView
      {...view}
      aria-disabled={disabled ?? undefined}
      ref={host}
      style={look}
      focusable={undefined}
      onLayout={undefined}
      onFocus={undefined}
      onBlur={undefined}
    >
      {typeof children === 'function' ? children(state) : children}
    </WebView>
  )
}

/** A press by remote has no place on the screen. */
const PRESS = { nativeEvent: {} }

/**
 * Skips a draw while all props are identical; a handler or style written inline is new each time
 * and defeats that.
 */
export const Pressable = memo(PressableView)
Pressable.displayName = 'Pressable'
