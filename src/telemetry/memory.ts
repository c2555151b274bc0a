// How much the app holds, for reports about a TV that ran out of memory.

import type { CatalogView } from '../catalog/view'
import type { Facts } from './facts'
import type { Telemetry } from './telemetry'

export const MEMORY_SAMPLE_MS = 30_000

export type HeapReading = { heapMB: number; allocatedMB: number; gcs: number }

/**
 * Counting is all that is needed, so a test can pass a bare object.
 */
type CountedView = Pick<CatalogView, 'count'>
type HeldMedia = { libraries: readonly { items: readonly unknown[]; episodes?: readonly unknown[] }[] }

export function createMemoryState(
  telemetry: Pick<Telemetry, 'state'>,
  readHeap: () => HeapReading | null = engineHeap,
) {
  // The view asked for last, compared by identity to tell whether counts are still wanted.
  let latest: CountedView | null = null
  let catalogFacts: Facts = { live: 0, vod: 0, series: 0 }
  let mediaFacts: Facts = { mediaLibraries: 0, mediaTitles: 0, mediaEpisodes: 0 }
  // The highest of the sampled readings: after 90 and then 70 it stays 90. A peak between two
  // samples goes unseen.
  let peakHeapMB = 0

  function sample(): void {
    const heap = readHeap()
    if (heap) peakHeapMB = Math.max(peakHeapMB, heap.heapMB)
    // Each state carries all the counts, whichever part changed. Without a heap reading the heap
    // fields are left out, not sent as 0.
    telemetry.state('memory', { ...catalogFacts, ...mediaFacts, ...(heap && { ...heap, peakHeapMB }) })
  }

  return {
    sample,

    async catalog(view: CountedView | null): Promise<void> {
      latest = view
      // Another call may replace the view during this wait. Until the counts arrive, samples carry
      // the earlier ones.
      const counts = await countsOf(view)
      // A source that was left must not come back with its late counts.
      if (latest !== view) return
      catalogFacts = counts
      sample()
    },

    media(catalog: HeldMedia | null): void {
      const libraries = catalog?.libraries ?? []
      mediaFacts = {
        mediaLibraries: libraries.length,
        mediaTitles: libraries.reduce((sum, { items }) => sum + items.length, 0),
        mediaEpisodes: libraries.reduce((sum, { episodes = [] }) => sum + episodes.length, 0),
      }
      sample()
    },
  }
}

/**
 * Never rejects: if one of the three counts fails, all three read 0.
 */
async function countsOf(view: CountedView | null): Promise<Facts> {
  const none = { live: 0, vod: 0, series: 0 }
  if (!view) return none
  try {
    const [live, vod, series] = await Promise.all([view.count('live'), view.count('vod'), view.count('series')])
    return { live, vod, series }
  } catch {
    return none
  }
}

type Engine = { HermesInternal?: { getInstrumentedStats?(): Record<string, unknown> } }

function engineHeap(): HeapReading | null {
  try {
    const stats = (globalThis as Engine).HermesInternal?.getInstrumentedStats?.()
    const heap = stats?.js_heapSize
    const allocated = stats?.js_allocatedBytes
    const gcs = stats?.js_numGCs
    // Both sizes are required, while a missing collection count reads as 0.
    if (typeof heap !== 'number' || typeof allocated !== 'number') return null
    return { heapMB: megabytes(heap), allocatedMB: megabytes(allocated), gcs: typeof gcs === 'number' ? gcs : 0 }
  } catch {
    return null
  }
}

function megabytes(bytes: number): number {
  // Keeps one decimal: 1,600,000 bytes give 1.5.
  return Math.round((bytes / 1_048_576) * 10) / 10
}
