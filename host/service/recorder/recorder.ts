// The television's recorder as the app calls it: all records cross as JSON text.

import { mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import type { DvrEvent, FoundDevice } from '../../../src/dvr/records'
import type { NativeDvrModule } from '../../../src/platform/native'
import type { KeyedTextPort } from '../../../src/platform/stores/ports'
import type { Page } from '../calls'
import type { Answer, Outgoing } from '../outgoing'
import { createFolder, listFolders, listShares } from './browsing'
import { storageFailure } from './failures'
import { answerRecording, isRecording } from './playing'
import { recordAlone } from './recordAlone'
import { openRecordings, type RecorderPatience } from './recordings'
import { scanNetwork } from './scan'

export type RecorderOptions = {
  /** Found instead of looking round the household's network. */
  devices?: FoundDevice[]
  patience?: RecorderPatience
  /** How long no television has been on before timers are looked after here. */
  aloneAfterMs?: number
}

const ALONE_AFTER_MS = 30_000

export async function openRecorder(folder: string, secrets: KeyedTextPort, options: RecorderOptions = {}) {
  const { devices, patience, aloneAfterMs = ALONE_AFTER_MS } = options
  const pages = new Set<Page>()
  const listeners = new Set<(event: DvrEvent) => void>()
  const emit = (event: DvrEvent) => {
    for (const page of pages) tell(page, event)
    for (const listener of [...listeners]) listener(event)
  }
  const recordings = await openRecordings({ folder: join(folder, 'unsent'), secrets, emit, patience })

  const alone = recordAlone(secrets, recordings, {
    emit,
    subscribe(listener) {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
  })
  let leaving = setTimeout(alone.start, aloneAfterMs).unref()

  const module: Required<NativeDvrModule> = {
    async startRecording(request) {
      await recordings.start(JSON.parse(request))
      return '{}'
    },
    stopRecording: id => recordings.stop(id),
    listRecordings: async storage => JSON.stringify(await recordings.list(JSON.parse(storage))),
    deleteRecording: (_storage, recording) => recordings.remove(JSON.parse(recording).id),
    deletedRecordings: async urls => JSON.stringify(recordings.deletedAmong(JSON.parse(urls))),
    recordingsAmong: async urls => JSON.stringify((JSON.parse(urls) as string[]).filter(isRecording)),
    // The timers stand in the secret store, where the television reads them too.
    syncSchedules: () => recordings.followTimers(),

    async testStorage(storage) {
      const answer = await recordings.check(JSON.parse(storage)).then(
        space => ({ ok: true, ...space }),
        error => ({ ok: false, freeBytes: null, totalBytes: null, message: storageFailure(error).message }),
      )
      return JSON.stringify(answer)
    },
    defaultDirectory: ownDisk,
    scanNetwork: async () => JSON.stringify(devices ?? (await scanNetwork(await ownDisk()))),
    listShares: async (...login) => JSON.stringify(await listShares(...login)),
    listFolders: async (...place) => JSON.stringify(await listFolders(...place)),
    createFolder: async (...place) => JSON.stringify(await createFolder(...place)),
  }

  async function ownDisk(): Promise<string> {
    const path = join(folder, 'recordings')
    await mkdir(path, { recursive: true })
    return path
  }

  return {
    serve(page: Page): Required<NativeDvrModule> {
      // From here on the app decides alone. What it reads next is what was written last.
      clearTimeout(leaving)
      alone.stop()
      pages.add(page)
      page.gone.addEventListener('abort', () => {
        pages.delete(page)
        if (pages.size === 0) leaving = setTimeout(alone.start, aloneAfterMs).unref()
      })
      // It may have missed what happened while its line was down.
      tell(page, { kind: 'reconnected' })
      // All televisions go by the same lists, and the others don't know yet that one was changed.
      const tellOthers = () => {
        for (const other of pages) {
          if (other !== page) tell(other, { kind: 'reconnected' })
        }
      }
      return {
        ...module,
        syncSchedules(...timers) {
          tellOthers()
          return module.syncSchedules(...timers)
        },
        async deleteRecording(...recording) {
          await module.deleteRecording(...recording)
          tellOthers()
        },
      }
    },
    answer: (request: Outgoing): Promise<Answer> => answerRecording(request, recordings.find),
    async close(): Promise<void> {
      clearTimeout(leaving)
      alone.stop()
      await recordings.close()
    },
  }
}

function tell(page: Page, event: DvrEvent): void {
  page.emit('onDvrEvent', { payload: JSON.stringify(event) })
}
