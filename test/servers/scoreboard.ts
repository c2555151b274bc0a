// A public scoreboard with invented leagues' games, made for the stand-in provider's channels and guide. It refuses what
// the real one would not understand, so that a wrong call shows.

import type { IncomingMessage, ServerResponse } from 'node:http'
import { listen, type StandIn, send, sendJson } from './listen'

/**
 * Answers scoreboard calls for nine league paths and draws team logos as SVG. A call for games is
 * checked first, then counted for its league, and only then does the scenario decide between an
 * error, a page, silence and a list of games. The counts are shared with the caller through
 * `calls`, and in `kick-off` they also decide how far the game has come. Games are built anew for
 * each call, with start times relative to that moment.
 */
export const SCOREBOARD_SCENARIOS = {
  household: 'games for the provider of the same name',
  down: 'no answer but an error',
  page: 'a web page in place of the games',
  silent: 'one league takes the call and never answers',
  'kick-off': 'a game begins with the second call and ends with the third',
}

export type ScoreboardScenario = keyof typeof SCOREBOARD_SCENARIOS

/**
 * The keys are the part of the address between `sports/` and `/scoreboard`; the values name the
 * league in `calls` and in the answer's `slug`.
 */
const PATHS = {
  'football/nfl': 'nfl',
  'basketball/nba': 'nba',
  'baseball/mlb': 'mlb',
  'hockey/nhl': 'nhl',
  'soccer/eng.1': 'epl',
  'soccer/eng.2': 'championship',
  'soccer/esp.1': 'laliga',
  'soccer/eng.3': 'league-one',
  'soccer/eng.4': 'league-two',
} as const

type LeagueId = (typeof PATHS)[keyof typeof PATHS]

const HOUR_MS = 3_600_000

export async function startScoreboard({
  scenario = 'household' as ScoreboardScenario,
  port = 0,
}): Promise<StandIn & { calls: Partial<Record<LeagueId, number>> }> {
  // The handler keeps writing to this same object after it is returned, so a test reads current
  // counts. A league that was never called has no key.
  const calls: Partial<Record<LeagueId, number>> = {}
  const server = await listen(async (request, response, url) => {
    const path = url.pathname.replace(`/${scenario}`, '')
    response.setHeader('access-control-allow-origin', '*')
    // Logos come before the checks, the count and the scenario, so they are served even when the
    // scenario is `down`.
    if (path.startsWith('/combiner/')) return sendLogo(request, response, scenario)
    const sport = /^\/apis\/site\/v2\/sports\/(.+)\/scoreboard$/.exec(path)?.[1]
    // `hasOwn` keeps names that every object inherits, such as `constructor`, from passing for a
    // league.
    const league = sport && Object.hasOwn(PATHS, sport) ? PATHS[sport as keyof typeof PATHS] : undefined
    if (!league) return refuse(response, 404)
    // A chunked body has no content length, hence the look at the second header.
    const hasBody = Number(request.headers['content-length'] ?? 0) > 0 || request.headers['transfer-encoding']
    if (request.method !== 'GET' || url.search || hasBody) return refuse(response, 400)
    // Refused calls with a 404 or 400 never get here, while those that `down` answers with 503 are
    // counted.
    calls[league] = (calls[league] ?? 0) + 1
    if (scenario === 'down') return refuse(response, 503)
    if (scenario === 'page') return send(response, 'text/html', '<!doctype html><title>Back soon</title>')
    // Returning without ending the response leaves the call open, so the client's own time limit
    // has to end it. Other leagues still get their answer.
    if (scenario === 'silent' && league === 'nba') return
    // Built from the Host header, so logo addresses carry the host that the caller used.
    const origin = `http://${request.headers.host}/${scenario}`
    const events = scenario === 'kick-off' ? kickOff(league, calls[league] ?? 1, origin) : household(league, origin)
    return sendJson(response, { leagues: [{ id: '1', slug: league }], season: { year: 2026 }, day: {}, events })
  }, port)
  const origin = `${server.address}/${scenario}`
  return {
    ...server,
    address: origin,
    buildSettings: { KAVRI_SCOREBOARD_URL: origin, KAVRI_SCOREBOARD_IMAGE_URL: origin },
    calls,
  }
}

