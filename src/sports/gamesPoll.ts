// Keeps the games of the leagues that somebody follows up to date while they are looked at: every half minute while a game
// is on, else every few minutes.

import { LEAGUES, type League } from './leagues'
import type { Game, Scoreboard } from './scoreboard'
import type { SportsSettings } from './settings'

const LIVE_POLL_MS = 30_000
const IDLE_POLL_MS = 300_000
const FINISHED_KEEP_MS = 57_600_000

export type Games = Partial<Record<League, Game[]>>

type Clock = { now(): number; elapsed(): number; after(ms: number, run: () => void): () => void }
type Life = { state(): string; onChange(listener: (state: string) => void): () => void }

export type GamesPoll = ReturnType<typeof createGamesPoll>

/** The leagues to follow, in the order in which every list shows them. */
export const followedLeagues = (settings: SportsSettings | null | undefined): League[] =>
  settings?.enabled ? LEAGUES.filter(league => settings.leagues[league]) : []

export function createGamesPoll({ clock, life }: { clock: Clock; life: Life }) {
  let lists: Games = {}
  let shown: { of: Games; leagues: string; games: Games } | null = null
  /** Holds over pauses, so that coming back early asks nothing. On the clock that only grows. */
  let due: { leagues: string; scoreboard: Scoreboard; at: number } | null = null
  const listeners = new Set<() => void>()

  async function poll(scoreboard: Scoreboard, leagues: readonly League[], fresh: boolean, isStopped: () => boolean) {
    const loaded = await Promise.all(leagues.map(league => scoreboard.load(league).catch(() => null)))
    if (isStopped()) return null
    const oldest = clock.now() - FINISHED_KEEP_MS
    const next: Games = { ...lists }
    let isLive = false
    for (const [index, league] of leagues.entries()) {
      const games = loaded[index]?.filter(({ state, startMs }) => state !== 'post' || startMs >= oldest)
      if (!games) continue
      isLive ||= games.some(({ state }) => state === 'in')
      const before = lists[league] ?? []
      const renewed = withKeptRecords(before, games)
      const list = fresh ? renewed : keepOrder(before, renewed)
      next[league] = isSame(before, list) && lists[league] ? before : list
    }
    if (LEAGUES.some(league => next[league] !== lists[league])) {
      lists = next
      for (const listener of listeners) listener()
    }
    return isLive ? LIVE_POLL_MS : IDLE_POLL_MS
  }

  return {
    /** The lists of these leagues, as the same object until one of them changes. */
    games(leagues: readonly League[]): Games {
      const key = leagues.join()
      if (shown?.of !== lists || shown.leagues !== key) {
        const games: Games = {}
        for (const league of leagues) if (lists[league]) games[league] = lists[league]
        shown = { of: lists, leagues: key, games }
      }
      return shown.games
    },

    subscribe(listener: () => void): () => void {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },

    /** Polls until the answered function is called. Rests while the app can't be seen. */
    start(scoreboard: Scoreboard, leagues: readonly League[]): () => void {
      if (leagues.length === 0) return () => {}
      const key = leagues.join()
      let stopped = false
      let running = false
      let stopWaiting = () => {}
      const wait = (ms: number, fresh: boolean) => {
        stopWaiting = clock.after(ms, () => void run(fresh))
      }
      async function run(fresh: boolean): Promise<void> {
        if (running || life.state() === 'background') return
        running = true
        const delay = await poll(scoreboard, leagues, fresh, () => stopped)
        running = false
        if (delay === null) return
        due = { leagues: key, scoreboard, at: clock.elapsed() + delay }
        wait(delay, false)
      }
      const isKnown = due?.leagues === key && due.scoreboard === scoreboard
      const leftMs = isKnown && due ? Math.max(0, due.at - clock.elapsed()) : 0
      if (leftMs > 0) wait(leftMs, false)
      else void run(true)
      const stopListening = life.onChange(state => {
        if (state !== 'active' || running) return
        stopWaiting()
        const restMs = due?.leagues === key ? due.at - clock.elapsed() : 0
        if (restMs > 0) wait(restMs, false)
        else void run(true)
      })
      return () => {
        stopped = true
        stopWaiting()
        stopListening()
      }
    },
  }
}

/** Games stay in their places though one of them begins or ends; new ones come last. */
export function keepOrder(before: readonly Game[], games: readonly Game[]): Game[] {
  const byId = new Map(games.map(game => [game.id, game]))
  const known = new Set(before.map(({ id }) => id))
  return [...before.flatMap(({ id }) => byId.get(id) ?? []), ...games.filter(({ id }) => !known.has(id))]
}

/** An unchanged game keeps its record, so that a poll draws only the cards with news. */
function withKeptRecords(before: readonly Game[], games: readonly Game[]): Game[] {
  const byId = new Map(before.map(game => [game.id, game]))
  return games.map(game => {
    const held = byId.get(game.id)
    return held && JSON.stringify(held) === JSON.stringify(game) ? held : game
  })
}

const isSame = (a: readonly Game[], b: readonly Game[]) =>
  a.length === b.length && a.every((game, index) => game === b[index])
