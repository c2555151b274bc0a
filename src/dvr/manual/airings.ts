// How a programme's row says what is happening with it.

import type { Programme } from '../../live/records'
import { clockTime } from '../../ui/clock'
import type { DvrSchedule } from '../records'
import { findProgrammeSchedule } from '../rules'
import { formatDurationMs } from '../words'

/**
 * The end is exclusive, so of two programmes that meet at 21:00 only the second is on air at that
 * moment.
 */
export function isOnAir({ startMs, endMs }: Programme, nowMs: number): boolean {
  return startMs <= nowMs && nowMs < endMs
}

/** `schedules` are those of the channel's source. */
export function airingBadge(
  channelId: string,
  programme: Programme,
  schedules: readonly DvrSchedule[],
  nowMs: number,
): { badge?: string; badgeLive: boolean } {
  const status = findProgrammeSchedule(schedules, channelId, programme.startMs, programme.endMs)?.status
  const onAir = isOnAir(programme, nowMs)
  // A timer's status outranks being on air: a scheduled programme that is running reads SCHEDULED,
  // though `badgeLive` is true.
  const badge = status === 'recording' ? 'REC' : status === 'scheduled' ? 'SCHEDULED' : onAir ? 'ON NOW' : undefined
  return { ...(badge && { badge }), badgeLive: onAir || status === 'recording' }
}

export function timesOf({ startMs, endMs }: Programme): string {
  return `${clockTime(startMs)} – ${clockTime(endMs)}`
}

/**
 * Shows at least one minute, even when the end is not after the start.
 */
export function lengthOf({ startMs, endMs }: Programme): string {
  return formatDurationMs(Math.max(60_000, endMs - startMs))
}
