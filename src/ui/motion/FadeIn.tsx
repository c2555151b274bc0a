/*
 * Fades its children in by animating one opacity value that lives as long as the component. The
 * animation needs the reading to be "off"; with any other reading the style holds a plain 1.
 */
import { type ReactNode, useEffect, useState } from 'react'
import { Animated, type StyleProp, type ViewStyle } from 'react-native'
import { FADE_MS, KAVRI_EASING } from './easing'
import { useReducedMotion } from './reduceMotion'

/** Lets its content appear softly. While the reduced-motion reading is unknown the content shows at once. */
export function FadeIn({ style, children }: { style?: StyleProp<ViewStyle>; children?: ReactNode }) {
  const moves = useReducedMotion() === 'off'
  const [opacity] = useState(() => new Animated.Value(0))
  useEffect(() => {
    if (!moves) return
    const fade = Animated.timing(opacity, {
      toValue: 1,
      duration: FADE_MS,
      easing: KAVRI_EASING,
      useNativeDriver: true,
    })
    fade.start()
    // Runs on unmounting and also when the reading leaves "off".
    return () => fade.stop()
  }, [moves, opacity])
  return <Animated.View style={[style, { opacity: moves ? opacity : 1 }]}>{children}</Animated.View>
}
