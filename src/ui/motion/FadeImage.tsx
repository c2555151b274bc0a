import { useEffect, useState } from 'react'
import { Animated, type ImageProps } from 'react-native'
import { FADE_MS, KAVRI_EASING } from './easing'
import { useReducedMotion } from './reduceMotion'

/** A picture that fades in once it has loaded. Key it by its address: another picture is another piece, and fades anew. */
export function FadeImage({ style, ...rest }: Omit<ImageProps, 'onLoad'>) {
  const reduced = useReducedMotion()
  const [opacity] = useState(() => new Animated.Value(0))
  useEffect(() => () => opacity.stopAnimation(), [opacity])
  function fadeIn() {
    Animated.timing(opacity, { toValue: 1, duration: FADE_MS, easing: KAVRI_EASING, useNativeDriver: true }).start()
  }
  return (
    <Animated.Image
      fadeDuration={0}
      resizeMethod="resize"
      {...rest}
      style={[style, { opacity: reduced === 'on' ? 1 : opacity }]}
      onLoad={fadeIn}
    />
  )
}
