import { useEffect, useState } from 'react'
import { Animated, Easing } from 'react-native'

/** A clock that counts milliseconds from 0 to `lapMs` over and over. Without a lap it stands at 0. */
export function useLoopingClock(lapMs: number | undefined): Animated.Value {
  const [clock] = useState(() => new Animated.Value(0))
  useEffect(() => {
    if (lapMs === undefined) return
    const lap = Animated.timing(clock, {
      toValue: lapMs,
      duration: lapMs,
      easing: Easing.linear,
      isInteraction: false,
      useNativeDriver: true,
    })
    const loop = Animated.loop(lap)
    loop.start()
    return () => {
      loop.stop()
      clock.setValue(0)
    }
  }, [clock, lapMs])
  return clock
}
