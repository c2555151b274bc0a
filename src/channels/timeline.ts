// A channel's time, divided into its weekly blocks and what lies between them.

import type { Steps } from '../live/steps'
import { clock } from './blocks'
import { GRID_MS } from './grid'
import type { TimeBlock } from './lineup'
import type { Run } from './runs'

/** Without a run the channel's own one plays. Only the last segment never ends. */
export type Segment = { startMs: number; endMs: number; run?: Run }

export type BlockRun = { block: TimeBlock; run: Run }

/** How far ahead blocks are placed: over a week, so that the last segment before `untilMs` knows where it ends. */
const BLOCK_HORIZON_MS = 8 * 24 * 60 * 60_000
const STEP_DAYS = 30

export function* timelineSteps(blocks: readonly BlockRun[], fromMs: number, untilMs: number): Steps<Segment[]> {
  const segments: Segment[] = []
  let atMs = fromMs
  for (const { startMs, endMs, run } of yield* occurrenceSteps(blocks, fromMs, untilMs + BLOCK_HORIZON_MS)) {
    if (endMs <= atMs) continue
    if (startMs > atMs) segments.push({ startMs: atMs, endMs: startMs })
    segments.push({ startMs: Math.max(startMs, atMs), endMs, run })
    atMs = endMs
  }
  segments.push({ startMs: atMs, endMs: Number.POSITIVE_INFINITY })
  return segments
}

function* occurrenceSteps(blocks: readonly BlockRun[], fromMs: number, untilMs: number): Steps<Segment[]> {
  const found: Segment[] = []
  if (blocks.length === 0) return found
  const first = new Date(fromMs)
  // A block of the evening before may still run.
  for (let day = -1; ; day++) {
    if (day % STEP_DAYS === 0) yield
    const midnight = new Date(first.getFullYear(), first.getMonth(), first.getDate() + day)
    if (midnight.getTime() >= untilMs) break
    for (const { block, run } of blocks) {
      const start = clock(block.start)
      const end = clock(block.end)
      if (start === undefined || end === undefined || !block.days.includes(midnight.getDay())) continue
      const startMs = onGrid(midnight, start)
      const endMs = onGrid(midnight, end > start ? end : end + 24 * 60)
      // In the night when summer time begins, a block can lie in the hour that is left out.
      if (endMs > startMs) found.push({ startMs, endMs, run })
    }
  }
  return found.sort((a, b) => a.startMs - b.startMs)
}

/** Time zones may be a quarter of an hour off the grid, which counts in epoch time. */
function onGrid(midnight: Date, minutes: number): number {
  const local = new Date(midnight.getFullYear(), midnight.getMonth(), midnight.getDate(), 0, minutes)
  return Math.round(local.getTime() / GRID_MS) * GRID_MS
}
