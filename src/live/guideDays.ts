// How many days of guide a household keeps, and the window that a download asks for.

import type { TextPort } from '../platform/stores/ports'
import type { TimeRange } from './records'

export const GUIDE_DAYS = [1, 3, 7] as const
export type GuideDayCount = (typeof GUIDE_DAYS)[number]
const DEFAULT_DAYS: GuideDayCount = 7

const HALF_HOUR_MS = 1_800_000
const DAY_MS = 86_400_000

export type GuideDays = { get(): Promise<GuideDayCount>; set(days: GuideDayCount): Promise<void> }

export function createJsonGuideDays(store: TextPort): GuideDays {
  return {
    async get() {
      try {
        const stored: unknown = JSON.parse((await store.read()) ?? '')
        return GUIDE_DAYS.find(days => days === stored) ?? DEFAULT_DAYS
      } catch {
        // Never set, or unreadable: the guide must not depend on it.
        return DEFAULT_DAYS
      }
    },
    set: days => store.write(JSON.stringify(days)),
  }
}

export function createInMemoryGuideDays(): GuideDays {
  let held: GuideDayCount = DEFAULT_DAYS
  return {
    get: async () => held,
    async set(days) {
      held = days
    },
  }
}

/** Begins on the half hour, as the guide grid does. */
export function guideWindow(nowMs: number, days: number): TimeRange {
  const fromMs = Math.floor(nowMs / HALF_HOUR_MS) * HALF_HOUR_MS
  return { fromMs, toMs: fromMs + days * DAY_MS }
}
