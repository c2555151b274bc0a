// Asks a provider what is on the channels around the focus, for those that the guide doesn't cover: only when focus
// rests, a few at a time, and each channel once in a while.

import type { NowNext, Source } from './records'

export const GUIDE_REST_MS = 700
const BATCH = 4
const BEFORE = 2
const AFTER = 10
/** Providers tell a few programmes ahead, and a television may stay on for days. */
const ASK_AGAIN_MS = 7_200_000

export type NowNextPorts = {
  load(source: Source, ids: readonly string[]): Promise<Record<string, NowNext>>
  after(ms: number, run: () => void): () => void
  /** Milliseconds that only grow. */
  elapsed(): number
  /** How long focus has to rest before a question goes out. */
  restMs?: number
}

export type Wanted = { source: Source; previewId: string | null; rowIds: readonly string[] }

/** The channels near the focused row that nothing is known of. */
export function idsAround(
  rows: readonly ({ id?: string } | undefined)[],
  focusedRow: number,
  isUncovered: (id: string) => boolean,
  after = AFTER,
): string[] {
  const at = Math.max(0, focusedRow)
  return rows
    .slice(Math.max(0, at - BEFORE), at + after)
    .flatMap(row => (row?.id && isUncovered(row.id) ? [row.id] : []))
}

export function createNowNextLoader({ load, after, elapsed, restMs = GUIDE_REST_MS }: NowNextPorts) {
  let entries: ReadonlyMap<string, NowNext> = new Map()
  let source: Source | null = null
  let requested = new Set<string>()
  let firstAskedAt = 0
  let pending: { wanted: Wanted; cancel: () => void } | null = null
  const listeners = new Set<() => void>()

  function merge(answer: Record<string, NowNext>, ids: readonly string[]): void {
    const next = new Map(entries)
    for (const id of ids) {
      const entry = answer[id]
      if (entry?.now?.trim() || entry?.next?.trim()) next.set(id, entry)
      else next.delete(id)
    }
    if (next.size === 0 && entries.size === 0) return
    entries = next
    for (const listener of listeners) listener()
  }

  function request(ids: readonly string[], of: Source): void {
    const asked = requested
    if (asked.size === 0) firstAskedAt = elapsed()
    for (const id of ids) asked.add(id)
    load(of, ids).then(
      // Another source has other channels under the same ids.
      answer => asked === requested && merge(answer, ids),
      () => {
        for (const id of ids) asked.delete(id)
      },
    )
  }

  function run({ source: of, previewId, rowIds }: Wanted): void {
    // What is known stays on screen until the new answers come.
    if (elapsed() - firstAskedAt > ASK_AGAIN_MS) requested = new Set()
    const isNew = (id: string) => !requested.has(id)
    const rows = rowIds.filter(isNew)
    if (previewId && isNew(previewId)) request([previewId], of)
    for (let at = 0; at < rows.length; at += BATCH) request(rows.slice(at, at + BATCH), of)
  }

  return {
    entries: () => entries,
    subscribe(listener: () => void): () => void {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },

    /** Called at every step of focus. The same wish twice keeps the running wait. */
    want(wanted: Wanted): void {
      if (wanted.source !== source) {
        source = wanted.source
        requested = new Set()
        entries = new Map()
      }
      if (pending && sameWish(pending.wanted, wanted)) return
      pending?.cancel()
      const cancel = after(restMs, () => {
        pending = null
        run(wanted)
      })
      pending = { wanted, cancel }
    },

    stop(): void {
      pending?.cancel()
      pending = null
    },
  }
}

function sameWish(a: Wanted, b: Wanted): boolean {
  return (
    a.source === b.source &&
    a.previewId === b.previewId &&
    a.rowIds.length === b.rowIds.length &&
    a.rowIds.every((id, index) => id === b.rowIds[index])
  )
}
