// The one object through which the app plays. It keeps what plays, where each title was left, and the viewer's tracks.

import type { PlaybackDescriptor } from '../live/descriptor'
import { elapsed } from '../platform/elapsed'
import type { Placement, PlaybackAdapter, StreamStats, Timeline, Track } from './adapter'
import {
  type AudioPreference,
  createInMemoryAudioPreference,
  createInMemorySubtitlePreference,
  type SubtitlePreference,
} from './languages'
import { createInMemoryResumePositions, type ResumePositions } from './resumePositions'
import { audioChoiceFor, pickAudio, pickSubtitle, startingTrack, subtitleChoiceFor } from './tracks'
import { WATCHED_AT } from './watched'

export type PlayingState = {
  status: 'playing'
  /** What tells the stream apart. */
  descriptor: Pick<PlaybackDescriptor, 'url' | 'live' | 'key'>
  positionMs: number
  /** null until the player knows it. */
  durationMs: number | null
  audioTracks: Track[]
  subtitleTracks: Track[]
  /** null until chosen; without a subtitle id there are none on the picture. */
  audioTrackId: string | null
  subtitleTrackId: string | null
  paused: boolean
  buffering: boolean
  stream: StreamStats | null
  /** How often the picture stopped for want of data in the last minute. */
  recentStalls: number
}

/** Every change makes a new object, and nothing changes one. */
export type PlaybackState = { status: 'idle' } | PlayingState

export type PlaybackController = {
  play(descriptor: PlaybackDescriptor): void
  pause(): void
  resume(): void
  seekBy(ms: number): void
  seekTo(positionMs: number): void
  present(placement: Placement): void
  stop(): void
  /** Writes down where the title is by now, for whoever has watched it so far. */
  keepPosition(): void
  selectAudio(trackId: string): void
  selectSubtitle(trackId: string | null): void
  getState(): PlaybackState
}

const STALL_WINDOW_MS = 60_000

const IDLE: PlaybackState = { status: 'idle' }

