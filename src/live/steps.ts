// Long work that stops for breath now and then. One text of a rule serves those who need the answer at once and those
// who must let the remote through meanwhile.

import type { Slices } from './slices'

/** Yields wherever the work may pause: often enough that what lies between two yields is a small part of a frame. */
export type Steps<T> = Generator<void, T, void>

export function atOnce<T>(steps: Steps<T>): T {
  for (;;) {
    const step = steps.next()
    if (step.done) return step.value
  }
}

export async function inSlices<T>(steps: Steps<T>, slices: Slices): Promise<T> {
  for (;;) {
    const step = steps.next()
    if (step.done) return step.value
    if (slices.isOver()) await slices.next()
  }
}
