/*
 * Draws a full-screen cover with the new viewer's avatar, name and caption, and takes it away once
 * `ready` is true and the motion setting is known. Leaving happens once: either a fade followed by
 * `onDone`, or `onDone` straight away when motion is reduced. The cover never unmounts itself, so
 * the parent has to drop it when `onDone` is called.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { Animated, Easing, StyleSheet, View } from 'react-native'
import { LoadingWheel } from '../../ui/motion/LoadingWheel'
import { useReducedMotion } from '../../ui/motion/reduceMotion'
import { ProfileAvatar } from '../../ui/ProfileAvatar'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'

const FADE_MS = 320

export type ProfileSwitchProps = {
  name: string
  colour: string | null
  caption: string
  /** The new viewer's television can be seen. */
  ready: boolean
  onDone(): void
}

/** Covers the screen while it becomes another viewer's. */
export function ProfileSwitch({ name, colour, caption, ready, onDone }: ProfileSwitchProps) {
  const styles = useStyles()
  const opacity = useLeaving(ready, onDone)
  return (
    <Animated.View style={[styles.cover, { opacity }]}>
      <View style={styles.face}>
        <LoadingWheel size={u(240)} />
        <View style={styles.avatar}>
          <ProfileAvatar name={name} colour={colour} size={u(136)} />
        </View>
      </View>
      <BrandText numberOfLines={1} style={styles.name}>
        {name}
      </BrandText>
      <BrandText style={styles.caption}>{caption}</BrandText>
    </Animated.View>
  )
}

/** Fades once it may leave. What changes after that doesn't bring it back. */
function useLeaving(ready: boolean, onDone: () => void): Animated.Value {
  // The initialiser function makes one value for the whole life of the cover; a new one per render
  // would cut a running fade loose from the view.
  const [opacity] = useState(() => new Animated.Value(1))
  const reduced = useReducedMotion()
  const leaving = useRef(false)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  const leave = useEffectEvent(() => {
    // `ready` may turn false and true again, which runs the effect anew. A ref keeps that from
    // starting a second fade or calling `onDone` twice.
    if (leaving.current) return
    leaving.current = true
    if (reduced === 'on') return onDone()
    Animated.timing(opacity, { toValue: 0, duration: FADE_MS, easing: Easing.linear, useNativeDriver: true }).start()
    // A timer as long as the fade calls `onDone`, not the animation's own callback, so an
    // interrupted animation can't leave the cover standing.
    timer.current = setTimeout(onDone, FADE_MS)
  })
  useEffect(() => {
    // While the setting is 'unknown' it can't be told whether to fade or cut, so the cover waits,
    // even if `ready` is already true.
    if (ready && reduced !== 'unknown') leave()
  }, [ready, reduced])
  // If the cover is unmounted in mid-fade, `onDone` is not called afterwards.
  useEffect(() => () => clearTimeout(timer.current), [])
  return opacity
}

const useStyles = themedStyles(color =>
  StyleSheet.create({
    cover: {
      ...StyleSheet.absoluteFill,
      alignItems: 'center',
      justifyContent: 'center',
      backgroundColor: color.carbon,
    },
    face: { width: u(240), height: u(240) },
    avatar: { ...StyleSheet.absoluteFill, alignItems: 'center', justifyContent: 'center' },
    name: {
      maxWidth: u(1400),
      marginTop: u(28),
      color: color.ivory,
      fontFamily: font.display,
      fontSize: u(64),
      lineHeight: u(78),
    },
    caption: { marginTop: u(8), color: color.muted, fontFamily: font.body, fontSize: u(22), lineHeight: u(30) },
  }),
)
