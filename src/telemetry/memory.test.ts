/*
 * Tests that memory facts follow the source in use, and that the heap's peak outlasts a lower
 * reading.
 */
import { expect, test } from 'vitest'
import { answered } from '../catalog/answer'
import type { Facts } from './facts'
import { createMemoryState } from './memory'

test('late counts of a source that was left never show', async () => {
  const states: Facts[] = []
  const heaps = [null, { heapMB: 90, allocatedMB: 50, gcs: 2 }, { heapMB: 70, allocatedMB: 40, gcs: 3 }]
  const memory = createMemoryState({ state: (_, facts) => void states.push(facts) }, () => heaps.shift() ?? null)
  const waiting: ((count: number) => void)[] = []
  const slow = memory.catalog({ count: () => new Promise<number>(resolve => waiting.push(resolve)) })
  await memory.catalog({ count: () => answered(3) })
  // The first source answers only after the second has reported, so its 99s must add no state.
  for (const resolve of waiting) resolve(99)
  await slow
  const none = { mediaLibraries: 0, mediaTitles: 0, mediaEpisodes: 0 }
  expect(states).toEqual([{ live: 3, vod: 3, series: 3, ...none }])

  memory.media({ libraries: [{ items: [1, 2], episodes: [1, 2, 3] }, { items: [1] }] })
  memory.sample()
  // The call to media takes a sample of its own, so the explicit one is the third state. The first
  // reading was null and left no heap facts.
  expect(states[1]).toMatchObject({ mediaLibraries: 2, mediaTitles: 3, mediaEpisodes: 3, heapMB: 90, peakHeapMB: 90 })
  expect(states[2]).toMatchObject({ heapMB: 70, peakHeapMB: 90, gcs: 3 })
})
