// The one interface to a video player. Every layer (recovery, telemetry, reporting) wraps another and offers the same.

import type { PlaybackDescriptor } from '../live/descriptor'

export type PlaybackRequest = Omit<PlaybackDescriptor, 'resumeMs' | 'trailer'> & { positionMs: number }

export const TRACK_ROLES = ['main', 'commentary', 'description'] as const
export type TrackRole = (typeof TRACK_ROLES)[number]

export type Track = {
  id: string
  name: string
  language?: string
  default?: true
  role?: TrackRole
}

/** Facts of the stream now playing; null where the player said nothing usable. */
export type StreamStats = {
  width: number | null
  height: number | null
  frameRate: number | null
  observedBitrate: number | null
  indicatedBitrate: number | null
  audioChannels: number | null
  dynamicRange: 'HDR10' | 'HLG' | 'Dolby Vision' | null
  videoCodec: string | null
  audioCodec: string | null
  decoder: 'hw' | 'sw' | null
  droppedFrames: number | null
  startSeek: 'time' | 'bytes' | null
  startJumps: number | null
}

export type Timeline = {
  positionMs: number
  durationMs: number | null
  audioTracks: Track[]
  subtitleTracks: Track[]
  stream?: StreamStats
}

export type UnsupportedStream =
  | { kind: 'unsupported'; codec: string; height?: number; container?: undefined }
  | { kind: 'unsupported'; container: string; codec?: undefined; height?: undefined }

/** Absent means that the player failed; a `PlayerError` usually comes with it. */
export type StopReason =
  'ended' | 'dismissed' | 'left' | 'local-network-blocked' | 'no-frame' | UnsupportedStream | undefined

export type PlayerError = {
  domain: string
  code: number
  under?: { domain: string; code: number }
}

export type Placement = { kind: 'full' } | { kind: 'window'; x: number; y: number; width: number; height: number }

export type OnStop = (reason?: StopReason, error?: PlayerError) => void
export type OnTimeline = (timeline: Timeline) => void
export type OnBuffering = (buffering: boolean) => void

export type PlaybackAdapter = {
  play(request: PlaybackRequest): void
  stop(): void
  pause(): void
  resume(): void
  seek(positionMs: number): void
  present(placement: Placement): void
  selectAudio(trackId: string): void
  /** null turns subtitles off. */
  selectSubtitle(trackId: string | null): void
  setOnStop(callback: OnStop): void
  setOnTimeline(callback: OnTimeline): void
  setOnBuffering(callback: OnBuffering): void
}

/** Forwards a stop. Without an error it is a call with one argument, which listeners may count on. */
export function stopWith(callback: OnStop, reason: StopReason, error?: PlayerError): void {
  if (error) callback(reason, error)
  else callback(reason)
}
