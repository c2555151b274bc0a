/*
 * Draws the frame, loading wheel and failure words of the small preview, while the picture itself
 * is left to the player. On each render the window size and placement give a rectangle, and
 * useGlide reports it through onFrame. The frame is laid out at its new place at once; transforms
 * then make it look as if it still stood at the old one and run back to rest. Fade and glide share
 * one set of animated values but run in separate effects, so a move doesn't restart the fade.
 */
import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import { Animated, StyleSheet, useWindowDimensions, View } from 'react-native'
import { ChannelCard, type ChannelCardInfo } from '../../playback/screens/ChannelCard'
import { unavailableWords } from '../../playback/screens/unavailableWords'
import { keyWords } from '../../ui/keyWords'
import { FADE_MS, KAVRI_EASING } from '../../ui/motion/easing'
import { LoadingWheel } from '../../ui/motion/LoadingWheel'
import { useReducedMotion } from '../../ui/motion/reduceMotion'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import { useStableCallbacks } from '../../ui/useStableCallbacks'
import type { PreviewRect } from '../types'
import { type PreviewPlacement, previewRadiusFor, previewRectFor } from './previewRect'

const MOVE_MS = 340
/**
 * Added before the fade, so the frame stays invisible for these first milliseconds.
 */
const FADE_DELAY_MS = 80

type Props = {
  name: string
  /**
   * Only picks the failure words: those for a channel or those for a title.
   */
  live: boolean
  placement?: PreviewPlacement
  /** The picture has to stay off the screen. */
  hidden?: boolean
  waiting: boolean
  down: boolean
  /**
   * Drawn only while `down` is true; null falls back to the general words in Down.
   */
  card: ChannelCardInfo | null
  /**
   * A string here takes the place of the title, the body and the hint to try again.
   */
  unsupported: string | null
  /** Tells the player where its picture belongs. */
  onFrame(rect: PreviewRect): void
}

/** The frame around the small picture. The player draws the picture itself, in the place reported here. */
export function FloatingPreview(props: Props) {
  const { name, live, placement = 'bottom-right', hidden = false, waiting, down, unsupported } = props
  const styles = useStyles()
  const window = useWindowDimensions()
  // A new object on every render, which is why useGlide compares its four numbers and not the
  // object.
  const rect = previewRectFor(placement, window.width, window.height)
  const motion = useGlide(rect, hidden, props.onFrame)
  // `down` wins over `waiting`: with both true the card or the words show, and no wheel. Either
  // one swaps the stage colour for the surface colour.
  const covered = waiting || down
  return (
    <Animated.View
      pointerEvents="none"
      accessible
      accessibilityLabel={name}
      style={[
        styles.frame,
        { left: rect.x, top: rect.y, width: rect.width, height: rect.height },
        { borderRadius: previewRadiusFor(rect.width) },
        covered && styles.covered,
        motion,
      ]}
    >
      {down && props.card ? (
        <ChannelCard card={props.card} size="window" />
      ) : down ? (
        <Down live={live} unsupported={unsupported} />
      ) : (
        waiting && <LoadingWheel size={u(64)} />
      )}
    </Animated.View>
  )
}

/**
 * A title that isn't supported gets no hint to press again; only the general words come with one.
 */
function Down({ live, unsupported }: { live: boolean; unsupported: string | null }) {
  const styles = useStyles()
  if (unsupported !== null) return <BrandText style={styles.body}>{unsupported}</BrandText>
  const { title, body } = unavailableWords(live ? 'channel' : 'title')
  return (
    <View style={styles.words}>
      <BrandText style={styles.title}>{title}</BrandText>
      <BrandText style={styles.body}>{body}</BrandText>
      <BrandText style={styles.hint}>{`Press ${keyWords.select} to try again`}</BrandText>
    </View>
  )
}

