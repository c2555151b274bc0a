import type { GuideDayCount } from '../../live/guideDays'

const MINUTE_MS = 60_000
const HOUR_MS = 60 * MINUTE_MS
const DAY_MS = 24 * HOUR_MS

export type GuideSection = {
  days: number
  /** Null while nothing is loaded, and then there is nothing to refresh. */
  catalogLoadedAtMs: number | null
  /** Null for a source without a guide. */
  guideLoadedAtMs: number | null
  onDays(days: GuideDayCount): void
  onRefresh(): Promise<'unchanged' | 'updated' | 'failed'>
}

export function guideSummary({ days }: Pick<GuideSection, 'days'>): string {
  return `${days}-day guide`
}

export function guideDaysLabel(days: number): string {
  return days === 1 ? '1 day' : `${days} days`
}

/** How long ago something was loaded. A television whose clock was set back has loaded it "just now". */
export function relativeTime(thenMs: number, nowMs: number): string {
  const age = nowMs - thenMs
  if (age < MINUTE_MS) return 'just now'
  if (age < HOUR_MS) return `${Math.floor(age / MINUTE_MS)} min ago`
  if (age < DAY_MS) return `${Math.floor(age / HOUR_MS)} h ago`
  if (age < 2 * DAY_MS) return 'yesterday'
  return `${Math.floor(age / DAY_MS)} days ago`
}
