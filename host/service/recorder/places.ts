// Where recordings lie, and where those go that have yet to be sent. The household may choose another storage at any time, or
// the same one under a new address, so both are asked anew whenever they are needed.

import { stat } from 'node:fs/promises'
import { dirname } from 'node:path'
import { parseDvrSettings } from '../../../src/dvr/readers'
import type { DvrStorage } from '../../../src/dvr/records'
import { parsedJson } from '../../../src/live/parsedJson'
import type { TextPort } from '../../../src/platform/stores/ports'
import { StorageFailure } from './failures'
import type { Entry } from './ledger'
import { openTarget } from './targets/openTarget'
import { isSamePlace, type Space, type Target } from './targets/target'

export type Places = ReturnType<typeof createPlaces>

export function createPlaces(settings: Pick<TextPort, 'read'>, entries: () => readonly Entry[]) {
  const targets = new Map<string, Target>()

  async function chosen(): Promise<DvrStorage | null> {
    const text = await settings.read().catch(() => null)
    return parseDvrSettings(parsedJson(text ?? '')).storage
  }

  function at(storage: DvrStorage): Target {
    const key = JSON.stringify(storage)
    const target = targets.get(key) ?? openTarget(storage)
    targets.set(key, target)
    return target
  }

  /**
   * Whether a folder's drive is missing. Its mount point may be left, on the computer's own disk: what is written there is
   * hidden as soon as the drive is back.
   */
  async function isUnplugged(storage: DvrStorage): Promise<boolean> {
    if (storage.kind !== 'local') return false
    const mount = await mountOf(storage.path).catch(() => '')
    return entries().some(entry => isSamePlace(entry.storage, storage) && (entry.mount ?? '').length > mount.length)
  }

  return {
    at,
    isUnplugged,

    async check(storage: DvrStorage): Promise<Space> {
      if (await isUnplugged(storage)) throw new StorageFailure('unmounted')
      return at(storage).check()
    },

    async isChosen(storage: DvrStorage): Promise<boolean> {
      const own = await chosen()
      return own !== null && isSamePlace(own, storage)
    },

    /** Whether the household has chosen another place, or another login, since a recording was last sent. */
    async hasChanged({ storage }: Entry): Promise<boolean> {
      const own = await chosen()
      return own !== null && at(own) !== at(storage)
    },

    /** Where a recording that has yet to arrive goes now. */
    async destinationOf(entry: Entry): Promise<Target> {
      const storage = (await chosen()) ?? entry.storage
      if (await isUnplugged(storage)) throw new StorageFailure('unmounted')
      if (entry.isPlaced && !isSamePlace(storage, entry.storage)) {
        const cleared = at(entry.storage).remove(entry.fileName)
        // A server that can't be reached may be the chosen one under its old address. Names hold a part of the recording's id,
        // so a file of this name is ours there, too.
        entry.isPlaced = await cleared.then(
          () => false,
          () => true,
        )
      }
      entry.storage = storage
      return at(storage)
    },

    /**
     * Notes which recordings lie at a storage, and answers whether that is news. One that was elsewhere belongs here if its
     * file does. Somebody may have tidied up the folder, or its disk isn't mounted for a moment: nobody can tell, so no entry
     * is given up. A server that can't be reached says nothing about either.
     */
    async look(storage: DvrStorage, entries: readonly Entry[]): Promise<boolean> {
      if (entries.length === 0) return false
      const files = await at(storage).files(entries.map(({ fileName }) => fileName))
      const mount = storage.kind === 'local' ? await mountOf(storage.path) : undefined
      const changed = entries.filter(entry => {
        const bytes = files.get(entry.fileName)
        if (!isSamePlace(entry.storage, storage)) return bytes !== undefined && isWhole(entry, bytes)
        return bytes === undefined ? !entry.isMissing : entry.isMissing || entry.mount !== mount
      })
      for (const entry of changed) {
        entry.storage = storage
        entry.isMissing = !files.has(entry.fileName)
        if (!entry.isMissing) entry.mount = mount
      }
      return changed.length > 0
    },

    close(): void {
      for (const target of targets.values()) target.close?.()
    },
  }
}

/** The folder at which the disk that holds a folder is mounted. */
export async function mountOf(folder: string): Promise<string> {
  const parent = dirname(folder)
  const isMount = parent === folder || (await stat(parent)).dev !== (await stat(folder)).dev
  return isMount ? folder : mountOf(parent)
}

/** A server that was given up while it was off may still hold a part of what has arrived elsewhere. */
function isWhole({ recording }: Entry, bytes: number): boolean {
  // After a power cut nobody knows yet how long it is.
  return recording.endedAtMs === undefined || recording.bytes === bytes
}
