/*
 * Tests the sports code from the service's raw answer to what a card shows. The first tests feed
 * hand-built events through the real reader, the middle ones check colours, status text and logo
 * addresses on ready-made games, and the last ones run the poll against a scripted scoreboard.
 * Time comes from a clock that the test moves itself, so limits and intervals pass without real
 * waiting.
 */
import { expect, test } from 'vitest'
import { handClock, settled } from '../../test/handClock'
import { createGamesPoll, followedLeagues } from './gamesPoll'
import type { League } from './leagues'
import { logosOf } from './logos'
import { matchupPaint, matchupStatus } from './matchup'
import { createEspnScoreboard, type Game, type Scoreboard } from './scoreboard'
import type { SportsSettings } from './settings'

/**
 * The extra fields land inside the inner team record, not beside the score. The score is text by
 * default, as the reader expects it.
 */
const team = (homeAway: string, score: unknown = '3', more = {}) => ({
  homeAway,
  score,
  team: { displayName: `${homeAway} team`, abbreviation: homeAway.toUpperCase(), ...more },
})
/**
 * The first argument replaces whole top-level fields, so a test that passes competitions loses
 * both default teams. The second is merged into the status type and leaves its other fields alone.
 */
const event = (changes: object = {}, type: object = {}) => ({
  id: '1',
  date: '2026-11-15T18:00Z',
  status: { type: { state: 'in', shortDetail: 'Halftime', ...type } },
  competitions: [{ competitors: [team('home', '0'), team('away')] }],
  ...changes,
})

const scoreboardOver = (body: unknown, status = 200) => {
  const clock = handClock()
  const answer = { ok: status === 200, status, json: async () => body }
  // The word "silence" gives a request that never settles, so only the time limit can end that
  // load.
  const get = async () => (body === 'silence' ? new Promise<never>(() => {}) : answer)
  return { clock, scoreboard: createEspnScoreboard('http://s', { get, after: clock.after }) }
}

test('reads what is sound of an answer, running games first', async () => {
  // National names come first and repeats are dropped, so these two entries give Harbour, then
  // Beacon 7. The 5 is not text and falls out.
  const broadcasts = [
    { market: 'home', names: ['Beacon 7', 'Harbour'] },
    { market: 'national', names: ['Harbour', 5] },
  ]
  const { scoreboard } = scoreboardOver({
    events: [
      event({ id: 'over' }, { state: 'post' }),
      event({ id: 'later', date: '2026-11-15T20:00Z' }, { state: 'pre' }),
      event({ id: 'now', competitions: [{ competitors: [team('home', '0'), team('away', 7)], broadcasts }] }),
      event({ id: 7 }),
      event({ date: 'soon' }),
      event({}, { state: 'delayed' }),
      event({ competitions: [{ competitors: [team('home')] }] }),
      null,
    ],
  })
  const games = await scoreboard.load('nfl')
  // Five of the eight events are dropped: a numeric id, an unreadable date, an unknown state, a
  // missing away team and a null. The text "0" must survive as the number 0, while the game still
  // to come loses its "0" altogether.
  expect(games.map(({ id, home }) => [id, home.score])).toEqual([
    ['now', 0],
    ['later', undefined],
    ['over', 0],
  ])
  // The away team has no score because its 7 was sent as a number, not as text. Months count from
  // 0 in Date.UTC, so 10 is November.
  expect(games[0]).toEqual({
    id: 'now',
    league: 'nfl',
    startMs: Date.UTC(2026, 10, 15, 18),
    state: 'in',
    detail: 'Halftime',
    away: { name: 'away team', shortName: 'away team', abbreviation: 'AWAY' },
    home: { name: 'home team', shortName: 'home team', abbreviation: 'HOME', score: 0 },
    networks: ['Harbour', 'Beacon 7'],
  })
})

test.each([
  { body: {}, status: 503, says: 'ESPN nba scoreboard: 503' },
  { body: { events: {} }, status: 200, says: 'ESPN nba scoreboard: no events' },
  { body: [], status: 200, says: 'ESPN nba scoreboard: no events' },
  { body: 'silence', status: 200, says: 'ESPN nba scoreboard: Error: no answer' },
])('fails with “$says”', async ({ body, status, says }) => {
  const { clock, scoreboard } = scoreboardOver(body, status)
  // The expectation is attached before the clock moves, so the rejection already has a handler
  // when the limit strikes at 15,000 ms.
  const failure = expect(scoreboard.load('nba')).rejects.toThrow(says)
  await clock.forward(15_000)
  await failure
})

const game = (id: string, state: Game['state'] = 'pre', startMs = 0): Game => {
  const side = { name: id, shortName: id, abbreviation: id }
  return { id, league: 'nfl', startMs, state, detail: '', away: side, home: side, networks: [] }
}

test('a card’s colours can be told apart, and are colours', () => {
  const paint = (away?: string, home?: string, alternateColor?: string) => {
    const { away: a, home: b } = game('x')
    return Object.values(matchupPaint({ away: { ...a, color: away }, home: { ...b, color: home, alternateColor } }))
  }
  // The two reds differ by only 8, 0 and 2 in their channels, so the home side takes its
  // alternate. In the next case the alternate is just as close to the away colour, and the home
  // side keeps its own.
  expect(paint('#c8102e', '#c01030', '#e5e7eb')).toEqual(['#c8102e', '#e5e7eb'])
  expect(paint('#c8102e', '#c01030', '#c8102f')).toEqual(['#c8102e', '#c01030'])
  // A "#" before something that is no colour must not reach the card: the away side falls back to
  // a fixed one, and the home side without a colour uses its alternate.
  expect(paint('#red', undefined, '#ffffff')).toEqual(['#211B19', '#ffffff'])
})

