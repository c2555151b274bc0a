import { useLayoutEffect, useRef, useState } from 'react'
import { Animated } from 'react-native'
import { KAVRI_EASING } from '../ui/motion/easing'
import { reducedMotionNow } from '../ui/motion/reduceMotion'
import { u } from '../ui/theme/layout'

const SWITCH_MS = 220
/** The detail goes away at once on the way back, so the list has to be there from the first frame. */
const WAY_BACK = 0.96

/** Slides the list of sections away while a section's detail comes in its place, and back again. */
export function useLayerSwitch(toDetail: boolean) {
  const [{ progress, index, detail }] = useState(() => layersFrom(toDetail))
  const shown = useRef(toDetail)
  useLayoutEffect(() => {
    if (shown.current === toDetail) return undefined
    shown.current = toDetail
    if (reducedMotionNow() === 'on') {
      progress.setValue(toDetail ? 1 : 0)
      return undefined
    }
    if (!toDetail) progress.setValue(WAY_BACK)
    const move = Animated.timing(progress, {
      toValue: toDetail ? 1 : 0,
      duration: SWITCH_MS,
      easing: KAVRI_EASING,
      useNativeDriver: true,
      isInteraction: false,
    })
    move.start()
    return () => move.stop()
  }, [toDetail, progress])
  return { index, detail }
}

function layersFrom(inDetail: boolean) {
  const progress = new Animated.Value(inDetail ? 1 : 0)
  const between = (from: number, to: number) => progress.interpolate({ inputRange: [0, 1], outputRange: [from, to] })
  return {
    progress,
    index: {
      opacity: progress.interpolate({ inputRange: [0, WAY_BACK, 1], outputRange: [1, 0.04, 0] }),
      transform: [{ translateX: between(0, -u(56)) }],
    },
    detail: { opacity: between(0.02, 1), transform: [{ translateX: between(u(72), 0) }] },
  }
}
