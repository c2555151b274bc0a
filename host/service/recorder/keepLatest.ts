import type { DvrSchedule } from '../../../src/dvr/records'
import { keepGroupOf } from '../../../src/dvr/series'
import type { Entry } from './ledger'

/** Finished recordings beyond what "Keep latest" allows for their series or slot. A part of one doesn't count as one. */
export function surplusOf(entries: readonly Entry[], schedules: readonly DvrSchedule[]): Entry[] {
  const counts = new Map<string, number | null>()
  for (const schedule of schedules) {
    const group = keepGroupOf(schedule)
    if (group) counts.set(group, schedule.keepCount)
  }
  const newestFirst = entries
    .filter(({ recording, isMissing }) => recording.status === 'finished' && !isMissing)
    .sort((a, b) => b.recording.startedAtMs - a.recording.startedAtMs)
  return newestFirst.filter(entry => {
    const count = entry.group && counts.get(entry.group)
    return count && newestFirst.filter(({ group }) => group === entry.group).indexOf(entry) >= count
  })
}
