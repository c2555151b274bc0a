// How a long parse lets the remote through: at low priority, where the interface's runtime has a scheduler for it.

export type ReadTurns = { now(): number; nextTurn(): Promise<void> }

/** The turns of a host without a scheduler of its own. */
export const TIMER_TURNS: ReadTurns = {
  now: () => Date.now(),
  nextTurn: () => new Promise(resolve => setTimeout(resolve, 0)),
}

export type LowPriorityScheduler = {
  unstable_scheduleCallback(priority: number, callback: () => void): unknown
  unstable_LowPriority: number
}

export function createReadTurns(scheduler?: LowPriorityScheduler): ReadTurns {
  if (!scheduler) return TIMER_TURNS
  return {
    now: () => Date.now(),
    nextTurn: () =>
      new Promise(resolve => {
        scheduler.unstable_scheduleCallback(scheduler.unstable_LowPriority, () => resolve())
      }),
  }
}

export function deviceReadTurns(): ReadTurns {
  const { nativeRuntimeScheduler: scheduler } = globalThis as { nativeRuntimeScheduler?: Partial<LowPriorityScheduler> }
  const isUsable =
    typeof scheduler?.unstable_scheduleCallback === 'function' && typeof scheduler.unstable_LowPriority === 'number'
  return createReadTurns(isUsable ? (scheduler as LowPriorityScheduler) : undefined)
}
