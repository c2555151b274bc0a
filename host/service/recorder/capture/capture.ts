// Writes a channel to a file until it is told to stop. A short break is bridged here: one evening is one recording.

import { setTimeout } from 'node:timers/promises'
import { StorageFailure, storageFailure } from '../failures'
import type { GrowingFile } from '../growingFile'
import type { Channel, Opened } from './channel'
import { ChannelFailure } from './failures'
import { createFragmentCutter, createPacketCutter, type Fragment, type Piece } from './pieces'

export type Patience = {
  /** For the first data. The app starts one timer after the other. */
  startMs: number
  /** Without data, until the line counts as broken. */
  silenceMs: number
  /** To find the channel again after a break. */
  breakMs: number
}

export const PATIENCE: Patience = { startMs: 10_000, silenceMs: 15_000, breakMs: 15_000 }

const RETRY_MS = 1_000

export type CaptureFailure = ChannelFailure | StorageFailure

export type Capture = {
  /** Once there is data. Fails when there is none. */
  started: Promise<void>
  /** Why it ended, if not because it was told to or the channel had no more. */
  ended: Promise<CaptureFailure | undefined>
  /** Whether places to begin will be noted in it. Known once there is data. */
  hasPieces(): boolean
  stop(): void
}

export function startCapture(
  channel: Channel,
  file: GrowingFile,
  onPieces: (pieces: Piece[]) => void,
  patience = PATIENCE,
): Capture {
  const stopping = new AbortController()
  const cutter = createPacketCutter()
  const fragments = createFragmentCutter()
  let hasPieces = false
  let hasStarted = () => {}
  let hasFailed = (_failure: Error) => {}
  const started = new Promise<void>((resolve, reject) => {
    hasStarted = resolve
    hasFailed = reject
  })
  // It may fail before anybody waits for it.
  started.catch(() => {})
  const ended = record().finally(async () => {
    onPieces(cutter.cut())
    // A drive that was pulled out can't be told to finish.
    await file.end().catch(() => {})
  })
  ended.then(failure => hasFailed(failure ?? new ChannelFailure('silent')), hasFailed)
  return { started, ended, hasPieces: () => hasPieces, stop: () => stopping.abort() }

  async function record(): Promise<CaptureFailure | undefined> {
    let brokenMs = 0
    let left = patience.startMs
    for (;;) {
      const before = file.bytes
      const failure = await recordUntilBreak(left)
      if (!failure || stopping.signal.aborted) return undefined
      if (file.bytes === 0 || failure instanceof StorageFailure || failure.isLasting) return failure
      onPieces(cutter.cut())
      fragments.cut()
      if (file.bytes > before) brokenMs = performance.now()
      left = brokenMs + patience.breakMs - performance.now()
      if (left < RETRY_MS) return failure
      await setTimeout(RETRY_MS, undefined, { signal: stopping.signal }).catch(() => {})
    }
  }

  /** Answers nothing where the channel has come to its end. */
  async function recordUntilBreak(firstMs: number): Promise<CaptureFailure | undefined> {
    const line = new AbortController()
    const giveUp = () => line.abort(new ChannelFailure(file.bytes === 0 ? 'silent' : 'lost'))
    let silence = globalThis.setTimeout(giveUp, firstMs)
    try {
      const opened = await channel.open(AbortSignal.any([line.signal, stopping.signal]), file.bytes)
      hasPieces = opened.kind !== 'film'
      for await (const part of opened.parts) {
        clearTimeout(silence)
        await write(opened.kind, part)
        silence = globalThis.setTimeout(giveUp, patience.silenceMs + opened.gapMs)
      }
      // A channel that is off the air often answers with nothing at all.
      if (file.bytes === 0) return new ChannelFailure('silent')
      return opened.hasEnd ? undefined : new ChannelFailure('lost')
    } catch (error) {
      const cause = line.signal.aborted ? line.signal.reason : error
      const isOurs = cause instanceof ChannelFailure || cause instanceof StorageFailure
      return isOurs ? cause : new ChannelFailure('lost')
    } finally {
      clearTimeout(silence)
      line.abort()
    }
  }

  async function write(kind: Opened['kind'], part: Buffer | Fragment): Promise<void> {
    const { bytes, pieces } = cutAt(kind, part)
    await file.append(bytes).catch(error => {
      throw storageFailure(error)
    })
    if (pieces.length > 0) onPieces(pieces)
    if (file.bytes > 0) hasStarted()
  }

  function cutAt(kind: Opened['kind'], part: Buffer | Fragment): { bytes: Buffer; pieces: Piece[] } {
    if (!Buffer.isBuffer(part)) {
      const { bytes, piece } = fragments.add(part, file.bytes)
      return { bytes, pieces: [piece] }
    }
    return kind === 'film' ? { bytes: part, pieces: [] } : cutter.add(part)
  }
}
