// What recording decides. The recorder starts due timers by these same rules while the app is closed.

import type { DvrRecording, DvrSchedule, DvrSettings } from './records'
import { friendlyDvrFailureReason, isDvrStorageError } from './words'

/** The wait before each retry; the last entry serves any later one. */
export const DVR_RETRY_BACKOFF_MS = [10_000, 30_000, 60_000, 120_000, 180_000] as const
export const DVR_MAX_AUTO_RETRIES = 5
export const DVR_MAX_STORAGE_RETRIES = 2
/** With less than this left of its window, a broken recording is not worth starting again. */
export const DVR_MIN_REMAINING_FOR_RESUME_MS = 60_000

const MINUTE_MS = 60_000
const DAY_MS = 86_400_000
const GIGABYTE = 2 ** 30

type Timed = Pick<DvrSchedule, 'startMs' | 'endMs' | 'padStartMin' | 'padEndMin'>

/** The padded window. It reaches a minute past the start even where a programme ends as it begins. */
export function effectiveWindow(schedule: Timed): { recordStartMs: number; recordEndMs: number } {
  return {
    recordStartMs: schedule.startMs - Math.max(0, schedule.padStartMin) * MINUTE_MS,
    recordEndMs: Math.max(schedule.endMs + Math.max(0, schedule.padEndMin) * MINUTE_MS, schedule.startMs + MINUTE_MS),
  }
}

/** Windows that only touch do not overlap. */
export function windowsOverlap(startA: number, endA: number, startB: number, endB: number): boolean {
  return startA < endB && startB < endA
}

/** Whether a timer still has something to do. */
export function isPending(schedule: DvrSchedule): boolean {
  return schedule.status === 'scheduled' || schedule.status === 'recording'
}

/** Whether a timer is about this programme: guides move a start by minutes, so half of the programme is enough. */
export function isForProgramme(schedule: DvrSchedule, channelId: string, startMs: number, endMs: number): boolean {
  if (schedule.channelId !== channelId) return false
  if (schedule.startMs === startMs && schedule.endMs === endMs) return true
  const shared = Math.min(schedule.endMs, endMs) - Math.max(schedule.startMs, startMs)
  return shared > 0 && shared >= Math.max(1, endMs - startMs) / 2
}

/** The timer that records a programme. `schedules` are those of the programme's own source. */
export function findProgrammeSchedule(
  schedules: readonly DvrSchedule[],
  channelId: string,
  startMs: number,
  endMs: number,
): DvrSchedule | undefined {
  return schedules.find(schedule => isPending(schedule) && isForProgramme(schedule, channelId, startMs, endMs))
}

export function isScheduleStillAiring(schedule: Timed, nowMs: number): boolean {
  return nowMs < effectiveWindow(schedule).recordEndMs - DVR_MIN_REMAINING_FOR_RESUME_MS
}

/** The next airing of a daily or weekly timer that has not ended yet; it may be on air already. */
export function nextOccurrence(schedule: DvrSchedule, nowMs: number): DvrSchedule | null {
  const days = schedule.repeat === 'daily' ? 1 : schedule.repeat === 'weekly' ? 7 : 0
  if (days === 0) return null
  const length = Math.max(MINUTE_MS, schedule.endMs - schedule.startMs)
  let periods = 1
  while (daysLater(schedule, periods * days).startMs + length <= nowMs) periods += 1
  const next = daysLater(schedule, periods * days)
  const { delayMin, ...kept } = untried(schedule)
  return { ...kept, ...next, id: occurrenceId({ ...schedule, ...next }), endMs: next.startMs + length }
}

/** A timer for another time. The tries that one airing needed are not counted against the next. */
export function untried(schedule: DvrSchedule): DvrSchedule {
  const { recordingId, error, retryCount, nextRetryAtMs, lastInterruptedAtMs, interruptedReason, ...kept } = schedule
  return { ...kept, status: 'scheduled' }
}

/** The recorder and the app come to the same id, so that neither records what the other has begun. */
export function occurrenceId({ id, startMs }: Pick<DvrSchedule, 'id' | 'startMs'>): string {
  return `${withoutOccurrence(id)}-${startMs}`
}

/**
 * The same time by the clock on the wall: a day is an hour shorter or longer when the clocks change. In the hour that they
 * skip nothing can begin; such a timer is late by `delayMin`, and only on that day.
 */
function daysLater({ startMs, delayMin = 0 }: DvrSchedule, days: number): Pick<DvrSchedule, 'startMs' | 'delayMin'> {
  const date = new Date(startMs)
  const slotMin = minuteOfDay(date) - delayMin
  date.setDate(date.getDate() + days)
  date.setHours(0, slotMin)
  const lateMin = minuteOfDay(date) - slotMin
  return { startMs: date.getTime(), ...(lateMin > 0 && { delayMin: lateMin }) }
}

const minuteOfDay = (date: Date) => date.getHours() * 60 + date.getMinutes()

