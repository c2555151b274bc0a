// A recording while the recorder is busy with it: its file grows, or has yet to be sent.

import type { DvrRecording, StartRecordingRequest } from '../../../src/dvr/records'
import type { Capture } from './capture/capture'
import type { Piece } from './capture/pieces'
import type { GrowingFile } from './growingFile'
import type { Entry } from './ledger'
import { playbackUrl } from './playing'

const LOOK_MS = 500

export type Running = {
  entry: Entry
  file: GrowingFile
  pieces: Piece[]
  capture?: Capture
  order?: Order
  /** The viewer has stopped it, and is done with it. */
  stopped: AbortController
  /** It is deleted, or the service ends. */
  stop: AbortController
  /** It is on its way to a storage that the household has given up. */
  redirected: AbortController
}

/** When a capture has to end, and where it finds its channel: as its timer says now, which may be changed meanwhile. */
type Order = { endMs: number; streamUrl: string }

export type Capturing = Running & Required<Pick<Running, 'capture' | 'order'>>

/** By the clock on the wall: a computer that slept must still end it in time. */
export function stopInTime({ capture, order }: Capturing): void {
  const look = setInterval(() => Date.now() >= order.endMs && capture.stop(), LOOK_MS)
  capture.ended.finally(() => clearInterval(look))
}

export const UPLOAD_FAILED = 'upload failed: '

/** What broke off stays a part. Answers whether anything is new. */
export function finish(recording: DvrRecording): boolean {
  if (recording.status !== 'recording' && !recording.error?.startsWith(UPLOAD_FAILED)) return false
  recording.status = 'finished'
  delete recording.error
  return true
}

export function runningOf(entry: Entry, file: GrowingFile, pieces: Piece[]): Running {
  return {
    entry,
    file,
    pieces,
    stopped: new AbortController(),
    stop: new AbortController(),
    redirected: new AbortController(),
  }
}

export function measure({ entry: { recording }, file, pieces }: Running): void {
  recording.bytes = file.bytes
  const seconds = pieces.reduce((sum, piece) => sum + piece.seconds, 0)
  recording.durationMs = Math.round(seconds * 1000)
}

export function recordingOf(request: StartRecordingRequest): DvrRecording {
  const { recordingId: id, scheduleId, title, description, channelName, channelLogo, adult, guarded } = request
  return {
    id,
    scheduleId,
    title,
    channelName,
    status: 'recording',
    startedAtMs: Date.now(),
    durationMs: 0,
    bytes: 0,
    ...(description !== undefined && { description }),
    ...(channelLogo !== undefined && { channelLogo }),
    ...(adult && { adult }),
    ...(guarded && { guarded }),
    playbackUrl: playbackUrl(id),
  }
}
