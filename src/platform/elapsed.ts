// How long ago something was. The wall clock can't tell: it is corrected while a television runs.

// The toolkit has this clock on the TV too, and doesn't declare it.
declare const performance: { now(): number }

let asleepMs = 0

/** Milliseconds that only ever grow, also while the television sleeps. */
export function elapsed(): number {
  return elapsedAwake() + asleepMs
}

/**
 * The same without the time asleep, for what must not end early when somebody sets the television's clock: on the way
 * back from there it looks as if it had slept.
 */
export function elapsedAwake(): number {
  return performance.now()
}

/** Told as the television wakes. The device's own clock stood still meanwhile. */
export function countAsleep(ms: number): void {
  asleepMs += Math.max(0, ms)
}
