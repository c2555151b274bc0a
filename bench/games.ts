// Forty games looked up among 100,000 channels and a guide of 130,000 programmes, as Home does it at each new half hour.
// Beside it the plain way, which tests every title for every game.

import { createMemoryGames } from '../src/catalog/memoryGames'
import { catalogViewOf } from '../src/catalog/memoryView'
import type { Catalog, Guide, Programme } from '../src/live/records'
import { isDuring, namesBoth } from '../src/sports/gameWords'
import { guideTitles } from '../src/sports/guideTitles'
import { viewGameChannels } from '../src/sports/matching'
import type { Game } from '../src/sports/scoreboard'
import type { Comparison, Meter } from './compare'

/**
 * Fills a made-up catalogue, guide and list of games, then counts by two routes the channels whose
 * guide names both sides of a game. The catalogue and guide are module state that starts empty, so
 * prepare has to run before either contender. One contender gathers the guide's titles once and
 * looks up each game in them; the other walks the whole guide again for each game. Both await a
 * turn after each game.
 */
const NOW = Date.UTC(2026, 0, 1, 18)
const HOUR_MS = 3_600_000
const PLACES =
  'Northport Kestrel Pinewood Saltmarsh Quarry Westmere Redcliff Misty Hilltop Newbridge Oakham Fernhill Dunmore Larkspur Wexley Thornby Ashcombe Brindle Cotswick Elmstead'.split(
    ' ',
  )
const SHOWS = 'News Nature Night Neighbours Kitchen Stories Nowhere Weather Travel Notes'.split(' ')

/**
 * The number after the place keeps short names apart once the twenty places repeat: index 1 gives
 * "Kestrel 0" and index 21 "Kestrel 1", both with the abbreviation KE.
 */
const side = (index: number) => {
  const place = PLACES[index % PLACES.length] ?? ''
  const short = `${place} ${Math.floor(index / PLACES.length)}`
  return { name: `${short} Rovers`, shortName: short, abbreviation: place.slice(0, 2).toUpperCase(), location: place }
}

/**
 * The home side of one game is the away side of the next, so a title that names a single team
 * doesn't settle which game it is.
 */
const games: Game[] = Array.from({ length: 40 }, (_, index) => ({
  id: `${index}`,
  league: 'nfl',
  startMs: NOW + (index % 3) * HOUR_MS,
  state: index % 3 === 0 ? 'in' : 'pre',
  detail: '',
  away: side(index),
  home: side(index + 1),
  networks: ['Harbour Sports 1', 'FOX'],
}))

const catalog: Catalog = { live: [], vod: [], series: [] }
const guide: Guide = { fetchedAtMs: 0, window: { fromMs: NOW, toMs: NOW + 12 * HOUR_MS }, channels: new Map() }

function prepare(): void {
  for (let category = 0; category < 100; category += 1) {
    const items = Array.from({ length: 1000 }, (_, index) => ({
      id: `${category * 1000 + index}`,
      name: `${SHOWS[index % SHOWS.length]} ${PLACES[(index + category) % PLACES.length]} ${index} HD`,
      descriptor: { url: `http://tv.example/${category}/${index}` },
    }))
    catalog.live.push({ name: `Category ${category}`, items })
  }
  for (let channel = 0; channel < 10_000; channel += 1) {
    const programmes: Programme[] = Array.from({ length: 13 }, (_, slot) => {
      // Pairs sides just as the games do. Channel 100 gets sides 20 and 21, and its first title
      // reads "Football: Northport 1 v Kestrel 1", which is game 20.
      const [away, home] = [side(channel % 40), side((channel % 40) + 1)]
      // Only each hundredth channel has a match, in its first hour. As 100 and 40 share the factor
      // 20, these hundred channels fall to games 0 and 20 alone, fifty each.
      const title =
        slot === 0 && channel % 100 === 0
          ? `Football: ${away.shortName} v ${home.shortName}`
          : `${SHOWS[(channel + slot) % SHOWS.length]} of ${PLACES[slot % PLACES.length]}, part ${channel % 500}`
      return { title, startMs: NOW + slot * HOUR_MS, endMs: NOW + (slot + 1) * HOUR_MS }
    })
    guide.channels.set(`${channel}`, programmes)
  }
}

async function ours({ turns }: Meter): Promise<number> {
  const view = { ...catalogViewOf(catalog), gameListings: createMemoryGames(catalog.live, turns) }
  const titles = await guideTitles(guide, turns)
  let found = 0
  for (const game of games) {
    // Matches found by other means than the guide are left out, since the plain way reads nothing
    // but the guide.
    found += (await viewGameChannels(view, game, titles, NOW, turns)).filter(({ via }) => via === 'guide').length
    await turns.nextTurn()
  }
  return found
}

async function everyTitle({ turns }: Meter): Promise<number> {
  let found = 0
  for (const game of games) {
    const names = namesBoth(game)
    const isOn = isDuring(game, NOW)
    let channels = 0
    for (const programmes of guide.channels.values()) {
      // The time is tested first, so names sees only the titles of programmes that pass it, and a
      // channel counts once however many of them match.
      if (programmes.some(programme => isOn(programme) && names(programme.title))) channels += 1
    }
    // Fifty matching channels add ten.
    found += Math.min(10, channels)
    await turns.nextTurn()
  }
  return found
}

export const comparisons: Comparison[] = [
  {
    title: 'Channels of 40 games, 100,000 channels, 130,000 programmes',
    contenders: [
      { name: 'one text of all titles', prepare, run: ours },
      { name: 'title by title', prepare, run: everyTitle },
    ],
  },
]
