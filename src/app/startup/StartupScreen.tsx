// The first thing a viewer sees: the symbol draws itself while a thin bar tells how far the start is.

import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react'
import { Animated, Easing, StyleSheet, Text, View } from 'react-native'
import { Defs, Pattern, RadialGradient, Rect, Stop, Svg } from 'react-native-svg'
import { KavriWordmark } from '../../ui/brand/KavriWordmark'
import { PLAY_ORIGIN, RING_LENGTH, SYMBOL_BOX, SymbolArc, SymbolPlay, SymbolRing } from '../../ui/brand/symbol'
import { DRAW_EASING, POP_EASING, TURN_EASING } from '../../ui/motion/easing'
import { degrees, type Keyframe, keyframes } from '../../ui/motion/keyframes'
import { useReducedMotion } from '../../ui/motion/reduceMotion'
import { useOnce } from '../../ui/motion/useOnce'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { color } from '../../ui/theme/palette'
import { LoaderFill } from './LoaderFill'

/**
 * The length that the keyframe percentages refer to: one percent is 65 ms.
 */
const SPAN_MS = 6_500
/**
 * The clock stops at 3250 ms, half the span, because the last keyframe stands at 50 percent.
 */
const CLOCK_MS = SPAN_MS / 2
/**
 * 910 ms for the ring to draw itself.
 */
const DRAW_MS = SPAN_MS * 0.14
/**
 * The shortest time the intro gets. It ends at about 18 percent of the span, before the wordmark
 * starts at 32, so a quick start leaves without showing it.
 */
const INTRO_MS = 1_200
const BAR_MS = 450
const LEAVE_MS = 250
/** The rest of the bar fills as the screen leaves. */
const BAR_REACH = 0.94
const BAR_EASING = Easing.bezier(0.4, 0, 0.2, 1)
const GLOW_EASING = Easing.bezier(0, 0, 0.58, 1)
const LOADER_EASING = Easing.bezier(0.25, 0.1, 0.25, 1)

/** This screen was drawn on a design 1440 wide. */
const v = (px: number) => u((px * 1920) / 1440)

/**
 * The progress is a share from 0 to 1. Larger values are cut to 1 before use.
 */
type Props = {
  ready: boolean
  progress?: number
  caption?: string
  /** The installed version, where it is known. */
  version?: string
  /**
   * Called when the screen has left, or without a fade under reduced motion.
   */
  onDone(): void
}

/**
 * Three effects run this screen. The intro moves the clock and the ring, the second effect moves
 * the bar with the progress, and the third takes over once the app is ready and the intro time has
 * passed. It fills the bar, fades the content and reports back through onDone.
 */
