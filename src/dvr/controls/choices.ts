// What the buttons of the recording sheets say and step through.

import { clockTime } from '../../ui/clock'
import type { DvrRepeat } from '../records'

export const AIRING_REPEAT_OPTIONS = ['once', 'new_episodes', 'all_episodes'] as const
export const SLOT_REPEAT_OPTIONS = ['daily', 'weekly'] as const
export const LENGTH_OPTIONS = [30, 60, 90, 120, 180] as const

/** The option after the current one, from the last back to the first. Anything else starts with the first. */
export function nextIn<Option>(options: readonly [Option, ...Option[]], current: unknown): Option {
  return options[(options as readonly unknown[]).indexOf(current) + 1] ?? options[0]
}

export function keepLabel(keepCount: number | null): string {
  return keepCount === null ? 'Keep all' : `Keep latest ${keepCount}`
}

export function ruleSummary(repeat: DvrRepeat, channel: string): string {
  switch (repeat) {
    case 'new_episodes':
      return `Records new airings of this show on ${channel} and skips reruns.`
    case 'all_episodes':
      return `Records every upcoming airing matching this title on ${channel}.`
    case 'daily':
      return `Records this time slot on ${channel} every day.`
    case 'weekly':
      return `Records this time slot on ${channel} every week.`
    case 'once':
      return `Records only this airing on ${channel}.`
  }
}

const WEEKDAYS = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat']
const MONTHS = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec']
const DAY_MS = 86_400_000

function dayText(timeMs: number): string {
  const date = new Date(timeMs)
  return `${WEEKDAYS[date.getDay()]} ${MONTHS[date.getMonth()]} ${date.getDate()}`
}

export function dayHeading(timeMs: number, nowMs: number): string {
  // A day of 23 or 25 hours counts as one.
  const daysAhead = Math.round((new Date(timeMs).setHours(0, 0, 0, 0) - new Date(nowMs).setHours(0, 0, 0, 0)) / DAY_MS)
  const name = daysAhead === 0 ? 'Today · ' : daysAhead === 1 ? 'Tomorrow · ' : ''
  return name + dayText(timeMs)
}

export function formatDayTime(timeMs: number): string {
  return `${dayText(timeMs)} · ${clockTime(timeMs)}`
}
