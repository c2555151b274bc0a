// How a game's card looks and what it says.

import { clockTime } from '../ui/clock'
import type { HexColor } from '../ui/theme/mix'
import { color } from '../ui/theme/palette'
import type { Game, Team } from './scoreboard'

/** Below this distance two teams can't be told apart from the sofa. */
const CLOSE = 64

/**
 * The away team keeps its own colour; only the home team gives way, and only to an alternate far
 * enough from the away colour. Otherwise the two stay close. A missing or unreadable colour
 * becomes `color.raised`.
 */
export function matchupPaint({ away, home }: Pick<Game, 'away' | 'home'>): { away: HexColor; home: HexColor } {
  const awayColor = colorOf(away.color) ?? color.raised
  const homeColor = colorOf(home.color) ?? color.raised
  const other = colorOf(home.alternateColor)
  const swaps = areClose(awayColor, homeColor) && other !== undefined && !areClose(awayColor, other)
  return { away: awayColor, home: swaps ? other : homeColor }
}

/** The service sends names of colours, too. */
const colorOf = (text: string | undefined): HexColor | undefined =>
  text && /^#[\da-f]{6}$/i.test(text) ? (text as HexColor) : undefined

/**
 * Straight-line distance between the red, green and blue parts. #000000 and #202020 differ by 32
 * in each, about 55 in all, and are close; #303030 is about 83 from black and isn't.
 */
function areClose(a: HexColor, b: HexColor): boolean {
  const [first, second] = [a, b].map(hex => [1, 3, 5].map(at => Number.parseInt(hex.slice(at, at + 2), 16)))
  return Math.hypot(...(first ?? []).map((part, index) => part - (second?.[index] ?? 0))) < CLOSE
}

const WEEKDAYS = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat']
const PERIOD_LETTERS: Partial<Record<Game['league'], string>> = { nfl: 'Q', nba: 'Q', nhl: 'P' }

export function matchupStatus({ state, startMs, detail, league }: Game, nowMs: number): string {
  if (state === 'post') return detail
  if (state === 'in') return liveStatus(detail, PERIOD_LETTERS[league])
  const start = new Date(startMs)
  // Both days are taken in the device's time zone, as is the weekday.
  const isToday = start.toDateString() === new Date(nowMs).toDateString()
  return isToday ? clockTime(start) : `${WEEKDAYS[start.getDay()]} ${clockTime(start)}`
}

/** "5:32 - 3rd" becomes "Q3 · 5:32". */
function liveStatus(detail: string, letter: string | undefined): string {
  const [, clock, period] = /^(\S+) - (\S+)$/.exec(detail) ?? []
  if (clock === undefined || period === undefined) return detail
  // Only an ordinal gets the letter: "OT" becomes "OT · 5:32", and a league without a letter keeps
  // "3rd".
  const number = /^(\d+)(?:st|nd|rd|th)$/.exec(period)?.[1]
  return `${letter && number ? letter + number : period} · ${clock}`
}

/** The team's score when it may show. */
export function shownScore({ state }: Pick<Game, 'state'>, { score }: Team, hideScores: boolean): number | null {
  // A score of 0 shows, since only `undefined` counts as missing.
  return hideScores || state === 'pre' || score === undefined ? null : score
}
