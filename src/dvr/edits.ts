// What the viewer changes about the list of timers.

import { compact } from './readers'
import type { DvrLocks, DvrSchedule, DvrScheduleChanges, DvrScheduleRequest, DvrSettings } from './records'
import { isSeriesRule, keepGroupOf, withoutEndedSeries, withoutSchedule } from './series'

const SHORTEST_MS = 60_000

type Schedules = readonly DvrSchedule[]

export function scheduleOf(
  request: DvrScheduleRequest,
  { id, settings, nowMs }: { id: string; settings: DvrSettings; nowMs: number },
): DvrSchedule {
  const repeat = request.repeat ?? 'once'
  const title = request.title.trim() || request.channelName
  return compact<DvrSchedule>({
    ...request,
    id,
    title,
    seriesTitle: isSeriesRule({ repeat }) ? request.seriesTitle || title : undefined,
    endMs: Math.max(request.endMs, request.startMs + SHORTEST_MS),
    padStartMin: request.padStartMin ?? settings.padStartMin,
    padEndMin: request.padEndMin ?? settings.padEndMin,
    repeat,
    keepCount: request.keepCount ?? null,
    status: 'scheduled',
    createdAtMs: nowMs,
  })
}

export function withTimer(schedules: Schedules, added: DvrSchedule): Schedules {
  return byStart(withItsKeepCount([...schedules, added], added))
}

export function withChanges(schedules: Schedules, id: string, changes: DvrScheduleChanges): Schedules {
  const old = schedules.find(schedule => schedule.id === id)
  if (!old) return schedules
  const { delayMin, ...moved } = old
  const isMoved = changes.startMs !== undefined && changes.startMs !== old.startMs
  const changed = { ...(isMoved ? moved : old), ...changes }
  const list = schedules.map(schedule => (schedule === old ? changed : schedule))
  const next = byStart(withItsKeepCount(list, changed))
  return changes.repeat === undefined || changes.repeat === old.repeat ? next : withoutEndedSeries(next, old)
}

/**
 * How much to keep is said of a series or slot, whichever of its timers was asked. Those that are done with hear it too:
 * the guide's next airing is made after one of them.
 */
function withItsKeepCount(schedules: Schedules, changed: DvrSchedule): Schedules {
  const { keepCount } = changed
  const group = keepGroupOf(changed)
  if (group === null) return schedules
  return schedules.map(schedule =>
    schedule.keepCount !== keepCount && keepGroupOf(schedule) === group ? { ...schedule, keepCount } : schedule,
  )
}

export function withLock(
  schedules: Schedules,
  lock: keyof DvrLocks,
  isLocked: ReadonlyMap<string, boolean>,
): Schedules {
  if (isLocked.size === 0) return schedules
  return schedules.map(schedule => {
    if (!isLocked.has(schedule.id)) return schedule
    const { [lock]: _, ...open } = schedule
    return isLocked.get(schedule.id) ? { ...open, [lock]: true } : open
  })
}

/** Also those that are done with: what comes after them is made after them. */
export function withSourcesLost(schedules: Schedules): Schedules {
  if (schedules.every(({ sourceLost }) => sourceLost)) return schedules
  return schedules.map(schedule => ({ ...schedule, sourceLost: true }))
}

export function withSourcesBack(schedules: Schedules, sourceIds: ReadonlySet<string>): Schedules {
  const isBack = (schedule: DvrSchedule) => schedule.sourceLost && sourceIds.has(schedule.sourceId)
  if (!schedules.some(isBack)) return schedules
  return schedules.map(schedule => {
    const { sourceLost, ...kept } = schedule
    return isBack(schedule) ? kept : schedule
  })
}

/** As if it had never been tried. */
export function withNewTry(schedules: Schedules, id: string): Schedules {
  return schedules.map(schedule => {
    if (schedule.id !== id) return schedule
    const { recordingId, error, nextRetryAtMs, interruptedReason, ...kept } = schedule
    return { ...kept, status: 'scheduled', retryCount: 0 }
  })
}

export function withoutFailed(schedules: Schedules): Schedules {
  return schedules
    .filter(({ status }) => status === 'failed')
    .reduce((left, { id }) => withoutSchedule(left, id, 'completed'), schedules)
}

export function byStart(schedules: readonly DvrSchedule[]): DvrSchedule[] {
  return [...schedules].sort((a, b) => a.startMs - b.startMs)
}