/** Reports the frame's place once for each change, and lets the drawn frame glide there from its old one. */
function useGlide(rect: PreviewRect, hidden: boolean, onFrame: (rect: PreviewRect) => void) {
  const reduced = useReducedMotion()
  // Made once by the initialiser and kept, since values made anew on a render would lose a running
  // glide and put the opacity back to 0.
  const [values] = useState(() => ({
    shiftX: new Animated.Value(0),
    shiftY: new Animated.Value(0),
    scaleX: new Animated.Value(1),
    scaleY: new Animated.Value(1),
    opacity: new Animated.Value(0),
  }))
  // The layout effect depends on `report`. If that changed with each render, every render would
  // report again and cut a running glide short.
  const { report } = useStableCallbacks({ report: onFrame })
  const last = useRef<PreviewRect | null>(null)
  const { x, y, width, height } = rect

  // Runs before the new layout is painted. In a plain effect the frame could flash at its new
  // place before it jumps back to start the glide.
  useLayoutEffect(() => {
    // Twice its height above the top edge puts all of the picture out of sight: a height of 270
    // gives y = -540, and the lower edge at -270. The size stays as it was, and only the reported
    // place changes, not the drawn frame.
    report({ x, y: hidden ? -2 * height : y, width, height })
    // Read before it is overwritten on the next step. It is null on the first run, so the frame
    // appears in place without a glide.
    const from = last.current
    last.current = { x, y, width, height }
    const { shiftX, shiftY, scaleX, scaleY } = values
    const moved = from && (from.x !== x || from.y !== y || from.width !== width || from.height !== height)
    // Each row holds the value, where it starts and where it rests. Shifts go from centre to
    // centre because scaling works around the centre: from x 100, width 200 to x 300, width 100
    // the centres are 200 and 350, so shiftX starts at -150 and scaleX at 2.
    const places: [Animated.Value, number, number][] = [
      [shiftX, from ? from.x + from.width / 2 - x - width / 2 : 0, 0],
      [shiftY, from ? from.y + from.height / 2 - y - height / 2 : 0, 0],
      [scaleX, from ? from.width / width : 1, 1],
      [scaleY, from ? from.height / height : 1, 1],
    ]
    // A change of `hidden` alone ends here too, as the rectangle is the same. Setting the rest
    // values matters even then: the cleanup may have stopped a glide halfway, and the frame would
    // stay displaced. An unknown motion setting counts as no glide.
    if (!moved || reduced !== 'off') {
      for (const [value, , rest] of places) value.setValue(rest)
      return undefined
    }
    // All four start values are set before the animations begin, so the frame first shows at its
    // old place and size.
    for (const [value, start] of places) value.setValue(start)
    const glide = Animated.parallel(
      places.map(([value, , toValue]) =>
        Animated.timing(value, { toValue, duration: MOVE_MS, easing: KAVRI_EASING, useNativeDriver: true }),
      ),
    )
    glide.start()
    // A newer rectangle stops this glide before its own start values are set, so two never drive
    // the same values.
    return () => glide.stop()
  }, [x, y, width, height, hidden, reduced, report, values])

  // Unlike the glide, the fade also runs while the motion setting is unknown; only 'on' skips it.
  // When the setting becomes known the effect runs again, and goes on from the opacity reached so
  // far.
  useEffect(() => {
    const { opacity } = values
    if (reduced === 'on') {
      opacity.setValue(1)
      return undefined
    }
    const fade = Animated.timing(opacity, {
      toValue: 1,
      duration: FADE_MS,
      delay: FADE_DELAY_MS,
      easing: KAVRI_EASING,
      useNativeDriver: true,
    })
    fade.start()
    return () => fade.stop()
  }, [reduced, values])

  const { shiftX, shiftY, scaleX, scaleY, opacity } = values
  // The shifts stand before the scales so that they count in screen units. After a scale of 2, a
  // shift of -150 would move the frame by 300.
  return { opacity, transform: [{ translateX: shiftX }, { translateY: shiftY }, { scaleX }, { scaleY }] }
}

/**
 * `covered` comes after `frame` in the style list, so its background replaces the stage colour.
 */
const useStyles = themedStyles((palette, windowShadow) =>
  StyleSheet.create({
    frame: {
      position: 'absolute',
      alignItems: 'center',
      justifyContent: 'center',
      overflow: 'hidden',
      borderWidth: 1,
      borderColor: palette.hairline,
      backgroundColor: palette.stage,
      boxShadow: windowShadow,
    },
    covered: { backgroundColor: palette.surface },
    words: { alignItems: 'center', gap: u(8), paddingHorizontal: u(28) },
    title: { color: palette.ivory, fontFamily: font.semi, fontSize: u(26), textAlign: 'center' },
    body: { color: palette.text, fontFamily: font.body, fontSize: u(20), textAlign: 'center', padding: u(4) },
    hint: { color: palette.muted, fontFamily: font.medium, fontSize: u(18), textAlign: 'center' },
  }),
)
