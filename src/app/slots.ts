// The player is built when the app loads and the root a moment later. Its events go through these slots, which do
// nothing until the root fills them.

import type { PlayerError, StopReason } from '../playback/adapter'

export type PlaybackSlots = {
  onEnded(reason: StopReason, error?: PlayerError): void
  onTimeline(): void
  onBuffering(): void
}

export function createPlaybackSlots(): PlaybackSlots {
  return { onEnded() {}, onTimeline() {}, onBuffering() {} }
}
