// The toolkit has this clock on the TV too, and doesn't declare it.
declare const performance: { now(): number }

/** Milliseconds that only ever grow. The wall clock is corrected while a television runs. */
export function elapsed(): number {
  return performance.now()
}
