// Reads the games of a league from the public scoreboard service. Keeps nothing between two calls.

import { recordOf, recordsOf, textOf } from '../platform/read'
import { listOf, type PlainRecord } from '../platform/stores/shapes'
import type { League } from './leagues'

/** The part of the service's address that names sport and league. */
const SPORT_PATHS: Record<League, string> = {
  nfl: 'football/nfl',
  nba: 'basketball/nba',
  mlb: 'baseball/mlb',
  nhl: 'hockey/nhl',
  epl: 'soccer/eng.1',
  championship: 'soccer/eng.2',
  laliga: 'soccer/esp.1',
  'league-one': 'soccer/eng.3',
  'league-two': 'soccer/eng.4',
}

const STATES = ['in', 'pre', 'post'] as const
export type GameState = (typeof STATES)[number]

export type Team = {
  name: string
  shortName: string
  abbreviation: string
  location?: string
  /** "#" and what the service sent, which need not be a colour. */
  color?: string
  alternateColor?: string
  logoUrl?: string
  /** Never before the game has begun. */
  score?: number
}

export type Game = {
  id: string
  league: League
  startMs: number
  state: GameState
  /** The service's own short words for how the game stands. */
  detail: string
  away: Team
  home: Team
  /** Who broadcasts it, national ones first. */
  networks: string[]
}

export type Scoreboard = { load(league: League): Promise<Game[]> }

export class ScoreboardError extends Error {
  override readonly name = 'ScoreboardError'
}

type Answer = { ok: boolean; status: number; json(): Promise<unknown> }

export type ScoreboardPorts = {
  /** A plain GET, given up through the signal. */
  get(url: string, signal: AbortSignal): Promise<Answer>
  after(ms: number, run: () => void): () => void
}

/** The service once took a call and never answered; all leagues wait for each other. */
const LIMIT_MS = 15_000

export function createEspnScoreboard(origin: string, { get, after }: ScoreboardPorts): Scoreboard {
  return {
    async load(league) {
      const failed = (why: unknown) => new ScoreboardError(`ESPN ${league} scoreboard: ${why}`)
      const url = `${origin}/apis/site/v2/sports/${SPORT_PATHS[league]}/scoreboard`
      const stop = new AbortController()
      let stopWaiting = () => {}
      const tooLong = new Promise<never>((_, reject) => {
        stopWaiting = after(LIMIT_MS, () => {
          reject(failed('Error: no answer'))
          stop.abort()
        })
      })
      const answer = async () => {
        const response = await get(url, stop.signal)
        if (!response.ok) throw failed(response.status)
        return response.json()
      }
      try {
        return gamesOf(await Promise.race([answer(), tooLong]), league, failed)
      } catch (error) {
        throw error instanceof ScoreboardError ? error : failed(error)
      } finally {
        stopWaiting()
      }
    },
  }
}

export function createFixtureScoreboard(games: Partial<Record<League, Game[]>>): Scoreboard {
  return { load: async league => games[league] ?? [] }
}

function gamesOf(body: unknown, league: League, failed: (why: string) => ScoreboardError): Game[] {
  const events = recordOf(body).events
  if (!Array.isArray(events)) throw failed('no events')
  return events
    .flatMap(event => gameOf(recordOf(event), league) ?? [])
    .sort((a, b) => STATES.indexOf(a.state) - STATES.indexOf(b.state) || a.startMs - b.startMs)
}

function gameOf(event: PlainRecord, league: League): Game | undefined {
  const type = recordOf(recordOf(event.status).type)
  const state = STATES.find(known => known === type.state)
  const id = textOf(event.id)
  const startMs = timeOf(textOf(event.date))
  const competition = recordOf(listOf(event.competitions)[0])
  if (!state || !id || startMs === undefined) return undefined
  const competitors = recordsOf(competition.competitors)
  const sideOf = (side: string) => teamOf(recordOf(competitors.find(({ homeAway }) => homeAway === side)), state)
  const away = sideOf('away')
  const home = sideOf('home')
  if (!away || !home) return undefined
  const networks = networksOf(recordsOf(competition.broadcasts))
  return { id, league, startMs, state, detail: textOf(type.shortDetail) ?? '', away, home, networks }
}

function teamOf(competitor: PlainRecord, state: GameState): Team | undefined {
  const team = recordOf(competitor.team)
  const name = textOf(team.displayName)
  const abbreviation = textOf(team.abbreviation)
  if (!name || !abbreviation) return undefined
  const location = textOf(team.location)
  const color = textOf(team.color)
  const alternateColor = textOf(team.alternateColor)
  const logoUrl = textOf(team.logo)
  // Before the game the service sends a nil that nobody has played for.
  const written = state === 'pre' ? undefined : textOf(competitor.score)
  const score = written === undefined ? Number.NaN : Number(written)
  return {
    name,
    shortName: textOf(team.shortDisplayName) ?? name,
    abbreviation,
    ...(location && { location }),
    ...(color && { color: `#${color}` }),
    ...(alternateColor && { alternateColor: `#${alternateColor}` }),
    ...(logoUrl && { logoUrl }),
    ...(Number.isFinite(score) && { score }),
  }
}

function networksOf(broadcasts: readonly PlainRecord[]): string[] {
  const isNational = ({ market }: PlainRecord) => market === 'national'
  const ordered = [...broadcasts.filter(isNational), ...broadcasts.filter(one => !isNational(one))]
  const names = ordered.flatMap(one => listOf(one.names))
  return [...new Set(names.flatMap(name => textOf(name) ?? []))]
}

/** The service leaves out the seconds, which not every engine's own reader forgives. */
function timeOf(text: string | undefined): number | undefined {
  const written = text?.replace(/^(\d{4}-\d\d-\d\dT\d\d:\d\d)(Z|[+-]\d\d:?\d\d)$/, '$1:00$2')
  const time = written === undefined ? Number.NaN : Date.parse(written)
  return Number.isNaN(time) ? undefined : time
}
