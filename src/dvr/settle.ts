// What becomes of a timer once something has happened to its recording. The app and the recorder both go by this.

import type { DvrRecording, DvrSchedule } from './records'
import {
  DVR_MAX_AUTO_RETRIES,
  type DvrRecoveryPlan,
  effectiveWindow,
  isPending,
  nextOccurrence,
  planRecordingRecovery,
} from './rules'
import { friendlyDvrFailureReason } from './words'

/** The timer as it is now, the next one of a daily or weekly slot, and what was planned after a break. */
export type Outcome = { schedule: DvrSchedule; next: DvrSchedule | null; plan?: DvrRecoveryPlan }

export type Circumstances = { nowMs: number; autoResume: boolean }

/** What a fresh listing says about a timer. */
export type Finding =
  | { kind: 'unchanged' }
  | { kind: 'running'; recording: DvrRecording }
  | { kind: 'ended'; recording: DvrRecording }
  /** It should be recording, and the recorder knows nothing of it. */
  | { kind: 'orphaned' }

const UNCHANGED: Finding = { kind: 'unchanged' }

/** `recordings` are all that the recorder lists. A timer may have several: one for each time it was started. */
export function settle(schedule: DvrSchedule, recordings: readonly DvrRecording[]): Finding {
  if (!isPending(schedule)) {
    const late = recordings.find(recording => hasArrivedLate(schedule, recording))
    return late ? { kind: 'ended', recording: late } : UNCHANGED
  }
  const own = recordings.filter(recording => isOfThisTry(schedule, recording))
  const running = own.find(recording => recording.status === 'recording')
  if (running) return running.id === schedule.recordingId ? UNCHANGED : { kind: 'running', recording: running }
  const [newest] = own.sort((a, b) => b.startedAtMs - a.startedAtMs)
  // The recorder gives a reason for every break but its own end: then it can go on at once.
  const isCutOff = newest?.status === 'partial' && newest.error === undefined
  if (newest && !isCutOff) return { kind: 'ended', recording: newest }
  if (newest) return { kind: 'orphaned' }
  return schedule.status === 'recording' ? { kind: 'orphaned' } : UNCHANGED
}

/** The screen and the recorder may run on two computers. */
const CLOCKS_APART_MS = 60_000

/** What was recorded before the last break has been dealt with, and what began before the window is of the time it had. */
function isOfThisTry(schedule: DvrSchedule, { id, scheduleId, startedAtMs }: DvrRecording): boolean {
  if (id === schedule.recordingId) return true
  const isInWindow = startedAtMs > effectiveWindow(schedule).recordStartMs - CLOCKS_APART_MS
  return scheduleId === schedule.id && isInWindow && startedAtMs > (schedule.lastInterruptedAtMs ?? 0)
}

/** What its server could not take at first is called failed, and gets there once the server is on or has room again. */
function hasArrivedLate({ status, recordingId }: DvrSchedule, recording: DvrRecording): boolean {
  const isWhole = recording.status === 'finished' && recording.error === undefined
  return status === 'failed' && recordingId === recording.id && isWhole
}

/** The timer that an end event is about. A late event of an earlier try must not end the one that runs now. */
export function scheduleOfRecording(
  schedules: readonly DvrSchedule[],
  recording: DvrRecording,
): DvrSchedule | undefined {
  const pending = schedules.filter(isPending)
  return (
    pending.find(schedule => schedule.recordingId === recording.id) ??
    pending.find(schedule => schedule.recordingId === undefined && isOfThisTry(schedule, recording)) ??
    schedules.find(schedule => hasArrivedLate(schedule, recording))
  )
}

export function started(schedule: DvrSchedule, recordingId: string): DvrSchedule {
  const { error, nextRetryAtMs, ...kept } = schedule
  return { ...kept, status: 'recording', recordingId }
}

/** After a recording has ended, by itself or because the viewer stopped it. */
export function afterRecording(
  schedule: DvrSchedule,
  recording: DvrRecording,
  { nowMs, autoResume, stoppedByViewer }: Circumstances & { stoppedByViewer: boolean },
): Outcome {
  if (stoppedByViewer || (recording.status !== 'partial' && recording.status !== 'failed')) {
    const { error, nextRetryAtMs, ...kept } = schedule
    return {
      schedule: { ...kept, status: 'completed', recordingId: recording.id },
      // A failed one has had its next airing, and that may have been cancelled since.
      next: isPending(schedule) ? nextOccurrence(schedule, nowMs) : null,
    }
  }
  return afterBreak(
    schedule,
    planRecordingRecovery(schedule, { nowMs, autoResume, ...(recording.error ? { error: recording.error } : {}) }),
    nowMs,
  )
}

