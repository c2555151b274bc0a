// Brings a recording to another computer, however long that sleeps.

import { setTimeout } from 'node:timers/promises'
import { storageFailure } from './failures'
import type { GrowingFile } from './growingFile'
import type { Entry } from './ledger'
import type { RemoteTarget, Sending } from './targets/target'

const FIRST_WAIT_MS = 1_000
const LONGEST_WAIT_MS = 5 * 60_000

type Circumstances = {
  /** A new one for each try: the login may have been mended meanwhile. */
  target(): RemoteTarget
  save(): void
  onTrouble(failure: Error): void
  stop: AbortSignal
}

/** Answers once the file has arrived whole. */
export async function deliver(entry: Entry, file: GrowingFile, { target, save, onTrouble, stop }: Circumstances) {
  const sending: Sending = {
    file,
    get name() {
      return entry.fileName
    },
    get isOurs() {
      return entry.isPlaced
    },
    set isOurs(isOurs) {
      if (entry.isPlaced === isOurs) return
      entry.isPlaced = isOurs
      save()
    },
    sentBytes: 0,
  }
  let waitMs = FIRST_WAIT_MS
  for (;;) {
    const before = sending.sentBytes
    try {
      await target().send(sending, stop)
      return
    } catch (error) {
      stop.throwIfAborted()
      const failure = storageFailure(error)
      // Perhaps it is our own, of a line that broke before the server could say so. Nobody can tell.
      if (failure.fault === 'taken') entry.fileName = nextName(entry.fileName)
      onTrouble(failure)
    }
    if (sending.sentBytes > before) waitMs = FIRST_WAIT_MS
    await setTimeout(waitMs, undefined, { signal: stop, ref: false })
    waitMs = Math.min(waitMs * 2, LONGEST_WAIT_MS)
  }
}

/** "film.ts", "film-2.ts", "film-3.ts". */
function nextName(name: string): string {
  const [, stem = name, count = '1', ending = ''] = /^(.*?)(?:-(\d{1,2}))?(\.[^.]+)?$/.exec(name) ?? []
  return `${stem}-${Number(count) + 1}${ending}`
}
