import { useEffect, useState } from 'react'
import { Animated, type ImageSourcePropType, StyleSheet } from 'react-native'
import { useReducedMotion } from '../../ui/motion/reduceMotion'
import { u } from '../../ui/theme/layout'

const SHOWN_MS = 10_000
const FADE_MS = 600
const FAINT = 0.6

type Props = {
  channelId: string
  source: ImageSourcePropType | undefined
  /** The player's controls are using its corner. */
  covered?: boolean
}

/** The channel's logo over its picture, for a while after a change of channel. */
export function CornerLogo({ channelId, source, covered = false }: Props) {
  // A new one for every channel, so that each starts its time anew.
  return source ? <Logo key={channelId} source={source} covered={covered} /> : null
}

function Logo({ source, covered }: { source: ImageSourcePropType; covered: boolean }) {
  const reduced = useReducedMotion()
  const [faded, setFaded] = useState(false)
  const [opacity] = useState(() => new Animated.Value(FAINT))
  useEffect(() => {
    opacity.setValue(FAINT)
    const timer = setTimeout(() => {
      if (reduced !== 'off') {
        setFaded(true)
        return
      }
      const fade = { toValue: 0, duration: FADE_MS, useNativeDriver: true }
      Animated.timing(opacity, fade).start(({ finished }) => finished && setFaded(true))
    }, SHOWN_MS)
    return () => {
      clearTimeout(timer)
      opacity.stopAnimation()
    }
  }, [reduced, opacity])
  if (faded) return null
  return (
    <Animated.Image
      source={source}
      resizeMode="contain"
      fadeDuration={0}
      accessible={false}
      aria-hidden
      style={[styles.logo, { opacity }, covered && styles.covered]}
    />
  )
}

const styles = StyleSheet.create({
  logo: { position: 'absolute', top: u(48), right: u(64), width: u(150), height: u(84) },
  covered: { display: 'none' },
})
