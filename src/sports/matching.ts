// Which of the source's channels show a game, the likeliest first. Scoreboard and source share no ids, so all evidence is
// in names: of programmes, of channels made for one event, and of the networks that broadcast the game.

import { catalogViewOf } from '../catalog/memoryView'
import type { CatalogView } from '../catalog/view'
import { bareName, coreOf, isLocalName } from '../live/channelName'
import type { Catalog, Playable } from '../live/records'
import { createSlices, type Slices } from '../live/slices'
import { type ReadTurns, TIMER_TURNS } from '../platform/ports/readTurns'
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

const CLOCK_EVERY = 16

/** Local stations of other cities: they may show another game at the same time. */
const ELSEWHERE = 5

/**
 * The guide is asked first, because the ids of the channels it names go into the query for rows.
 * What the view returns is a preselection; `candidates` tests each row again by its own rules.
 */
export async function viewGameChannels(
  view: CatalogView,
  game: Game,
  titles: GuideTitles | null,
  nowMs: number,
  turns: ReadTurns = TIMER_TURNS,
): Promise<GameChannelMatch[]> {
  const slices = createSlices(turns, CLOCK_EVERY)
  const shown = (await titles?.showing(game, nowMs)) ?? new Map<string, string>()
  const found = await view.gameListings({
    refs: [...shown.keys()],
    names: [teamWords(game.away), teamWords(game.home)],
    networks: game.networks.map(network => network.toLowerCase()),
  })
  // A row carries its category as an index into this list; an index with no entry becomes an empty
  // name.
  const categories = view.categories('live')
  const rows = found.map(({ item, category }) => ({ playable: item, category: categories[category]?.name ?? '' }))
  return matchGame(game, rows, shown, slices)
}

/** The same over a catalogue that is whole in memory. */
export const findGameChannels = (game: Game, catalog: Catalog, titles: GuideTitles | null, nowMs: number) =>
  viewGameChannels(catalogViewOf(catalog), game, titles, nowMs)

async function matchGame(
  game: Game,
  rows: readonly Row[],
  shown: ReadonlyMap<string, string>,
  slices: Slices,
): Promise<GameChannelMatch[]> {
  const day = gameDay(game)
  const isLeagues = namesLeague(game.league)
  const leagues = new Map<string, boolean>()
  const leagueUrls = new Set<string>()
  // Of several rows with one address the last tells what the channel is.
  const byUrl = new Map<string, Playable>()
  // This pass ends before any tier is given, since a later row can mark an earlier row's address
  // as the league's. A stream listed under both "A" and "US | NFL" counts as the league's in
  // either place.
  for (const row of rows) {
    const { category, playable } = row
    const isOfLeague = leagues.get(category) ?? isLeagues(category)
    leagues.set(category, isOfLeague)
    if (isOfLeague) leagueUrls.add(urlOf(row))
    byUrl.set(urlOf(row), playable)
    if (slices.isOver()) await slices.next()
  }
  const tierOf = createTiers(game, leagueUrls)

  // The first match of an address stays, so guide evidence beats an event name and that beats a
  // network, in the order `candidates` returns them.
  const firsts = new Map<string, GameChannelMatch>()
  for (const match of await candidates(game, rows, shown, slices)) {
    const { url } = match.playable.descriptor
    if (!firsts.has(url)) firsts.set(url, match)
  }
  const ranked: { match: GameChannelMatch; tier: number }[] = []
  for (const [url, match] of firsts) {
    // A name without a day passes; one with a day must name the game's own.
    const named = namedDay(match.playable.name)
    if (named === null || named === day) {
      ranked.push({ match, tier: tierOf(byUrl.get(url) ?? match.playable, match.via) })
    }
    if (slices.isOver()) await slices.next()
  }
  // The sort is stable, so matches of one tier keep the order of `candidates`.
  ranked.sort((a, b) => a.tier - b.tier)
  // Tier 5 counts only when nothing better was found: with FOX 9 Reno and FOX 2 Salem alone, both
  // are kept.
  const nearer = ranked.filter(({ tier }) => tier < ELSEWHERE)
  return (nearer.length > 0 ? nearer : ranked).slice(0, MOST_GAME_CHANNELS).map(({ match }) => match)
}

const urlOf = ({ playable }: Row) => playable.descriptor.url

/** Thousands of rows may come for two short abbreviations. */
async function candidates(
  game: Game,
  rows: readonly Row[],
  shown: ReadonlyMap<string, string>,
  slices: Slices,
): Promise<GameChannelMatch[]> {
  const byGuide: GameChannelMatch[] = []
  const byName: GameChannelMatch[] = []
  // One list for each network, so that the flattened result follows the game's order of networks
  // before that of the rows.
  const byNetwork = game.networks.map((): GameChannelMatch[] => [])
  const names = namesBoth(game)
  const networks = game.networks.map(network => {
    const wanted = network.toLowerCase()
    return { network, wanted, words: wanted.split(' ') }
  })
  for (const { playable } of rows) {
    const lower = playable.name.toLowerCase()
    const programme = playable.id && shown.get(playable.id)
    if (programme) byGuide.push({ playable, via: 'guide', programme })
    if (names(playable.name, lower)) byName.push({ playable, via: 'event' })
    for (const [index, { network, wanted, words }] of networks.entries()) {
      // Taking a name apart is slow. A quality mark may stand between the words.
      if (words.every(word => lower.includes(word)) && airs(playable.name, wanted))
        byNetwork[index]?.push({ playable, via: 'network', network })
    }
    if (slices.isOver()) await slices.next()
  }
  return [...byGuide, ...byName, ...byNetwork.flat()]
}

/**
 * Expects `network` in lower case, as the comparison is exact. The second way takes only the first
 * word of a local station's name, so a network of several words can match by its core alone.
 */
function airs(name: string, network: string): boolean {
  const bare = bareName(name)
  return coreOf(bare) === network || (isLocalName(bare) && bare.split(' ')[0] === network)
}

/**
 * Lower is better. An address of the league's own wins outright, and a local station is judged by
 * its city whatever the evidence: one from elsewhere gets 5 even if the guide names the game.
 * `via` decides only at the end, where an event name gets 4 and the rest 3.
 */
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
  // "UK: ESPN" yields "uk" and so tier 3, while "ESPN HD" has no code before a colon or bar and
  // gets tier 1.
  const code = /^([a-z]{2,3})\s*[:|]/i.exec(name.trim())?.[1]?.toLowerCase()
  return code === undefined || code === 'us' || code === 'usa'
}