function refuse(response: ServerResponse, status: number): void {
  response.writeHead(status).end()
}

/**
 * `logo` can only be absent or false: absent means that the team has a picture.
 */
type TeamRow = { id: string; name: string; place: string; short: string; color?: string; other?: string; logo?: false }

const TEAMS = {
  NOR: { id: '1', name: 'Northport Gulls', place: 'Northport', short: 'Northport', color: 'c8102e', other: 'ffffff' },
  KES: { id: '2', name: 'Kestrel City Rovers', place: 'Kestrel City', short: 'Kestrel City', color: '0b2265' },
  PIN: { id: '3', name: 'Pinewood Foresters', place: 'Pinewood', short: 'Foresters', color: '14532d', other: 'facc15' },
  SAL: { id: '4', name: 'Saltmarsh Herons', place: 'Saltmarsh', short: 'Herons', color: '7dd3fc' },
  OLD: { id: '5', name: 'Old Quarry Masons', place: 'Old Quarry', short: 'Masons', color: '57534e' },
  WES: { id: '6', name: 'Westmere Lanterns', place: 'Westmere', short: 'Lanterns', color: 'f59e0b' },
  // Nearly one colour with the Gulls.
  RED: { id: '7', name: 'Redcliff Anvils', place: 'Redcliff', short: 'Anvils', color: 'c01030', other: 'e5e7eb' },
  // Has no picture at all.
  MIS: {
    id: '8',
    name: 'Misty Hollow Wanderers Athletic Club',
    place: 'Misty Hollow',
    short: 'Wanderers',
    logo: false,
  },
  // Its colour is no colour.
  HIL: { id: '9', name: 'Hilltop Comets', place: 'Hilltop', short: 'Comets', color: 'red' },
} satisfies Record<string, TeamRow>

type Abbreviation = keyof typeof TEAMS
/**
 * `scores` has the away side first, in the same order as the pair of teams given to `event`.
 */
type Told = {
  state: string
  detail?: string
  scores?: [string, string]
  networks?: { market: string; names: string[] }[]
}

/**
 * The pair is away, then home, but the competitors are sent home first. `['NOR', 'KES']` with
 * scores `['24', '17']` becomes Kestrel City at home with 17, then Northport away with 24.
 */
function event(
  id: string,
  [away, home]: [Abbreviation, Abbreviation],
  startMs: number,
  { state, detail = '', scores = ['0', '0'], networks = [] }: Told,
  origin: string,
) {
  // Without seconds, as the service writes it.
  const date = new Date(startMs).toISOString().replace(/:\d\d\.\d{3}Z$/, 'Z')
  // Spreading undefined or false adds nothing, so a team without a colour or picture lacks the
  // field altogether instead of having an empty one.
  const side = (homeAway: string, abbreviation: Abbreviation, score: string) => {
    const team: TeamRow = TEAMS[abbreviation]
    // This address itself gets a 404 here. The picture is served only when its path, from `/i/`
    // on, stands in the `img` query of a `/combiner/i` address.
    const logo = `${origin}/i/teamlogos/all/500/scoreboard/${abbreviation.toLowerCase()}.png`
    return {
      homeAway,
      score,
      team: {
        id: team.id,
        displayName: team.name,
        shortDisplayName: team.short,
        abbreviation,
        location: team.place,
        ...(team.color && { color: team.color }),
        ...(team.other && { alternateColor: team.other }),
        ...(team.logo !== false && { logo }),
      },
      records: [{ summary: '4-2' }],
    }
  }
  return {
    id,
    uid: `s:1~e:${id}`,
    date,
    name: `${TEAMS[away].name} at ${TEAMS[home].name}`,
    status: { period: 3, displayClock: '5:32', type: { state, completed: state === 'post', shortDetail: detail } },
    competitions: [
      { id, date, competitors: [side('home', home, scores[1]), side('away', away, scores[0])], broadcasts: networks },
    ],
  }
}

/**
 * Football has a game under way, one in two hours and one in a day; basketball has two finished
 * ones. Leagues without games get an empty list, which is still a good answer.
 */
