/*
 * Fades shelves by their distance from the one in place. Two animated values start at the same
 * offset: one follows the native scroll events, the other drives the opacity and changes only
 * through the calls to move it.
 */
import { useState } from 'react'
import { Animated } from 'react-native'
import type { RowSlide } from '../../ui/glass/RowWindow'
import { rowSlide } from '../../ui/theme/timings'
import { SHELF_ROW_HEIGHT } from '../sizes'

/** How the shelves of Movies and Series take turns: the one in place is bright, its neighbours all but vanish. */
export function useRowSlide(initial = 0) {
  // Made once per mount, so a later change of the initial offset has no effect.
  const [slide] = useState(() => createRowSlide(initial))
  return slide
}

const FAR = 0.02
const HALFWAY = 0.25

function createRowSlide(initial: number) {
  const scrolled = new Animated.Value(initial)
  const shown = new Animated.Value(initial)
  const styles: { opacity: Animated.AnimatedInterpolation<number> }[] = []
  const slide: RowSlide = {
    scrolled,
    shown,
    onScroll: Animated.event([{ nativeEvent: { contentOffset: { y: scrolled } } }], { useNativeDriver: true }),
  }
  return {
    slide,
    rowStyle(place: number) {
      const top = place * SHELF_ROW_HEIGHT
      // Kept per place, so a row gets the same style object on each render. Half a row away its
      // opacity is 0.25, from one row on 0.02.
      styles[place] ??= {
        opacity: shown.interpolate({
          inputRange: [-1, -0.5, 0, 0.5, 1].map(rows => top + rows * SHELF_ROW_HEIGHT),
          outputRange: [FAR, HALFWAY, 1, HALFWAY, FAR],
          extrapolate: 'clamp',
        }),
      }
      return styles[place]
    },
    to(offset: number, animate: boolean): void {
      if (animate) {
        Animated.timing(shown, { ...rowSlide, toValue: offset, useNativeDriver: true, isInteraction: false }).start()
        return
      }
      shown.stopAnimation()
      shown.setValue(offset)
    },
  }
}
