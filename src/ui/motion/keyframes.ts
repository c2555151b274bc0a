import type { Animated } from 'react-native'
import { KAVRI_EASING } from './easing'

/** A clock value and what the animated property is then. */
export type Keyframe = readonly [clock: number, output: number]
export type Clock = Pick<Animated.Value, 'interpolate'>

// The platform plays straight lines only; twelve of them pass for a curve.
const STEPS = 12

/**
 * One clock drives any number of properties: this answers one of them, eased between each two points and holding still
 * before the first and after the last.
 */
export function keyframes(
  clock: Clock,
  points: readonly [Keyframe, ...Keyframe[]],
  curve: (share: number) => number = KAVRI_EASING,
) {
  return clock.interpolate({ ...eased(points, curve), extrapolate: 'clamp' })
}

export function eased(points: readonly [Keyframe, ...Keyframe[]], curve: (share: number) => number) {
  let [x0, y0] = points[0]
  const inputRange = [x0]
  const outputRange = [y0]
  for (const [x1, y1] of points.slice(1)) {
    for (let step = 1; step <= STEPS; step++) {
      const share = step / STEPS
      inputRange.push(x0 + (x1 - x0) * share)
      outputRange.push(y0 + (y1 - y0) * curve(share))
    }
    ;[x0, y0] = [x1, y1]
  }
  return { inputRange, outputRange }
}

/** A number as a rotation: 360 is one full turn, -720 two turns backwards. */
export function degrees(value: Clock) {
  return value.interpolate({ inputRange: [0, 1], outputRange: ['0deg', '1deg'] })
}
