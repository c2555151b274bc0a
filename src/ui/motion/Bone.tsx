import { Animated, type StyleProp, type ViewStyle } from 'react-native'
import { useTheme } from '../theme/BrandContext'
import { useReducedMotion } from './reduceMotion'
import { useLoopingClock } from './useLoopingClock'

const PULSE_MS = 1600
const STEADY = 0.7
const shares = Array.from({ length: 13 }, (_, step) => step / 12)
const pulse = {
  inputRange: shares.map(share => share * PULSE_MS),
  // Begins and ends at the dimmest point, so that the loop has no seam.
  outputRange: shares.map(share => STEADY - 0.15 * Math.cos(2 * Math.PI * share)),
}

/** A block that holds the place of content still loading. `style` gives its size, shape and position. */
export function Bone({ style }: { style?: StyleProp<ViewStyle> }) {
  const { raised } = useTheme()
  const moves = useReducedMotion() === 'off'
  const clock = useLoopingClock(moves ? PULSE_MS : undefined)
  const opacity = moves ? clock.interpolate(pulse) : STEADY
  return (
    <Animated.View
      aria-hidden
      focusable={false}
      style={[{ backgroundColor: raised }, style, { opacity, pointerEvents: 'none' }]}
    />
  )
}
