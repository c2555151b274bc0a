import { catalogErrorKind } from './database'

export type CatalogDiagnostics = ReturnType<typeof createCatalogDiagnostics>

/** Tells of database failures once a run each: a broken database fails every read, and one report says as much. */
export function createCatalogDiagnostics(telemetry: { note(message: string, facts: { kind: string }): void }) {
  const notedReads = new Set<string>()
  let notedUnavailable = false
  return {
    readFailed(error: unknown): void {
      const kind = catalogErrorKind(error)
      if (notedReads.has(kind)) return
      notedReads.add(kind)
      telemetry.note('catalog-store: read failed', { kind })
    },

    unavailable(error: unknown): void {
      if (notedUnavailable) return
      notedUnavailable = true
      telemetry.note('catalog-store: unavailable', { kind: catalogErrorKind(error) })
    },
  }
}
