// Which channels show the games of Home's shelves. What was found is kept beyond Home, which is built anew each time that
// the viewer comes back to it: OK on a card plays the game at once.

import type { CatalogView } from '../../../catalog/view'
import type { Guide } from '../../../live/records'
import { TIMER_TURNS } from '../../../platform/ports/readTurns'
import type { Games } from '../../../sports/gamesPoll'
import { guideTitles } from '../../../sports/guideTitles'
import { viewGameChannels } from '../../../sports/matching'
import type { Game } from '../../../sports/scoreboard'
import { type GameOption, gameOption } from './gameOption'

/** By the ids of the games. One without channels is missing. */
export type GameChannels = ReadonlyMap<string, readonly GameOption[]>

export const NO_CHANNELS: GameChannels = new Map()

type Search = {
  guide: Guide | null
  fromMs: number
  options: Map<string, Promise<GameOption[]>>
  channels: GameChannels
}

const searches = new WeakMap<CatalogView, Search>()

export const channelsFound = (catalog: CatalogView): GameChannels => searches.get(catalog)?.channels ?? NO_CHANNELS

export type GameSearch = {
  catalog: CatalogView
  guide: Guide | null
  games: Games
  /** The half hour under way. */
  fromMs: number
  /** Shown until their games were looked up anew. */
  before: GameChannels
  /** Another search has not begun since. */
  isWanted(): boolean
  show(channels: GameChannels): void
}

export async function searchGames(wanted: GameSearch): Promise<GameChannels> {
  const { catalog, guide, games, fromMs, isWanted, show } = wanted
  const search = searchFor(wanted)
  const titles = guide && (await guideTitles(guide))
  let channels = wanted.before

  async function look(game: Game): Promise<GameOption[]> {
    const matches = await viewGameChannels(catalog, game, titles, Math.max(fromMs, Date.now()))
    await TIMER_TURNS.nextTurn()
    return matches.map(gameOption)
  }

  // One after the other: a page of channels that the viewer scrolls to waits behind one game and not behind forty.
  for (const game of Object.values(games).flat()) {
    if (!isWanted()) break
    // A game that has begun is looked for among what is on now.
    const key = `${game.id}|${game.state}`
    let looking = search.options.get(key)
    if (!looking) {
      looking = look(game)
      search.options.set(key, looking)
      looking.catch(() => search.options.delete(key))
    }
    const options = await looking
    if (channels.get(game.id) === options || (options.length === 0 && !channels.has(game.id))) continue
    const next = new Map(channels)
    if (options.length > 0) next.set(game.id, options)
    else next.delete(game.id)
    channels = next
    search.channels = next
    show(next)
  }
  return channels
}

function searchFor({ catalog, guide, fromMs, before }: GameSearch): Search {
  const held = searches.get(catalog)
  if (held?.guide === guide && held.fromMs === fromMs) return held
  const search: Search = { guide, fromMs, options: new Map(), channels: before }
  searches.set(catalog, search)
  return search
}
