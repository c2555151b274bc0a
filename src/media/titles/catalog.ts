// The media libraries as rows of titles: for each library what was added lately, and all of it.

import type { Playable, SeriesItem } from '../../live/records'
import type { ContinueItem, MediaCatalog, MediaConnection, MediaItem, MediaItemKind, MediaShelf } from '../records'
import { playable, seriesItem } from './catalogRecords'

/** One row: which list of which shelf it shows. */
export type ShelfRow = {
  kind: 'vod' | 'series'
  name: string
  /** The shelf's index. */
  library: number
  list: 'recent' | 'items'
}

/** What a row of a kind lists. Libraries hold strays of the other kind. */
export const ITEM_KIND_OF_ROW = { vod: 'movie', series: 'series' } as const satisfies Record<string, MediaItemKind>

const RECENTLY_ADDED = 'Recently added'
const MOST_RECENT = 20

export function mediaRows(
  connections: readonly MediaConnection[],
  shelves: readonly Pick<MediaShelf<unknown>, 'connectionId' | 'library'>[],
): ShelfRow[] {
  return shelves.flatMap(({ connectionId, library }, index) => {
    if (library.kind === 'other') return []
    const server = connections.find(({ id }) => id === connectionId)?.name ?? connectionId
    const label = connections.length > 1 ? `${library.name} · ${server}` : library.name
    const isOnlyOne = shelves.filter(shelf => shelf.library.kind === library.kind).length === 1
    const row = { kind: library.kind === 'movie' ? ('vod' as const) : ('series' as const), library: index }
    return [
      { ...row, name: isOnlyOne ? RECENTLY_ADDED : `${RECENTLY_ADDED} · ${label}`, list: 'recent' },
      { ...row, name: label, list: 'items' },
    ]
  })
}

export type MediaCatalogParts = {
  servers: MediaConnection[]
  libraries: MediaShelf[]
  unavailable?: MediaCatalog['unavailable']
  continuing: ContinueItem[]
}

export function mediaCatalogFrom({
  servers,
  libraries,
  unavailable = [],
  continuing,
}: MediaCatalogParts): MediaCatalog {
  const catalog: MediaCatalog = {
    vod: [],
    series: [],
    connections: servers.length,
    servers,
    unavailable,
    continue: continuing,
    libraries,
  }
  for (const { kind, name, library, list } of mediaRows(servers, libraries)) {
    const titles = (libraries[library]?.[list] ?? []).filter(item => item.kind === ITEM_KIND_OF_ROW[kind])
    // A library stays in view while it is empty; an empty "Recently added" says nothing.
    if (list === 'recent' && titles.length === 0) continue
    if (kind === 'vod') catalog.vod.push({ name, items: titles.map(playable) })
    else catalog.series.push({ name, items: titles.map(seriesItem) })
  }
  return catalog
}

/** The newest titles of all libraries together. */
export function recentlyAdded({
  libraries,
}: {
  libraries: readonly Pick<MediaShelf<unknown>, 'library' | 'recent'>[]
}): { movies: Playable[]; series: SeriesItem[] } {
  const newestOf = (kind: 'movie' | 'series') =>
    newest(
      libraries
        .filter(({ library }) => library.kind === kind)
        .map(({ recent }) => recent.filter(item => item.kind === kind)),
    )
  return { movies: newestOf('movie').map(playable), series: newestOf('series').map(seriesItem) }
}

function newest(lists: readonly (readonly MediaItem[])[]): MediaItem[] {
  const dated = lists
    .flat()
    .filter(item => item.addedAt !== undefined)
    .sort((a, b) => (b.addedAt ?? 0) - (a.addedAt ?? 0))
  // Without dates nothing says which library's are newer, so they take turns.
  const undated = lists.map(list => list.filter(item => item.addedAt === undefined))
  const inTurns = Array.from({ length: MOST_RECENT }, (_, turn) => undated.flatMap(list => list[turn] ?? [])).flat()
  return [...dated, ...inTurns].slice(0, MOST_RECENT)
}

/** Every film, series and episode that a channel can be made from. */
export function catalogItems({ libraries }: Pick<MediaCatalog, 'libraries'>): MediaItem[] {
  return libraries.flatMap(({ items, episodes = [] }) => [...items, ...episodes])
}

/** Whether every series library has said which episodes it holds. */
export function episodesLoaded({ libraries }: Pick<MediaCatalog<unknown>, 'libraries'>): boolean {
  return libraries.every(({ library, episodes }) => library.kind !== 'series' || episodes !== undefined)
}
