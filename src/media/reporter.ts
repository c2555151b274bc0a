// Tells media servers what the television plays. It stands in the chain of players, between the controller and those
// that do the work, and passes everything on; no failure of a server ever reaches the picture.

import { parseMediaUrl } from '../household/titleUrl'
import { createExclusive } from '../platform/stores/exclusive'
import { createMemoryPort, type TextPort } from '../platform/stores/ports'
import { isFiniteNumber, isOneOf, isRecord, isText } from '../platform/stores/shapes'
import { type PlaybackAdapter, type PlaybackRequest, type StopReason, stopWith } from '../playback/adapter'
import type { PlaybackReport } from './records'

const REPORT_EVERY_MS = 30_000
const KEEP_ALIVE_EVERY_MS = 10_000

export type ReporterOptions = {
  /** A clock that only grows. */
  elapsed(): number
  /** Where the report that failed last is kept. */
  unsent?: TextPort
  /** For a title that plays without reports, on a channel say: its server would end the session. */
  keepAlive?(title: Title): Promise<unknown>
}

type Title = { connectionId: string; itemId: string }
type Reported = Title & { positionMs: number; durationMs: number | null; reportedAtMs?: number }
type KeptAlive = Title & { sentAtMs?: number }

export type MediaReporter = PlaybackAdapter & {
  /** Resolves once every report made so far has arrived or failed. */
  settled(): Promise<void>
}

export function reportMediaPlayback(
  adapter: PlaybackAdapter,
  send: (report: PlaybackReport) => Promise<unknown>,
  { elapsed, unsent: port = createMemoryPort(), keepAlive }: ReporterOptions,
): MediaReporter {
  // In the order in which things happened: a "stopped" that arrives after the next title's "playing" would end that one.
  const inTurn = createExclusive()
  let unsent: PlaybackReport | null = null
  let reported: Reported | null = null
  let keptAlive: KeptAlive | null = null
  let isPaused = false

  async function keep(report: PlaybackReport | null): Promise<void> {
    unsent = report
    await port.write(report ? JSON.stringify(report) : '').catch(() => {})
  }

  async function resend(report: PlaybackReport | null): Promise<void> {
    if (!report) return
    // Forgotten first: what fails twice is not tried for ever.
    await keep(null)
    await send(report).catch(() => {})
  }

  function deliver(report: PlaybackReport): void {
    inTurn(async () => {
      try {
        await send(report)
        if (unsent?.connectionId === report.connectionId && unsent.itemId === report.itemId) await keep(null)
      } catch {
        await keep(report)
      }
    })
  }

  function report(state: PlaybackReport['state']): void {
    if (reported?.reportedAtMs === undefined) return
    reported.reportedAtMs = elapsed()
    const { connectionId, itemId, positionMs, durationMs } = reported
    deliver({ connectionId, itemId, state, positionMs, durationMs })
  }

  function close(reason?: StopReason): void {
    if (reason === 'ended' && reported && reported.durationMs !== null) reported.positionMs = reported.durationMs
    report('stopped')
    reported = null
    keptAlive = null
  }

  function open({ key, keepAlive: kept, positionMs }: PlaybackRequest): void {
    const title = key === undefined ? null : parseMediaUrl(key)
    if (title) reported = { ...title, positionMs, durationMs: null }
    else keptAlive = kept === undefined ? null : parseMediaUrl(kept)
    isPaused = false
  }

  inTurn(async () => resend(readReport(await port.read().catch(() => null))))

  return {
    ...adapter,

    play(request) {
      close()
      inTurn(() => resend(unsent))
      open(request)
      adapter.play(request)
    },

    stop() {
      close()
      adapter.stop()
    },

    pause() {
      isPaused = true
      report('paused')
      adapter.pause()
    },

    resume() {
      isPaused = false
      report('playing')
      adapter.resume()
    },

    setOnStop(callback) {
      adapter.setOnStop((reason, error) => {
        close(reason)
        stopWith(callback, reason, error)
      })
    },

    setOnTimeline(callback) {
      adapter.setOnTimeline(timeline => {
        const nowMs = elapsed()
        if (keptAlive && keepAlive && isDue(keptAlive.sentAtMs, KEEP_ALIVE_EVERY_MS, nowMs)) {
          keptAlive.sentAtMs = nowMs
          const { connectionId, itemId } = keptAlive
          keepAlive({ connectionId, itemId }).catch(() => {})
        }
        if (reported) {
          reported.positionMs = timeline.positionMs
          reported.durationMs = timeline.durationMs
          const isFirst = reported.reportedAtMs === undefined
          if (isDue(reported.reportedAtMs, REPORT_EVERY_MS, nowMs)) {
            reported.reportedAtMs = nowMs
            report(isPaused && !isFirst ? 'paused' : 'playing')
          }
        }
        callback(timeline)
      })
    },

    settled: () => inTurn(async () => {}),
  }
}

function isDue(lastMs: number | undefined, everyMs: number, nowMs: number): boolean {
  return lastMs === undefined || nowMs - lastMs >= everyMs
}

function readReport(text: string | null): PlaybackReport | null {
  if (!text) return null
  let stored: unknown
  try {
    stored = JSON.parse(text)
  } catch {
    return null
  }
  if (!isRecord(stored)) return null
  const { connectionId, itemId, state, positionMs, durationMs } = stored
  if (!isText(connectionId) || !isText(itemId) || !isFiniteNumber(positionMs)) return null
  if (!isOneOf(['playing', 'paused', 'stopped'], state)) return null
  return { connectionId, itemId, state, positionMs, durationMs: isFiniteNumber(durationMs) ? durationMs : null }
}
