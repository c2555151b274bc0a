import type { PlaybackDescriptor } from '../../live/descriptor'
import type { PlayItem } from '../../playback/playItem'
import type { PlayMode } from './player'

/** What a PIN is asked for. */
export type PinQuestion =
  | { kind: 'switch'; profileId: string }
  /** A first PIN, without which nothing can be locked. */
  | { kind: 'new-pin'; next(): void }
  | { kind: 'controls'; next(): void }
  | { kind: 'pin-ask'; pinAsk: 'open' | 'locked' }
  | { kind: 'show-adult' }
  | { kind: 'unlock' }
  | { kind: 'play'; item: PlayItem; mode: PlayMode }
  | { kind: 'program'; descriptor: PlaybackDescriptor }

export type PinsState = {
  /** Until when the server refuses tries, by the time awake. It holds for every question. */
  pinLockedUntil: number
  /** Who showed their PIN last. It holds until a child takes over, or the app ends. */
  unlockedProfileId: string | null
}

export const FIRST_PINS: PinsState = { pinLockedUntil: 0, unlockedProfileId: null }
