// The root's own layer in the player's chain: notes what plays, and tells the root after everyone above has been told.

import { type PlaybackAdapter, stopWith } from '../playback/adapter'
import { type StreamFacts, streamFacts } from '../telemetry/playbackFacts'
import type { Telemetry } from '../telemetry/telemetry'
import type { PlaybackSlots } from './slots'

/**
 * Wraps inner: play, pause, resume and stop leave a note before they are passed on, and the three
 * callbacks set here also reach slots.
 */
export function createObservedAdapter(
  inner: PlaybackAdapter,
  slots: PlaybackSlots,
  telemetry: Pick<Telemetry, 'note'>,
): PlaybackAdapter {
  // Set by play and cleared by stop. While it is null, note says nothing, so a pause with no
  // stream leaves no trace.
  let facts: StreamFacts | null = null

  function note(message: string): void {
    if (facts) telemetry.note(message, facts)
  }

  return {
    ...inner,
    play(request) {
      // Comes before the note, which would otherwise be dropped or carry the facts of the stream
      // before.
      facts = streamFacts(request)
      note('Playback started')
      inner.play(request)
    },
    stop() {
      note('Playback stopped')
      // Cleared after the note, which still needs them.
      facts = null
      inner.stop()
    },
    pause() {
      note('Playback paused')
      inner.pause()
    },
    resume() {
      note('Playback resumed')
      inner.resume()
    },
    setOnStop(callback) {
      inner.setOnStop((reason, error) => {
        // The callback goes first, so slots.onEnded finds whatever it changed already in place.
        stopWith(callback, reason, error)
        slots.onEnded(reason, error)
      })
    },
    setOnTimeline(callback) {
      inner.setOnTimeline(timeline => {
        callback(timeline)
        slots.onTimeline()
      })
    },
    setOnBuffering(callback) {
      inner.setOnBuffering(buffering => {
        callback(buffering)
        slots.onBuffering()
      })
    },
  }
}
