/*
 * Slides a card with the channel and its programme up from below, and down again when it is no
 * longer wanted. `wanted` is the wish, while `shown` keeps the card mounted until the way out has
 * finished. One effect moves the offset between 0 and BELOW and drops `shown` at the end. No timer
 * here hides the card: the parent does that through `visible`.
 */
import { memo, useEffect, useState } from 'react'
import { Animated, StyleSheet, View } from 'react-native'
import type { NowNext } from '../../live/records'
import { clockTime } from '../../ui/clock'
import { GlassBar } from '../../ui/glass/GlassBar'
import { LogoTile } from '../../ui/LogoTile'
import { useReducedMotion } from '../../ui/motion/reduceMotion'
import { MediaBrandProvider } from '../../ui/theme/BrandContext'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { color } from '../../ui/theme/palette'
import { onAirAt, progressOf } from './onAir'
import { RecordingMark } from './RecordingMark'
import type { SurfBannerInfo } from './surfBannerInfo'

/**
 * How far below its place the card waits. The start value and both ways of leaving use it.
 */
const BELOW = u(220)
const HIDE_MS = 240

type Props = { info: SurfBannerInfo | null; nowNext: NowNext | null; recording: boolean; visible: boolean }

/** Rises for a moment when the channel changes: where the viewer is and what is on. */
export const ChannelSurfBanner = memo(function ChannelSurfBanner({ info, nowNext, recording, visible }: Props) {
  const wanted = visible && info !== null
  const reduced = useReducedMotion()
  const [shown, setShown] = useState(wanted)
  // A banner that mounts with `visible` true starts in its place and doesn't rise.
  const [offset] = useState(() => new Animated.Value(visible ? 0 : BELOW))
  // `shown` is among the dependencies, so raising it runs the effect a second time. The cleanup
  // stops the first spring, and the second one carries on from where the card has got to.
  useEffect(() => {
    if (wanted) setShown(true)
    else if (!shown) return undefined
    // The jump has to do by hand what the end of the animation does otherwise, which is to unmount
    // the card when it is leaving.
    if (reduced === 'on') {
      offset.setValue(wanted ? 0 : BELOW)
      if (!wanted) setShown(false)
      return undefined
    }
    // The way in is a spring without a set length, and the way out takes a fixed 240 ms.
    const move = wanted
      ? Animated.spring(offset, { toValue: 0, damping: 22, stiffness: 240, mass: 0.9, useNativeDriver: true })
      : Animated.timing(offset, { toValue: BELOW, duration: HIDE_MS, useNativeDriver: true })
    move.start(({ finished }) => {
      // An animation stopped by the cleanup reports finished as false. If the channel changes
      // while the card is halfway down, the old callback therefore doesn't unmount the card that
      // is rising again.
      if (finished && !wanted) setShown(false)
    })
    return () => move.stop()
  }, [wanted, shown, reduced, offset])

  // A null info takes the card away at once, without the slide, because there is nothing left to
  // draw.
  if (!shown || !info) return null
  return (
    <MediaBrandProvider>
      <Animated.View pointerEvents="none" style={[styles.place, { transform: [{ translateY: offset }] }]}>
        <Card info={info} nowNext={nowNext} recording={recording} />
      </Animated.View>
    </MediaBrandProvider>
  )
})

function Card({ info, nowNext, recording }: Omit<Props, 'visible' | 'info'> & { info: SurfBannerInfo }) {
  // The time is read once per render and nothing here ticks, so the clock and the progress bar
  // stand still until new props or state bring another render. One reading serves both, and the
  // choice of programme as well.
  const now = Date.now()
  // An empty string means no title or no next programme, and each is tested apart from
  // `programme`. A title can thus be drawn without times or a bar.
  const { programme, title, next } = onAirAt(nowNext, now)
  return (
    <GlassBar glass style={styles.card}>
      <LogoTile label={info.channelName} uri={info.channelLogo} size="row" />
      <View style={styles.column}>
        <View style={styles.top}>
          <View style={styles.dot} />
          <BrandText style={styles.number}>{info.channelNumber ? `CH ${info.channelNumber}` : 'LIVE'}</BrandText>
          {info.categoryName && (
            <BrandText numberOfLines={1} style={styles.category}>{`·  ${info.categoryName}`}</BrandText>
          )}
          {info.badge && (
            <View style={styles.badge}>
              <BrandText style={styles.badgeText}>{info.badge}</BrandText>
            </View>
          )}
          {recording && (
            <View style={[styles.badge, styles.recording]}>
              <RecordingMark />
            </View>
          )}
          <BrandText style={styles.clock}>{clockTime(now)}</BrandText>
        </View>
        <BrandText numberOfLines={1} style={styles.name}>
          {info.channelName}
        </BrandText>
        {title !== '' && (
          <View style={styles.programme}>
            <BrandText numberOfLines={1} style={styles.title}>
              {title}
            </BrandText>
            {programme && (
              <BrandText style={styles.times}>
                {`${clockTime(programme.startMs)} – ${clockTime(programme.endMs)}`}
              </BrandText>
            )}
          </View>
        )}
        {programme && (
          <View style={styles.track}>
            <View style={[styles.fill, { width: `${Math.round(progressOf(programme, now))}%` }]} />
          </View>
        )}
        {next !== '' && <BrandText numberOfLines={1} style={styles.next}>{`Up next: ${next}`}</BrandText>}
      </View>
    </GlassBar>
  )
}

const styles = StyleSheet.create({
  place: { position: 'absolute', left: u(72), right: u(72), bottom: u(60), alignItems: 'center' },
  card: {
    width: '100%',
    maxWidth: u(960),
    flexDirection: 'row',
    alignItems: 'center',
    gap: u(28),
    paddingVertical: u(24),
    paddingHorizontal: u(32),
    borderRadius: u(28),
  },
  column: { flex: 1, gap: u(4) },
  top: { flexDirection: 'row', alignItems: 'center', gap: u(12) },
  dot: { width: u(10), height: u(10), borderRadius: u(5), backgroundColor: color.live },
  number: { color: color.ivory, fontFamily: font.semi, fontSize: u(20) },
  category: { flexShrink: 1, color: color.muted, fontFamily: font.medium, fontSize: u(20) },
  badge: { paddingHorizontal: u(14), paddingVertical: u(3), borderRadius: u(14), backgroundColor: color.raised },
  recording: { flexDirection: 'row', alignItems: 'center', gap: u(8) },
  badgeText: { color: color.text, fontFamily: font.medium, fontSize: u(18) },
  clock: { marginLeft: 'auto', color: color.muted, fontFamily: font.medium, fontSize: u(20) },
  name: { color: color.ivory, fontFamily: font.display, fontSize: u(46), lineHeight: u(54) },
  programme: { flexDirection: 'row', alignItems: 'baseline', gap: u(16) },
  title: { flexShrink: 1, color: color.ivory, fontFamily: font.medium, fontSize: u(26), lineHeight: u(34) },
  times: { color: color.muted, fontFamily: font.body, fontSize: u(20) },
  track: { height: u(4), marginVertical: u(6), borderRadius: u(2), backgroundColor: color.track, overflow: 'hidden' },
  fill: { height: '100%', backgroundColor: color.ivory },
  next: { color: color.muted, fontFamily: font.body, fontSize: u(22), lineHeight: u(30) },
})
