// Only an active TV may play, and one that its household removed stops at once.

import type { PlaybackDescriptor } from '../live/descriptor'
import type { Bootstrap } from './client'

/** Answers whether playback was started. */
export function startStream(
  player: { play(descriptor: PlaybackDescriptor): void },
  bootstrap: Bootstrap,
  descriptor: PlaybackDescriptor,
): boolean {
  if (bootstrap.status !== 'active') return false
  player.play(descriptor)
  return true
}

export function syncPlayback(player: { stop(): void }, bootstrap: Bootstrap): void {
  // "unpaired" is also what a TV hears while its household is still typing the code: nothing to stop then.
  if (bootstrap.status !== 'active' && bootstrap.status !== 'unpaired') player.stop()
}
