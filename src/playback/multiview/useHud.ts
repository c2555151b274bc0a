/*
 * Fades an overlay in and out: each wake restarts a countdown, and once that has run out and
 * nothing holds the overlay, its opacity goes to zero.
 */
import { useEffect, useMemo, useRef, useState } from 'react'
import { Animated } from 'react-native'

export const MULTIVIEW_HUD_MS = 3500
const SHOW_MS = 180
const HIDE_MS = 380

/** Names and buttons over the pictures: there while the viewer does something, and as long as `held`. */
export function useHud(held: boolean): { opacity: Animated.Value; wake(): void } {
  const [isAwake, setAwake] = useState(true)
  const [opacity] = useState(() => new Animated.Value(1))
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  const hud = useMemo(
    () => ({
      opacity,
      wake() {
        setAwake(true)
        clearTimeout(timer.current)
        timer.current = setTimeout(() => setAwake(false), MULTIVIEW_HUD_MS)
      },
    }),
    [opacity],
  )
  useEffect(() => {
    // The state starts awake but without a timer, so this first wake is what lets the overlay fade
    // at all.
    hud.wake()
    return () => clearTimeout(timer.current)
  }, [hud])
  // Holding does not stop the countdown: if it ran out meanwhile, letting go fades at once.
  const isShown = isAwake || held
  useEffect(() => {
    const toValue = isShown ? 1 : 0
    const fade = Animated.timing(opacity, { toValue, duration: isShown ? SHOW_MS : HIDE_MS, useNativeDriver: true })
    fade.start()
    return () => fade.stop()
  }, [isShown, opacity])
  return hud
}
