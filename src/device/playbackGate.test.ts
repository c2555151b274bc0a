/*
 * Checks for each status whether a stream starts and whether playback is stopped.
 */
import { expect, test } from 'vitest'
import type { Bootstrap } from './client'
import { startStream, syncPlayback } from './playbackGate'

test.each([
  { status: 'active', calls: ['play'] },
  { status: 'unpaired', calls: [] },
  { status: 'revoked', calls: ['stop'] },
  { status: 'paused-by-provider', calls: ['stop'] },
])('$status', ({ status, calls }) => {
  const called: string[] = []
  const player = { play: () => called.push('play'), stop: () => called.push('stop') }
  // The gate reads nothing but the status.
  const bootstrap = { status } as Bootstrap
  expect(startStream(player, bootstrap, { url: 'http://tv.example/1' })).toBe(status === 'active')
  syncPlayback(player, bootstrap)
  // Both calls write to one list, so an unwanted play or stop shows up.
  expect(called).toEqual(calls)
})
