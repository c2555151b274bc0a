// What Recordings lists, and how it says how things stand.

import type { DvrRecording, DvrSchedule, DvrSettings, StorageCheck } from '../records'
import { DVR_MAX_AUTO_RETRIES, DVR_MAX_STORAGE_RETRIES, isScheduleStillAiring } from '../rules'
import { formatBytes, friendlyDvrFailureReason, isDvrStorageError } from '../words'

/** Where the focus enters Recordings. */
export const RECORDINGS_ENTRY_KEY = 'recordings:first'

/**
 * A timer with the status "scheduled" is in `reconnecting` or in `scheduled`, depending on whether
 * it has a retry time. Timers that are recording, completed or cancelled are in none of these
 * lists.
 */
export type RecordingLists = {
  running: readonly DvrRecording[]
  /** Timers that wait to try again. */
  reconnecting: readonly DvrSchedule[]
  failed: readonly DvrSchedule[]
  recorded: readonly DvrRecording[]
  scheduled: readonly DvrSchedule[]
}

export function recordingLists(recordings: readonly DvrRecording[], schedules: readonly DvrSchedule[]): RecordingLists {
  // Each filter makes a new array, so the sorting below leaves the caller's arrays as they were. A
  // retry time is compared with undefined and not by truth, so a time of 0 still counts as waiting
  // for a retry.
  const waiting = schedules.filter(({ status }) => status === 'scheduled')
  return {
    running: recordings.filter(({ status }) => status === 'recording'),
    reconnecting: waiting
      .filter(({ nextRetryAtMs }) => nextRetryAtMs !== undefined)
      .sort((a, b) => (a.nextRetryAtMs ?? 0) - (b.nextRetryAtMs ?? 0)),
    failed: failedSchedules(schedules),
    recorded: recordings.filter(({ status }) => status !== 'recording'),
    scheduled: waiting.filter(({ nextRetryAtMs }) => nextRetryAtMs === undefined).sort((a, b) => a.startMs - b.startMs),
  }
}

/** The latest failure first. */
export function failedSchedules(schedules: readonly DvrSchedule[]): DvrSchedule[] {
  // A timer that was never interrupted has just its planned start to go by.
  const failedAt = ({ lastInterruptedAtMs, startMs }: DvrSchedule) => lastInterruptedAtMs ?? startMs
  return schedules.filter(({ status }) => status === 'failed').sort((a, b) => failedAt(b) - failedAt(a))
}

/**
 * A check that went well is believed whatever the settings say. Otherwise the settings come first:
 * without storage the message of a failed check is not shown. An empty message falls back to
 * "Storage offline".
 */
export function storageStatus(check: StorageCheck | null, settings: Pick<DvrSettings, 'storage'>): string {
  if (check?.ok) return check.freeBytes === null ? 'Connected' : `${formatBytes(check.freeBytes)} free`
  return settings.storage ? check?.message || 'Storage offline' : 'No storage configured'
}

export function reconnecting({ retryCount, interruptedReason, nextRetryAtMs }: DvrSchedule, nowMs: number) {
  // The reason for the break decides how many tries are named as the limit.
  const max = isDvrStorageError(interruptedReason) ? DVR_MAX_STORAGE_RETRIES : DVR_MAX_AUTO_RETRIES
  // Rounded up, so 300 ms still read as 1 s and "now" appears only when the time has come. A retry
  // time in the past or a missing one gives 0.
  const seconds = Math.max(0, Math.ceil(((nextRetryAtMs ?? nowMs) - nowMs) / 1000))
  return {
    pill: `RECONNECTING ${retryCount ?? 1}/${max}`,
    reason: interruptedReason ?? 'Stream disconnected',
    countdown: seconds > 0 ? `Retrying in ${seconds}s…` : 'Retrying now…',
  }
}

/**
 * The reason for an interruption is shown as it is stored; only the error goes through the
 * friendlier wording.
 */
export function failureReason({ interruptedReason, error }: DvrSchedule): string {
  return interruptedReason ?? friendlyDvrFailureReason(error, 'stream')
}

/** What is there of a failed recording, and what would help; at most one answer is the suggested one. */
export function failure(schedule: DvrSchedule, recordings: readonly DvrRecording[], nowMs: number) {
  // Takes the first match in the order of the list. A recording that is still being written or has
  // no bytes is not offered for watching.
  const partial = recordings.find(
    ({ scheduleId, bytes, status }) => scheduleId === schedule.id && bytes > 0 && status !== 'recording',
  )
  return {
    isAiring: isScheduleStillAiring(schedule, nowMs),
    isStorage: isDvrStorageError(schedule.error ?? schedule.interruptedReason),
    partial,
  }
}
