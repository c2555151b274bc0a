// The times of a channel's weekly blocks, as the remote steps through them.

import { blockProblem, clock } from '../blocks'
import type { TimeBlock } from '../lineup'

const DAY = 24 * 60
const STEP = 30
const LENGTH = 120
/** Saturday evening, where most people want something else. */
const FIRST_TRY = 6 * DAY + 20 * 60
const TRIES = (7 * DAY) / STEP

/** Minutes after midnight as HH:MM, around the clock. */
export function timeOf(minutes: number): string {
  const inDay = ((minutes % DAY) + DAY) % DAY
  const digits = (value: number) => String(value).padStart(2, '0')
  return `${digits(Math.floor(inDay / 60))}:${digits(inDay % 60)}`
}

export function moved(time: string, steps: 1 | -1): string {
  return timeOf((clock(time) ?? 0) + steps * STEP)
}

/** Two hours of the week that no block takes yet. */
export function freeBlock(blocks: readonly TimeBlock[]): TimeBlock | undefined {
  for (let at = 0; at < TRIES; at++) {
    const minutes = FIRST_TRY + at * STEP
    const block: TimeBlock = {
      days: [Math.floor(minutes / DAY) % 7],
      start: timeOf(minutes),
      end: timeOf(minutes + LENGTH),
      content: {},
    }
    if (!blockProblem(blocks, block)) return block
  }
  return undefined
}
