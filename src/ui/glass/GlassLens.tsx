import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import { Animated, StyleSheet } from 'react-native'
import { useBrand } from '../theme/BrandContext'
import { u } from '../theme/layout'
import { focusMotion } from '../theme/timings'
import type { LensFrame, LensState } from './lensMove'
import { lensMove, UNPLACED_LENS } from './lensMove'

/** The length that the underline is drawn at; a horizontal scale stretches it, so that sliding needs no layout. */
export const LENS_SPAN = 1

const INSET = u(20)
const LEAVING_MS = 50

export type GlassLensProps = {
  frame?: LensFrame
  /** The key of the choice: tells a choice that changed its size from a step to another one. */
  at?: string
  /** Whether the row has the focus. */
  focused: boolean
}

/** The one mark of focus in a row of choices: an underline that slides along. Draw it first in the row's container. */
export function GlassLens({ frame, at, focused }: GlassLensProps) {
  const { accent } = useBrand()
  const lens = useRef<LensState>(UNPLACED_LENS)
  const [{ left, width, underline }] = useState(() => animatedPlace(frame))

  useLayoutEffect(() => {
    function follow() {
      const { move, ...next } = lensMove(lens.current, { at, frame, focused })
      lens.current = next
      if (!frame || move === 'none') return
      if (move === 'jump') {
        left.setValue(frame.x)
        width.setValue(frame.width)
        return
      }
      const motion = { ...focusMotion, useNativeDriver: true, isInteraction: false }
      Animated.parallel([
        Animated.timing(left, { ...motion, toValue: frame.x }),
        Animated.timing(width, { ...motion, toValue: frame.width }),
      ]).start(({ finished }) => {
        if (finished) lens.current = { ...lens.current, sliding: false }
      })
    }
    if (focused || !lens.current.shown) return follow()
    // A step along the row is told as one choice losing the focus and then the next one taking it. Only if none does has
    // the focus left the row; before that the lens would forget where to slide from.
    const leaving = setTimeout(follow, LEAVING_MS)
    return () => clearTimeout(leaving)
  }, [at, frame, focused, left, width])
  useEffect(
    () => () => {
      left.stopAnimation()
      width.stopAnimation()
    },
    [left, width],
  )

  if (!frame) return null
  return (
    <Animated.View
      pointerEvents="none"
      style={[styles.lens, { top: frame.y, height: frame.height, transform: [{ translateX: left }] }]}
    >
      <Animated.View
        style={[
          styles.underline,
          { backgroundColor: focused ? accent : 'transparent', opacity: focused ? 1 : 0, transform: underline },
        ]}
      />
    </Animated.View>
  )
}

function animatedPlace(frame: LensFrame | undefined) {
  const left = new Animated.Value(frame?.x ?? 0)
  const width = new Animated.Value(frame?.width ?? 0)
  // Below twice the inset nothing is left to draw; a negative scale would turn the bar round.
  const length = width.interpolate({
    inputRange: [2 * INSET, 2 * INSET + LENS_SPAN],
    outputRange: [0, 1],
    extrapolateLeft: 'clamp',
  })
  const middle = width.interpolate({ inputRange: [LENS_SPAN, LENS_SPAN + 2], outputRange: [0, 1] })
  return { left, width, underline: [{ translateX: middle }, { scaleX: length }] }
}

const styles = StyleSheet.create({
  lens: { position: 'absolute', left: 0, width: LENS_SPAN },
  underline: { position: 'absolute', left: 0, bottom: 0, width: LENS_SPAN, height: u(3) },
})
