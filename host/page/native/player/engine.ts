// What the main player asks of each of its engines, and what they tell it.

import type { StreamStats, Track } from '../../../../src/playback/adapter'

export type Headers = Record<string, string>

/** Why a stream stopped, as the stop event tells it. */
export type StopPayload =
  | { reason: 'ended' | 'left' }
  | { reason: 'failed'; domain: string; code: number }
  | { reason: 'unsupported'; codec: string; height?: number }
  | { reason: 'unsupported'; container: string }

export type EngineStart = {
  video: HTMLVideoElement
  url: string
  headers: Headers
  startSeconds: number
  onStop(payload: StopPayload): void
}

export type Engine = {
  audioTracks(): Track[]
  subtitleTracks(): Track[]
  selectAudio(id: string): void
  /** An empty text turns subtitles off. */
  selectSubtitle(id: string): void
  /** Whether it is known that no picture will come, as with a radio channel. */
  hasOnlySound(): boolean
  /** What the engine knows of the stream beyond what the element tells. */
  stats(): Partial<StreamStats>
  close(): void
}

export const networkFailure = (errno = 0): StopPayload => ({ reason: 'failed', domain: 'Network', code: errno })
export const httpFailure = (status: number): StopPayload => ({ reason: 'failed', domain: 'HTTP', code: status })
export const mediaFailure = (code: number): StopPayload => ({ reason: 'failed', domain: 'Media', code })
