/*
 * Drops one login, everything (null) and the demo source in turn and counts what happens to the
 * files of earlier versions. No database opens here, so `drop` stops right after those files, and
 * its store part never runs.
 */
import { expect, test, vi } from 'vitest'
import type { LegacyCatalogFiles } from '../catalog/db/legacyFiles'
import { legacyCatalogKey } from '../catalog/load'
import type { Source } from '../live/records'
import { createStoredCatalogs } from './storedCatalogs'

const LOGIN: Source = { kind: 'xtream', baseUrl: 'http://tv.example', username: 'anna', password: 'secret' }

test.each([
  { source: LOGIN, removed: [legacyCatalogKey(LOGIN)], all: 0 },
  { source: null, removed: [], all: 1 },
  { source: { kind: 'demo' } as const, removed: [], all: 0 },
])('removing $source.kind takes the files of earlier versions along', async ({ source, removed, all }) => {
  const legacy = { remove: vi.fn(async () => {}), removeAll: vi.fn(async () => {}) }
  const files = { read: async () => null, write: async () => {}, remove: vi.fn(async () => {}) }
  const catalogs = createStoredCatalogs({
    session: { opened: async () => null, store: async () => null, failed: () => false },
    legacy: legacy as unknown as LegacyCatalogFiles,
    files,
    telemetry: { note() {} },
  })
  await catalogs.drop(source)
  expect(legacy.remove.mock.calls.flat()).toEqual(removed)
  expect(legacy.removeAll).toHaveBeenCalledTimes(all)
  // Only a drop of everything clears the old media cache, which takes two removals: 2 calls for
  // null, 0 for either source.
  expect(files.remove).toHaveBeenCalledTimes(all * 2)
})
