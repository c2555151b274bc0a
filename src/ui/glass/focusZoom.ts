import { useLayoutEffect, useRef, useState } from 'react'
import { Animated } from 'react-native'
import { focusMotion } from '../theme/timings'

export const FOCUS_ZOOM = 1.05

/** The gentle zoom of a focused card. What it answers stays the same object, so that a card drawn once stays drawn. */
export function useFocusZoom(onFocus: () => void, onBlur?: () => void) {
  const latest = useRef({ onFocus, onBlur })
  useLayoutEffect(() => {
    latest.current = { onFocus, onBlur }
  })
  const [zoom] = useState(() => {
    const scale = new Animated.Value(1)
    // A new run starts from wherever the scale is, so leaving early turns the zoom back from there.
    const zoomTo = (toValue: number) =>
      Animated.timing(scale, { ...focusMotion, toValue, useNativeDriver: true, isInteraction: false }).start()
    return {
      style: { transform: [{ scale }] },
      onFocus() {
        zoomTo(FOCUS_ZOOM)
        latest.current.onFocus()
      },
      onBlur() {
        zoomTo(1)
        latest.current.onBlur?.()
      },
    }
  })
  return zoom
}
