import type { GameOption } from '../../browse/home/games/gameOption'
import type { PlayItem } from '../../playback/playItem'
import type { Game } from '../../sports/scoreboard'
import type { Clock } from '../ports'
import type { AppStore } from '../state/appState'
import type { Player } from './player'

type Ports = { store: AppStore; clock: Pick<Clock, 'now'>; player: Pick<Player, 'play'> }

/** The question which channel plays a game. */
export function createGames({ store, clock, player }: Ports) {
  const close = () => store.setState({ gameChoice: null })
  return {
    ask: (game: Game, options: readonly GameOption[]) =>
      store.setState({ gameChoice: { game, options, nowMs: clock.now() } }),
    choose(item: PlayItem): void {
      close()
      player.play(item)
    },
    close,
  }
}
