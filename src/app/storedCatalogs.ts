// The catalogue database as the root uses it: once it has failed, catalogues live in memory for the rest of the run.

import { catalogErrorKind } from '../catalog/db/database'
import type { LegacyCatalogFiles, LegacyFilePort } from '../catalog/db/legacyFiles'
import type { CatalogStore } from '../catalog/db/store'
import { type CatalogStoreSession, cachedCatalogView, catalogStoreKey, legacyCatalogKey } from '../catalog/load'
import type { Source } from '../live/records'
import type { MediaStoreError } from '../media/errors'
import { removeLegacyMediaCache } from '../media/stored/legacyCache'
import { dropMedia } from '../media/stored/load'
import type { Telemetry } from '../telemetry/telemetry'

export type StoredCatalogsPorts = {
  session: CatalogStoreSession
  legacy: LegacyCatalogFiles
  files: LegacyFilePort
  telemetry: Pick<Telemetry, 'note'>
}

export function createStoredCatalogs({ session, legacy, files, telemetry }: StoredCatalogsPorts) {
  const kindsNoted = new Set<string>()
  let hasMediaFailed = false
  const removeOldMedia = () => removeLegacyMediaCache(files).catch(ignored)

  function failed(error: unknown): void {
    if (session.failed()) telemetry.note('catalog-store: write failed', { kind: catalogErrorKind(error) })
  }

  return {
    files,
    removeOldMedia,

    /** null while there is no database to rely on. */
    store: (): Promise<CatalogStore | null> => session.store(),

    failed,

    /** What was stored of a source, or null. */
    async kept(source: Source) {
      const database = await session.store()
      if (!database) {
        await legacy.removeAll().catch(ignored)
        return null
      }
      try {
        return await cachedCatalogView(database, source, legacy)
      } catch (error) {
        failed(error)
        return null
      }
    },

    /** null also once the database has failed the media libraries, which are then kept in memory. */
    mediaStore: async (): Promise<CatalogStore | null> => (hasMediaFailed ? null : session.store()),

    mediaFailed({ reason }: MediaStoreError): void {
      if (!hasMediaFailed) telemetry.note('catalog-store: media write failed', { kind: catalogErrorKind(reason) })
      hasMediaFailed = true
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
        // Even after a failed write: a removed household's catalogue must not come back with the next start.
        const store = await session.opened()
        // First, since the next household may load its own soon.
        if (!source && store) await dropMedia(store).catch(ignored)
        if (!source) await removeOldMedia()
        const oldFiles = source && legacyCatalogKey(source)
        await (oldFiles ? legacy.remove(oldFiles) : legacy.removeAll()).catch(ignored)
        if (!store) return
        if (key) return await store.drop(key)
        // The media rows have gone with the media. To drop them here would cut off a write of the next household's.
        const writing = store.writing().filter(stored => !stored.startsWith('media:'))
        for (const stored of new Set([...writing, ...(await store.keys())])) await store.drop(stored)
      } catch {
        // The next removal tries again.
      }
    },
  }
}

export type StoredCatalogs = ReturnType<typeof createStoredCatalogs>

function ignored(): void {}
