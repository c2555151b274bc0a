/*
 * Answers what is on a channel by joining two sources: entries worked out from the guide and kept
 * in a cache, and entries a loader fetches from the provider. The guide goes first, and the loaded
 * ones fill its gaps. The loader lives outside React, so the hook subscribes to it for redraws and
 * stops it on unmount.
 */
import { useCallback, useEffect, useState, useSyncExternalStore } from 'react'
import { elapsed } from '../platform/elapsed'
import { cachedEntryFor, type EntryCache, type GuideLists } from './entries'
import { createNowNextLoader, type NowNextPorts } from './nowNextLoader'
import type { NowNext } from './records'

type Input = {
  guide: GuideLists | null
  nowMs: number
  shownFromMs?: number
  loadNowNext: NowNextPorts['load']
  restMs?: number
}

/** What is on a channel: from the guide, else from the provider. The screen tells `want` which channels it shows. */
export function useNowNext({ guide, nowMs, shownFromMs, loadNowNext, restMs }: Input) {
  const [cache] = useState<EntryCache>(() => new WeakMap())
  // Made on the first render only, so a later `loadNowNext` or `restMs` has no effect.
  const [loader] = useState(() =>
    createNowNextLoader({
      load: loadNowNext,
      elapsed,
      ...(restMs !== undefined && { restMs }),
      after(ms, run) {
        const timer = setTimeout(run, ms)
        return () => clearTimeout(timer)
      },
    }),
  )
  useEffect(() => loader.stop, [loader])
  const loaded = useSyncExternalStore(loader.subscribe, loader.entries)
  // Does not depend on `loaded`, so it keeps its identity when an answer arrives.
  const isUncovered = useCallback(
    (id: string) => cachedEntryFor(cache, guide, id, nowMs, shownFromMs) === undefined,
    [cache, guide, nowMs, shownFromMs],
  )
  const entryFor = useCallback(
    (id: string): NowNext | undefined => cachedEntryFor(cache, guide, id, nowMs, shownFromMs) ?? loaded.get(id),
    [cache, guide, nowMs, shownFromMs, loaded],
  )
  return { entryFor, isUncovered, want: loader.want }
}
