// The libraries in memory, for a television without a catalogue database.

import type { MediaCatalog, MediaClient, MediaItem, MediaShelf } from '../records'
import { mediaCatalogFrom } from '../titles/catalog'
import { createMemoryLists } from './lists'
import { type LoadOptions, loadShelves } from './load'

/**
 * `previous` is a whole catalogue here, where `loadShelves` takes its libraries and its continue
 * list apart, so the function below splits it.
 */
export type MemoryLoadOptions = Omit<LoadOptions<MediaItem[]>, 'onShelf' | 'onTitles' | 'previous' | 'continuing'> & {
  previous?: MediaCatalog | null
}

/** Answers the previous catalogue itself when nothing has changed, and its rows when none of them has. */
export async function loadMediaCatalog(client: MediaClient, options: MemoryLoadOptions = {}): Promise<MediaCatalog> {
  const previous = options.previous ?? null
  const load = await loadShelves(client, createMemoryLists(), {
    ...options,
    previous: previous?.libraries,
    continuing: previous?.continue,
  })
  const { servers, unavailable, continuing, failed, kept } = load
  // A shelf whose server isn't in the list goes after all the others, since `findIndex` answers
  // -1, which would otherwise sort it first.
  const placeOf = ({ connectionId }: MediaShelf) => {
    const place = servers.findIndex(({ id }) => id === connectionId)
    return place < 0 ? servers.length : place
  }
  // A server that is off keeps its films on screen, in their place.
  const shelvesOfFailed = previous?.libraries.filter(({ connectionId }) => failed.includes(connectionId)) ?? []
  // With servers A and B, a loaded shelf of B and an old one of a failed A come as B, A and are
  // sorted to A, B. The sort is stable, so shelves of one server keep their order.
  const libraries = [...load.libraries, ...shelvesOfFailed].sort((a, b) => placeOf(a) - placeOf(b))
  const catalog = mediaCatalogFrom({ servers, libraries, unavailable, continuing })
  if (!previous) return catalog

  const hasSameServers = isSameText(servers, previous.servers)
  const hasSameLibraries =
    libraries.length === previous.libraries.length &&
    previous.libraries.every(({ library }, index) => isSameText(library, libraries[index]?.library))
  // A server that is unavailable now or was last time always makes a new catalogue, even if the
  // rest is the same.
  const isUnchanged =
    hasSameServers &&
    hasSameLibraries &&
    unavailable.length + previous.unavailable.length === 0 &&
    previous.libraries.every(shelf => kept.has(shelf)) &&
    isSameText(continuing, previous.continue)
  if (isUnchanged) return previous

  const hasSameRows =
    hasSameServers &&
    hasSameLibraries &&
    previous.libraries.every(({ connectionId, items, recent }, index) => {
      const shelf = libraries[index]
      // Lists are compared by reference: an equal copy counts as changed and gives new rows.
      return shelf?.connectionId === connectionId && shelf.items === items && shelf.recent === recent
    })
  return hasSameRows ? { ...catalog, vod: previous.vod, series: previous.series } : catalog
}

/**
 * Sensitive to the order of keys, and a field set to undefined equals one that is missing.
 */
function isSameText(a: unknown, b: unknown): boolean {
  return JSON.stringify(a) === JSON.stringify(b)
}
