// The times and the track above the player's controls.

import { type Ref, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { PreviewFrames } from '../../live/descriptor'
import { clockTime } from '../../ui/clock'
import { GlassPressable } from '../../ui/glass/GlassPressable'
import { useBrand } from '../../ui/theme/BrandContext'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { color } from '../../ui/theme/palette'
import { type OnAir, progressOf } from './onAir'
import { PreviewStill } from './PreviewStill'
import { playTime } from './scrubSteps'

type LiveProps = {
  onAir: OnAir
  now: number
  /** What plays between two programmes, on a channel that says so. */
  filler: string | undefined
}

/**
 * The fill is rounded to whole percents, so it moves in steps of one hundredth of the programme.
 */
export function LiveTimeline({ onAir: { programme, next }, now, filler }: LiveProps) {
  // The filler wins over the next programme. With no filler and an empty `next` the result is
  // false, which React draws as nothing.
  const line = filler !== undefined ? `Now: ${filler}` : next !== '' && `Next: ${next}`
  const nextLine = line && (
    <BrandText numberOfLines={1} style={styles.next}>
      {line}
    </BrandText>
  )
  // Without a programme there is no start, end or progress to draw, so only the line of text is
  // left, pushed to the right where it stands otherwise.
  if (!programme) return <View style={[styles.times, styles.right]}>{nextLine}</View>
  return (
    <>
      <View style={styles.times}>
        <BrandText style={styles.time}>{clockTime(programme.startMs)}</BrandText>
        <View style={styles.ends}>
          {nextLine}
          <BrandText style={styles.time}>{clockTime(programme.endMs)}</BrandText>
        </View>
      </View>
      <View style={styles.track}>
        <View style={[styles.fill, { width: `${Math.round(progressOf(programme, now))}%` }]} />
      </View>
    </>
  )
}

type TitleProps = {
  /**
   * The position that the times, the fill, the handle and the preview still are all drawn from, so
   * they agree with each other while the viewer scrubs.
   */
  shownMs: number
  durationMs: number
  now: number
  scrubbing: boolean
  focusable: boolean
  frames: PreviewFrames | null
  barRef: Ref<View>
  nextFocusDown?: View | undefined
  onFocus(): void
  onBlur(): void
  onPress(): void
}

/**
 * The end time is `now` plus what remains at normal speed. While the position stands still and
 * `now` goes on, the end moves later by the same amount.
 */
export function TitleTimeline(props: TitleProps) {
  const { shownMs, durationMs, now, scrubbing, frames } = props
  const { accent } = useBrand()
  // The width is known only after the first layout. Until then it is 0, and the preview still
  // isn't drawn.
  const [trackWidth, setTrackWidth] = useState(0)
  // A position past the end counts as nothing left, so neither the countdown nor the end time runs
  // backwards.
  const remaining = Math.max(0, durationMs - shownMs)
  // 30 minutes into 120 gives 25, and positions outside the title are held at 0 or 100. The
  // duration has to be above zero, since 0 / 0 is NaN and passes through both limits;
  // EmptyTimeline stands in while the length isn't known.
  const along = Math.min(100, Math.max(0, (shownMs / durationMs) * 100))
  return (
    <>
      <View style={styles.times}>
        <BrandText style={styles.time}>{playTime(shownMs)}</BrandText>
        <View style={styles.ends}>
          <BrandText style={styles.next}>{`Ends at ${clockTime(now + remaining)}`}</BrandText>
          <BrandText style={styles.time}>{`-${playTime(remaining)}`}</BrandText>
        </View>
      </View>
      <GlassPressable
        ref={props.barRef}
        tone="plain"
        focusable={props.focusable}
        accessibilityLabel="Seek"
        accessibilityRole="adjustable"
        accessibilityValue={{ min: 0, max: durationMs, now: shownMs }}
        nextFocusDown={props.nextFocusDown}
        style={styles.bar}
        onLayout={event => setTrackWidth(event.nativeEvent.layout.width)}
        onFocus={props.onFocus}
        onBlur={props.onBlur}
        onPress={props.onPress}
      >
        <View style={[styles.track, scrubbing && styles.thick]}>
          <View style={[styles.fill, { width: `${along}%` }, scrubbing && { backgroundColor: accent }]} />
        </View>
        <View style={[styles.handle, scrubbing && styles.large, { left: `${along}%` }]} />
        {scrubbing && frames && trackWidth > 0 && (
          <PreviewStill frames={frames} atMs={shownMs} along={along} trackWidth={trackWidth} lift={u(92)} />
        )}
      </GlassPressable>
    </>
  )
}

/** A title whose length isn't known yet. */
export function EmptyTimeline() {
  return <View style={styles.track} />
}

/**
 * The handle is placed by its left edge and pulled back by half its width, so its centre marks the
 * position. `large` changes the width and must therefore change the margin too, from 9 to 12. The
 * handle is a sibling of the track and not its child, because the track clips what sticks out.
 */
const styles = StyleSheet.create({
  times: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: u(32) },
  right: { justifyContent: 'flex-end' },
  ends: { flexShrink: 1, flexDirection: 'row', alignItems: 'center', gap: u(28) },
  time: { color: color.ivory, fontFamily: font.medium, fontSize: u(24), fontVariant: ['tabular-nums'] },
  next: { flexShrink: 1, color: color.text, fontFamily: font.body, fontSize: u(24) },
  bar: { height: u(28), justifyContent: 'center' },
  track: { height: u(8), borderRadius: u(6), backgroundColor: color.track, overflow: 'hidden' },
  thick: { height: u(12) },
  fill: { height: '100%', backgroundColor: color.ivory },
  handle: {
    position: 'absolute',
    width: u(18),
    height: u(18),
    marginLeft: -u(9),
    borderRadius: u(12),
    backgroundColor: color.ivory,
  },
  large: { width: u(24), height: u(24), marginLeft: -u(12) },
})