export function createPlaybackController(
  adapter: PlaybackAdapter,
  positions: ResumePositions = createInMemoryResumePositions(),
  now: () => number = elapsed,
  subtitles: SubtitlePreference = createInMemorySubtitlePreference(),
  audio: AudioPreference = createInMemoryAudioPreference(),
): PlaybackController {
  let state: PlaybackState = IDLE
  let stalls: number[] = []
  /** The picture has run since the last `play`. Before that, waiting for data is loading. */
  let hasRun = false
  /** A seek waits for its data, which is no stall either. */
  let isSeeking = false
  /** The stored position that the stream started from, until its duration tells whether that was the end. */
  let resumedAtMs: number | null = null

  function change(changes: Partial<PlayingState>): void {
    if (state.status === 'playing') state = { ...state, ...changes }
  }

  function become(next: PlaybackState): void {
    keepPosition()
    state = next
  }

  function keepPosition(): void {
    // Before its picture a stream tells a length, and a position that nobody has chosen or seen.
    if (state.status !== 'playing' || !hasRun || state.durationMs === null || state.descriptor.live) return
    const { positionMs, durationMs, descriptor } = state
    const key = keyOf(descriptor)
    positions.write(key, isWatched(key, positionMs, durationMs) ? 0 : positionMs)
  }

  function isWatched(key: string, positionMs: number, durationMs: number): boolean {
    return positionMs >= WATCHED_AT * durationMs && !positions.isGrowing?.(key)
  }

  function seekTo(positionMs: number): void {
    if (state.status !== 'playing' || state.descriptor.live || !isLength(state.durationMs)) return
    if (!Number.isFinite(positionMs)) return
    const target = Math.min(Math.max(positionMs, 0), state.durationMs)
    change({ positionMs: target })
    isSeeking = true
    adapter.seek(target)
  }

  function settleSubtitles(hadTracks: boolean): void {
    if (state.status !== 'playing') return
    const { subtitleTracks, subtitleTrackId } = state
    if (subtitleTrackId === null) {
      const track = pickSubtitle(subtitleTracks, subtitles.read())
      if (!track) return
      change({ subtitleTrackId: track.id })
      adapter.selectSubtitle(track.id)
    } else if (!hadTracks && lists(subtitleTracks, subtitleTrackId)) {
      // The stream was reopened underneath and has forgotten its tracks.
      adapter.selectSubtitle(subtitleTrackId)
    }
  }

  function settleAudio(hadTracks: boolean): void {
    if (state.status !== 'playing') return
    const { audioTracks, audioTrackId } = state
    const startingId = startingTrack(audioTracks)?.id
    if (audioTrackId === null) {
      const track = pickAudio(audioTracks, null, audio.read())
      if (!track) return
      change({ audioTrackId: track.id })
      if (track.id !== startingId) adapter.selectAudio(track.id)
    } else if (!hadTracks && audioTrackId !== startingId && lists(audioTracks, audioTrackId)) {
      adapter.selectAudio(audioTrackId)
    }
  }

  /** A title that was left near its end starts over. */
  function restartIfWatched(durationMs: number | null): void {
    if (state.status !== 'playing' || resumedAtMs === null || !isLength(durationMs)) return
    const startedAtMs = resumedAtMs
    resumedAtMs = null
    if (startedAtMs > 0 && isWatched(keyOf(state.descriptor), startedAtMs, durationMs)) seekTo(0)
  }

  adapter.setOnStop(() => become(IDLE))

  adapter.setOnTimeline((timeline: Timeline) => {
    if (state.status !== 'playing') return
    const { audioTracks, subtitleTracks, stream } = state
    change({
      positionMs: timeline.positionMs,
      durationMs: timeline.durationMs,
      audioTracks: timeline.audioTracks.map(track => ({ ...track })),
      subtitleTracks: timeline.subtitleTracks.map(track => ({ ...track })),
      stream: timeline.stream ? { ...timeline.stream } : stream,
    })
    settleSubtitles(subtitleTracks.length > 0)
    settleAudio(audioTracks.length > 0)
    restartIfWatched(timeline.durationMs)
  })

  adapter.setOnBuffering(buffering => {
    if (state.status !== 'playing') return
    if (!buffering) {
      hasRun = true
      isSeeking = false
    } else if (hasRun && !state.buffering && !isSeeking) {
      stalls.push(now())
    }
    change({ buffering })
  })

  return {
    play({ url, live, key, headers, format, keepAlive, resumeMs }) {
      // Something else may be started over a film in the small window, and nobody stops that first.
      keepPosition()
      const descriptor = { url, ...(live === true && { live }), ...(key !== undefined && { key }) }
      // Players report a length for live channels, too. A place in it means nothing by the next visit.
      const leftAtMs = descriptor.live ? null : positions.read(keyOf(descriptor))
      const positionMs = resumeMs ?? leftAtMs ?? 0
      state = {
        status: 'playing',
        descriptor,
        positionMs,
        durationMs: null,
        audioTracks: [],
        subtitleTracks: [],
        audioTrackId: null,
        subtitleTrackId: null,
        paused: false,
        buffering: true,
        stream: null,
        recentStalls: 0,
      }
      stalls = []
      hasRun = false
      isSeeking = false
      resumedAtMs = descriptor.live || resumeMs !== undefined ? null : positionMs
      adapter.play({
        ...descriptor,
        ...(headers && Object.keys(headers).length > 0 && { headers }),
        ...(format && { format }),
        ...(keepAlive !== undefined && { keepAlive }),
        positionMs,
      })
    },

    pause() {
      if (state.status !== 'playing' || state.paused) return
      change({ paused: true })
      adapter.pause()
    },

    resume() {
      if (state.status !== 'playing' || !state.paused) return
      change({ paused: false })
      adapter.resume()
    },

    seekBy(ms) {
      if (state.status === 'playing') seekTo(state.positionMs + ms)
    },

    seekTo,

    present: placement => adapter.present(placement),

    stop() {
      if (state.status === 'idle') return
      become(IDLE)
      adapter.stop()
    },

    keepPosition,

    selectAudio(trackId) {
      const track = state.status === 'playing' ? state.audioTracks.find(({ id }) => id === trackId) : undefined
      if (!track) return
      change({ audioTrackId: trackId })
      adapter.selectAudio(trackId)
      const choice = audioChoiceFor(track)
      if (choice) audio.write(choice)
    },

    selectSubtitle(trackId) {
      if (state.status !== 'playing') return
      const track = state.subtitleTracks.find(({ id }) => id === trackId) ?? null
      if (trackId !== null && !track) return
      change({ subtitleTrackId: trackId })
      adapter.selectSubtitle(trackId)
      subtitles.write(subtitleChoiceFor(track))
    },

    getState() {
      if (state.status === 'playing') {
        const since = now() - STALL_WINDOW_MS
        stalls = stalls.filter(at => at > since)
        if (stalls.length !== state.recentStalls) change({ recentStalls: stalls.length })
      }
      return state
    },
  }
}

function keyOf({ key, url }: Pick<PlaybackDescriptor, 'url' | 'key'>): string {
  return key ?? url
}

function isLength(durationMs: number | null): durationMs is number {
  return durationMs !== null && Number.isFinite(durationMs) && durationMs > 0
}

function lists(tracks: readonly Track[], id: string): boolean {
  return tracks.some(track => track.id === id)
}
