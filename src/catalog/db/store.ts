// The catalogues and media lists of the household, in the TV's database.

import { type ReadTurns, TIMER_TURNS } from '../../live/records'
import { openCatalogDatabase, type SqlDatabase } from './database'
import type { CatalogDiagnostics } from './diagnostics'
import { createMediaShelfStore } from './mediaLists'
import { createReads } from './reads'
import { prepared } from './schema'
import { createShelfQueries } from './shelfQueries'
import { createTitleIndex } from './titleIndex'
import { createWriters } from './writer'

export type CatalogStore = ReturnType<typeof createCatalogStore>

/** Touches the database with the first operation, and not before. */
export function createCatalogStore(db: SqlDatabase, turns: ReadTurns = TIMER_TURNS) {
  const tables = prepared(db)
  const titleIndex = createTitleIndex(tables)
  return {
    ...createWriters(tables, titleIndex, turns),
    ...createReads(tables, titleIndex),
    ...createShelfQueries(tables, titleIndex),
    titleIdsBuilt: titleIndex.titleIdsBuilt,
    media: createMediaShelfStore(tables),

    /** The sources that show a catalogue. What the media side keeps under a key of its own is none. */
    async keys(): Promise<string[]> {
      const rows = await tables.rows(
        "SELECT key FROM sources JOIN catalogs USING (source) WHERE key NOT LIKE 'media:%' ORDER BY source",
      )
      return rows.map(({ key }) => String(key))
    },
  }
}

/** null where there is no database, or none that answers: catalogues then live in memory. */
export async function openCatalogStore(
  diagnostics: Pick<CatalogDiagnostics, 'unavailable'>,
  db: SqlDatabase | null = openCatalogDatabase(),
): Promise<CatalogStore | null> {
  if (!db) return null
  const store = createCatalogStore(db)
  try {
    await store.keys()
    return store
  } catch (error) {
    diagnostics.unavailable(error)
    return null
  }
}
