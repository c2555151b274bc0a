// What one of My Channels shows in the picture's place while it has nothing to play: over the whole screen, or in the
// preview window.

import { useEffect, useLayoutEffect, useState } from 'react'
import { Animated, Easing, StyleSheet, View } from 'react-native'
import { deviceWords } from '../../household/deviceWords'
import { clockTime, countdown } from '../../ui/clock'
import { LoadingWheel } from '../../ui/motion/LoadingWheel'
import { useReducedMotion } from '../../ui/motion/reduceMotion'
import { MediaBrandProvider, useBrand } from '../../ui/theme/BrandContext'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { color } from '../../ui/theme/palette'
import { useNow } from '../../ui/useNow'

/**
 * The forms are told apart by which key is present, tested in this order with `in`: untilMs, then
 * loading, then cantTune. An untilMs key that holds undefined would still choose the countdown, so
 * leave the key out altogether for the other forms.
 */
export type ChannelCardInfo =
  | { untilMs: number; title?: string; failed?: string }
  | { loading: true }
  | { cantTune: 'nothing-scheduled' | 'not-linked' }

type Size = 'full' | 'window'

const WORDS_MS = 8000

export function ChannelCard({ card, size }: { card: ChannelCardInfo; size: Size }) {
  // Both sheets come from the same function and have the same keys, so the size alone switches
  // every measure.
  const { box, heading, reason } = styles[size]
  return (
    <MediaBrandProvider>
      <View pointerEvents="none" style={box}>
        {'untilMs' in card ? (
          <UpNext {...card} size={size} />
        ) : 'loading' in card ? (
          <Loading size={size} />
        ) : (
          <>
            <BrandText style={heading}>Can’t tune this channel</BrandText>
            <BrandText style={reason}>
              {card.cantTune === 'not-linked'
                ? `Its media server isn’t linked on ${deviceWords.thisDevice}.`
                : 'Nothing is scheduled on it right now.'}
            </BrandText>
          </>
        )}
      </View>
    </MediaBrandProvider>
  )
}

function UpNext({ untilMs, title, failed, size }: { untilMs: number; title?: string; failed?: string; size: Size }) {
  const look = styles[size]
  // Each tick renders the countdown again. Wait is handed only untilMs and a fixed style object,
  // so the ticks don't restart its animation.
  const now = useNow(1000)
  return (
    <>
      {failed !== undefined && (
        <BrandText numberOfLines={2} style={look.failed}>
          {`Couldn’t play ${failed}`}
        </BrandText>
      )}
      <BrandText style={look.when}>{`Up next at ${clockTime(untilMs)}`}</BrandText>
      {title !== undefined && (
        <BrandText numberOfLines={2} style={look.title}>
          {title}
        </BrandText>
      )}
      <BrandText style={look.starts}>{`Starts in ${countdown(untilMs - now)}`}</BrandText>
      <Wait untilMs={untilMs} style={look.track} />
    </>
  )
}

/** Fills while the viewer waits. */
function Wait({ untilMs, style }: { untilMs: number; style: object }) {
  const { accent } = useBrand()
  const reduced = useReducedMotion()
  // The initializer makes one Animated.Value for the life of the bar, which the effect below then
  // drives without further renders.
  const [fill] = useState(() => new Animated.Value(0))
  // A layout effect runs before the frame is painted, so a new untilMs doesn't leave the old fill
  // on the screen for a frame.
  useLayoutEffect(() => {
    // Any answer but 'off', one that isn't known yet included, gives a full bar that doesn't move.
    if (reduced !== 'off') {
      fill.setValue(1)
      return undefined
    }
    fill.setValue(0)
    // The bar starts empty whenever the effect runs and is full at untilMs: a card that appears 90
    // seconds ahead fills over 90 seconds, and one that appears 10 seconds ahead over 10. A time
    // already past gives a duration of 0 and not a negative one.
    const duration = Math.max(0, untilMs - Date.now())
    const grow = Animated.timing(fill, { toValue: 1, duration, easing: Easing.linear, useNativeDriver: true })
    grow.start()
    // Stops the old run before the effect starts another on the same value, and when the card goes
    // away.
    return () => grow.stop()
  }, [fill, reduced, untilMs])
  return (
    <View style={style}>
      <Animated.View
        style={[
          StyleSheet.absoluteFill,
          { backgroundColor: accent, transformOrigin: 'left', transform: [{ scaleX: fill }] },
        ]}
      />
    </View>
  )
}

function Loading({ size }: { size: Size }) {
  // The wait starts at mount and runs once, so the words belong to one unbroken spell of loading;
  // a card that changes form and comes back to loading starts it again.
  const [isLong, setLong] = useState(false)
  useEffect(() => {
    const timer = setTimeout(() => setLong(true), WORDS_MS)
    return () => clearTimeout(timer)
  }, [])
  return (
    <>
      <LoadingWheel size={size === 'full' ? u(128) : u(96)} />
      {isLong && <BrandText style={styles[size].loading}>Loading your media libraries</BrandText>}
    </>
  )
}

/**
 * Built while the module loads, before the line that defines sheet. That works because sheet is a
 * function declaration and is hoisted; as a const arrow function it would throw here.
 */
const styles = {
  window: sheet({
    side: 48,
    failed: [22, 20],
    heading: 28,
    reason: [22, 8],
    when: 22,
    title: [44, 8],
    starts: [22, 16],
    track: [240, 20],
  }),
  full: sheet({
    side: 160,
    failed: [30, 36],
    heading: 40,
    reason: [30, 16],
    when: 28,
    title: [88, 16],
    starts: [30, 28],
    track: [420, 32],
  }),
}

/**
 * All numbers are in design units and go through u() in sheet. The pairs hold a size first and a
 * margin second, and only `failed` has its margin below, because it stands above the other lines.
 */
type Measures = {
  side: number
  /** Type size, and the space around it. */
  failed: [size: number, below: number]
  heading: number
  reason: [size: number, above: number]
  when: number
  title: [size: number, above: number]
  starts: [size: number, above: number]
  track: [width: number, above: number]
}

/**
 * Line heights are 1.3 times the type size, so a reason of size 30 gets a line of 39 before
 * scaling. The loading text borrows the size of `reason`, and the track is kept at least 2 high
 * however small u(3) turns out.
 */
function sheet({ side, failed, heading, reason, when, title, starts, track }: Measures) {
  const line = (size: number) => ({ fontSize: u(size), lineHeight: u(size * 1.3), textAlign: 'center' }) as const
  const quiet = { color: color.muted, fontFamily: font.body }
  return StyleSheet.create({
    box: {
      ...StyleSheet.absoluteFill,
      alignItems: 'center',
      justifyContent: 'center',
      paddingHorizontal: u(side),
      backgroundColor: color.carbon,
    },
    failed: { ...line(failed[0]), ...quiet, marginBottom: u(failed[1]) },
    heading: { ...line(heading), color: color.ivory, fontFamily: font.semi },
    reason: { ...line(reason[0]), ...quiet, marginTop: u(reason[1]) },
    loading: { ...line(reason[0]), ...quiet, marginTop: u(28) },
    when: { ...line(when), color: color.text, fontFamily: font.medium },
    title: { ...line(title[0]), color: color.ivory, fontFamily: font.display, marginTop: u(title[1]) },
    starts: { ...line(starts[0]), ...quiet, fontVariant: ['tabular-nums'], marginTop: u(starts[1]) },
    track: {
      width: u(track[0]),
      height: Math.max(2, u(3)),
      marginTop: u(track[1]),
      borderRadius: u(3),
      overflow: 'hidden',
      backgroundColor: color.track,
    },
  })
}
