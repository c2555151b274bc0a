// What the viewer sees while My Channels are built: a wall of tiles that fills with logos. Leaving it stops nothing.

import { memo, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { Animated, Easing, Image, StyleSheet, View } from 'react-native'
import { TextButton } from '../ui/glass/TextButton'
import { useReducedMotion } from '../ui/motion/reduceMotion'
import { BrandText } from '../ui/theme/BrandText'
import { font } from '../ui/theme/fonts'
import { u } from '../ui/theme/layout'
import { themedStyles } from '../ui/theme/themedStyles'
import { CHANNEL_LOGO_IMAGES } from './logoImages'
import { ProgressBar } from './ProgressBar'
import { type BuiltChannel, buildProgress, type ChannelBuildState } from './progress'
import { wallOf } from './wall'

const SLOW_MS = 8000
const BREATH_MS = 1200
const FADE_MS = 280

export function ChannelBuildScreen({ state, onClose }: { state: ChannelBuildState; onClose(): void }) {
  const styles = useStyles()
  // A build that reports no schedule yet counts as zero, so no tile shows its logo early.
  const { phase, count, channels, scheduled = 0 } = state
  const { progress, caption } = buildProgress(state)
  // Both phases end the build. Either one stops the breath, hides the slow note and turns the
  // button into "Done".
  const isFinal = phase === 'done' || phase === 'unavailable'
  const isSlow = useSlowNote(isFinal)
  const shimmer = useShimmer(!isFinal)
  // The wall is laid out for the full wish, so it doesn't shrink when fewer channels come. With a
  // count of 50 and 40 channels there are 50 tiles, and the last 10 fade out in place. More
  // channels than the count get tiles too.
  const tiles = Math.max(count, channels?.length ?? 0)
  // With 40 channels of 50 and 12 scheduled, places 0 to 11 show logos, 12 to 39 wait and 40 to 49
  // are gone. Once the build is done, every channel is ready, whatever was scheduled last.
  const ready = phase === 'done' ? (channels?.length ?? 0) : scheduled
  const { columns, width, height, gap } = wallOf(tiles)
  // Tile sizes are scaled once here, and the wall's width is summed from the scaled values. It
  // allows one gap per column although a row needs one less, and that spare keeps the last tile
  // from wrapping to the next row.
  const size = { width: u(width), height: u(height) }
  // At the end the caption moves up into the heading, and the line below the bar says "Ready"
  // instead, so the same words don't stand there twice.
  const heading =
    phase === 'done' ? caption : phase === 'unavailable' ? 'Your channels are waiting' : 'Building your channels'
  return (
    <View style={styles.screen}>
      <BrandText style={styles.label}>My Channels</BrandText>
      <BrandText style={styles.heading}>{heading}</BrandText>
      <View style={[styles.wall, { width: columns * (size.width + u(gap)), gap: u(gap) }]}>
        {Array.from({ length: tiles }, (_, place) => (
          <Tile
            // biome-ignore lint/suspicious/noArrayIndexKey: a tile waits for whichever channel comes to its place.
            key={place}
            channel={channels?.[place]}
            isReady={place < ready}
            isGone={channels !== undefined && place >= channels.length}
            width={size.width}
            height={size.height}
            shimmer={shimmer}
          />
        ))}
      </View>
      <ProgressBar progress={progress} />
      <BrandText style={styles.caption}>{phase === 'done' ? 'Ready' : caption}</BrandText>
      <BrandText style={styles.note}>
        {isSlow && !isFinal ? 'A big library takes a minute the first time.' : ' '}
      </BrandText>
      <TextButton
        primary={isFinal}
        hasTVPreferredFocus
        label={isFinal ? 'Done' : 'Continue in the background'}
        onPress={onClose}
      />
    </View>
  )
}

/** True once the build has taken long, for as long as the screen lives. */
function useSlowNote(isFinal: boolean): boolean {
  const [isDue, setDue] = useState(false)
  useEffect(() => {
    // The cleanup has already cleared a timer that was still running, so a build that ends before
    // 8 seconds never sets the note due.
    if (isFinal) return undefined
    const timer = setTimeout(() => setDue(true), SLOW_MS)
    return () => clearTimeout(timer)
  }, [isFinal])
  // Nothing sets this back to false, so the caller also checks that the build isn't final before
  // it shows the note.
  return isDue
}

/** One breath for all tiles that wait. */
function useShimmer(isOn: boolean): Animated.Value {
  const reduced = useReducedMotion()
  // The state initializer makes the value once. A new one on each render would cut the tiles off
  // from the running loop and defeat their memo, which compares it.
  const [shimmer] = useState(() => new Animated.Value(1))
  useEffect(() => {
    // Anything but "off" means no motion, including the time before the setting is known. Setting
    // 1 also brings back tiles that a stopped loop left half faded.
    if (!isOn || reduced !== 'off') {
      shimmer.setValue(1)
      return undefined
    }
    const to = (toValue: number) =>
      Animated.timing(shimmer, {
        toValue,
        duration: BREATH_MS,
        easing: Easing.inOut(Easing.ease),
        useNativeDriver: true,
      })
    // Down to 0.45 and back to 1 takes 2.4 seconds. The round ends where it began, so the loop
    // repeats without a jump.
    const breath = Animated.loop(Animated.sequence([to(0.45), to(1)]))
    breath.start()
    return () => breath.stop()
  }, [isOn, reduced, shimmer])
  return shimmer
}

type TileProps = {
  channel: BuiltChannel | undefined
  isReady: boolean
  /** The libraries don't fill so many channels. */
  isGone: boolean
  /**
   * Width and height arrive already scaled, so they must not go through the scale again.
   */
  width: number
  height: number
  shimmer: Animated.Value
}

/**
 * The parent renders again with each build event, while usually few places change. The comparison
 * goes by channel id, because comparing the records themselves would find every tile changed each
 * time.
 */
const Tile = memo(
  function Tile({ channel, isReady, isGone, width, height, shimmer }: TileProps) {
    const styles = useStyles()
    // Both arguments are the same on the first render, so a tile starts out plainly shown or
    // hidden. It fades only when it becomes gone, or comes back, later.
    const opacity = useFade(!isGone, !isGone)
    return (
      <Animated.View aria-hidden={isGone} style={[styles.tile, { width, height, opacity }]}>
        {channel && isReady ? (
          <Logo channel={channel} />
        ) : (
          <Animated.View style={[styles.waiting, { opacity: shimmer }]} />
        )}
      </Animated.View>
    )
  },
  // Every event brings new channel records.
  (a, b) =>
    a.channel?.id === b.channel?.id &&
    a.isReady === b.isReady &&
    a.isGone === b.isGone &&
    a.width === b.width &&
    a.shimmer === b.shimmer,
)

function Logo({ channel: { name, logo } }: { channel: BuiltChannel }) {
  const styles = useStyles()
  // A logo starts at zero and fades in when it is mounted, which happens once its tile has a
  // channel and is ready. Another channel at the same place reuses the mounted logo and doesn't
  // fade again.
  const opacity = useFade(true, false)
  // A logo without a picture in the table falls back to the channel's name as text.
  const source = CHANNEL_LOGO_IMAGES[logo]
  return (
    <Animated.View accessible accessibilityLabel={name} style={[styles.logo, { opacity }]}>
      {source ? (
        <Image source={source} resizeMode="contain" fadeDuration={0} style={styles.picture} />
      ) : (
        <BrandText numberOfLines={2} style={styles.name}>
          {name}
        </BrandText>
      )}
    </Animated.View>
  )
}

function useFade(isShown: boolean, wasShown: boolean): Animated.Value {
  const reduced = useReducedMotion()
  // The starting state is read on the first render only; later values of `wasShown` change
  // nothing.
  const [opacity] = useState(() => new Animated.Value(wasShown ? 1 : 0))
  const last = useRef(wasShown)
  // A layout effect runs before the new view is painted, so with reduced motion a logo doesn't
  // flash from invisible to shown.
  useLayoutEffect(() => {
    // The effect also runs when the motion setting changes. Without this check that alone would
    // start a fade to a state already reached.
    if (last.current === isShown) return undefined
    last.current = isShown
    const toValue = isShown ? 1 : 0
    if (reduced !== 'off') {
      opacity.setValue(toValue)
      return undefined
    }
    // The fade isn't stopped in a cleanup: if the motion setting changed halfway, the check above
    // would return early and the opacity would stay stuck between 0 and 1.
    Animated.timing(opacity, { toValue, duration: FADE_MS, useNativeDriver: true }).start()
    return undefined
  }, [isShown, reduced, opacity])
  return opacity
}

/**
 * The waiting layer has no rounded corners of its own; the tile's hidden overflow clips it to
 * shape.
 */
const useStyles = themedStyles(color =>
  StyleSheet.create({
    screen: {
      ...StyleSheet.absoluteFill,
      alignItems: 'center',
      justifyContent: 'center',
      backgroundColor: color.carbon,
    },
    label: {
      color: color.muted,
      fontFamily: font.semi,
      fontSize: u(20),
      lineHeight: u(28),
      letterSpacing: u(4),
      textTransform: 'uppercase',
    },
    heading: { color: color.ivory, fontFamily: font.display, fontSize: u(64), lineHeight: u(76), marginBottom: u(28) },
    wall: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center' },
    tile: { borderRadius: u(10), overflow: 'hidden', backgroundColor: color.raised },
    waiting: { ...StyleSheet.absoluteFill, backgroundColor: color.hairline },
    logo: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: u(4) },
    picture: { width: '100%', height: '100%' },
    name: { color: color.ivory, fontFamily: font.semi, fontSize: u(16), lineHeight: u(20), textAlign: 'center' },
    caption: { marginTop: u(16), color: color.text, fontFamily: font.medium, fontSize: u(24), lineHeight: u(32) },
    note: { marginBottom: u(20), color: color.muted, fontFamily: font.body, fontSize: u(20), lineHeight: u(28) },
  }),
)
