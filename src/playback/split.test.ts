/*
 * Checks by object identity that the split hands out the same steady object until something in it
 * changes, and that listeners to the progress are called only when a progress field differs. One
 * split is read again and again, so each expectation builds on the reads before it.
 */
import { expect, test, vi } from 'vitest'
import type { PlayingState } from './controller'
import { createPlaybackSplit } from './split'

const stats = { height: 720 } as PlayingState['stream']
/**
 * Each call builds new track arrays and a new copy of the stream, so an identity that survives
 * comes from comparing fields, not from passing the same objects in.
 */
const state = (changes: Partial<PlayingState> = {}): PlayingState => ({
  status: 'playing',
  descriptor: film,
  positionMs: 1,
  durationMs: 9,
  audioTrackId: null,
  subtitleTrackId: null,
  audioTracks: [{ id: '1', name: 'One' }],
  subtitleTracks: [],
  paused: false,
  buffering: false,
  stream: stats && { ...stats },
  recentStalls: 0,
  ...changes,
})
const film = { url: 'http://a/film' }

test('a tick of the clock changes the progress and nothing else', () => {
  const split = createPlaybackSplit()
  const first = split.read(state())
  const heard = vi.fn()
  const stop = split.progress.subscribe(heard)
  const { stream } = split.progress.get()

  expect(split.read(state())).toBe(first)
  expect(heard).not.toHaveBeenCalled()
  expect(split.read(state({ positionMs: 2 }))).toBe(first)
  expect(heard).toHaveBeenCalledOnce()
  expect(split.progress.get()).toMatchObject({ positionMs: 2 })
  expect(split.progress.get().stream).toBe(stream)

  const paused = split.read(state({ positionMs: 2, paused: true }))
  expect(paused).not.toBe(first)
  expect(paused).toMatchObject({ paused: true })
  expect('audioTracks' in paused && 'audioTracks' in first && paused.audioTracks === first.audioTracks).toBe(true)
  // Same count and same id, but another name is enough for a new object.
  expect(split.read(state({ positionMs: 2, paused: true, audioTracks: [{ id: '1', name: 'Uno' }] }))).not.toBe(paused)

  const idle = split.read({ status: 'idle' })
  expect(split.read({ status: 'idle' })).toBe(idle)
  // Once for the move to 2 and once for the reset to idle. Pausing, renaming a track and the
  // second idle read left the progress alone.
  expect(heard).toHaveBeenCalledTimes(2)
  expect(split.progress.get()).toEqual({ positionMs: 0, durationMs: null, stream: null, recentStalls: 0 })
  stop()
  split.read(state())
  expect(heard).toHaveBeenCalledTimes(2)
})
