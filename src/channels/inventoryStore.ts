import { createEnvelopeStore } from '../platform/stores/envelope'
import type { KeyedTextPort } from '../platform/stores/ports'
import { isOneOf, isRecord, isText } from '../platform/stores/shapes'
import type { Commercial, CommercialInventory, CommercialLibrary } from './inventory'

export type CommercialInventoryCache = ReturnType<typeof createJsonCommercialInventoryCache>

/** Spares the media servers a reading of all their short videos at every start. */
export function createJsonCommercialInventoryCache(files: KeyedTextPort) {
  const { get, set } = createEnvelopeStore<CommercialInventory>(files, 'commercial-inventory', 'inventory', stored => {
    const libraries = isRecord(stored) ? stored.libraries : undefined
    return Array.isArray(libraries) && libraries.every(isLibrary) ? { libraries } : null
  })
  return { read: get, write: (inventory: CommercialInventory) => set(inventory) }
}

function isLibrary(value: unknown): value is CommercialLibrary {
  return (
    isRecord(value) &&
    isText(value.serverId) &&
    isText(value.connectionId) &&
    isRecord(value.library) &&
    isText(value.library.id) &&
    isText(value.library.name) &&
    isOneOf(['movie', 'series', 'other'], value.library.kind) &&
    typeof value.loadedAt === 'number' &&
    Array.isArray(value.items) &&
    value.items.every(isCommercial)
  )
}

function isCommercial(value: unknown): value is Commercial {
  return (
    isRecord(value) &&
    isText(value.connectionId) &&
    isText(value.id) &&
    isText(value.kind) &&
    isText(value.title) &&
    typeof value.runtimeMs === 'number'
  )
}