/** `schedules` are all timers. */
export function afterFailedStart(
  schedule: DvrSchedule,
  error: string,
  { nowMs, autoResume, schedules }: Circumstances & { schedules: readonly DvrSchedule[] },
): Outcome {
  // Many accounts allow one stream at a time, and the padding of two programmes in a row overlaps for longer than all tries
  // last. While another recording holds the line, there is always one more.
  const isLineTaken = schedules.some(({ status, sourceId }) => status === 'recording' && sourceId === schedule.sourceId)
  const retryCount = Math.min(
    schedule.retryCount ?? 0,
    isLineTaken ? DVR_MAX_AUTO_RETRIES - 1 : Number.POSITIVE_INFINITY,
  )
  return afterBreak(schedule, planRecordingRecovery({ ...schedule, retryCount }, { nowMs, autoResume, error }), nowMs)
}

/** After the recorder has lost a recording: it was closed or asleep. */
export function afterOrphaned(schedule: DvrSchedule, { nowMs, autoResume }: Circumstances): Outcome {
  return afterBreak(schedule, planRecordingRecovery(schedule, { nowMs, autoResume, wasOrphaned: true }), nowMs)
}

/** The list after the whole window of a timer has passed without a start. */
export function withMissed(schedules: readonly DvrSchedule[], id: string, nowMs: number): readonly DvrSchedule[] {
  const missed = schedules.find(schedule => schedule.id === id && schedule.status === 'scheduled')
  if (!missed || nowMs < effectiveWindow(missed).recordEndMs) return schedules
  const reason = friendlyDvrFailureReason(undefined, 'missed')
  return withOutcome(schedules, afterBreak(missed, { action: 'fail', reason, isStorage: false }, nowMs))
}

/**
 * A television whose clock ran ahead has called programmes missed that are still to come. Once the clock is right they
 * wait again; null for any other timer.
 */
export function afterClockSetBack(schedule: DvrSchedule, nowMs: number): DvrSchedule | null {
  const { recordEndMs } = effectiveWindow(schedule)
  const { lastInterruptedAtMs, interruptedReason, error, ...kept } = schedule
  const wasMissed = schedule.status === 'failed' && (lastInterruptedAtMs ?? 0) >= recordEndMs
  return wasMissed && nowMs < recordEndMs ? { ...kept, status: 'scheduled' } : null
}

function afterBreak(schedule: DvrSchedule, plan: DvrRecoveryPlan, nowMs: number): Outcome {
  const { recordingId, error, nextRetryAtMs, ...kept } = schedule
  const interrupted = { ...kept, lastInterruptedAtMs: nowMs, interruptedReason: plan.reason }
  if (plan.action === 'retry') {
    const { retryCount, nextRetryAtMs: dueMs } = plan
    return { schedule: { ...interrupted, status: 'scheduled', retryCount, nextRetryAtMs: dueMs }, next: null, plan }
  }
  const failed: DvrSchedule = { ...interrupted, status: 'failed', error: plan.reason }
  if (recordingId !== undefined) failed.recordingId = recordingId
  return { schedule: failed, next: nextOccurrence(schedule, nowMs), plan }
}

/** The list with an outcome in place. A next airing that is there already would be recorded twice. */
export function withOutcome(schedules: readonly DvrSchedule[], { schedule, next }: Outcome): DvrSchedule[] {
  const hadLine = schedules.some(({ id, status }) => id === schedule.id && status === 'recording')
  const isLineFree = hadLine && schedule.status !== 'scheduled'
  const list = schedules.map(entry => {
    if (entry.id === schedule.id) return schedule
    return isLineFree && entry.sourceId === schedule.sourceId ? withoutWait(entry) : entry
  })
  return next && !list.some(entry => entry.id === next.id) ? [...list, next] : list
}

/** What was refused because another recording had the only line is tried at once, and anew. */
function withoutWait(schedule: DvrSchedule): DvrSchedule {
  if (schedule.status !== 'scheduled' || schedule.nextRetryAtMs === undefined) return schedule
  const { nextRetryAtMs, retryCount, ...kept } = schedule
  return kept
}
