// The player reports its position several times a second, and most of the screen does not care. This keeps what moves
// all the time apart from the rest, so that a tick redraws a clock and not the app.

import { useSyncExternalStore } from 'react'
import type { Track } from './adapter'
import type { PlaybackState, PlayingState } from './controller'

export type PlaybackProgress = Pick<PlayingState, 'positionMs' | 'durationMs' | 'stream' | 'recentStalls'>

/** What plays, without its progress. It stays the same object until something of it changes. */
export type SteadyPlayback = { status: 'idle' } | Omit<PlayingState, keyof PlaybackProgress>

export type ProgressStore = {
  get(): PlaybackProgress
  /** Answers what ends the subscription. */
  subscribe(listener: () => void): () => void
}

export type PlaybackSplit = {
  progress: ProgressStore
  read(state: PlaybackState): SteadyPlayback
}

const AT_REST: PlaybackProgress = { positionMs: 0, durationMs: null, stream: null, recentStalls: 0 }
const IDLE: SteadyPlayback = { status: 'idle' }

export function createPlaybackSplit(): PlaybackSplit {
  const listeners = new Set<() => void>()
  let progress = AT_REST
  let steady = IDLE

  function update({ positionMs, durationMs, stream, recentStalls }: PlaybackProgress): void {
    const next = {
      positionMs,
      durationMs,
      stream: sameFields(progress.stream, stream) ? progress.stream : stream,
      recentStalls,
    }
    if (sameFields(progress, next)) return
    progress = next
    for (const listener of [...listeners]) listener()
  }

  return {
    progress: {
      get: () => progress,
      subscribe(listener) {
        listeners.add(listener)
        return () => void listeners.delete(listener)
      },
    },

    read(state) {
      if (state.status === 'idle') {
        steady = IDLE
        update(AT_REST)
        return steady
      }
      const { positionMs, durationMs, stream, recentStalls, ...rest } = state
      const next = steady.status === 'idle' ? rest : withKnownTracks(rest, steady)
      if (!sameFields(steady, next)) steady = next
      update({ positionMs, durationMs, stream, recentStalls })
      return steady
    },
  }
}

type SteadyPlaying = Extract<SteadyPlayback, { status: 'playing' }>

function withKnownTracks(next: SteadyPlaying, known: SteadyPlaying): SteadyPlaying {
  return {
    ...next,
    audioTracks: sameTracks(known.audioTracks, next.audioTracks) ? known.audioTracks : next.audioTracks,
    subtitleTracks: sameTracks(known.subtitleTracks, next.subtitleTracks) ? known.subtitleTracks : next.subtitleTracks,
  }
}

function sameTracks(a: Track[], b: Track[]): boolean {
  return a.length === b.length && a.every((track, index) => sameFields(track, b[index] ?? null))
}

function sameFields(a: object | null, b: object | null): boolean {
  if (a === b) return true
  if (!a || !b) return false
  const fields = Object.entries(a)
  const others = b as Record<string, unknown>
  return fields.length === Object.keys(b).length && fields.every(([field, value]) => Object.is(value, others[field]))
}

/** The current progress. Components that are not `enabled` are not redrawn by it. */
export function usePlaybackProgress(progress: ProgressStore, enabled = true): PlaybackProgress {
  return useSyncExternalStore(enabled ? progress.subscribe : subscribeToNothing, progress.get)
}

const subscribeToNothing = () => () => {}
