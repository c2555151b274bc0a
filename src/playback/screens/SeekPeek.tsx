/*
 * Turns remote keys into seeks while the player's controls are hidden, and draws a small track
 * with the target time. Keys, timer ticks, a new title and being covered all go through take,
 * which asks peekAfter for the next peek, stores it in a ref, seeks if told to and sets the timer
 * for the next moment. Readout then draws the draft, or the playing position when there is none.
 */
import { useEffect, useReducer, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { elapsed } from '../../platform/elapsed'
import { MediaBrandProvider } from '../../ui/theme/BrandContext'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { color } from '../../ui/theme/palette'
import { useStableCallbacks } from '../../ui/useStableCallbacks'
import { type ProgressStore, usePlaybackProgress } from '../split'
import { PreviewStill } from './PreviewStill'
import { isPeekShown, NO_PEEK, nextMoment, type Peek, type PeekEvent, peekAfter } from './peekSteps'
import { type PreviewFramesLoader, usePreviewFrames } from './previewFrames'
import { playTime } from './scrubSteps'

type Props = {
  /** Something else has the screen. */
  hidden: boolean
  titleKey: string
  progress: ProgressStore
  previewFrames?: PreviewFramesLoader
  onSeekTo(positionMs: number): void
  register(handler: ((key: string, long: boolean) => boolean) | null): void
}

/** Seeks while the controls are hidden, and shows where to. */
export function SeekPeek({ hidden, titleKey, progress, previewFrames, onSeekTo, register }: Props) {
  // Keys come faster than the screen draws, so what they build on is read and written at once.
  const peek = useRef(NO_PEEK)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  const [, redraw] = useReducer((count: number) => count + 1, 0)
  const calls = useStableCallbacks({
    take(event: PeekEvent): boolean {
      // Read straight from the store at the time of the event. Subscribing here would redraw this
      // component on progress even while nothing is shown.
      const { positionMs, durationMs } = progress.get()
      const step = peekAfter(peek.current, event, { positionMs, durationMs, now: elapsed() })
      // Compared by identity, so a step that changes nothing must return the same peek to avoid a
      // redraw. The redraw is only scheduled here, and by the time it runs the ref below holds the
      // new peek.
      if (step.peek !== peek.current) redraw()
      peek.current = step.peek
      if (step.seekTo !== undefined) onSeekTo(step.seekTo)
      // At most one timer is pending: each event drops the old one, and a new one is set only if
      // the new peek has a next moment.
      clearTimeout(timer.current)
      const next = nextMoment(step.peek)
      if (next !== null) {
        // With next at 5000 and the clock at 4200 it waits 800 ms; a moment already past gives 0.
        // The tick goes through take again, so the chain runs until nextMoment returns null.
        timer.current = setTimeout(() => calls.take({ type: 'time' }), Math.max(0, next - elapsed()))
      }
      return step.handled
    },
    register,
  })

  useEffect(() => {
    calls.register((key, long) => calls.take({ type: 'key', key, long }))
    return () => {
      // Without this a pending tick could still seek after the component has gone.
      clearTimeout(timer.current)
      calls.register(null)
    }
  }, [calls])
  // biome-ignore lint/correctness/useExhaustiveDependencies: another title drops what was begun on the last one.
  useEffect(() => void calls.take({ type: 'new-title' }), [calls, titleKey])
  useEffect(() => {
    if (hidden) calls.take({ type: 'covered' })
  }, [calls, hidden])

  const { draft } = peek.current
  // Called before the early return because hooks must run in the same order on every render.
  // Frames are asked for only while there is a draft.
  const frames = usePreviewFrames(previewFrames, titleKey, draft !== null)
  if (hidden || !isPeekShown(peek.current)) return null
  return (
    <MediaBrandProvider>
      <Readout progress={progress} draft={draft} frames={frames} />
    </MediaBrandProvider>
  )
}

type ReadoutProps = { progress: ProgressStore; draft: Peek['draft']; frames: ReturnType<typeof usePreviewFrames> }

function Readout({ progress, draft, frames }: ReadoutProps) {
  // The subscription sits here, so progress redraws the readout alone, and only while it is
  // mounted.
  const { positionMs, durationMs } = usePlaybackProgress(progress)
  // Stays 0 until the first layout. The still waits for a real width, since its clamping would
  // otherwise put it at the left end.
  const [trackWidth, setTrackWidth] = useState(0)
  const shownMs = draft?.atMs ?? positionMs
  // 30 minutes of 120 give 25 percent. A length of null or 0 gives 0, which avoids dividing by
  // zero, and a position past the end stays at 100.
  const along = durationMs ? Math.min(100, Math.max(0, (shownMs / durationMs) * 100)) : 0
  // The distance from where the draft began: from 600000 to 570000 is -30000, shown as a minus
  // sign and the play time of 30000. No distance at all shows a plus.
  const jumpMs = draft ? draft.atMs - draft.originMs : 0
  return (
    <View pointerEvents="none" style={styles.row}>
      <BrandText style={styles.time}>{playTime(shownMs)}</BrandText>
      <View style={styles.track} onLayout={event => setTrackWidth(event.nativeEvent.layout.width)}>
        <View style={[styles.fill, { width: `${along}%` }]} />
        {draft && <View style={[styles.handle, { left: `${along}%` }]} />}
        {draft && (
          <BrandText style={[styles.jump, { left: `${along}%` }]}>
            {`${jumpMs < 0 ? '-' : '+'}${playTime(Math.abs(jumpMs))}`}
          </BrandText>
        )}
        {draft && frames && trackWidth > 0 && (
          <PreviewStill frames={frames} atMs={draft.atMs} along={along} trackWidth={trackWidth} />
        )}
      </View>
      <BrandText style={styles.time}>{`-${playTime(Math.max(0, (durationMs ?? 0) - shownMs))}`}</BrandText>
    </View>
  )
}

const styles = StyleSheet.create({
  row: {
    position: 'absolute',
    left: u(88),
    right: u(88),
    bottom: u(52),
    flexDirection: 'row',
    alignItems: 'center',
    gap: u(24),
  },
  time: { color: color.ivory, fontFamily: font.medium, fontSize: u(26), fontVariant: ['tabular-nums'] },
  track: { flex: 1, height: u(8), borderRadius: u(4), backgroundColor: color.track },
  fill: { height: '100%', borderRadius: u(4), backgroundColor: color.ivory },
  handle: {
    position: 'absolute',
    top: -u(8),
    width: u(24),
    height: u(24),
    marginLeft: -u(12),
    borderRadius: u(12),
    backgroundColor: color.ivory,
  },
  jump: {
    position: 'absolute',
    // Between the track and the still above it.
    bottom: u(24),
    width: u(160),
    marginLeft: -u(80),
    textAlign: 'center',
    color: color.ivory,
    fontFamily: font.semi,
    fontSize: u(24),
    lineHeight: u(30),
  },
})
