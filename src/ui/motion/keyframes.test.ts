/*
 * Checks the sampling of curves in `eased`, and what `keyframes` and `degrees` answer inside and
 * outside their input ranges.
 */
import { Animated, Easing } from 'react-native'
import { expect, test } from 'vitest'
import { KAVRI_EASING } from './easing'
import { degrees, eased, keyframes } from './keyframes'

test('samples each stretch in twelve eased steps', () => {
  const { inputRange, outputRange } = eased(
    [
      [0, 0],
      [1200, 1],
      [2400, 0],
    ],
    KAVRI_EASING,
  )
  // The first point and twelve steps for each of two stretches make 25 samples, with the middle
  // point at index 12 not doubled.
  expect(inputRange).toEqual(Array.from({ length: 25 }, (_, step) => step * 100))
  expect(outputRange[12]).toBe(1)
  expect(outputRange[6]).toBeCloseTo(KAVRI_EASING(0.5))
  // Halfway through the second stretch, which falls from 1 to 0.
  expect(outputRange[18]).toBeCloseTo(1 - KAVRI_EASING(0.5))
})

test('holds still outside of its points, and turns as far as it is told', () => {
  const clock = new Animated.Value(-50)
  const output = keyframes(
    clock,
    [
      [0, 5],
      [100, 10],
    ],
    Easing.linear,
  )
  // Not clamped, unlike `keyframes`: 5000 stays 5000 degrees.
  const turn = degrees(clock)
  const seen = [-50, 50, 5000, -720].map(now => {
    clock.setValue(now)
    // The value is what the platform draws; its type leaves the reader out.
    return [output, turn].map(value => (value as unknown as { __getValue(): unknown }).__getValue())
  })
  expect(seen).toEqual([
    [5, '-50deg'],
    [7.5, '50deg'],
    [10, '5000deg'],
    [5, '-720deg'],
  ])
})
