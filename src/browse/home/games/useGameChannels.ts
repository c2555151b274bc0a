import { useEffect, useRef } from 'react'
import { useLater } from '../../../catalog/useAnswer'
import { channelsFound, type GameChannels, type GameSearch, searchGames } from './gameSearch'

/** The channels of each game, looked up after the screen is drawn, and again when catalogue, guide or half hour change. */
export function useGameChannels(wanted: Pick<GameSearch, 'catalog' | 'guide' | 'games' | 'fromMs'>): GameChannels {
  const { catalog, guide, games, fromMs } = wanted
  const last = useRef<GameChannels>(null)
  last.current ??= channelsFound(catalog)
  const begun = useRef(0)
  useEffect(
    () => () => {
      begun.current += 1
    },
    [],
  )
  return useLater(
    show => {
      begun.current += 1
      const own = begun.current
      return searchGames({
        catalog,
        guide,
        games,
        fromMs,
        before: last.current ?? channelsFound(catalog),
        isWanted: () => own === begun.current,
        show(channels) {
          last.current = channels
          show(channels)
        },
      })
    },
    last.current,
    [catalog, guide, games, fromMs],
  )
}
