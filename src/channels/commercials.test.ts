/*
 * Runs the loader against a fake client that writes down each request, so the test can tell a
 * library that was reused from one that was read again. The first load fills an inventory, which
 * then goes in as the cache of later loads whose clients have another stamp, no stamp or no
 * answer. The times 10 and 20 show in `loadedAt` which load an entry came from.
 */
import { expect, test } from 'vitest'
import type { MediaItem, MediaLibrary } from '../media/records'
import { commercialItems, loadCommercialInventory } from './commercials'

/**
 * Without a length the field is left out altogether, as for a video whose length the server
 * doesn't know.
 */
const clip = (id: string, runtimeMs?: number): MediaItem => ({
  connectionId: 'c1',
  id,
  kind: 'movie',
  title: id,
  ...(runtimeMs === undefined ? {} : { runtimeMs }),
})
/**
 * The offset is an index into these pages. They hold both sides of the limit: 180,000 ms is
 * already too long, 179,999 ms still passes.
 */
const pages: MediaItem[][] = [[clip('a', 1000), clip('long', 180_000), clip('unknown')], [clip('b', 179_999)]]
/**
 * Both servers use the same library id, and no connection leads to `s2`, so only the pair of
 * server and library may decide.
 */
const picked = [
  { serverId: 's1', libraryId: 'clips' },
  { serverId: 's2', libraryId: 'clips' },
]

function clientWith(library: Partial<MediaLibrary>, isAway = false) {
  const asked: string[] = []
  return {
    asked,
    // Only the first is both identified and picked. The second has no `serverId`, and nobody
    // picked a library of the third.
    connections: async () => [
      { id: 'c1', provider: 'plex', name: 'Den', serverId: 's1' },
      { id: 'proxy', provider: 'plex', name: 'Far' },
      { id: 'c3', provider: 'plex', name: 'Attic', serverId: 's3' },
    ],
    libraries: async (connectionId: string): Promise<MediaLibrary[]> => {
      asked.push(connectionId)
      // The request is noted before it fails.
      if (isAway) throw new Error('away')
      return [
        { id: 'films', name: 'Films', kind: 'movie' },
        { id: 'clips', name: 'Clips', kind: 'other', ...library },
      ]
    },
    items: async (_: string, libraryId: string, offset = 0) => {
      asked.push(`${libraryId} ${offset}`)
      return { items: pages[offset] ?? [], nextOffset: offset + 1 < pages.length ? offset + 1 : null }
    },
  }
}

test('a library is read for its short videos, and again only when it may have changed', async () => {
  const client = clientWith({ stamp: '1' })
  const first = await loadCommercialInventory(client, picked, null, 10)
  expect(commercialItems(first).map(({ id }) => id)).toEqual(['a', 'b'])
  expect(client.asked).toEqual(['c1', 'clips 0', 'clips 1'])

  // The new name arrives although the items stay as they were at 10. Only the list of libraries
  // was asked for, no page.
  const unchanged = clientWith({ stamp: '1', name: 'Ads' })
  const [library] = (await loadCommercialInventory(unchanged, picked, first, 20)).libraries
  expect(library).toMatchObject({ loadedAt: 10, library: { name: 'Ads' } })
  expect(unchanged.asked).toEqual(['c1'])

  // A changed stamp and a missing one both lead to a new read.
  for (const stamp of ['2', undefined]) {
    const [again] = (await loadCommercialInventory(clientWith({ stamp }), picked, first, 20)).libraries
    expect(again?.loadedAt).toBe(20)
  }
  expect(await loadCommercialInventory(clientWith({}, true), picked, first, 20)).toEqual(first)
  // With nothing picked, the cached library goes too, even while its server is away.
  expect((await loadCommercialInventory(clientWith({}, true), [], first, 20)).libraries).toEqual([])
})
