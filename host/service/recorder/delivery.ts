// Brings a recording to its storage, however long that sleeps, and whichever the household chooses meanwhile.

import { setTimeout } from 'node:timers/promises'
import { storageFailure } from './failures'
import type { GrowingFile } from './growingFile'
import type { Entry } from './ledger'
import type { Sending, Target } from './targets/target'

const FIRST_WAIT_MS = 1_000
const LONGEST_WAIT_MS = 5 * 60_000

type Circumstances = {
  /** Asked before each try. */
  destination(): Promise<Target>
  /** Comes when the try under way, or the wait for the next one, is for the wrong storage. */
  redirected(): AbortSignal
  save(): void
  onTrouble(failure: Error): void
  stop: AbortSignal
}

/** Answers once the file has arrived whole. */
export async function deliver(entry: Entry, file: GrowingFile, circumstances: Circumstances) {
  const { destination, redirected, save, onTrouble, stop } = circumstances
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
  let target: Target | undefined
  for (;;) {
    const elsewhere = redirected()
    const signal = AbortSignal.any([stop, elsewhere])
    const before = sending.sentBytes
    try {
      const now = await destination()
      if (now !== target) sending.sentBytes = 0
      target = now
      await target.send(sending, signal)
      if (!elsewhere.aborted) return
    } catch (error) {
      stop.throwIfAborted()
      if (elsewhere.aborted) {
        waitMs = FIRST_WAIT_MS
        continue
      }
      const failure = storageFailure(error)
      // Perhaps it is our own, of a line that broke before the server could say so. Nobody can tell.
      if (failure.fault === 'taken') entry.fileName = nextName(entry.fileName)
      onTrouble(failure)
    }
    if (sending.sentBytes > before) waitMs = FIRST_WAIT_MS
    await setTimeout(waitMs, undefined, { signal, ref: false }).catch(() => stop.throwIfAborted())
    waitMs = Math.min(waitMs * 2, LONGEST_WAIT_MS)
  }
}

/** "film.ts", "film-2.ts", "film-3.ts". */
function nextName(name: string): string {
  const [, stem = name, count = '1', ending = ''] = /^(.*?)(?:-(\d{1,2}))?(\.[^.]+)?$/.exec(name) ?? []
  return `${stem}-${Number(count) + 1}${ending}`
}