function household(league: LeagueId, origin: string): unknown[] {
  const now = Date.now()
  const national = (name: string) => [{ market: 'national', names: [name] }]
  if (league === 'nfl') {
    return [
      event(
        '401',
        ['NOR', 'KES'],
        now - HOUR_MS,
        { state: 'in', detail: '5:32 - 3rd', scores: ['24', '17'], networks: national('Beacon 7') },
        origin,
      ),
      event('402', ['PIN', 'SAL'], now + 2 * HOUR_MS, { state: 'pre', networks: national('Harbour Sports 1') }, origin),
      event('403', ['OLD', 'WES'], now + 24 * HOUR_MS, { state: 'pre', networks: national('Beacon 7') }, origin),
    ]
  }
  if (league === 'nba') {
    const finished = { state: 'post', detail: 'Final', scores: ['101', '99'] as [string, string] }
    return [
      event('501', ['NOR', 'RED'], now - 3 * HOUR_MS, finished, origin),
      event('502', ['MIS', 'KES'], now - 17 * HOUR_MS, finished, origin),
    ]
  }
  if (league === 'nhl') {
    const good = event(
      '601',
      ['MIS', 'HIL'],
      now - HOUR_MS,
      { state: 'in', detail: 'Halftime', scores: ['0', '2'] },
      origin,
    )
    const other = event('602', ['SAL', 'OLD'], now + HOUR_MS, { state: 'pre' }, origin)
    const [competition] = good.competitions
    // Two whole games, 601 and 602, stand among four odd ones: no id, since JSON drops undefined,
    // a state outside the usual three, one competitor, since `slice(1)` drops the home side, and a
    // date that is none. A reader that gives up at the first odd entry loses both whole games.
    return [
      { ...good, id: undefined },
      good,
      { ...good, id: '603', status: { type: { state: 'delayed' } } },
      { ...good, id: '604', competitions: [{ ...competition, competitors: competition?.competitors.slice(1) }] },
      other,
      { ...good, id: '605', date: 'soon' },
    ]
  }
  return []
}

function kickOff(league: LeagueId, call: number, origin: string): unknown[] {
  if (league !== 'nfl') return []
  // The first call gives `pre` with no detail, the second `in`, the third `post` with `Final`.
  // From the fourth on the lookup finds nothing and the default keeps the state at `post`, with an
  // empty detail. Calls are counted per league, so other leagues do not move this game on.
  const [state = 'post', detail] = [['pre'], ['in', '0:12 - 1st'], ['post', 'Final']][call - 1] ?? []
  const soon = Date.now() + HOUR_MS
  return [
    event('701', ['PIN', 'SAL'], soon, { state: 'pre' }, origin),
    event('702', ['NOR', 'KES'], soon + HOUR_MS, { state, detail }, origin),
  ]
}

/** The image host knows its pictures by the address exactly as the service's own pages write it. */
function sendLogo(request: IncomingMessage, response: ServerResponse, scenario: string): void | Promise<void> {
  // Matched against the raw address, not the parsed one, so escaped slashes, another order of
  // parameters or another size all end in a 404.
  const asked = /^\/[\w-]+\/combiner\/i\?img=\/i\/teamlogos\/all\/(500|500-dark)\/scoreboard\/(\w+)\.png&w=200&h=200$/
  const [, variant, team = ''] = asked.exec(request.url ?? '') ?? []
  // One team was never drawn for a dark ground, another not at all.
  if (!variant || team === 'sal' || (team === 'pin' && variant === '500-dark')) return refuse(response, 404)
  // A team without a colour and a name that `TEAMS` does not know both get the default colour, so
  // an unknown name still gets a picture.
  const { color = '57534e' }: TeamRow = TEAMS[team.toUpperCase() as Abbreviation] ?? {}
  return send(
    response,
    'image/svg+xml',
    `<svg xmlns="http://www.w3.org/2000/svg" width="200" height="200"><circle cx="100" cy="100" r="92" fill="#${color}"
      stroke="#fff" stroke-width="10"/><text x="100" y="122" fill="#fff" font-family="sans-serif" font-size="64"
      text-anchor="middle">${team.toUpperCase()}</text><title>${scenario}</title></svg>`,
  )
}
