// The short videos of the libraries that the viewer picked for the breaks.

import type { MediaClient, MediaItem } from '../media/records'
import type { Commercial, CommercialInventory, CommercialLibrary } from './inventory'
import type { Lineup } from './lineup'

/**
 * Only the three calls used here, so a test can pass a small fake.
 */
type Client = Pick<MediaClient, 'connections' | 'libraries' | 'items'>

/**
 * The limit itself is too long: a video of 179,999 ms is taken, one of 180,000 ms is not.
 */
const LONGEST_MS = 3 * 60_000
/** Reading a library stops once it gave so many. */
const ENOUGH = 20_000

/** A library that says it is unchanged is not read again, and a server that doesn't answer keeps what was read before. */
export async function loadCommercialInventory(
  client: Client,
  picked: Lineup['commercialLibraries'],
  cached: CommercialInventory | null,
  nowMs: number,
): Promise<CommercialInventory> {
  // This stands outside the `try`, so a failure here rejects the whole load instead of falling
  // back on the cache.
  const connections = await client.connections()
  const libraries = await Promise.all(
    connections.map(async ({ id: connectionId, serverId }) => {
      // Library ids are compared within one server, as two servers may use the same id.
      const ids = picked.filter(each => each.serverId === serverId).map(({ libraryId }) => libraryId)
      if (!serverId || ids.length === 0) return []
      // What to fall back on, limited to libraries that are still picked, so that a failing server
      // can't bring back one that was dropped.
      const known = cached?.libraries.filter(each => each.serverId === serverId && ids.includes(each.library.id)) ?? []
      try {
        const listed = (await client.libraries(connectionId)).filter(({ id }) => ids.includes(id))
        // The `await` matters: without it a failed read would reject after the `try` was left, and
        // the `catch` would miss it.
        return await Promise.all(
          listed.map(async (library): Promise<CommercialLibrary> => {
            const before = known.find(each => each.library.id === library.id)
            // Two missing stamps are equal too, but say nothing about change, so a library without
            // a stamp is read each time.
            if (before && library.stamp !== undefined && library.stamp === before.library.stamp) {
              // Items and `loadedAt` stay, while the connection and the library's own details,
              // such as its name, are taken fresh.
              return { ...before, connectionId, library }
            }
            const items = await commercialsOf(client, connectionId, library.id)
            return { serverId, connectionId, library, items, loadedAt: nowMs }
          }),
        )
      } catch {
        // One failed read gives up the server's whole new result, and its cached libraries stand
        // in. Other servers are unaffected.
        return known
      }
    }),
  )
  return { libraries: libraries.flat() }
}

async function commercialsOf(client: Client, connectionId: string, libraryId: string): Promise<Commercial[]> {
  const found: Commercial[] = []
  let offset: number | null = 0
  // The count is of videos kept, not of items looked at, and is checked between pages, so the last
  // page may carry it past the limit.
  while (offset !== null && found.length < ENOUGH) {
    const page = await client.items(connectionId, libraryId, offset)
    // An empty page ends the read even if it names a next offset, which could otherwise go on
    // forever.
    if (page.items.length === 0) break
    found.push(...page.items.flatMap(commercialOf))
    offset = page.nextOffset
  }
  return found
}

/**
 * A missing length becomes 0 and fails the first test. The result is a list of one or none, so
 * that `flatMap` filters and converts in one pass.
 */
function commercialOf({ connectionId, id, kind, title, runtimeMs = 0 }: MediaItem): Commercial[] {
  return runtimeMs > 0 && runtimeMs < LONGEST_MS ? [{ connectionId, id, kind, title, runtimeMs }] : []
}

export function commercialItems({ libraries }: CommercialInventory): Commercial[] {
  return libraries.flatMap(({ items }) => items)
}
