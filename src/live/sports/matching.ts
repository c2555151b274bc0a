// Which of the source's channels show a game, the likeliest first. Scoreboard and source share no ids, so all evidence is
// in names: of programmes, of channels made for one event, and of the networks that broadcast the game.

import { type Answer, answered, thenAnswer } from '../../catalog/answer'
import { catalogViewOf } from '../../catalog/memoryView'
import type { CatalogView } from '../../catalog/view'
import { bareName, coreOf, isLocalName } from '../channelName'
import type { Catalog, Playable } from '../records'
import { gameDay, namedDay, namesBoth, namesCity, namesLeague, teamWords } from './gameWords'
import type { GuideTitles } from './guideTitles'
import type { Game } from './scoreboard'

export const MOST_GAME_CHANNELS = 10

export type GameChannelMatch = { playable: Playable } & (
  | { via: 'guide'; programme: string }
  | { via: 'event' }
  | { via: 'network'; network: string }
)

type Row = { playable: Playable; category: string }

/** Local stations of other cities: they may show another game at the same time. */
const ELSEWHERE = 5

export function viewGameChannels(
  view: CatalogView,
  game: Game,
  titles: GuideTitles | null,
  nowMs: number,
): Answer<GameChannelMatch[]> {
  const shown = titles?.showing(game, nowMs) ?? new Map<string, string>()
  const listings = view.gameListings({
    refs: [...shown.keys()],
    names: [teamWords(game.away), teamWords(game.home)],
    networks: game.networks.map(network => network.toLowerCase()),
  })
  return thenAnswer(listings, found => {
    const categories = view.categories('live')
    const rows = found.map(({ item, category }) => ({ playable: item, category: categories[category]?.name ?? '' }))
    return answered(matchGame(game, rows, shown))
  })
}

/** The same over a catalogue that is whole in memory. */
export const findGameChannels = (game: Game, catalog: Catalog, titles: GuideTitles | null, nowMs: number) =>
  viewGameChannels(catalogViewOf(catalog), game, titles, nowMs)

function matchGame(game: Game, rows: readonly Row[], shown: ReadonlyMap<string, string>): GameChannelMatch[] {
  const day = gameDay(game)
  const isLeagues = namesLeague(game.league)
  const leagueUrls = new Set(rows.filter(({ category }) => isLeagues(category)).map(urlOf))
  // Of several rows with one address the last tells what the channel is.
  const byUrl = new Map(rows.map(row => [urlOf(row), row.playable]))
  const tierOf = createTiers(game, leagueUrls)

  const ranked = new Map<string, { match: GameChannelMatch; tier: number }>()
  for (const match of candidates(game, rows, shown)) {
    const { url } = match.playable.descriptor
    if (ranked.has(url)) continue
    const named = namedDay(match.playable.name)
    if (named !== null && named !== day) continue
    ranked.set(url, { match, tier: tierOf(byUrl.get(url) ?? match.playable, match.via) })
  }
  const sorted = [...ranked.values()].sort((a, b) => a.tier - b.tier)
  const nearer = sorted.filter(({ tier }) => tier < ELSEWHERE)
  return (nearer.length > 0 ? nearer : sorted).slice(0, MOST_GAME_CHANNELS).map(({ match }) => match)
}

const urlOf = ({ playable }: Row) => playable.descriptor.url

function* candidates(
  game: Game,
  rows: readonly Row[],
  shown: ReadonlyMap<string, string>,
): Generator<GameChannelMatch> {
  for (const { playable } of rows) {
    const programme = playable.id && shown.get(playable.id)
    if (programme) yield { playable, via: 'guide', programme }
  }
  const names = namesBoth(game)
  for (const { playable } of rows) if (names(playable.name)) yield { playable, via: 'event' }
  for (const network of game.networks) {
    const wanted = network.toLowerCase()
    for (const { playable } of rows) if (airs(playable, wanted)) yield { playable, via: 'network', network }
  }
}

function airs({ name }: Playable, network: string): boolean {
  // Thousands of rows may come for two short abbreviations, and taking a name apart is slow.
  if (!name.toLowerCase().includes(network)) return false
  const bare = bareName(name)
  return coreOf(bare) === network || (isLocalName(bare) && bare.split(' ')[0] === network)
}

function createTiers(game: Game, leagueUrls: ReadonlySet<string>) {
  const isFromTheirCity = namesCity(game)
  const networks = new Set(game.networks.map(network => network.toLowerCase()))
  return ({ name, descriptor }: Playable, via: GameChannelMatch['via']): number => {
    if (leagueUrls.has(descriptor.url)) return 0
    const bare = bareName(name)
    if (isLocalName(bare)) return isFromTheirCity(name) ? 2 : ELSEWHERE
    const core = coreOf(bare)
    if (core !== null && networks.has(core)) return isAmerican(name) ? 1 : 3
    return via === 'event' ? 4 : 3
  }
}

/** Names without a country code are. */
function isAmerican(name: string): boolean {
  const code = /^([a-z]{2,3})\s*[:|]/i.exec(name.trim())?.[1]?.toLowerCase()
  return code === undefined || code === 'us' || code === 'usa'
}
