/*
 * Builds a playback adapter that plays nothing: each command goes to onCall by name, and play
 * requests also collect in an array. The three setters overwrite the functions of one shared
 * report object, so a test calls report.stop, report.timeline or report.buffering to reach the
 * listener that was set last.
 */
import type { OnBuffering, OnStop, OnTimeline, PlaybackAdapter, PlaybackRequest } from './adapter'

/** A player for tests: remembers what it was asked, and reports what it is told to. */
export function createInMemoryPlaybackAdapter(onCall: (call: string, argument?: unknown) => void = () => {}) {
  const requests: PlaybackRequest[] = []
  /** Reports to whoever listens. */
  const report: { stop: OnStop; timeline: OnTimeline; buffering: OnBuffering } = {
    // Until a listener is set, a report goes nowhere instead of throwing.
    stop() {},
    timeline() {},
    buffering() {},
  }
  const adapter: PlaybackAdapter = {
    play(request) {
      requests.push(request)
      onCall('play', request.positionMs)
    },
    stop: () => onCall('stop'),
    pause: () => onCall('pause'),
    resume: () => onCall('resume'),
    seek: positionMs => onCall('seek', positionMs),
    present: placement => onCall('present', placement.kind),
    selectAudio: id => onCall('audio', id),
    selectSubtitle: id => onCall('subtitle', id),
    setOnStop(callback) {
      report.stop = callback
    },
    setOnTimeline(callback) {
      report.timeline = callback
    },
    setOnBuffering(callback) {
      report.buffering = callback
    },
  }
  // Call the functions through report: a setter replaces the property, so one taken out earlier
  // stays the old one.
  return { adapter, requests, report }
}
