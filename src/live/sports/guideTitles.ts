// All titles of a guide as one text. Forty games look for their teams among a hundred thousand programmes, and the TV's
// engine finds a word in one long text a hundred times faster than in as many short ones.

import { type Guide, type Programme, type ReadTurns, TIMER_TURNS } from '../records'
import { createSlices } from '../slices'
import { isDuring, namesBoth, word } from './gameWords'
import type { Game, Team } from './scoreboard'

const CLOCK_EVERY = 64

export type GuideTitles = {
  /** The channels on which the game is shown, each with the title of the first programme that names both teams. */
  showing(game: Game, nowMs: number): Map<string, string>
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
  const places = new Map<string, number>()
  // Programmes of one title are chained: `latest` has each title's last, `earlier` the one before any programme.
  const latest: number[] = []
  const earlier: number[] = []
  const programmes: Programme[] = []
  const channels: number[] = []
  for (const [channel, id] of channelIds.entries()) {
    for (const programme of guide.channels.get(id) ?? []) {
      let place = places.get(programme.title)
      if (place === undefined) {
        place = places.size
        places.set(programme.title, place)
      }
      earlier.push(latest[place] ?? -1)
      latest[place] = programmes.length
      programmes.push(programme)
      channels.push(channel)
      if (slices.isOver()) await slices.next()
    }
  }
  const titles = [...places.keys()]
  const written = joined(titles)
  const lower = joined(titles.map(title => title.toLowerCase()))

  /** The places of titles that hold the team's words, perhaps within others. */
  function holding({ name, shortName, abbreviation }: Team): Set<number> {
    const found = placesOf(abbreviation, written)
    for (const place of placesOf(shortName.toLowerCase(), lower)) found.add(place)
    // A title with the whole name holds the short one too, where that is a part of it.
    if (!word(shortName)(name)) for (const place of placesOf(name.toLowerCase(), lower)) found.add(place)
    return found
  }

  return {
    showing(game, nowMs) {
      const shown = new Map<string, Programme>()
      const away = holding(game.away)
      if (away.size === 0) return new Map()
      const names = namesBoth(game)
      const isOn = isDuring(game, nowMs)
      for (const place of holding(game.home)) {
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

type Joined = { text: string; starts: number[] }

function joined(texts: readonly string[]): Joined {
  const starts: number[] = []
  let length = 0
  for (const text of texts) {
    starts.push(length)
    length += text.length + 1
  }
  return { text: texts.join('\n'), starts }
}

function placesOf(needle: string, { text, starts }: Joined): Set<number> {
  const places = new Set<number>()
  for (let at = text.indexOf(needle); at >= 0; ) {
    const place = placeAt(at, starts)
    places.add(place)
    // Once is enough for a title.
    const next = starts[place + 1]
    at = next === undefined ? -1 : text.indexOf(needle, next)
  }
  return places
}

/** The last text that starts at or before this. */
function placeAt(at: number, starts: readonly number[]): number {
  let low = 0
  let high = starts.length - 1
  while (low < high) {
    const middle = (low + high + 1) >> 1
    if ((starts[middle] ?? 0) <= at) low = middle
    else high = middle - 1
  }
  return low
}
