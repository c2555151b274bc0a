// Whether to ask where a title goes on, and how the place is told.

import { WATCHED_AT } from './watched'

/** Less than this was hardly begun. */
const WORTH_ASKING_MS = 60_000

/** The place to offer, or null where the title just plays. What was seen to its end starts anew without a question. */
export function askResumeAt(
  resumeMs: number | null | undefined,
  watch: { watched?: boolean; progress?: number } | undefined,
): number | null {
  if (watch?.watched || (watch?.progress ?? 0) >= WATCHED_AT) return null
  return resumeMs && resumeMs > WORTH_ASKING_MS ? resumeMs : null
}

export function resumeTime(ms: number): string {
  const all = Math.max(0, Math.round(ms / 1000))
  const hours = Math.floor(all / 3600)
  const minutes = Math.floor((all % 3600) / 60)
  const two = (value: number) => String(value).padStart(2, '0')
  const seconds = two(all % 60)
  return hours > 0 ? `${hours}:${two(minutes)}:${seconds}` : `${minutes}:${seconds}`
}
