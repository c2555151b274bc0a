// One more try some time after a failed refresh, and then none until the owner allows it again: a dead server is not to
// be asked every minute.

export type SingleRetryOptions = {
  /** Absent means never. */
  ms: number | undefined
  later?(callback: () => void, ms: number): () => void
  run(): void
}

export function createSingleRetry({ ms, later = afterTimer, run }: SingleRetryOptions) {
  let isAllowed = true
  let cancelTimer: (() => void) | undefined
  return {
    schedule(): void {
      if (ms === undefined || !isAllowed || cancelTimer) return
      isAllowed = false
      cancelTimer = later(() => {
        cancelTimer = undefined
        run()
      }, ms)
    },
    allow(): void {
      isAllowed = true
    },
    /** Answers whether one was waiting. */
    cancel(): boolean {
      const wasWaiting = cancelTimer !== undefined
      cancelTimer?.()
      cancelTimer = undefined
      return wasWaiting
    },
  }
}

/** The owner's rules look at half the app. One that throws must not end refreshing for good. */
export function orElse<T>(rule: () => T, otherwise: T): T {
  try {
    return rule()
  } catch {
    return otherwise
  }
}

export function afterTimer(callback: () => void, ms: number): () => void {
  const timer = setTimeout(callback, ms)
  return () => clearTimeout(timer)
}
