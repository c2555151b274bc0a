// Reads the shelves that go ahead of the provider's categories: the season's, the day's, and those of the largest genres.

import type { Answer } from '../../catalog/answer'
import type { ExtraCategory } from '../../catalog/layers'
import type { Season, SeasonalTitle } from '../../catalog/seasons'
import {
  type BrowseShelf,
  heldShelves,
  viewFunShelves,
  viewGenreShelves,
  viewSeasonalShelves,
} from '../../catalog/shelves'
import type { CatalogView, ItemOf } from '../../catalog/view'
import type { ComposedShelves, LibraryKind } from './library'

export type ShelfWishes = {
  season: Season | null
  /** Titles known to belong to the season. */
  titles: readonly SeasonalTitle[]
  /** The start of the day that the daily shelves are for. */
  day: number
  /** Gives each viewer other daily shelves. */
  variant: string
}

export async function composeShelves(
  view: CatalogView,
  { season, titles, day, variant }: ShelfWishes,
  readFailed: (error: unknown) => void,
): Promise<ComposedShelves> {
  async function read<K extends LibraryKind>(
    kind: K,
    get: (kind: LibraryKind) => Answer<BrowseShelf[]>,
  ): Promise<ExtraCategory<ItemOf<K>>[]> {
    // One sort after the other, with room for the remote between them.
    await new Promise<void>(resolve => setTimeout(resolve, 0))
    try {
      return heldShelves(kind, await get(kind))
    } catch (error) {
      readFailed(error)
      return []
    }
  }
  const both = async (get: (kind: LibraryKind) => Answer<BrowseShelf[]>) => ({
    vod: await read('vod', get),
    series: await read('series', get),
  })
  const date = new Date(day)
  return {
    seasonal: season ? await both(kind => viewSeasonalShelves(view, kind, season, titles)) : { vod: [], series: [] },
    fun: await both(kind => viewFunShelves(view, kind, date, variant)),
    genre: await both(kind => viewGenreShelves(view, kind)),
  }
}
