/*
 * Draws the sheet that offers channels for a chosen game, and gathers what the browse screen needs
 * to follow games. Both read the sports settings from the store, and the sheet's answers go back
 * to games.
 */
import { useMemo } from 'react'
import { useStore } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { GameChannelSheet } from '../../../browse/home/games/GameChannelSheet'
import type { Sports } from '../../../browse/home/games/useSportsGames'
import type { Root } from '../../root'
import { isMediaOnly } from '../../state/derived/media'
import { settingsOpen } from '../../state/derived/screen'

export function GameLayer({ root: { store, games } }: { root: Root }) {
  // Open settings only mask the choice, which stays in the store, so the sheet returns when they
  // close.
  const { choice, hideScores } = useStore(
    store,
    useShallow(state => ({
      choice: settingsOpen(state) ? null : state.gameChoice,
      hideScores: state.sports?.hideScores === true,
    })),
  )
  if (!choice) return null
  return <GameChannelSheet {...choice} hideScores={hideScores} onChoose={games.choose} onClose={games.close} />
}

/** What the browse screen follows games with. Nothing where no channel could show one. */
export function useSports({ store, services }: Root): Sports | undefined {
  const { scoreboard, gamesPoll: poll } = services
  const { settings, isOff } = useStore(
    store,
    useShallow(state => ({ settings: state.sports, isOff: isMediaOnly(state) })),
  )
  // The memo hands out the same object until one of its four parts changes, so a redraw alone
  // doesn't look like new sports.
  return useMemo(
    () => (scoreboard && !isOff ? { scoreboard, poll, settings } : undefined),
    [scoreboard, poll, settings, isOff],
  )
}
