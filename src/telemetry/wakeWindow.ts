import { elapsed } from '../platform/elapsed'

/** A TV that wakes has no network for a few seconds. */
export const WAKE_GRACE_MS = 8000

/** Tells whether the app has just come back from the background. */
export function wakeWindow(now: () => number = elapsed, graceMs = WAKE_GRACE_MS) {
  let isAway = false
  let backAt: number | undefined
  return {
    change(state: string): void {
      if (state === 'background') isAway = true
      if (state !== 'active' || !isAway) return
      isAway = false
      backAt = now()
    },
    justBack: () => backAt !== undefined && now() - backAt < graceMs,
  }
}
