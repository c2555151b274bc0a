import type { ReadTurns } from '../platform/ports/readTurns'

/** Half a frame: the other half is for what the viewer pressed meanwhile. */
const SLICE_MS = 8

/** Cuts long work into slices. Reading the clock costs too, so only every `clockEvery`th step does. */
export function createSlices(turns: ReadTurns, clockEvery = 1) {
  let steps = 0
  let startedMs = turns.now()
  return {
    /** Ask at every step; when true, await `next` before going on. */
    isOver(): boolean {
      steps += 1
      return steps % clockEvery === 0 && turns.now() - startedMs >= SLICE_MS
    },
    async next(): Promise<void> {
      await turns.nextTurn()
      startedMs = turns.now()
    },
  }
}

export type Slices = ReturnType<typeof createSlices>
