// The one way in which screens and services read the current source's catalogue. Callers never ask whether it stands
// in memory, in the database, or under layers that hide and add categories.

import type { Catalog, CatalogKind, Playable, SeriesItem } from '../live/records'
import type { Answer } from './answer'
import type { SearchHit } from './search'
import type { Season, SeasonalTitle } from './seasons'
import type { CatalogItem } from './titles'

/** What a catalogue lists under each kind. */
export type ItemOf<Kind extends CatalogKind> = { live: Playable; vod: Playable; series: SeriesItem }[Kind]

export type CategorySummary = {
  name: string
  /** How many items it lists. */
  size: number
  adult?: true
  /** A season's id. */
  holiday?: string
}

/** One place where a title stands: the category's index in the view, and the item's place in the category. */
export type Listing<Item = CatalogItem> = { category: number; position: number; item: Item }

/** A listing with the reference or title id that found it. */
export type KeyedListing<Item = CatalogItem> = Listing<Item> & { key: string }

export type RefTitle<Item = CatalogItem> = {
  ref: string
  item: Item
  /** Listed in some category that is not adult. */
  plain: boolean
}

export type RefChannel = {
  ref: string
  item: Playable
  adult: boolean
  plain: boolean
  /** Sorts channels in catalogue order. The numbers mean nothing outside their view. */
  order: number
}

export type GuideChannel = { id: string; guideId: string }

/** `plainOnly` leaves out what stands only in adult categories. */
export type ViewOptions = { plainOnly?: boolean }

export type SearchOptions = { adultUnlocked: boolean; limit: number }

export type GameQuery = {
  /** Channels whose guide shows the game. */
  refs: readonly string[]
  /** Lower-case words of the away and of the home team. */
  names: readonly [readonly string[], readonly string[]]
  networks: readonly string[]
}

/** Which titles a shelf wants. An empty query wants every title. */
export type ShelfQuery =
  | { genre: number }
  | { years: readonly [first: number, last: number] }
  | { maxMinutes: number }
  | { all?: true }
  /** With `horror`: the horror titles that the season's own shelf does not hold. */
  | { season: Season; known: readonly SeasonalTitle[]; horror?: boolean }

/** `refs` are numbers that only the view they came from resolves; `years` are in the same order. */
export type ShelfSelection = { refs: number[]; years: (number | null)[] }

export type CatalogView = {
  /** Names this view's content: pages read under another version may be stale. */
  readonly version: string
  /** Keeps what the view reads, however many refreshes come, until the answered function is called. */
  keep?(): () => void
  /** Known at once, and the same list on every call. */
  categories(kind: CatalogKind): CategorySummary[]
  /** Distinct titles. */
  count(kind: CatalogKind, options?: ViewOptions): Answer<number>
  page<K extends CatalogKind>(kind: K, category: number, offset: number, limit: number): Answer<ItemOf<K>[]>
  title<K extends CatalogKind>(kind: K, id: string): Answer<ItemOf<K> | null>
  search<K extends CatalogKind>(kind: K, text: string, options: SearchOptions): Answer<SearchHit<ItemOf<K>>[]>
  /** The channel `step` places on, around the ends, within a category or among all channels. */
  neighbours(
    kind: CatalogKind,
    url: string,
    step: number,
    category?: number,
    options?: ViewOptions,
  ): Answer<Playable | null>
  guideIds(options?: ViewOptions): Answer<string[]>
  guideChannels(options?: ViewOptions): Answer<GuideChannel[]>
  titlesByRef<K extends CatalogKind>(kind: K, refs: readonly string[]): Answer<RefTitle<ItemOf<K>>[]>
  /** The category of the title's first listing. */
  findCategory(kind: CatalogKind, id: string): Answer<number | null>
  listings<K extends CatalogKind>(kind: K, id: string): Answer<Listing<ItemOf<K>>[]>
  seriesByName(name: string): Answer<SeriesItem | null>
  channelsByRef(refs: readonly string[], options?: ViewOptions): Answer<RefChannel[]>
  firstListings<K extends CatalogKind>(
    kind: K,
    by: 'ref' | 'id',
    keys: readonly string[],
    options: ViewOptions,
  ): Answer<KeyedListing<ItemOf<K>>[]>
  listingsByRef<K extends CatalogKind>(kind: K, ref: string): Answer<Listing<ItemOf<K>>[]>
  /** Every place of many titles at once. Those of each title are in catalogue order. */
  allListings<K extends CatalogKind>(
    kind: K,
    by: 'ref' | 'id',
    keys: readonly string[],
  ): Answer<KeyedListing<ItemOf<K>>[]>
  /** Every place of the channels that may carry a game. */
  gameListings(query: GameQuery): Answer<Listing<Playable>[]>
  /** Shelves hold titles with a listing outside adult categories, and no others. */
  shelfCounts(kind: CatalogKind, queries: readonly ShelfQuery[]): Answer<number[]>
  shelfTitles(kind: CatalogKind, query: ShelfQuery): Answer<ShelfSelection>
  shelfItems<K extends CatalogKind>(kind: K, refs: readonly number[]): Answer<(ItemOf<K> | null)[]>
  shelfRefs(kind: CatalogKind, id: string): Answer<number[]>
  /** Only on views whose whole catalogue is in memory. */
  heldCategories?<K extends CatalogKind>(kind: K): Catalog[K]
  /** Only on views over the database: what some reads answer without the titles that stand in these categories alone. */
  without?(gone: Record<CatalogKind, readonly number[]>): Pick<CatalogView, 'search' | 'shelfCounts' | 'shelfTitles'>
}

let viewsMade = 0

/** Raised for every view of the run, whatever its kind, so that no two views share a version. */
export function nextViewNumber(): number {
  viewsMade += 1
  return viewsMade
}
