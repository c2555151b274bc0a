import { createJsonStore } from '../platform/stores/jsonStore'
import type { TextPort } from '../platform/stores/ports'
import { isRecord, isText } from '../platform/stores/shapes'

/** The chosen library ids of each media-server connection. A connection without an entry uses all its libraries. */
export type LibraryChoice = Record<string, string[]>

export function createJsonLibraryChoice(port: TextPort) {
  const { get, load, change } = createJsonStore<LibraryChoice>(port, libraryChoiceOf)
  return {
    get,
    /** Fails when the choice can't be read. Going on without one would bring back what was unticked. */
    load,
    /** null removes the connection's entry. */
    async set(connectionId: string, libraryIds: readonly string[] | null): Promise<void> {
      await change(({ [connectionId]: _, ...others }) =>
        libraryIds === null ? others : { ...others, [connectionId]: [...new Set(libraryIds)] },
      )
    },
  }
}

function libraryChoiceOf(stored: unknown): LibraryChoice {
  if (!isRecord(stored)) return {}
  return Object.fromEntries(
    Object.entries(stored).flatMap(([id, libraries]) =>
      Array.isArray(libraries) ? [[id, libraries.filter(isText)] as const] : [],
    ),
  )
}