/** What the ids of all occurrences of one daily or weekly timer begin with. */
export function withoutOccurrence(id: string): string {
  return id.replace(/-\d+$/, '')
}

export type DvrConflict = { overlapping: DvrSchedule[]; exceedsLimit: boolean; limit: number | null }

/** Whether a timer would open more streams at once than its source allows. */
export function scheduleConflict(
  schedules: readonly DvrSchedule[],
  candidate: Timed & Pick<DvrSchedule, 'id' | 'sourceId'>,
  maxConnections: number | null | undefined,
): DvrConflict {
  const window = effectiveWindow(candidate)
  const overlapping = schedules.filter(schedule => {
    if (schedule.id === candidate.id || schedule.sourceId !== candidate.sourceId || !isPending(schedule)) return false
    const other = effectiveWindow(schedule)
    return windowsOverlap(window.recordStartMs, window.recordEndMs, other.recordStartMs, other.recordEndMs)
  })
  const isLimited = typeof maxConnections === 'number' && Number.isFinite(maxConnections) && maxConnections > 0
  const limit = isLimited ? Math.floor(maxConnections) : null
  return { overlapping, limit, exceedsLimit: limit !== null && overlapping.length + 1 > limit }
}

export type DvrRecoveryPlan =
  | {
      action: 'retry'
      nextRetryAtMs: number
      retryCount: number
      maxRetries: number
      reason: string
      isStorage: boolean
    }
  | { action: 'fail'; reason: string; isStorage: boolean }

/** Whether and when to start again after a break. `error` is the recorder's own text. */
export function planRecordingRecovery(
  schedule: DvrSchedule,
  {
    nowMs,
    autoResume,
    error,
    wasOrphaned = false,
  }: { nowMs: number; autoResume: boolean; error?: string; wasOrphaned?: boolean },
): DvrRecoveryPlan {
  const isStorage = !wasOrphaned && isDvrStorageError(error)
  const reason = friendlyDvrFailureReason(error, wasOrphaned ? 'orphaned' : isStorage ? 'storage' : 'stream')
  const retries = Math.max(0, schedule.retryCount ?? 0)
  const maxRetries = isStorage ? DVR_MAX_STORAGE_RETRIES : DVR_MAX_AUTO_RETRIES
  if (!isScheduleStillAiring(schedule, nowMs) || !autoResume || retries >= maxRetries) {
    return { action: 'fail', reason, isStorage }
  }
  const lastWait = DVR_RETRY_BACKOFF_MS[DVR_RETRY_BACKOFF_MS.length - 1] ?? 0
  const wait = wasOrphaned ? 0 : (DVR_RETRY_BACKOFF_MS[retries] ?? lastWait)
  return { action: 'retry', nextRetryAtMs: nowMs + wait, retryCount: retries + 1, maxRetries, reason, isStorage }
}

/** Finished recordings to delete: those too old, then the oldest while the rest is too large. */
export function pickPruneCandidates(
  recordings: readonly DvrRecording[],
  settings: Pick<DvrSettings, 'keepDays' | 'maxStorageGb'>,
  nowMs: number,
): DvrRecording[] {
  const finished = recordings
    .filter(recording => recording.status !== 'recording')
    .sort((a, b) => a.startedAtMs - b.startedAtMs)
  const oldestEnd = settings.keepDays ? nowMs - settings.keepDays * DAY_MS : Number.NEGATIVE_INFINITY
  const isOld = (recording: DvrRecording) => (recording.endedAtMs ?? recording.startedAtMs) < oldestEnd
  const young = finished.filter(recording => !isOld(recording))
  const limit = settings.maxStorageGb ? settings.maxStorageGb * GIGABYTE : Number.POSITIVE_INFINITY
  let total = young.reduce((sum, recording) => sum + sizeOf(recording), 0)
  const surplus = young.filter(recording => {
    if (total <= limit) return false
    total -= sizeOf(recording)
    return true
  })
  return [...finished.filter(isOld), ...surplus]
}

const sizeOf = (recording: DvrRecording) => Math.max(0, recording.bytes || 0)

export function recordingFileName(
  title: string,
  channelName: string,
  startedAtMs: number,
  recordingId: string,
): string {
  const at = new Date(startedAtMs)
  const two = (value: number) => String(value).padStart(2, '0')
  const day = `${at.getFullYear()}-${two(at.getMonth() + 1)}-${two(at.getDate())}`
  const tail = recordingId.replace(/[^a-z0-9]/gi, '').slice(-6) || '000000'
  return `${day}_${two(at.getHours())}-${two(at.getMinutes())}_${slug(channelName)}_${slug(title)}_${tail}.ts`
}

const SLUG_CHARS = 36

function slug(text: string): string {
  const words = text.toLowerCase().replace(/[^a-z0-9]+/g, '-')
  return words.replace(/^-|-$/g, '').slice(0, SLUG_CHARS) || 'recording'
}
