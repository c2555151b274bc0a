import type { GameOption } from '../../browse/home/games/gameOption'
import type { Game } from '../../sports/scoreboard'

/** Several channels show a game, and the viewer picks one. */
export type GamesState = { gameChoice: { game: Game; options: readonly GameOption[]; nowMs: number } | null }

export const FIRST_GAMES: GamesState = { gameChoice: null }
