/*
 * Plays a pretend film under the player's chrome and its seek peek, with no real video behind
 * them. One store made by createFilm holds the position: the timer and both components move it
 * through go, and both receive the same store as their progress. Remote keys arrive here first and
 * are offered to the handlers the two components register, the chrome's before the peek's. What
 * neither claims shows or hides the controls.
 */
import { useEffect, useRef, useState } from 'react'
import { BackHandler, StyleSheet, useTVEventHandler, View } from 'react-native'
import type { PreviewFrames } from '../../../../src/live/descriptor'
import type { PlayItem } from '../../../../src/playback/playItem'
import { PlayerChrome } from '../../../../src/playback/screens/PlayerChrome'
import { SeekPeek } from '../../../../src/playback/screens/SeekPeek'
import { playTime } from '../../../../src/playback/screens/scrubSteps'
import type { PlaybackProgress, ProgressStore } from '../../../../src/playback/split'
import { pressEnded } from '../../../../src/ui/glass/keyEvents'
import { u } from '../../../../src/ui/theme/layout'

type KeyHandler = (key: string, long: boolean) => boolean

const MINUTE_MS = 60_000
const FILM: PlayItem = { name: 'The Last Lighthouse', kind: 'vod', adult: false, descriptor: { url: 'film' } }

/** A film of two hours, moved through as in the player: on its timeline, and with the controls hidden. */
export function Scrubbing() {
  // The function is passed uncalled, so React runs it at the first render and the same store, with
  // its listeners, lasts as long as the component.
  const [film] = useState(createFilm)
  const [visible, setVisible] = useState(true)
  const [scrubbing, setScrubbing] = useState(false)
  const [paused, setPaused] = useState(false)
  const bar = useRef<KeyHandler | null>(null)
  const peek = useRef<KeyHandler | null>(null)

  useEffect(() => {
    // Moves the film one second per second unless paused. A change of paused rebuilds the
    // interval, since the callback sees the value it was created with.
    const timer = setInterval(() => !paused && film.go(film.get().positionMs + 1000), 1000)
    return () => clearInterval(timer)
  }, [film, paused])
  useTVEventHandler(event => {
    // Long presses count as soon as they are reported, short ones when the press ends; other
    // events are dropped, so one press is not handled twice.
    const long = !pressEnded(event) && event.eventType.startsWith('long')
    if (!long && !pressEnded(event)) return
    if (bar.current?.(event.eventType, long)) return
    if (!visible && peek.current?.(event.eventType, long)) return
    if (!long) setVisible(true)
  })
  useEffect(() => {
    const subscription = BackHandler.addEventListener('hardwareBackPress', () => {
      // Returning true tells the platform that Back is used up. The handler returns the visible it
      // closed over, so the effect must run again whenever that changes.
      if (bar.current?.('back', false) || peek.current?.('back', false)) return true
      setVisible(false)
      // With the controls gone, Back leaves the film for the gallery's list.
      return visible
    })
    return () => subscription.remove()
  }, [visible])

  return (
    <View style={styles.picture}>
      <PlayerChrome
        item={FILM}
        progress={film}
        paused={paused}
        audioTracks={[]}
        subtitleTracks={[]}
        subtitleTrackId={null}
        nowNext={null}
        hasCatchUp={false}
        favorite={false}
        visible={visible || scrubbing}
        focusable
        previewFrames={loadFrames}
        onActivity={() => setVisible(true)}
        onPause={() => setPaused(true)}
        onResume={() => setPaused(false)}
        onSeekTo={film.go}
        onScrubbing={setScrubbing}
        registerScrubber={handler => {
          bar.current = handler
        }}
        onOpenTracks={nothing}
        onOpenCatchUp={nothing}
      />
      <SeekPeek
        hidden={visible || scrubbing}
        titleKey="film"
        progress={film}
        previewFrames={loadFrames}
        onSeekTo={film.go}
        register={handler => {
          peek.current = handler
        }}
      />
    </View>
  )
}

function createFilm(): ProgressStore & { go(positionMs: number): void } {
  let progress: PlaybackProgress = {
    positionMs: 31 * MINUTE_MS,
    durationMs: 120 * MINUTE_MS,
    stream: null,
    recentStalls: 0,
  }
  const listeners = new Set<() => void>()
  return {
    get: () => progress,
    subscribe(listener) {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
    go(positionMs) {
      // Replaces the object instead of changing it, so a reader that compares snapshots by
      // reference sees a new one; listeners are called after the swap and get the new position.
      progress = { ...progress, positionMs }
      for (const listener of listeners) listener()
    },
  }
}

/** A still for every ten seconds, with its time on it. */
const loadFrames = async (): Promise<PreviewFrames> => ({
  frameAt(positionMs) {
    // Rounds down to the still's own time: 1,865,000 ms gives 1,860,000, hue 186. The hue wraps at
    // 360, so the still at one hour is back at 0.
    const atMs = Math.floor(positionMs / 10_000) * 10_000
    const hue = (atMs / 10_000) % 360
    const drawing = `<svg xmlns="http://www.w3.org/2000/svg" width="320" height="180"><rect width="320" height="180" fill="hsl(${hue} 40% 40%)"/><text x="160" y="104" fill="#fff" font-family="sans-serif" font-size="40" text-anchor="middle">${playTime(atMs)}</text></svg>`
    return { uri: `data:image/svg+xml,${encodeURIComponent(drawing)}`, atMs, width: 320, height: 180 }
  },
})

function nothing(): void {}

const styles = StyleSheet.create({
  picture: { height: u(800), borderRadius: u(16), overflow: 'hidden', backgroundColor: '#35506b' },
})
