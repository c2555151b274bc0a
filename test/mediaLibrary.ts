// A household's media libraries for tests, by default on one server "s1" behind the connection "c1".

import type { MediaCatalog, MediaItem, MediaShelf } from '../src/media/records'

/**
 * Its id is the `connectionId` that all items and shelves below carry, so they belong together in
 * a catalogue.
 */
export const CONNECTION = { id: 'c1', provider: 'plex', name: 'Den', serverId: 's1' }

/**
 * The length is given in minutes and kept in milliseconds: 90 becomes 5,400,000.
 */
export function film(id: string, minutes: number, more: Partial<MediaItem> = {}): MediaItem {
  return {
    connectionId: 'c1',
    id,
    kind: 'movie',
    title: id,
    contentRating: 'PG-13',
    runtimeMs: minutes * 60_000,
    ...more,
  }
}

export function series(id: string, more: Partial<MediaItem> = {}): MediaItem {
  return { connectionId: 'c1', id, kind: 'series', title: id, contentRating: 'TV-14', ...more }
}

/** Episodes "id-season-number" of seasons with so many each. */
export function episodes(
  seriesId: string,
  seasons: number[],
  minutes: number,
  more: Partial<MediaItem> = {},
): MediaItem[] {
  // Seasons [2, 1] of "show" give "show-1-1", "show-1-2" and "show-2-1". A count of 0 leaves its
  // season out, and the later ones keep their numbers. `more` goes to every episode alike.
  return seasons.flatMap((count, season) =>
    Array.from({ length: count }, (_, index) => ({
      connectionId: 'c1',
      id: `${seriesId}-${season + 1}-${index + 1}`,
      kind: 'episode' as const,
      title: `Part ${index + 1}`,
      runtimeMs: minutes * 60_000,
      seasonNumber: season + 1,
      episodeNumber: index + 1,
      seriesTitle: seriesId,
      seriesId,
      ...more,
    })),
  )
}

/**
 * Passing an episode list makes it a series library, even if that list is empty.
 */
export function libraryOf(items: MediaItem[], episodeList?: MediaItem[]): MediaShelf {
  const kind = episodeList ? ('series' as const) : ('movie' as const)
  const shelf = {
    connectionId: 'c1',
    library: { id: kind, name: kind, kind },
    recent: [],
    items,
    loadedAt: 0,
    checkedAt: 0,
  }
  // A film library has no `episodes` key at all, rather than an undefined one.
  return episodeList ? { ...shelf, episodes: episodeList } : shelf
}

/**
 * `connections` and `servers` stay at one unless `more` replaces them, whatever the libraries say.
 */
export function mediaCatalog(libraries: MediaShelf[], more: Partial<MediaCatalog> = {}): MediaCatalog {
  const rows = { vod: [], series: [], unavailable: [], continue: [] }
  return { ...rows, connections: 1, servers: [CONNECTION], libraries, ...more }
}
