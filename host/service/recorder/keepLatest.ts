import type { DvrSchedule } from '../../../src/dvr/records'
import { isSameShow, keepGroupOf } from '../../../src/dvr/series'
import type { Entry } from './ledger'

/** Finished recordings beyond what "Keep latest" allows for their series or slot. A part of one doesn't count as one. */
export function surplusOf(entries: readonly Entry[], schedules: readonly DvrSchedule[]): Entry[] {
  const counts = new Map<string, number | null>()
  for (const schedule of schedules) {
    const group = keepGroupOf(schedule)
    if (!group) continue
    // Of a series that was set at both addresses of a provider, none goes that either should keep.
    const [known = 0, count] = [counts.get(group), schedule.keepCount]
    counts.set(group, known === null || count === null ? null : Math.max(known, count))
  }
  const newestFirst = entries
    .filter(({ recording, isMissing }) => recording.status === 'finished' && !isMissing)
    .sort((a, b) => b.recording.startedAtMs - a.recording.startedAtMs)
  return newestFirst.filter(entry => {
    const count = entry.group && counts.get(entry.group)
    return count && newestFirst.filter(({ group }) => group === entry.group).indexOf(entry) >= count
  })
}

/**
 * Where series went whose provider numbered its channels anew, by the group that they were. Timers of past airings are
 * dropped after a while, so one that is left speaks for all recordings of its series.
 */
export function movedGroups(entries: readonly Entry[], schedules: readonly DvrSchedule[]): Map<string, string> {
  const moved = new Map<string, string>()
  for (const { recording, group } of entries) {
    const schedule = schedules.find(({ id }) => id === recording.scheduleId)
    const now = schedule && keepGroupOf(schedule)
    if (group && now && group !== now && isSameShow(group, now)) moved.set(group, now)
  }
  return moved
}