export function StartupScreen({ ready, progress = 0, caption = 'Loading your channels', version, onDone }: Props) {
  // The animated values are made once by state initializers. Made anew on a render, they would
  // jump back to their start.
  const [clock] = useState(() => new Animated.Value(0))
  const [ring] = useState(() => new Animated.Value(RING_LENGTH))
  const [bar] = useState(() => new Animated.Value(0))
  const [fade] = useState(() => new Animated.Value(1))
  const [motion] = useState(() => motionOf(clock))
  const [introDone, setIntroDone] = useState(false)
  // A ref, because it has to stop the progress effect without causing a render. Once set it stays
  // set.
  const leaving = useRef(false)
  const reduced = useReducedMotion()
  // Reaches the newest onDone without being a dependency. Otherwise a parent that passes a new
  // function on each render would restart the leaving.
  const done = useEffectEvent(onDone)

  // The first function plays the intro and the second puts the same values at their end at once,
  // so both arrive at the same picture.
  useOnce(
    () => {
      // The clock runs linearly to 3250 in 3250 ms, so its value is the time passed in
      // milliseconds. The keyframes count on that.
      const running = Animated.parallel([
        timing(clock, CLOCK_MS, CLOCK_MS, Easing.linear),
        // A stroke is no layer that the platform could move by itself.
        Animated.timing(ring, { toValue: 0, duration: DRAW_MS, easing: DRAW_EASING, useNativeDriver: false }),
      ])
      running.start()
      // Opens the way for the leaving effect while the longer clock animation may still be
      // running.
      const intro = setTimeout(() => setIntroDone(true), INTRO_MS)
      return () => {
        clearTimeout(intro)
        running.stop()
      }
    },
    () => {
      // The end of the clock lies on the last keyframe, so the pieces that follow it are placed in
      // their final state.
      clock.setValue(CLOCK_MS)
      ring.setValue(0)
      setIntroDone(true)
      return undefined
    },
  )

  useEffect(() => {
    // The leaving effect animates the same bar to its end; a late progress report must not pull it
    // back.
    if (leaving.current) return undefined
    // A progress of 0.5 fills 0.47 of the bar, and 1 or more fills 0.94.
    const target = Math.min(progress, 1) * BAR_REACH
    if (reduced === 'on') {
      bar.setValue(target)
      return undefined
    }
    const running = timing(bar, target, BAR_MS, BAR_EASING)
    running.start()
    // Stops the old run before the next begins, which goes on from where the bar stands.
    return () => running.stop()
  }, [bar, progress, reduced])

  useEffect(() => {
    // Both are needed: a ready app waits for the intro, and a finished intro waits for the app.
    if (!ready || !introDone) return undefined
    // Set before anything moves, so that from here on the progress effect keeps its hands off the
    // bar.
    leaving.current = true
    if (reduced === 'on') {
      done()
      return undefined
    }
    // One after the other: 250 ms for the bar, then 250 ms for the fade. The timer below waits for
    // the sum, 500 ms, and has to follow if a step is added.
    const running = Animated.sequence([timing(bar, 1, LEAVE_MS, BAR_EASING), timing(fade, 0, LEAVE_MS, Easing.linear)])
    running.start()
    // A timer of its own: the app must open even where the animation is cut short.
    const left = setTimeout(() => done(), 2 * LEAVE_MS)
    // On unmount, or when a dependency changes, the pending call is dropped along with the
    // animation, so onDone does not fire for a screen that is gone.
    return () => {
      clearTimeout(left)
      running.stop()
    }
  }, [ready, introDone, reduced, bar, fade])

  // The weave and the dark stage lie outside the fading view, so they stay visible while the rest
  // goes.
  return (
    <View style={styles.stage}>
      <Weave />
      <Animated.View style={[StyleSheet.absoluteFill, { opacity: fade }]}>
        <Animated.View style={[styles.glow, { opacity: motion.glowOpacity, transform: [{ scale: motion.glowScale }] }]}>
          <Glow />
        </Animated.View>
        <View style={styles.column}>
          <View accessible accessibilityLabel="Kavri" accessibilityRole="image" style={styles.symbol}>
            <SymbolPiece>
              <SymbolRing draw={ring} />
            </SymbolPiece>
            <SymbolPiece
              style={{
                opacity: motion.playOpacity,
                transform: [{ scale: motion.playScale }],
                transformOrigin: PLAY_ORIGIN,
              }}
            >
              <SymbolPlay />
            </SymbolPiece>
            <SymbolPiece style={{ opacity: motion.arcOpacity, transform: [{ rotate: motion.arcTurn }] }}>
              <SymbolArc tone="color" />
            </SymbolPiece>
          </View>
          <Animated.View
            style={[styles.wordmark, { opacity: motion.wordOpacity, transform: [{ translateY: motion.wordRise }] }]}
          >
            <KavriWordmark height={v((210 * 66) / 217.75)} />
          </Animated.View>
        </View>
        <Animated.View style={[styles.loader, { opacity: motion.loaderOpacity }]}>
          <View style={styles.track}>
            <Animated.View style={[styles.bar, { transform: [{ scaleX: bar }] }]}>
              <LoaderFill />
            </Animated.View>
          </View>
          <Text style={styles.caption}>{caption}</Text>
        </Animated.View>
        {version ? <Text style={styles.version}>{`Version ${version}`}</Text> : null}
      </Animated.View>
    </View>
  )
}

/**
 * Each part of the symbol gets a layer of its own, because opacity and transform are animated on
 * the view and not inside the drawing. The shared view box and the full-size layers keep the parts
 * aligned.
 */
function SymbolPiece({ style, children }: { style?: Animated.WithAnimatedObject<object>; children: ReactNode }) {
  return (
    <Animated.View style={[StyleSheet.absoluteFill, style]}>
      <Svg width="100%" height="100%" viewBox={SYMBOL_BOX}>
        {children}
      </Svg>
    </Animated.View>
  )
}

/** Two crossed sets of fine bars, as in woven cloth. */
function Weave() {
  // The bar is 2 wide in a tile of 7, which leaves gaps of 5. Like all sizes here they go through
  // v, which turns 7 into u(9.33).
  const tile = v(7)
  const weaves = [
    { id: 'weaveUp', turn: 45, opacity: 0.02 },
    { id: 'weaveDown', turn: -45, opacity: 0.014 },
  ]
  return (
    <Svg style={StyleSheet.absoluteFill} width="100%" height="100%">
      <Defs>
        {weaves.map(({ id, turn }) => (
          <Pattern
            key={id}
            id={id}
            width={tile}
            height={tile}
            patternUnits="userSpaceOnUse"
            patternTransform={`rotate(${turn})`}
          >
            <Rect width={v(2)} height={tile} fill={color.ivory} />
          </Pattern>
        ))}
      </Defs>
      {weaves.map(({ id, opacity }) => (
        <Rect key={id} width="100%" height="100%" fill={`url(#${id})`} opacity={opacity} />
      ))}
    </Svg>
  )
}

