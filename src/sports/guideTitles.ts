// All titles of a guide as one text. Forty games look for their teams among a hundred thousand programmes, and the TV's
// engine finds a word in one long text a hundred times faster than in as many short ones.

import { createJoinedText } from '../live/joinedText'
import type { Guide, Programme } from '../live/records'
import { createSlices } from '../live/slices'
import { type ReadTurns, TIMER_TURNS } from '../platform/ports/readTurns'
import { createWideMap } from '../platform/wideMap'
import { isDuring, namesBoth, word } from './gameWords'
import type { Game, Team } from './scoreboard'

const CLOCK_EVERY = 64

export type GuideTitles = {
  /** The channels on which the game is shown, each with the title of the first programme that names both teams. */
  showing(game: Game, nowMs: number): Promise<Map<string, string>>
}

const prepared = new WeakMap<Guide, Promise<GuideTitles>>()

/** Made once for each guide, however many games ask. */
export function guideTitles(guide: Guide, turns: ReadTurns = TIMER_TURNS): Promise<GuideTitles> {
  let titles = prepared.get(guide)
  if (!titles) {
    titles = prepare(guide, turns)
    prepared.set(guide, titles)
  }
  return titles
}

async function prepare(guide: Guide, turns: ReadTurns): Promise<GuideTitles> {
  const slices = createSlices(turns, CLOCK_EVERY)
  const channelIds = [...guide.channels.keys()]
  const titles: string[] = []
  const places = createWideMap<number>()
  // Programmes of one title are chained: `latest` has each title's last, `earlier` the one before any programme.
  const latest: number[] = []
  const earlier: number[] = []
  const programmes: Programme[] = []
  const channels: number[] = []
  for (const [channel, id] of channelIds.entries()) {
    for (const programme of guide.channels.get(id) ?? []) {
      let place = places.get(programme.title)
      if (place === undefined) {
        place = titles.length
        titles.push(programme.title)
        places.set(programme.title, place)
      }
      earlier.push(latest[place] ?? -1)
      latest[place] = programmes.length
      programmes.push(programme)
      channels.push(channel)
      if (slices.isOver()) await slices.next()
    }
  }
  const written = createJoinedText(slices)
  const lower = createJoinedText(slices)
  for (const title of titles) {
    written.add(title)
    lower.add(title.toLowerCase())
    if (slices.isOver()) await slices.next()
  }

  /** The places of titles that hold the team's words, perhaps within others. */
  async function holding({ name, shortName, abbreviation }: Team): Promise<Set<number>> {
    // A title with the whole name holds the short one too, where that is a part of it.
    const names = word(shortName)(name) ? [shortName] : [shortName, name]
    const places = await lower.placesOf(names.map(one => one.toLowerCase()))
    for (const place of await written.placesOf([abbreviation])) places.add(place)
    return places
  }

  return {
    async showing(game, nowMs) {
      const shown = new Map<string, Programme>()
      const away = await holding(game.away)
      if (away.size === 0) return new Map()
      const names = namesBoth(game)
      const isOn = isDuring(game, nowMs)
      for (const place of await holding(game.home)) {
        if (!away.has(place) || !names(titles[place] ?? '')) continue
        for (let at = latest[place] ?? -1; at >= 0; at = earlier[at] ?? -1) {
          const programme = programmes[at]
          const channel = channelIds[channels[at] ?? -1]
          if (!programme || channel === undefined || !isOn(programme)) continue
          const before = shown.get(channel)
          if (!before || programme.startMs < before.startMs) shown.set(channel, programme)
        }
      }
      return new Map([...shown].map(([channel, { title }]) => [channel, title]))
    },
  }
}
