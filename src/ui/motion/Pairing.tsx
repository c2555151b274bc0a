/*
 * Plays one animation of 2400 ms in which a single clock drives every layer. `useOnce` either runs
 * that clock or, for reduced motion, puts it at its end, and `layersOf` turns its time into the
 * ring's stroke and turn, the triangle's fade and the check mark. `onDone` is called in both
 * cases, unless the component goes away first.
 */
import { useEffectEvent, useState } from 'react'
import { Animated, Easing, StyleSheet, View } from 'react-native'
import { Circle, Path, Svg } from 'react-native-svg'
import { SYMBOL_BOX, SymbolPlay } from '../brand/symbol'
import { useTheme } from '../theme/BrandContext'
import { degrees, keyframes } from './keyframes'
import { useOnce } from './useOnce'
import { ARC_LENGTH, arcCircle, CIRCLE_LENGTH, WheelTrack } from './wheel'

const LENGTH_MS = 2400
/**
 * Slightly more than the path's length of about 36, so that an offset of 40 hides the whole check
 * mark.
 */
const CHECK_LENGTH = 40
const FILL_EASING = Easing.bezier(0.4, 0, 0.2, 1)

const AnimatedCircle = Animated.createAnimatedComponent(Circle)
const AnimatedPath = Animated.createAnimatedComponent(Path)

/** The moment of pairing: the symbol's arc closes into a full ring, and its triangle becomes a check mark. */
export function Pairing({ size, onDone }: { size: number; onDone(): void }) {
  const palette = useTheme()
  const [clock] = useState(() => new Animated.Value(0))
  // Calls the `onDone` of the latest render, so a new function from the parent does not restart
  // anything.
  const done = useEffectEvent(onDone)
  useOnce(
    () => {
      // Linear with equal value and duration, so the clock reads in milliseconds. The easing
      // belongs to the keyframes.
      const animation = Animated.timing(clock, {
        toValue: LENGTH_MS,
        duration: LENGTH_MS,
        easing: Easing.linear,
        useNativeDriver: false,
      })
      animation.start()
      // A timer of its own: the screen must move on even where the animation is cut short.
      const timer = setTimeout(() => done(), LENGTH_MS)
      // Leaving early clears the timer too, so `onDone` is not called for a screen that is gone.
      return () => {
        clearTimeout(timer)
        animation.stop()
      }
    },
    () => {
      // Past every last keyframe, where the outputs are clamped: closed ring, no triangle, full
      // check mark.
      clock.setValue(LENGTH_MS)
      done()
      return undefined
    },
  )

  const box = { width: size, height: size, viewBox: SYMBOL_BOX }
  // Built once, since the clock stays the same object through every render.
  const [layers] = useState(() => layersOf(clock))
  return (
    <View accessible accessibilityLabel="Paired" style={{ width: size, height: size }}>
      <Animated.View style={[StyleSheet.absoluteFill, { transform: [{ rotate: layers.ringTurn }] }]}>
        <Svg {...box}>
          <WheelTrack />
          <AnimatedCircle
            {...arcCircle}
            stroke={palette.ember}
            strokeDasharray={[CIRCLE_LENGTH, CIRCLE_LENGTH]}
            strokeDashoffset={layers.ringOffset}
          />
        </Svg>
      </Animated.View>
      <Animated.View style={[StyleSheet.absoluteFill, { opacity: layers.playOpacity }]}>
        <Svg {...box}>
          <SymbolPlay />
        </Svg>
      </Animated.View>
      <Animated.View style={[StyleSheet.absoluteFill, { opacity: layers.checkOpacity }]}>
        <Svg {...box}>
          <AnimatedPath
            d="M38 51L46.5 59.5L63 42"
            fill="none"
            stroke={palette.ivory}
            strokeWidth={7}
            strokeLinecap="round"
            strokeLinejoin="round"
            strokeDasharray={[CHECK_LENGTH, CHECK_LENGTH]}
            strokeDashoffset={layers.checkOffset}
          />
        </Svg>
      </Animated.View>
    </View>
  )
}

function layersOf(clock: Animated.Value) {
  // Shared by the ring's offset and its turn, which must start and end together. The offset starts
  // at 182.21 - 31.4 = 150.81, which leaves just the symbol's arc visible, and ends at 0 with the
  // ring closed.
  const fill = [0, 1900] as const
  return {
    ringOffset: keyframes(
      clock,
      [
        [fill[0], CIRCLE_LENGTH - ARC_LENGTH],
        [fill[1], 0],
      ],
      FILL_EASING,
    ),
    ringTurn: degrees(
      keyframes(
        clock,
        [
          [fill[0], 0],
          [fill[1], 76],
        ],
        FILL_EASING,
      ),
    ),
    playOpacity: keyframes(
      clock,
      [
        [1950, 1],
        [2250, 0],
      ],
      Easing.linear,
    ),
    checkOpacity: keyframes(
      clock,
      [
        [2050, 0],
        [2150, 1],
      ],
      Easing.linear,
    ),
    checkOffset: keyframes(clock, [
      [2050, CHECK_LENGTH],
      [2350, 0],
    ]),
  }
}
