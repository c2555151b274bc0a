/*
 * Turns a matched channel into an item to play, with the reason for the match as text, and builds
 * the key of a game's card.
 */
import type { PlayItem } from '../../../playback/playItem'
import type { League } from '../../../sports/leagues'
import type { GameChannelMatch } from '../../../sports/matching'
import type { Game } from '../../../sports/scoreboard'
import type { ContentKey } from '../../keys'
import { leagueRow } from '../homeRows'

/** A channel on which a game can be watched, and why it is thought to show it. */
export type GameOption = { item: PlayItem; why: string }

export function gameOption(match: GameChannelMatch): GameOption {
  const { name, descriptor, artworkUrl, id } = match.playable
  const item: PlayItem = {
    name,
    descriptor,
    kind: 'live',
    adult: false,
    ...(artworkUrl && { artworkUrl }),
    ...(id && { channelId: id }),
  }
  // A guide match shows the programme's own title.
  if (match.via === 'guide') return { item, why: match.programme }
  return { item, why: match.via === 'event' ? 'Game channel' : `On ${match.network}` }
}

/**
 * League `nba` and id `401` give `home-nba-401`, whose beginning `homeRowOf` uses to find the row.
 */
export const gameKey = (league: League, { id }: Pick<Game, 'id'>): ContentKey => `${leagueRow(league)}${id}`
