/*
 * Covers the screen with shaking static while `active` is true and for at least 450 ms in all,
 * then takes it away. `active` is the wish and `shown` is what is mounted: `shown` goes up during
 * render and comes down only when the leaving step is done. The layout effect stamps the start in
 * sinceMs, and the second effect works out from it how long to hold on.
 */
import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import { Animated, Easing, Image, StyleSheet } from 'react-native'
import { elapsed } from '../../platform/elapsed'
import { useReducedMotion } from '../../ui/motion/reduceMotion'
import { u } from '../../ui/theme/layout'
import { color } from '../../ui/theme/palette'
import { image } from '../../ui/theme/pictures'

/** A shorter burst would look like a fault. */
const LEAST_MS = 450
const FADE_MS = 180
const SHAKE_MS = 45
/** How much larger than the screen the picture is, so that it can be shaken without an edge coming into view. */
const SPARE = { x: u(160), y: u(90) }

/** What a television shows between two channels. */
export function ChannelStatic({ active }: { active: boolean }) {
  const reduced = useReducedMotion()
  const [shown, setShown] = useState(active)
  const [opacity] = useState(() => new Animated.Value(1))
  const sinceMs = useRef(0)
  // Setting state during render makes React render again before it commits, so the static is there
  // in the same frame that `active` turns true.
  if (active && !shown) setShown(true)

  useLayoutEffect(() => {
    if (!active) return
    sinceMs.current = elapsed()
    // A fade may be under way when `active` comes back. Stopping it reports finished as false, so
    // its callback leaves `shown` alone.
    opacity.stopAnimation()
    opacity.setValue(1)
  }, [active, opacity])

  useEffect(() => {
    if (active || !shown) return undefined
    const leave = () => {
      if (reduced !== 'off') {
        setShown(false)
        return
      }
      const fade = { toValue: 0, duration: FADE_MS, easing: Easing.out(Easing.quad), useNativeDriver: true }
      Animated.timing(opacity, fade).start(({ finished }) => finished && setShown(false))
    }
    // Static that began at 1000 and ends at 1200 stays another 250 ms; one that ends at 1600
    // leaves at once.
    const timer = setTimeout(leave, Math.max(0, sinceMs.current + LEAST_MS - elapsed()))
    return () => clearTimeout(timer)
  }, [active, shown, reduced, opacity])

  if (!shown) return null
  return (
    <Animated.View pointerEvents="none" aria-hidden style={[styles.layer, { opacity }]}>
      <Snow shakes={reduced === 'off'} />
    </Animated.View>
  )
}

function Snow({ shakes }: { shakes: boolean }) {
  const [place] = useState(() => new Animated.ValueXY({ x: 0, y: 0 }))
  useEffect(() => {
    if (!shakes) return undefined
    // The picture only moves left and up, by no more than its spare size, so its right and bottom
    // edges stay outside the screen.
    const shake = () => place.setValue({ x: -SPARE.x * Math.random(), y: -SPARE.y * Math.random() })
    const timer = setInterval(shake, SHAKE_MS)
    return () => clearInterval(timer)
  }, [shakes, place])
  return (
    <Animated.View style={[styles.snow, { transform: place.getTranslateTransform() }]}>
      <Image source={image.channelStatic} resizeMode="stretch" fadeDuration={0} style={StyleSheet.absoluteFill} />
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  layer: { ...StyleSheet.absoluteFill, overflow: 'hidden', backgroundColor: color.carbon },
  snow: { position: 'absolute', width: u(1920) + SPARE.x, height: u(1080) + SPARE.y },
})
