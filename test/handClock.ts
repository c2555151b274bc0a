// A clock that only a test moves. Timers due on the way run in their order, and promises settle between them.

import type { Clock } from '../src/app/ports'

export type HandClock = Clock & {
  forward(ms: number): Promise<void>
  /** Sets the wall clock right by so much, as televisions do some time after boot. */
  correct(ms: number): void
  /** The television sleeps for so long, and its timers with it. */
  sleep(ms: number): void
}

export function handClock({ now = Date.UTC(2026, 0, 1), drift = 0 } = {}): HandClock {
  type Timer = { at: number; run: () => void; every?: number }
  const timers = new Set<Timer>()
  let elapsed = 0
  let corrected = 0
  let asleep = 0

  function add(timer: Timer) {
    timers.add(timer)
    return () => void timers.delete(timer)
  }

  return {
    now: () => now + drift + corrected + asleep + elapsed,
    elapsed: () => asleep + elapsed,
    elapsedAwake: () => elapsed,
    after: (ms, run) => add({ at: elapsed + ms, run }),
    every: (ms, run) => add({ at: elapsed + ms, run, every: ms }),
    correct(ms) {
      corrected += ms
    },
    sleep(ms) {
      asleep += ms
    },
    async forward(ms) {
      const end = elapsed + ms
      await settled()
      for (;;) {
        const [next] = [...timers].filter(timer => timer.at <= end).sort((a, b) => a.at - b.at)
        if (!next) break
        elapsed = Math.max(elapsed, next.at)
        if (next.every) next.at += next.every
        else timers.delete(next)
        next.run()
        await settled()
      }
      elapsed = end
    },
  }
}

/** Lets every promise that can settle do so. */
export function settled(): Promise<void> {
  return new Promise(resolve => setImmediate(resolve))
}
