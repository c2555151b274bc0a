// What the recorder tells by itself, in words.

import { type DvrClock, ignored, type Stop } from './ports'
import type { DvrLocks, DvrNotice, DvrRecording, DvrSchedule } from './records'
import type { Outcome } from './settle'
import type { SharedState } from './state'
import { friendlyDvrFailureReason, messageOf } from './words'

const NOTICE_MS = 5_500

/**
 * The id is left out because tell gives each notice a new one as it is shown.
 */
export type Told = Omit<DvrNotice, 'id'>

export type Notices = ReturnType<typeof createNotices>

/** Shows one at a time, each for a few seconds. */
export function createNotices(set: SharedState['set'], clock: DvrClock, makeId: (prefix: string) => string) {
  // Cancels the timer that would take the present notice away. It starts as a function that does
  // nothing, so it can be called before there is a timer.
  let stop: Stop = ignored
  return {
    tell(notice: Told | null): void {
      if (!notice) return
      // The earlier notice's timer must go first, or it would clear the new notice before its own
      // 5.5 seconds are over.
      stop()
      set({ notice: { id: makeId('notice'), ...notice } })
      stop = clock.after(NOTICE_MS, () => set({ notice: null }))
    },
    dismiss(): void {
      stop()
      set({ notice: null })
    },
    // Cancels the timer but leaves the notice standing, unlike dismiss. The wrapper looks up the
    // variable when it is called; handing out its value here would give the empty function for
    // good.
    stop: () => stop(),
  }
}

export function resumedNotice(schedule: DvrSchedule): Told {
  return notice(schedule, 'Resumed recording', `${schedule.title} · ${schedule.channelName}`)
}

export function failedNotice(schedule: DvrSchedule, reason: string): Told {
  return notice(schedule, 'Recording failed', `${schedule.title} · ${reason}`, 'warning')
}

/**
 * Gives null when the outcome has no plan, and tell passes over null, so the result can be handed
 * on unchecked.
 */
export function breakNotice({ schedule, plan }: Outcome, nowMs: number): Told | null {
  if (!plan) return null
  const { title } = schedule
  if (plan.action !== 'retry') return notice(schedule, 'Recording interrupted', `${title} · ${plan.reason}`, 'warning')
  // Never less than a second: 14,600 ms read as 15s, while 300 ms or a time already past read as
  // 1s.
  const seconds = Math.max(1, Math.round((plan.nextRetryAtMs - nowMs) / 1000))
  const tries = `${plan.retryCount}/${plan.maxRetries}`
  return notice(schedule, 'Reconnecting DVR', `${title} · retrying in ${seconds}s (${tries})`)
}

/** About recordings that ended while nobody followed them. One notice speaks for all. */
export function orphansNotice(orphans: readonly Outcome[]): Told | null {
  // One recording that will be tried again outweighs those that won't, wherever it stands in the
  // list. Without one the first orphan is named, and an empty list gives null.
  const resumed = orphans.find(({ plan }) => plan?.action === 'retry')?.schedule
  if (resumed) return notice(resumed, 'Resuming DVR recording', `${resumed.title} · recovering after pause`)
  const failed = orphans[0]?.schedule
  return failed
    ? notice(failed, 'Recording interrupted', `${failed.title} · check Recordings for options`, 'warning')
    : null
}

export function notDeletedNotice(recording: DvrRecording, error: unknown): Told {
  return notice(recording, recording.title, friendlyDvrFailureReason(messageOf(error), 'storage'), 'warning')
}

/**
 * An unset guarded follows adult, but an explicit false holds even for an adult channel. The field
 * is added only when it is true.
 */
function notice(
  { adult, guarded = adult }: DvrLocks,
  title: string,
  detail: string,
  tone: DvrNotice['tone'] = 'info',
): Told {
  return { title, detail, tone, ...(guarded && { guarded }) }
}
