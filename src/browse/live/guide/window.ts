// The two hours that the guide beside the channels shows.

import { useMemo } from 'react'
import { useNow } from '../../../ui/useNow'

export const HALF_HOUR_MS = 1_800_000
export const GUIDE_WINDOW_MS = 7_200_000
/**
 * Counted in half hours: 336 of them are seven days.
 */
export const MAX_OFFSET = 336
const TICK_MS = 30_000
const DAY_MS = 86_400_000

export type GuideHours = { startMs: number; endMs: number }
export type GuideWindowState = GuideHours & { nowMs: number; offsetHalfHours: number }

export function guideWindowAt(nowMs: number, offset: number): GuideWindowState {
  const start = new Date(nowMs)
  // Drops seconds and milliseconds too, so every tick within the same half hour gives the same
  // start. Rounding is done on the local clock, not on the epoch, to match the hours the viewer
  // reads.
  start.setMinutes(start.getMinutes() < 30 ? 0 : 30, 0, 0)
  // Whole half hours keep the start on the half hour. The state carries this bounded value, which
  // can differ from the offset passed in.
  const offsetHalfHours = Math.min(MAX_OFFSET, Math.max(0, Math.round(offset)))
  const startMs = start.getTime() + offsetHalfHours * HALF_HOUR_MS
  return { startMs, endMs: startMs + GUIDE_WINDOW_MS, nowMs, offsetHalfHours }
}

export function useGuideWindow(paused = false, offset = 0): GuideWindowState {
  const nowMs = useNow(TICK_MS, paused)
  // The same object comes back until the clock ticks or the offset changes, so hooks may depend on
  // it.
  return useMemo(() => guideWindowAt(nowMs, offset), [nowMs, offset])
}

/** Where a time stands on a timeline `width` wide. Marks, programmes and the line of now all follow it. */
export function along(timeMs: number, { startMs, endMs }: GuideHours, width: number): number {
  // Times outside the window land on its edge, so the result stays between 0 and `width`.
  const inside = Math.min(endMs, Math.max(startMs, timeMs))
  // Divides by the fixed two hours, so `endMs` must lie exactly that far after `startMs`.
  return ((inside - startMs) / GUIDE_WINDOW_MS) * width
}

const DAY_NAMES = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat']
const MONTH_NAMES = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec']
const EVENING = 17

/**
 * Names the day on which the window starts, not the day it is now: at 16:00 a window moved to
 * 17:00 already says Tonight. Days are told apart by their midnights, so 23:30 to 00:30 is
 * Tomorrow though only an hour ahead.
 */
export function guideDayLabel({ startMs, nowMs }: Pick<GuideWindowState, 'startMs' | 'nowMs'>): string {
  const start = new Date(startMs)
  // Days of 23 or 25 hours count as one.
  const daysAhead = Math.round((midnightOf(start) - midnightOf(new Date(nowMs))) / DAY_MS)
  const weekday = DAY_NAMES[start.getDay()] ?? ''
  const today = start.getHours() >= EVENING ? 'Tonight' : 'Today'
  const first = daysAhead === 0 ? today : daysAhead === 1 ? 'Tomorrow' : weekday
  return `${first} · ${weekday} ${start.getDate()} ${MONTH_NAMES[start.getMonth()]}`
}

function midnightOf(date: Date): number {
  return new Date(date.getFullYear(), date.getMonth(), date.getDate()).getTime()
}
