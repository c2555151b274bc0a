/*
 * Sorts a copy of the list: slices of 64 go through the engine's own sort, then neighbouring
 * slices are merged from one array into the other, twice as wide with each pass.
 */
import type { Steps } from '../live/steps'

const RUN = 64
const STEP_MOVES = 1000

/** A stable merge sort that can pause: the engine's own holds the thread for several frames over a large library. */
export function* sortedSteps<T>(items: readonly T[], compare: (a: T, b: T) => number): Steps<T[]> {
  let from: T[] = []
  for (let at = 0; at < items.length; at += RUN) {
    for (const item of items.slice(at, at + RUN).sort(compare)) from.push(item)
    // `at` grows by 64, so this holds about once in a thousand items: at 0, 1024, 2048 and 3008.
    if (at % STEP_MOVES < RUN) yield
  }
  let to: T[] = new Array(from.length)
  for (let width = RUN; width < from.length; width *= 2) {
    let moved = 0
    for (let start = 0; start < from.length; start += 2 * width) {
      const middle = Math.min(start + width, from.length)
      const end = Math.min(start + 2 * width, from.length)
      let left = start
      let right = middle
      for (let at = start; at < end; at++) {
        // On a tie the left one goes first, which keeps the sort stable.
        const isLeft = left < middle && (right >= end || compare(from[left] as T, from[right] as T) <= 0)
        to[at] = from[isLeft ? left++ : right++] as T
        moved += 1
        if (moved % STEP_MOVES === 0) yield
      }
    }
    const merged = to
    to = from
    from = merged
  }
  return from
}
