// Looks after the timers while no television is on: by the app's own controller, so that both decide alike, and the next
// one to be turned on finds everything as if it had never been off.

import { createDvrController } from '../../../src/dvr/controller'
import type { DvrEngine } from '../../../src/dvr/engine'
import type { DvrClock } from '../../../src/dvr/ports'
import type { DvrEvent } from '../../../src/dvr/records'
import { createJsonDvrSchedules, createJsonDvrSettings } from '../../../src/dvr/stores'
import { type KeyedTextPort, type TextPort, textUnder } from '../../../src/platform/stores/ports'
import type { Recordings } from './recordings'

/**
 * Builds an engine and a clock around the recordings and hands them to the app's controller. It
 * works from `start` until `stop`, which the recorder calls before it serves a television.
 */
export function recordAlone(
  secrets: KeyedTextPort,
  recordings: Recordings,
  events: { emit(event: DvrEvent): void; subscribe: DvrEngine['subscribe'] },
) {
  // Does nothing until the first start, since a television may come before that.
  let stop = () => {}
  return {
    start(): void {
      // Belongs to this one start: a later start has its own, so what is left of an earlier
      // controller stays shut out.
      let isAlone = true
      // Once the time alone is over, the action resolves without being done. A controller that is
      // still busy then can't write over timers that the television has taken on.
      const whileAlone = <Args extends unknown[]>(act: (...args: Args) => Promise<void>) => {
        return async (...args: Args) => {
          if (isAlone) await act(...args)
        }
      }
      const kept = (key: string): TextPort => {
        const port = textUnder(key, secrets)
        return { read: port.read, write: whileAlone(port.write) }
      }
      const engine: DvrEngine = {
        backgroundSupported: true,
        supportedStorageKinds: ['smb', 'local', 'webdav'],
        defaultDirectory: async () => null,
        testStorage: async () => ({ ok: true, freeBytes: null, totalBytes: null }),
        async startRecording(request) {
          // Throws where the others pass in silence, because a silent return would look like a
          // recording that has started.
          if (!isAlone) throw new Error('The television has been turned on.')
          await recordings.start(request).catch(error => {
            // Turned on meanwhile, it has found this one in the list and waits for nothing.
            if (!isAlone) events.emit({ kind: 'reconnected' })
            throw error
          })
        },
        stopRecording: whileAlone(recordings.stop),
        listRecordings: recordings.list,
        deleteRecording: whileAlone((_storage, { id }) => recordings.remove(id)),
        syncSchedules: whileAlone(recordings.followTimers),
        subscribe: events.subscribe,
      }
      const clock: DvrClock = {
        now: Date.now,
        elapsed: () => performance.now(),
        // Without `unref`, a waiting timer would keep the process from ending.
        after: (ms, run) => stopping(setTimeout(run, ms).unref()),
        every: (ms, run) => stopping(setInterval(run, ms).unref()),
      }
      const controller = createDvrController({
        engine,
        settings: createJsonDvrSettings(kept('dvr-settings')),
        schedules: createJsonDvrSchedules(kept('dvr-schedules')),
        clock,
        life: { onChange: () => () => {} },
        onFailure: () => {},
      })
      const end = controller.start()
      stop = () => {
        // Set before `end()`, so that whatever this sets off finds the time alone already over.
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
