// The list of timers: as it is stored, as the screens see it, and as the recorder is told of it. Changes are functions from
// the list as it is now to the next one, so none is lost while the recorder is slow.

import type { Gate } from './gate'
import { type DvrPorts, ignored } from './ports'
import type { DvrSchedule } from './records'
import { withoutPast } from './series'
import type { SharedState } from './state'

/** Televisions correct their clock soon after boot. One that was a year ahead until then must drop nothing for its age. */
const CLOCK_SETTLES_MS = 10 * 60_000

type Schedules = readonly DvrSchedule[]

type Ports = Pick<DvrPorts, 'engine' | 'schedules' | 'clock' | 'onFailure'> & {
  shared: SharedState
  /** Opens when the state holds what was stored. */
  read: Gate
}

export type Timers = ReturnType<typeof createTimers>

export function createTimers({ engine, schedules: store, clock, onFailure, shared, read }: Ports) {
  const { current, set } = shared
  let hasSettledClock = false

  /**
   * Answers after the write. The recorder is told as well, so that it can act while the app is closed. It may have recordings
   * to delete then, on a server that is off, and no timer can wait for that.
   */
  async function change(edit: (schedules: Schedules) => Schedules): Promise<void> {
    await read.opened
    const edited = edit(current().schedules)
    const schedules = hasSettledClock ? withoutPast(edited, clock.now()) : edited
    if (schedules === current().schedules) return
    set({ schedules })
    await store.set(schedules)
    void tellRecorder()
  }

  function tellRecorder(): Promise<void> {
    return engine.syncSchedules(current().settings.storage, current().schedules).catch(ignored)
  }

  /** For what happens by itself: one write that fails must not keep the next timer from starting. */
  function changeByItself(edit: (schedules: Schedules) => Schedules): Promise<void> {
    return change(edit).catch(onFailure)
  }

  return {
    change,
    changeByItself,
    tellRecorder,
    /** Answers what ends it. */
    dropPastOnceClockSettles: () =>
      clock.after(CLOCK_SETTLES_MS, () => {
        hasSettledClock = true
        void changeByItself(list => list)
      }),
  }
}
