/*
 * Draws a gradient bar whose fill follows `progress` by scaling horizontally from its left edge.
 * One animated value lives as long as the component; each new progress stops the running move and
 * starts another from where the bar stands. With reduced motion the value jumps instead.
 */
import { useEffect, useState } from 'react'
import { Animated, Easing, StyleSheet, View } from 'react-native'
import { Defs, LinearGradient, Rect, Stop, Svg } from 'react-native-svg'
import { useReducedMotion } from '../ui/motion/reduceMotion'
import { useTheme } from '../ui/theme/BrandContext'
import { u } from '../ui/theme/layout'

const MOVE_MS = 450
const EASING = Easing.bezier(0.4, 0, 0.2, 1)

/** From 0 to 1. */
export function ProgressBar({ progress }: { progress: number }) {
  const { raised, emberDeep, ember, emberLight } = useTheme()
  const reduced = useReducedMotion()
  const [filled] = useState(() => new Animated.Value(0))
  useEffect(() => {
    // Until the motion setting is known the bar stays put; the effect runs again once it is.
    if (reduced === 'unknown') return undefined
    if (reduced === 'on') {
      filled.setValue(progress)
      return undefined
    }
    // Scaling is used because the native driver can animate a transform but not a width.
    const move = Animated.timing(filled, {
      toValue: progress,
      duration: MOVE_MS,
      easing: EASING,
      useNativeDriver: true,
    })
    move.start()
    return () => move.stop()
  }, [progress, reduced, filled])
  return (
    <View style={[styles.track, { backgroundColor: raised }]}>
      <Animated.View style={[styles.fill, { transform: [{ scaleX: filled }] }]}>
        <Svg width="100%" height="100%">
          <Defs>
            <LinearGradient id="progress" x1="0" y1="0" x2="1" y2="0">
              <Stop offset="0" stopColor={emberDeep} />
              <Stop offset="0.5" stopColor={ember} />
              <Stop offset="1" stopColor={emberLight} />
            </LinearGradient>
          </Defs>
          <Rect width="100%" height="100%" fill="url(#progress)" />
        </Svg>
      </Animated.View>
    </View>
  )
}

/**
 * Small screens could scale the track to a hairline, so it keeps at least 2.
 */
const HEIGHT = Math.max(2, u(4))
const styles = StyleSheet.create({
  track: { width: u(520), height: HEIGHT, marginTop: u(32), borderRadius: HEIGHT, overflow: 'hidden' },
  fill: { ...StyleSheet.absoluteFill, transformOrigin: 'left' },
})
