// What was found, as shelves.

import { airingLabel, type SearchResults } from '../../catalog/searchView'
import type { Playable, SeriesItem } from '../../live/records'
import type { PlayItem } from '../../playback/playItem'
import { type ContentKey, playedKey } from '../keys'
import { type Tile, titleTile } from '../tiles/tile'

export const SEARCH_FIELD_KEY = 'search-field'
/**
 * Names the button for a new search, and is also where focus goes when nothing was found.
 */
export const SEARCH_AGAIN_KEY = 'search-again'

/** What pressing a result does. */
export type Found =
  | { kind: 'play'; item: PlayItem }
  | { kind: 'movie'; item: Playable; adult: boolean }
  | { kind: 'series'; item: SeriesItem; adult: boolean }

/**
 * `found[i]` is what pressing `tiles[i]` does, so both lists must keep the same length and order.
 */
export type SearchShelf = { title: string; variant: 'card' | 'poster'; tiles: Tile[]; found: Found[] }

/** Shelves without a result are left out. */
export function searchShelves({ live, programmes, movies, series }: SearchResults, nowMs: number): SearchShelf[] {
  // The order here is the order on screen, and it also decides which tile firstSearchKey picks.
  // Each pair of lists is mapped from the same source without filtering, which keeps their indexes
  // in step.
  const shelves: SearchShelf[] = [
    {
      title: 'Live TV',
      variant: 'card',
      tiles: live.map(({ item }) => channelTile(playedKey('search-live', item), item.name, item)),
      found: live.map(({ item, adult }) => ({ kind: 'play', item: channelItem(item, adult) })),
    },
    {
      title: 'On TV',
      variant: 'card',
      tiles: programmes.map(({ channel, programme }) => ({
        ...channelTile(programmeKey(channel, programme.startMs), programme.title, channel),
        subtitle: `${channel.name} · ${airingLabel(programme.startMs, programme.endMs, nowMs)}`,
      })),
      found: programmes.map(({ channel, adult }) => ({ kind: 'play', item: channelItem(channel, adult) })),
    },
    {
      title: 'Movies',
      variant: 'poster',
      tiles: movies.map(({ item }) => titleTile(item, playedKey('search-movie', item))),
      found: movies.map(({ item, adult }) => ({ kind: 'movie', item, adult })),
    },
    {
      title: 'Series',
      variant: 'poster',
      tiles: series.map(({ item }) => titleTile(item, `search-series-${item.seriesId}`)),
      found: series.map(({ item, adult }) => ({ kind: 'series', item, adult })),
    },
  ]
  // Only whole shelves are dropped, so tiles and found stay matched in those that remain.
  return shelves.filter(({ tiles }) => tiles.length > 0)
}

const programmeKey = (channel: Playable, startMs: number) => `${playedKey('search-programme', channel)}-${startMs}`

/**
 * Serves both TV shelves: the label is the channel's name on one and the programme's title on the
 * other, which adds its own subtitle.
 */
const channelTile = (key: ContentKey, label: string, { artworkUrl }: Playable): Tile => ({
  key,
  label,
  artworkUrl,
  live: true,
})

/**
 * A missing or empty artwork address or id leaves its property out altogether, instead of setting
 * it to undefined. A programme goes through here too, so pressing it plays its channel.
 */
function channelItem({ name, id, artworkUrl, descriptor }: Playable, adult: boolean): PlayItem {
  return {
    name,
    descriptor,
    kind: 'live',
    adult,
    ...(artworkUrl && { artworkUrl }),
    ...(id && { channelId: id }),
  }
}

/** Where focus goes when the results are there. */
export function firstSearchKey(results: SearchResults): ContentKey {
  // The time only affects the airing labels, never the keys or the order, so 0 does as well as the
  // real time. Without any shelf the chain ends in undefined and the button's key is used.
  return searchShelves(results, 0)[0]?.tiles[0]?.key ?? SEARCH_AGAIN_KEY
}

/**
 * Counts entries, not distinct titles: a channel that matches by name and has two matching
 * programmes counts as three.
 */
export function resultCount({ live, programmes, movies, series }: SearchResults): number {
  return live.length + programmes.length + movies.length + series.length
}

/** The line over the results; nothing while they are still being looked for. */
export function resultLine(query: string, results: SearchResults | null): string {
  // Null and zero differ: an unfinished search gives an empty line, a finished one without matches
  // says so.
  if (!results) return ''
  const count = resultCount(results)
  if (count === 0) return `No results for “${query}”`
  return count === 1 ? '1 result' : `${count} results`
}

/** The line under the field. `count` is null while nothing is known about these words. */
export function hintLine(draft: string, count: number | null, device: string): string {
  // Trimmed for the test and for the quoted words, so spaces alone count as nothing typed.
  const text = draft.trim()
  // Blank text comes before the count, so a number left from other words can't show beside an
  // empty field.
  if (text === '' || count === null) return `Channels, movies and series on ${device}, by name.`
  if (count === 0) return `Nothing matches “${text}” yet.`
  return count === 1 ? '1 match' : `${count} matches`
}
