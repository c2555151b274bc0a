// Keeps the chosen source's catalogue and guide fresh without the viewer's help.

import { TIMER_TURNS } from '../platform/ports/readTurns'
import { CATALOG_KINDS, type Catalog, type Guide } from './records'
import { createSingleRetry, orElse } from './singleRetry'
import { createSlices } from './slices'

const HOUR_MS = 3_600_000
const DAY_MS = 24 * HOUR_MS

export type RefreshPart = { catalog: boolean; guide: boolean }

export type RefreshResult = 'unchanged' | 'updated' | 'failed'

export type RefreshOptions = {
  due(): RefreshPart
  refresh(what: RefreshPart): Promise<RefreshResult>
  /** While a channel fills the screen, say. */
  held?(): boolean
  /** How long after a failed check to try once more; absent means never. */
  retryMs?: number
  /** Which failures are worth trying again. */
  retries?(error: unknown): boolean
  later?(callback: () => void, ms: number): () => void
}

export type SourceRefresh = { check(): void; now(): Promise<RefreshResult>; stop(): void }

export function createSourceRefresh(options: RefreshOptions): SourceRefresh {
  const { due, refresh, held = () => false, retryMs, retries = () => true, later } = options
  let isStopped = false
  let isRunning = false
  let isCheckPending = false
  let waiting: ((result: RefreshResult) => void)[] = []
  const retry = createSingleRetry({
    ms: retryMs,
    later,
    run() {
      isCheckPending = true
      run()
    },
  })

  async function run(): Promise<void> {
    if (isRunning) return
    isRunning = true
    // Who asks in the same breath shares the refresh.
    await Promise.resolve()
    while (!isStopped && (waiting.length > 0 || isCheckPending)) {
      isCheckPending = false
      if (waiting.length > 0) await refreshAll()
      else await refreshDue()
    }
    isRunning = false
  }

  async function refreshAll(): Promise<void> {
    const callers = waiting
    waiting = []
    const { result } = await attempt({ catalog: true, guide: true })
    for (const answer of callers) answer(isStopped ? 'failed' : result)
  }

  async function refreshDue(): Promise<void> {
    const what = orElse(held, false) ? NOTHING : orElse(due, NOTHING)
    if (!what.catalog && !what.guide) return
    const { failure } = await attempt(what)
    if (failure && !isStopped && orElse(() => retries(failure.cause), false)) retry.schedule()
  }

  async function attempt(what: RefreshPart): Promise<{ result: RefreshResult; failure?: { cause: unknown } }> {
    try {
      return { result: await refresh(what) }
    } catch (cause) {
      return { result: 'failed', failure: { cause } }
    }
  }

  return {
    /** Refreshes what is due, as soon as nothing else runs. */
    check() {
      if (isStopped) return
      retry.cancel()
      retry.allow()
      isCheckPending = true
      run()
    },

    /** Refreshes everything. Who asks while that runs gets a refresh of their own after it. */
    now() {
      if (isStopped) return Promise.resolve('failed')
      return new Promise(resolve => {
        waiting.push(resolve)
        run()
      })
    },

    stop() {
      isStopped = true
      isCheckPending = false
      retry.cancel()
      for (const answer of waiting) answer('failed')
      waiting = []
    },
  }
}

const NOTHING: RefreshPart = { catalog: false, guide: false }

export function catalogNeedsRefresh(loadedAtMs: number | null, nowMs: number): boolean {
  return loadedAtMs === null || nowMs - loadedAtMs > 4 * HOUR_MS
}

/**
 * A provider that sends fewer days than chosen keeps its guide due; the owner's least time between two downloads holds
 * that back.
 */
export function guideNeedsRefresh(guide: Guide | null, nowMs: number, days: number): boolean {
  if (!guide) return true
  const { fromMs, toMs } = guide.window
  return (
    nowMs - guide.fetchedAtMs > 6 * HOUR_MS ||
    toMs - nowMs < 2 * HOUR_MS ||
    Math.ceil((toMs - fromMs) / DAY_MS) !== days
  )
}

/** Whether a refresh brought nothing new, so that the screen can be left alone. 100,000 titles take many turns. */
export async function isUnchanged(shown: Catalog, loaded: Catalog, turns = TIMER_TURNS): Promise<boolean> {
  const slices = createSlices(turns, CLOCK_EVERY)
  for (const kind of CATALOG_KINDS) {
    if (shown[kind].length !== loaded[kind].length) return false
    for (const [at, { items, ...category }] of shown[kind].entries()) {
      const { items: others = [], ...other } = loaded[kind][at] ?? {}
      if (items.length !== others.length || !sameCatalog(category, other)) return false
      for (const [index, item] of items.entries()) {
        if (!sameCatalog(item, others[index])) return false
        if (slices.isOver()) await slices.next()
      }
    }
  }
  return true
}

/** How many titles are cheap enough not to look at the clock. */
const CLOCK_EVERY = 64

/** Deep equality of plain values, in one go. */
export function sameCatalog(a: unknown, b: unknown): boolean {
  if (a === b) return true
  if (typeof a !== 'object' || typeof b !== 'object' || a === null || b === null) return false
  if (Array.isArray(a) || Array.isArray(b)) {
    if (!Array.isArray(a) || !Array.isArray(b) || a.length !== b.length) return false
    return a.every((value, index) => sameCatalog(value, b[index]))
  }
  const keys = Object.keys(a)
  if (keys.length !== Object.keys(b).length) return false
  const [one, other] = [a as Record<string, unknown>, b as Record<string, unknown>]
  return keys.every(key => Object.prototype.propertyIsEnumerable.call(b, key) && sameCatalog(one[key], other[key]))
}
