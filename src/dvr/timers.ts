// The list of timers: as it is stored, as the screens see it, and as the recorder is told of it. Several televisions may
// share one recorder, and it changes the list itself while none is on. So changes are functions from the stored list to the
// next one, and what others changed shows here.

import { keepStored } from '../platform/stores/changes'
import type { Gate } from './gate'
import { type DvrPorts, ignored } from './ports'
import { parseDvrSchedules } from './readers'
import type { DvrSchedule } from './records'
import { withoutPast } from './series'
import type { SharedState } from './state'

/** Televisions correct their clock soon after boot. One that was a year ahead until then must drop nothing for its age. */
const CLOCK_SETTLES_MS = 10 * 60_000

type Schedules = readonly DvrSchedule[]
type Edit = (schedules: Schedules) => Schedules

type Ports = Pick<DvrPorts, 'engine' | 'schedules' | 'clock' | 'onFailure'> & {
  shared: SharedState
  /** Opens when the state holds what was stored. */
  read: Gate
}

export type Timers = ReturnType<typeof createTimers>

export function createTimers({ engine, schedules: store, clock, onFailure, shared, read }: Ports) {
  const { current, set } = shared
  let hasSettledClock = false
  /** What the store held last. Where the screens see another list, the difference could not be written yet. */
  let stored: Schedules = []

  /**
   * Answers after the write. The recorder is told as well, so that it can act while the app is closed. It may have recordings
   * to delete then, on a server that is off, and no timer can wait for that.
   */
  async function change(edit: Edit): Promise<void> {
    await read.opened
    let next: Schedules | undefined
    let isChanged = false
    try {
      await store.change(found => {
        next = edited(latest(found), edit)
        show(next)
        isChanged = !isSame(next, found)
        return isChanged ? next : found
      })
    } catch (error) {
      // What was asked for holds until the app ends, even if nothing can be read or written.
      if (!next) show(edited(current().schedules, edit))
      throw error
    }
    stored = next ?? []
    if (isChanged) void tellRecorder()
  }

  /** The stored list as it is now, and what could not be written yet. */
  function latest(found: Schedules): Schedules {
    const { schedules } = current()
    if (isSame(found, stored)) return schedules
    return schedules === stored ? found : keepStored(found, stored, schedules)
  }

  function edited(list: Schedules, edit: Edit): Schedules {
    const next = edit(list)
    const left = hasSettledClock ? withoutPast(next, clock.now()) : next
    // In the form that it will be read in, or it would seem to be another one.
    return left === current().schedules ? left : parseDvrSchedules(left)
  }

  function show(schedules: Schedules): void {
    if (schedules !== current().schedules) set({ schedules })
  }

  function tellRecorder(): Promise<void> {
    return engine.syncSchedules(current().settings.storage, current().schedules).catch(ignored)
  }

  /** For what happens by itself: one write that fails must not keep the next timer from starting. */
  function changeByItself(edit: Edit): Promise<void> {
    return change(edit).catch(onFailure)
  }

  return {
    change,
    changeByItself,
    tellRecorder,
    /** Begins with what was stored. */
    beginWith(schedules: Schedules): void {
      stored = schedules
      set({ schedules })
    },
    /** Shows what others changed. */
    look: () => changeByItself(list => list),
    /** Answers what ends it. */
    dropPastOnceClockSettles: () =>
      clock.after(CLOCK_SETTLES_MS, () => {
        hasSettledClock = true
        void changeByItself(list => list)
      }),
  }
}

function isSame(a: Schedules, b: Schedules): boolean {
  return a === b || JSON.stringify(a) === JSON.stringify(b)
}
