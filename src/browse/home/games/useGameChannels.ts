import { useRef } from 'react'
import { useLater } from '../../../catalog/useAnswer'
import type { CatalogView } from '../../../catalog/view'
import type { Guide } from '../../../live/records'
import { TIMER_TURNS } from '../../../platform/ports/readTurns'
import type { Games } from '../../../sports/gamesPoll'
import { guideTitles } from '../../../sports/guideTitles'
import { viewGameChannels } from '../../../sports/matching'
import { type GameOption, gameOption } from './gameOption'

export type GameChannels = ReadonlyMap<string, readonly GameOption[]>

type Found = { catalog: CatalogView; guide: Guide | null; fromMs: number; options: Map<string, GameOption[]> }

const NONE: GameChannels = new Map()

/** The channels of each game, looked up after the screen is drawn, and again when catalogue, guide or half hour change. */
export function useGameChannels(
  catalog: CatalogView,
  guide: Guide | null,
  games: Games,
  /** The half hour under way. */
  fromMs: number,
): GameChannels {
  const held = useRef<Found>(undefined)
  const last = useRef(NONE)
  return useLater(
    show => {
      const isHeld = held.current?.catalog === catalog && held.current.guide === guide && held.current.fromMs === fromMs
      const found = isHeld && held.current ? held.current : { catalog, guide, fromMs, options: new Map() }
      held.current = found
      const tell = (channels: GameChannels) => {
        last.current = channels
        show(channels)
      }
      return channelsOf(found, games, last.current, tell)
    },
    NONE,
    [catalog, guide, games, fromMs],
  )
}

async function channelsOf(
  { catalog, guide, fromMs, options }: Found,
  games: Games,
  before: GameChannels,
  show: (channels: GameChannels) => void,
): Promise<GameChannels> {
  const titles = guide && (await guideTitles(guide))
  let channels = before
  // One after the other: a page of channels that the viewer scrolls to waits behind one search and not behind forty.
  for (const game of Object.values(games).flat()) {
    // A game that has begun is looked for among what is on now.
    const key = `${game.id}|${game.state}`
    let matches = options.get(key)
    if (!matches) {
      matches = (await viewGameChannels(catalog, game, titles, Math.max(fromMs, Date.now()))).map(gameOption)
      options.set(key, matches)
      await TIMER_TURNS.nextTurn()
    }
    if (channels.get(game.id) === matches || (matches.length === 0 && !channels.has(game.id))) continue
    const next = new Map(channels)
    if (matches.length > 0) next.set(game.id, matches)
    else next.delete(game.id)
    channels = next
    show(channels)
  }
  return channels
}
