// The top of the player's controls: what plays, how it arrives, and the time.

import { Image, StyleSheet, View } from 'react-native'
import { clockTime } from '../../ui/clock'
import { GlassBar } from '../../ui/glass/GlassBar'
import { LogoTile } from '../../ui/LogoTile'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { color } from '../../ui/theme/palette'
import { image } from '../../ui/theme/pictures'
import { type ConnectionQuality, connectionQuality, streamBadges } from '../badges'
import type { PlayItem } from '../playItem'
import type { PlaybackProgress } from '../split'
import { BadgeIcon } from './BadgeIcon'
import { RecordingMark } from './RecordingMark'

type Props = {
  item: PlayItem
  title: string
  captions: boolean
  recording: boolean
  progress: PlaybackProgress
  /**
   * The clock shows this value and nothing here ticks, so the time moves on only when the parent
   * passes a new one.
   */
  now: number
}

/**
 * Draws a row over the top scrim. The heading takes the width that is left and cuts its text to
 * one line, which keeps the pills at the right edge. Only live items get a logo and the title
 * after their name; for anything else the title isn't shown, and the name stands alone.
 */
export function ChromeHeading({ item, title, captions, recording, progress: { stream, recentStalls }, now }: Props) {
  const isLive = item.kind === 'live'
  // Before there is a stream, or when it lacks a bit rate, the rates are passed as null, while the
  // stalls count either way. The result may be empty, and then no signal pill is drawn. The badges
  // below come from the same stream and are keyed by kind, so a kind may appear only once in the
  // list.
  const quality = connectionQuality({
    observedBitrate: stream?.observedBitrate ?? null,
    indicatedBitrate: stream?.indicatedBitrate ?? null,
    recentStalls,
  })
  return (
    <>
      <Image source={image.scrimTop} resizeMode="stretch" tintColor={color.carbon} style={styles.scrim} />
      <View style={styles.row}>
        <View style={styles.heading}>
          {isLive && <LogoTile label={item.name} uri={item.artworkUrl} size="mark" />}
          <BrandText numberOfLines={1} style={styles.name}>
            {isLive && title !== '' ? `${item.name} · ${title}` : item.name}
          </BrandText>
        </View>
        {recording && (
          <GlassBar glass style={styles.pill}>
            <RecordingMark />
          </GlassBar>
        )}
        {streamBadges(stream, { captions }).map(({ kind, label }) => (
          <GlassBar key={kind} glass style={styles.pill}>
            <BadgeIcon kind={kind} />
            <BrandText style={styles.pillText}>{label}</BrandText>
          </GlassBar>
        ))}
        {quality && <Signal quality={quality} />}
        <GlassBar glass style={styles.pill}>
          <BrandText style={styles.pillText}>{clockTime(now)}</BrandText>
        </GlassBar>
      </View>
    </>
  )
}

/**
 * Signal looks its quality up here without a fallback, so a new quality needs an entry of its own.
 */
const SIGNAL = { good: { bars: 3, label: 'Good' }, fair: { bars: 2, label: 'Fair' }, poor: { bars: 1, label: 'Poor' } }

function Signal({ quality }: { quality: ConnectionQuality }) {
  // Bars with an index below `bars` are lit: 'fair' gives 2, so those of height 8 and 14 are lit
  // and the one of 20 stays dim.
  const { bars, label } = SIGNAL[quality]
  // A poor connection has a single lit bar, and the live colour sets it apart from the ivory of
  // the other two.
  const lit = quality === 'poor' ? color.live : color.ivory
  return (
    <View accessible accessibilityLabel={`Connection ${label}`}>
      <GlassBar glass style={styles.pill}>
        <View style={styles.bars}>
          {[8, 14, 20].map((height, index) => (
            <View
              key={height}
              style={[styles.signalBar, { height: u(height), backgroundColor: index < bars ? lit : color.raised }]}
            />
          ))}
        </View>
        <BrandText style={styles.pillText}>{label}</BrandText>
      </GlassBar>
    </View>
  )
}

/**
 * The bars line up at their lower ends through flex-end, so their different heights read as steps.
 * Fixed-width figures keep the clock's pill from changing its width with the digits.
 */
const styles = StyleSheet.create({
  scrim: { position: 'absolute', top: 0, left: 0, width: '100%', height: u(220) },
  row: {
    position: 'absolute',
    top: u(48),
    left: u(88),
    right: u(88),
    flexDirection: 'row',
    alignItems: 'center',
    gap: u(12),
  },
  heading: { flex: 1, minWidth: 0, flexDirection: 'row', alignItems: 'center', gap: u(20) },
  name: { flexShrink: 1, color: color.ivory, fontFamily: font.medium, fontSize: u(30), lineHeight: u(40) },
  pill: {
    height: u(44),
    flexDirection: 'row',
    alignItems: 'center',
    gap: u(8),
    paddingHorizontal: u(16),
    borderRadius: u(22),
  },
  pillText: { color: color.ivory, fontFamily: font.semi, fontSize: u(20), fontVariant: ['tabular-nums'] },
  bars: { flexDirection: 'row', alignItems: 'flex-end', gap: u(3) },
  signalBar: { width: u(5), borderRadius: u(1) },
})
