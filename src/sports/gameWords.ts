// The words by which a game is known in channel names and programme titles.

import type { Programme } from '../live/records'
import type { League } from './leagues'
import type { Game, Team } from './scoreboard'

const GAME_WINDOW_MS = 4 * 3_600_000
/** A game that begins at night belongs to the evening's date in the teams' own country. */
const GAME_DAY_OFFSET_MS = 5 * 3_600_000

/** What marks a category of channels as a league's own. */
const LEAGUE_WORDS: Record<League, readonly string[]> = {
  nfl: ['NFL'],
  nba: ['NBA'],
  mlb: ['MLB'],
  nhl: ['NHL'],
  epl: ['EPL', 'Premier League'],
  championship: ['EFL', 'Championship'],
  laliga: ['LaLiga', 'La Liga'],
  'league-one': ['EFL', 'League One', 'League 1'],
  'league-two': ['EFL', 'League Two', 'League 2'],
}

/** `lower` saves lowering a text again that many words are looked for in. */
export type TextTest = (text: string, lower?: string) => boolean

/** Whether the needle stands in a text as a word of its own; `exact` minds the case. */
export function word(needle: string, exact = false): TextTest {
  const wanted = exact ? needle : needle.toLowerCase()
  return (text, lower) => {
    const within = exact ? text : (lower ?? text.toLowerCase())
    for (let at = within.indexOf(wanted); at >= 0; at = within.indexOf(wanted, at + 1)) {
      if (!isWordUnit(within[at - 1]) && !isWordUnit(within[at + wanted.length])) return true
    }
    return false
  }
}

const WORD_UNIT = /^[\p{L}\p{N}]$/u
const isWordUnit = (unit: string | undefined) => unit !== undefined && WORD_UNIT.test(unit)

/** Lower-case words of which a text about the team holds at least one. */
export const teamWords = ({ name, shortName, abbreviation }: Team) =>
  [name, shortName, abbreviation].map(text => text.toLowerCase())

/** The abbreviation counts only as the service writes it: "NE" is New England, "ne" is in every second title. */
const namesTeam = ({ name, shortName, abbreviation }: Team): TextTest =>
  anyOf([word(abbreviation, true), word(name), word(shortName)])

export function namesBoth({ away, home }: Pick<Game, 'away' | 'home'>): TextTest {
  const tests = [namesTeam(away), namesTeam(home)]
  return (text, lower = text.toLowerCase()) => tests.every(test => test(text, lower))
}

/** A team's place, or its initials as a word in capitals. */
export function namesCity({ away, home }: Pick<Game, 'away' | 'home'>): TextTest {
  const patterns = [away, home].flatMap(({ location }) => {
    if (!location) return []
    const parts = location.split(/\s+/).filter(Boolean)
    const initials = parts.map(part => part.charAt(0).toUpperCase()).join('')
    return [word(location), ...(parts.length > 1 ? [word(initials, true)] : [])]
  })
  return anyOf(patterns)
}

export const namesLeague = (league: League) => anyOf(LEAGUE_WORDS[league].map(name => word(name)))

const anyOf =
  (tests: readonly TextTest[]): TextTest =>
  (text, lower = text.toLowerCase()) =>
    tests.some(test => test(text, lower))

/** "9.14" for the fourteenth of September. */
export function gameDay({ startMs }: Pick<Game, 'startMs'>): string {
  const date = new Date(startMs - GAME_DAY_OFFSET_MS)
  return `${date.getUTCMonth() + 1}.${date.getUTCDate()}`
}

/** The day that a channel made for one event carries in its name, written as `gameDay` writes it. */
export function namedDay(name: string): string | null {
  const full = /(?<![A-Za-z0-9_])\d{4}-(\d\d)-(\d\d)(?![A-Za-z0-9_])/.exec(name)
  const [, month, day] = full ?? /\((?:[A-Za-z]{3,4}\s+)?(\d{1,2})\.(\d{1,2})\s/.exec(name) ?? []
  return month === undefined ? null : `${Number(month)}.${Number(day)}`
}

/** Whether a programme is on while the game is, as far as its length can be guessed. */
export function isDuring({ state, startMs }: Pick<Game, 'state' | 'startMs'>, nowMs: number) {
  const [from, to] = state === 'in' ? [nowMs, nowMs] : [startMs, startMs + GAME_WINDOW_MS]
  return (programme: Programme) => programme.startMs <= to && programme.endMs > from
}
