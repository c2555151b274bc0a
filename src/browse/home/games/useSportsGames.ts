import { useCallback, useEffect, useMemo, useSyncExternalStore } from 'react'
import { followedLeagues, type Games, type GamesPoll } from '../../../sports/gamesPoll'
import type { Scoreboard } from '../../../sports/scoreboard'
import type { SportsSettings } from '../../../sports/settings'

export type Sports = { scoreboard: Scoreboard; poll: GamesPoll; settings: SportsSettings | null }

/** The games of the leagues that this viewer follows. They are kept up to date while `active`. */
export function useSportsGames(sports: Sports | undefined, active: boolean): Games {
  const { scoreboard, poll, settings } = sports ?? {}
  const leagues = useMemo(() => followedLeagues(settings), [settings])
  const followed = leagues.join()
  // biome-ignore lint/correctness/useExhaustiveDependencies: other settings may change without the leagues.
  useEffect(
    () => (active && poll && scoreboard ? poll.start(scoreboard, leagues) : undefined),
    [active, poll, scoreboard, followed],
  )
  const subscribe = useCallback((listener: () => void) => poll?.subscribe(listener) ?? nothing, [poll])
  return useSyncExternalStore(subscribe, () => poll?.games(leagues) ?? NO_GAMES)
}

const NO_GAMES: Games = {}
function nothing(): void {}
