import { nativeModules } from '../../platform/native'
import { type SqlDatabase, sqlDatabaseOver } from './database'
import type { CatalogDiagnostics } from './diagnostics'
import { type CatalogStore, createCatalogStore } from './store'

/** null on a host without a database. */
export function openCatalogDatabase(): SqlDatabase | null {
  const native = nativeModules.CatalogDatabaseModule
  return native ? sqlDatabaseOver(native) : null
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