/**
 * The opacity falls from 0.26 to 0.08 at 55 percent of the radius and to 0 at the rim, so the glow
 * has no visible edge.
 */
function Glow() {
  return (
    <Svg width="100%" height="100%">
      <Defs>
        <RadialGradient id="startupGlow" cx="50%" cy="50%" rx="50%" ry="50%">
          <Stop offset="0" stopColor={color.ember} stopOpacity={0.26} />
          <Stop offset="0.55" stopColor={color.ember} stopOpacity={0.08} />
          <Stop offset="1" stopColor={color.ember} stopOpacity={0} />
        </RadialGradient>
      </Defs>
      <Rect width="100%" height="100%" fill="url(#startupGlow)" />
    </Svg>
  )
}

/**
 * The native driver moves only properties such as opacity and transform, which is why the bar
 * grows by scaleX and not by width, and why the ring has a timing of its own. With isInteraction
 * off, work that waits for interactions to end is not held up.
 */
function timing(value: Animated.Value, toValue: number, duration: number, easing: (share: number) => number) {
  return Animated.timing(value, { toValue, duration, easing, useNativeDriver: true, isInteraction: false })
}

/**
 * Derives each moving style from the one clock, so setting the clock places them all together.
 */
function motionOf(clock: Animated.Value) {
  /** Points in percent of the whole span. */
  const at = ([percent, value]: Keyframe): Keyframe => [(SPAN_MS * percent) / 100, value]
  // Takes at least one point, and turns percent into clock time: [9, 0] becomes 585 ms and [19, 1]
  // becomes 1235 ms.
  const along = ([first, ...rest]: readonly [Keyframe, ...Keyframe[]], easing?: (share: number) => number) =>
    keyframes(clock, [at(first), ...rest.map(at)], easing)
  const from = (start: Keyframe, end: Keyframe, easing?: (share: number) => number) => along([start, end], easing)
  // The play sign comes first, then the arc, the glow, the wordmark and the loader, each starting
  // before the one ahead has settled. No point may lie beyond 50 percent, where the clock stops.
  return {
    playOpacity: from([9, 0], [19, 1]),
    playScale: from([9, 0.4], [19, 1], POP_EASING),
    arcOpacity: from([13, 0], [15, 1], Easing.linear),
    arcTurn: degrees(from([13, -720], [40, 0], TURN_EASING)),
    // biome-ignore format: the points read as a line
    glowOpacity: along([[0, 0], [22, 0], [36, 1], [46, 0.75]], GLOW_EASING),
    // biome-ignore format: the points read as a line
    glowScale: along([[0, 0.7], [22, 0.7], [36, 1.05], [46, 1]], GLOW_EASING),
    wordOpacity: from([32, 0], [44, 1]),
    wordRise: from([32, v(14)], [44, 0]),
    loaderOpacity: from([44, 0], [50, 1], LOADER_EASING),
  }
}

/**
 * The bar scales from its left edge; with the default origin in the middle it would grow to both
 * sides. The track clips it to the rounded ends and stays at least 2 high on small screens.
 */
const styles = StyleSheet.create({
  stage: { flex: 1, backgroundColor: color.carbon, overflow: 'hidden' },
  glow: { position: 'absolute', top: v(60), alignSelf: 'center', width: v(600), height: v(520) },
  column: { position: 'absolute', top: v(168), left: 0, right: 0, alignItems: 'center' },
  symbol: { width: v(200), height: v(200) },
  wordmark: { marginTop: v(44) },
  loader: { position: 'absolute', bottom: v(120), left: 0, right: 0, alignItems: 'center', gap: v(16) },
  track: {
    width: v(220),
    height: Math.max(2, v(3)),
    borderRadius: v(2),
    backgroundColor: color.raised,
    overflow: 'hidden',
  },
  bar: { width: '100%', height: '100%', transformOrigin: 'left' },
  caption: { color: color.muted, fontFamily: font.body, fontSize: v(17) },
  version: {
    position: 'absolute',
    left: v(48),
    bottom: v(36),
    color: color.muted,
    fontFamily: font.body,
    fontSize: v(14),
  },
})
