// Looks after the timers while no television is on: by the app's own controller, so that both decide alike, and the next
// one to be turned on finds everything as if it had never been off.

import { createDvrController, type DvrPorts } from '../../../src/dvr/controller'
import type { DvrEngine } from '../../../src/dvr/engine'
import type { DvrEvent } from '../../../src/dvr/records'
import { createJsonDvrSchedules, createJsonDvrSettings } from '../../../src/dvr/stores'
import { type KeyedTextPort, type TextPort, textUnder } from '../../../src/platform/stores/ports'
import type { Recordings } from './recordings'

export function recordAlone(
  secrets: KeyedTextPort,
  recordings: Recordings,
  subscribe: (listener: (event: DvrEvent) => void) => () => void,
) {
  let stop = () => {}
  return {
    start(): void {
      let isAlone = true
      const within = (port: TextPort): TextPort => ({
        read: port.read,
        // A recording may still be starting when the television is turned on. It finds that in the list.
        write: async text => (isAlone ? port.write(text) : undefined),
      })
      const clock: DvrPorts['clock'] = {
        now: Date.now,
        elapsed: () => performance.now(),
        after: (ms, run) => stopping(setTimeout(run, ms).unref()),
        every: (ms, run) => stopping(setInterval(run, ms).unref()),
      }
      const controller = createDvrController({
        engine: engineOver(recordings, subscribe),
        settings: createJsonDvrSettings(within(textUnder('dvr-settings', secrets))),
        schedules: createJsonDvrSchedules(within(textUnder('dvr-schedules', secrets))),
        clock,
        life: { onChange: () => () => {} },
        onFailure: () => {},
      })
      const end = controller.start()
      stop = () => {
        isAlone = false
        end()
      }
    },
    stop: () => stop(),
  }
}

function stopping(timer: NodeJS.Timeout): () => void {
  return () => clearTimeout(timer)
}

function engineOver(recordings: Recordings, subscribe: DvrEngine['subscribe']): DvrEngine {
  return {
    backgroundSupported: true,
    supportedStorageKinds: ['smb', 'local', 'webdav'],
    defaultDirectory: async () => null,
    testStorage: async () => ({ ok: true, freeBytes: null, totalBytes: null }),
    startRecording: recordings.start,
    stopRecording: recordings.stop,
    listRecordings: async storage => recordings.list(storage),
    deleteRecording: (_storage, { id }) => recordings.remove(id),
    syncSchedules: recordings.keepLatest,
    subscribe,
  }
}
