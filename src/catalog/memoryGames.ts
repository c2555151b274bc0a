// Which channels of a catalogue in memory may carry a game. The names are prepared once and searched as one text, since
// forty games ask one after the other. All of it gives way to the remote.

import { channelMatchFacts } from '../live/channelName'
import { createJoinedText } from '../live/joinedText'
import type { Category, Playable } from '../live/records'
import { createSlices } from '../live/slices'
import { type ReadTurns, TIMER_TURNS } from '../platform/ports/readTurns'
import { createWideMap, type WideMap } from '../platform/wideMap'
import { once } from './once'
import type { GameQuery, Listing } from './view'

export function createMemoryGames(live: readonly Category<Playable>[], turns: ReadTurns = TIMER_TURNS) {
  const slices = createSlices(turns)
  const prepared = once(async () => {
    const steps = createSlices(turns, 64)
    const rows: Listing<Playable>[] = []
    const names = createJoinedText(slices)
    const byId = createWideMap<number[]>()
    const byUrl = createWideMap<number[]>()
    for (const [category, { adult, items }] of live.entries()) {
      if (adult) continue
      for (const [position, item] of items.entries()) {
        const place = rows.length
        rows.push({ category, position, item })
        names.add(item.name.toLowerCase())
        if (item.id !== undefined) addTo(byId, item.id, place)
        addTo(byUrl, item.descriptor.url, place)
        if (steps.isOver()) await steps.next()
      }
    }
    return { rows, names, byId, byUrl }
  })

  return async ({ refs, names: [away, home], networks }: GameQuery): Promise<Listing<Playable>[]> => {
    const { rows, names, byId, byUrl } = await prepared()
    const found = new Set(refs.flatMap(id => byId.get(id) ?? []))
    const ofHome = await names.placesOf(home)
    if (ofHome.size > 0) for (const place of await names.placesOf(away)) if (ofHome.has(place)) found.add(place)
    // A quality mark may stand between the words of a network's name.
    const words = networks.map(network => network.split(' '))
    for (const place of await names.placesOf(words.map(([first = '']) => first))) {
      if (slices.isOver()) await slices.next()
      const name = rows[place]?.item.name ?? ''
      const lower = name.toLowerCase()
      if (!words.some(own => own.every(word => lower.includes(word)))) continue
      const { core, station } = channelMatchFacts(name)
      if ((core !== null && networks.includes(core)) || (station !== null && networks.includes(station)))
        found.add(place)
    }
    // Every place of a channel, in the catalogue's order.
    const urls = new Set<string>()
    for (const place of found) {
      const url = rows[place]?.item.descriptor.url
      if (url !== undefined) urls.add(url)
      if (slices.isOver()) await slices.next()
    }
    const places: number[] = []
    for (const url of urls) {
      places.push(...(byUrl.get(url) ?? []))
      if (slices.isOver()) await slices.next()
    }
    // Sorting can't be cut, so that it begins a slice.
    await slices.next()
    return places.sort((a, b) => a - b).flatMap(place => rows[place] ?? [])
  }
}

function addTo(places: WideMap<number[]>, key: string, place: number): void {
  const known = places.get(key)
  if (known) known.push(place)
  else places.set(key, [place])
}
