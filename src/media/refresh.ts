// Keeps the media libraries fresh: one refresh at a time, whatever is asked for meanwhile in one more after it.

import { afterTimer, createSingleRetry, orElse } from '../live/singleRetry'
import type { MediaChange } from './records'

/** A server that scans its disks reports change after change. */
const GATHER_MS = 3000

export type MediaRefreshOptions<Change = MediaChange> = {
  /** `changes` is what was reported since the last refresh. "retry" asks for one more try later on. */
  refresh(changes: Change[]): Promise<unknown>
  /** Absent means never. */
  retryMs?: number
  /** Which failures are worth trying again. */
  retries?(error: unknown): boolean
  /** Whether a retry that comes due is dropped. */
  held?(): boolean
  later?(callback: () => void, ms: number): () => void
}

export type MediaRefresh<Change = MediaChange> = { check(): void; changed(change: Change): void; stop(): void }

export function createMediaRefresh<Change = MediaChange>(options: MediaRefreshOptions<Change>): MediaRefresh<Change> {
  const { refresh, retryMs, retries = () => false, held = () => false, later = afterTimer } = options
  let isStopped = false
  let isRunning = false
  /** The changes that the next refresh takes along; null when none is asked for. */
  let pending: Change[] | null = null
  let gathering: Change[] | null = null
  let checks = 0
  const retry = createSingleRetry({
    ms: retryMs,
    later,
    run: () => !isStopped && !orElse(held, false) && ask([]),
  })

  function ask(changes: readonly Change[]): void {
    if (isStopped) return
    pending = [...(pending ?? []), ...changes]
    if (!isRunning) run()
  }

  async function run(): Promise<void> {
    isRunning = true
    while (pending && !isStopped) {
      const changes = pending
      pending = null
      const checksBefore = checks
      const wantsRetry = await attempt(changes)
      if (!wantsRetry) retry.allow()
      // A check that came meanwhile has its refresh next, which is as good.
      else if (checks === checksBefore && !isStopped) retry.schedule()
    }
    isRunning = false
  }

  async function attempt(changes: Change[]): Promise<boolean> {
    try {
      return (await refresh(changes)) === 'retry'
    } catch (error) {
      return orElse(() => retries(error), false)
    }
  }

  return {
    check() {
      if (isStopped) return
      checks += 1
      if (retry.cancel()) retry.allow()
      ask([])
    },

    changed(change) {
      if (isStopped) return
      if (gathering) {
        gathering.push(change)
        return
      }
      gathering = [change]
      later(() => {
        const gathered = gathering ?? []
        gathering = null
        ask(gathered)
      }, GATHER_MS)
    },

    stop() {
      isStopped = true
      pending = null
      gathering = null
      retry.cancel()
    },
  }
}
