/*
 * Draws the symbol's arc over a full track and moves the whole view with one looping clock. The
 * reduced-motion reading picks both the clock's lap and, in `motion`, the property that follows
 * it, so the two choices must agree. While the reading is unknown there is no lap and the wheel
 * stands still.
 */
import { memo } from 'react'
import { Animated, Easing } from 'react-native'
import { Circle, Svg } from 'react-native-svg'
import { SYMBOL_BOX } from '../brand/symbol'
import { useBrand } from '../theme/BrandContext'
import { keyframes } from './keyframes'
import { type ReducedMotion, useReducedMotion } from './reduceMotion'
import { useLoopingClock } from './useLoopingClock'
import { ARC_LENGTH, arcCircle, CIRCLE_LENGTH, WheelTrack } from './wheel'

const TURN_MS = 1000
const BREATH_MS = 1600
const lapMs: Record<ReducedMotion, number | undefined> = { unknown: undefined, off: TURN_MS, on: BREATH_MS }

type LoadingWheelProps = { size: number; overVideo?: boolean }

/** Something is loading. Turns, or only breathes for a viewer who asked for less motion. */
export const LoadingWheel = memo(function LoadingWheel({ size, overVideo = false }: LoadingWheelProps) {
  const { accent } = useBrand()
  const reduced = useReducedMotion()
  const clock = useLoopingClock(lapMs[reduced])
  return (
    <Animated.View
      accessible
      accessibilityLabel="Loading"
      accessibilityRole="progressbar"
      style={[{ width: size, height: size }, motion(reduced, clock)]}
    >
      <Svg width={size} height={size} viewBox={SYMBOL_BOX}>
        <WheelTrack overVideo={overVideo} />
        <Circle {...arcCircle} stroke={accent} strokeDasharray={[ARC_LENGTH, CIRCLE_LENGTH]} />
      </Svg>
    </Animated.View>
  )
})

function motion(reduced: ReducedMotion, clock: Animated.Value) {
  if (reduced === 'off') {
    // Grows evenly over the lap, 90 degrees after 250 ms. The end looks like the start, so the
    // restart does not show.
    const angle = clock.interpolate({ inputRange: [0, TURN_MS], outputRange: ['0deg', '360deg'] })
    return { transform: [{ rotate: angle }] }
  }
  if (reduced === 'on') {
    // Dims to 0.4 at 800 ms and is back at 1 when the lap restarts.
    const breath = [
      [0, 1],
      [BREATH_MS / 2, 0.4],
      [BREATH_MS, 1],
    ] as const
    return { opacity: keyframes(clock, breath, Easing.inOut(Easing.ease)) }
  }
  return undefined
}
