// The catalogue database as the root uses it: once it has failed, catalogues live in memory for the rest of the run.

import { catalogErrorKind } from '../catalog/db/database'
import type { LegacyCatalogFiles } from '../catalog/db/legacyFiles'
import type { CatalogStore } from '../catalog/db/store'
import { type CatalogStoreSession, catalogStoreKey, legacyCatalogKey } from '../catalog/load'
import type { Source } from '../live/records'
import type { Telemetry } from '../telemetry/telemetry'

export type StoredCatalogsPorts = {
  session: CatalogStoreSession
  legacy: LegacyCatalogFiles
  telemetry: Pick<Telemetry, 'note'>
}

export function createStoredCatalogs({ session, legacy, telemetry }: StoredCatalogsPorts) {
  const kindsNoted = new Set<string>()
  return {
    legacy,

    /** null while there is no database to rely on. */
    store: (): Promise<CatalogStore | null> => session.store(),

    failed(error: unknown): void {
      if (session.failed()) telemetry.note('catalog-store: write failed', { kind: catalogErrorKind(error) })
    },

    /** A screen goes on with what it shows. The same kind of failure comes with every step of the focus. */
    readFailed(error: unknown): void {
      const kind = catalogErrorKind(error)
      if (kindsNoted.has(kind)) return
      kindsNoted.add(kind)
      telemetry.note('catalog-store: read failed', { kind })
    },

    /** Removes one source's kept catalogue, or all of them. Never fails: what stays is removed with the next one. */
    async drop(source: Source | null): Promise<void> {
      const key = source && catalogStoreKey(source)
      if (source && !key) return
      try {
        const oldFiles = source && legacyCatalogKey(source)
        await (oldFiles ? legacy.remove(oldFiles) : legacy.removeAll()).catch(ignored)
        // Even after a failed write: a removed household's catalogue must not come back with the next start.
        const store = await session.opened()
        if (!store) return
        const all = async () => new Set([...store.writing(), ...(await store.keys())])
        for (const stored of key ? [key] : await all()) await store.drop(stored)
      } catch {
        // The next removal tries again.
      }
    },
  }
}

export type StoredCatalogs = ReturnType<typeof createStoredCatalogs>

function ignored(): void {}
