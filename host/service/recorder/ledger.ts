// Which recordings are ours. A share holds other people's films too, and what is listed may be deleted by the app's own
// rules: only what stands here is ever listed or touched.

import { parseStorage } from '../../../src/dvr/readers'
import type { DvrRecording, DvrStorage } from '../../../src/dvr/records'
import type { TextPort } from '../../../src/platform/stores/ports'
import { isRecord, isText, listOf } from '../../../src/platform/stores/shapes'

export type Entry = {
  recording: DvrRecording
  storage: DvrStorage
  fileName: string
  /** Of a local folder: where its disk is mounted. With the drive unplugged a folder is empty, and that means nothing. */
  mount?: string | undefined
  /** Whether the file lies with the recorder and has yet to be sent. */
  isUnsent: boolean
  /** Whether the file under this name on the storage is ours. */
  isPlaced: boolean
  /** Whether it has arrived and isn't there now. It may come back with the disk that it lies on. */
  isMissing?: boolean
  /** The series or slot that "Keep latest" counts in. */
  group?: string
}

/** Storages hold logins, so it lies where secrets do. */
export async function openLedger(port: TextPort) {
  const entries = new Map((await storedIn(port)).map(entry => [entry.recording.id, entry]))
  let writing: Promise<void> = Promise.resolve()
  let written = JSON.stringify([...entries.values()])

  const write = (): Promise<void> => {
    // Each takes the entries as they are when its turn comes, so the last one writes all.
    writing = writing
      .catch(() => {})
      .then(async () => {
        const text = JSON.stringify([...entries.values()])
        if (text !== written) await port.write(text)
        written = text
      })
    return writing
  }
  // On a full disk things go on all the same, and the next change writes what is missing.
  const save = (): Promise<void> => write().catch(() => {})

  return {
    all: (): Entry[] => [...entries.values()],
    get: (id: string) => entries.get(id),
    save,
    /** Fails where it can't be written: after a restart nobody would know of the recording. */
    put(entry: Entry): Promise<void> {
      entries.set(entry.recording.id, entry)
      return write()
    },
    async remove(ids: readonly string[]): Promise<void> {
      const gone = ids.filter(id => entries.delete(id))
      if (gone.length > 0) await save()
    },
  }
}

async function storedIn(port: TextPort): Promise<Entry[]> {
  let stored: unknown
  try {
    stored = JSON.parse((await port.read()) || '[]')
  } catch (error) {
    // A damaged list costs the rows and no film. A disk that can't be read just now must not.
    if (error instanceof Error && 'errno' in error) throw error
  }
  return listOf(stored).flatMap(entry => {
    if (!isRecord(entry) || !isRecord(entry.recording) || !isText(entry.fileName)) return []
    const storage = parseStorage(entry.storage)
    return storage && isText(entry.recording.id) ? [{ ...entry, storage } as unknown as Entry] : []
  })
}
