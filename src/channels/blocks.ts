// The weekly hours in which a channel plays something else.

import type { TimeBlock } from './lineup'

const DAY_MINUTES = 24 * 60
const WEEK_MINUTES = 7 * DAY_MINUTES
const GRID_MINUTES = 30

export type BlockProblem = 'days' | 'time' | 'overlap'

/** A time of day as minutes after midnight, or undefined where the text is none. */
export function clock(text: string): number | undefined {
  const [, hour, minute] = /^(\d{1,2}):(\d{2})$/.exec(text) ?? []
  if (hour === undefined || Number(hour) >= 24 || Number(minute) >= 60) return undefined
  return Number(hour) * 60 + Number(minute)
}

/** What keeps a block out of a channel's week. `index` is its own place in `blocks` when it is being changed. */
export function blockProblem(blocks: readonly TimeBlock[], block: TimeBlock, index?: number): BlockProblem | undefined {
  if (block.days.length === 0) return 'days'
  const start = clock(block.start)
  const end = clock(block.end)
  if (start === undefined || end === undefined || start === end) return 'time'
  if (start % GRID_MINUTES !== 0 || end % GRID_MINUTES !== 0) return 'time'
  const spans = weekSpans(block)
  const others = blocks.filter((_, at) => at !== index).flatMap(weekSpans)
  return spans.some(span => others.some(other => meet(span, other))) ? 'overlap' : undefined
}

type Span = { start: number; end: number }

/** In minutes of the week, of which a night from Saturday on runs past the last. */
function weekSpans({ days, start, end }: TimeBlock): Span[] {
  const from = clock(start) ?? 0
  const until = clock(end) ?? 0
  const length = until > from ? until - from : until - from + DAY_MINUTES
  return days.map(day => ({ start: day * DAY_MINUTES + from, end: day * DAY_MINUTES + from + length }))
}

function meet(a: Span, b: Span): boolean {
  return [-WEEK_MINUTES, 0, WEEK_MINUTES].some(shift => a.start < b.end + shift && b.start + shift < a.end)
}
