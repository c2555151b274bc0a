// The catalogues and media lists of the household, in the TV's database.

import type { CatalogKind } from '../../live/records'
import { type ReadTurns, TIMER_TURNS } from '../../platform/ports/readTurns'
import type { SqlDatabase } from './database'
import { leftWithout } from './left'
import { createMediaShelfStore } from './mediaLists'
import { createReads } from './reads'
import { type GenerationRef, prepared, type StoreDatabase } from './schema'
import { createShelfQueries } from './shelfQueries'
import { createTitleIndex } from './titleIndex'
import { createWriters } from './writer'

export type CatalogStore = ReturnType<typeof createCatalogStore>

/** After a read, more are expected for so long. */
const LOOKING_MS = 60_000

/** Touches the database with the first operation, and not before. */
export function createCatalogStore(db: SqlDatabase, turns: ReadTurns = TIMER_TURNS) {
  const tables = prepared(db)
  const titleIndex = createTitleIndex(tables)
  let readMs = Number.NEGATIVE_INFINITY
  const screens: StoreDatabase = {
    ...tables,
    rows(sql, params) {
      readMs = turns.now()
      return tables.rows(sql, params)
    },
  }
  return {
    ...createWriters(tables, titleIndex, turns, () => turns.now() - readMs < LOOKING_MS),
    ...createReads(screens, titleIndex),
    ...createShelfQueries(screens, titleIndex),
    leftWithout: async (ref: GenerationRef, kind: CatalogKind, without: readonly number[]) =>
      leftWithout(screens, await titleIndex.withIds(ref), kind, without),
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