// The same third period reads differently by league, and overtime carries no number. Details
// without a clock and period pass through unchanged.
test.each([
  ['nfl', 'in', '5:32 - 3rd', 'Q3 · 5:32'],
  ['nhl', 'in', '5:32 - 3rd', 'P3 · 5:32'],
  ['mlb', 'in', '5:32 - 3rd', '3rd · 5:32'],
  ['nfl', 'in', '3:00 - OT', 'OT · 3:00'],
  ['epl', 'in', "67'", "67'"],
  ['epl', 'post', 'FT', 'FT'],
] as const)('%s, %s, %j reads %j', (league, state, detail, text) => {
  expect(matchupStatus({ ...game('x', state), league, detail }, 0)).toBe(text)
})

test('a game of another day names the day', () => {
  // Built in local time, because the expected text is a local time of day. The date is a Sunday.
  const sunday = new Date(2026, 10, 15, 13).getTime()
  expect(matchupStatus(game('x', 'pre', sunday), sunday - 3_600_000)).toBe('1:00 PM')
  expect(matchupStatus(game('x', 'pre', sunday), sunday - 86_400_000)).toBe('Sun 1:00 PM')
})

test('logos are asked for as the image host knows them', () => {
  const { away } = game('x')
  // The dark variant comes first and the plain one second, both through the host's resizer. An
  // address on another host is returned as it is.
  expect(logosOf({ ...away, logoUrl: 'http://i/i/nfl/500/a.png' }, 'http://i')).toEqual([
    'http://i/combiner/i?img=/i/nfl/500-dark/a.png&w=200&h=200',
    'http://i/combiner/i?img=/i/nfl/500/a.png&w=200&h=200',
  ])
  expect(logosOf({ ...away, logoUrl: 'http://elsewhere/a.png' }, 'http://i')).toEqual(['http://elsewhere/a.png'])
})

/**
 * Leagues that are not named have no key at all rather than false, which is why the cast is
 * needed.
 */
const settings = (...leagues: League[]): SportsSettings => ({
  enabled: leagues.length > 0,
  hideScores: false,
  leagues: Object.fromEntries(leagues.map(league => [league, true])) as SportsSettings['leagues'],
})

test('games are asked for while they are looked at, and stay in their places', async () => {
  const clock = handClock()
  let lists: Partial<Record<League, Game[]>> = {}
  const asked: string[] = []
  const scoreboard: Scoreboard = {
    async load(league) {
      asked.push(league)
      const list = lists[league]
      // A league without a list fails its load. The poll then has undefined for it, and the other
      // league's games still show.
      if (!list) throw new Error('off')
      return list
    },
  }
  const life = { now: 'active', listeners: new Set<(state: string) => void>() }
  const poll = createGamesPoll({
    clock,
    life: {
      state: () => life.now,
      onChange(listener) {
        life.listeners.add(listener)
        return () => life.listeners.delete(listener)
      },
    },
  })
  const both = followedLeagues(settings('nfl', 'nba'))
  const shown = () => poll.games(both).nfl?.map(({ id }) => id)
  // Counts the calls since the last count, because splice empties the list.
  const calls = () => asked.splice(0).length

  lists = { nfl: [game('a'), game('b')] }
  let stop = poll.start(scoreboard, both)
  await clock.forward(0)
  expect([shown(), poll.games(both).nba]).toEqual([['a', 'b'], undefined])
  const held = poll.games(both)
  // The service puts running games first. The viewer would press OK on another one.
  lists = { nfl: [game('b', 'in'), game('a')], nba: [] }
  await clock.forward(300_000)
  expect(shown()).toEqual(['a', 'b'])
  // The second answer holds a new but equal object for this game. The poll must hand out the
  // earlier one, so identity is checked and not just content.
  expect(poll.games(both).nfl?.[0]).toBe(held.nfl?.[0])
  // Two leagues asked twice: once at the start and once within the five minutes. With a game now
  // running, the next two calls come within thirty seconds.
  expect(calls()).toBe(4)
  await clock.forward(30_000)
  expect(calls()).toBe(2)

  stop()
  // Televisions set their clock right after boot.
  clock.correct(-86_400_000)
  await clock.forward(10_000)
  stop = poll.start(scoreboard, both)
  // Ten seconds went by while stopped and nineteen since, 29 of the thirty. Stopping must not
  // reset the wait, and neither must the clock's jump back by a day.
  await clock.forward(19_000)
  expect(calls()).toBe(0)
  await clock.forward(1000)
  expect(calls()).toBe(2)

  // No listener is told here, so the poll has to read the state itself before it asks.
  life.now = 'background'
  await clock.forward(600_000)
  expect(calls()).toBe(0)
  life.now = 'active'
  for (const listener of life.listeners) listener('active')
  await settled()
  expect(calls()).toBe(2)
  // After the return from the background the service's order is taken over, unlike during the
  // unbroken watching above.
  expect(shown()).toEqual(['b', 'a'])
  stop()
})

test('a finished game goes after sixteen hours', async () => {
  const clock = handClock()
  const poll = createGamesPoll({ clock, life: { state: () => 'active', onChange: () => () => {} } })
  // Sixteen hours in milliseconds, counted from the game's start. Exactly that age stays; one
  // millisecond more goes.
  const ends = clock.now() - 57_600_000
  const stop = poll.start({ load: async () => [game('stays', 'post', ends), game('goes', 'post', ends - 1)] }, ['nfl'])
  await clock.forward(0)
  expect(poll.games(['nfl']).nfl?.map(({ id }) => id)).toEqual(['stays'])
  stop()
})
