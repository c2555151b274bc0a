// Moving along the timeline of the visible controls. Focus on the bar starts it, OK seeks, anything else leaves the
// picture where it is.

import {
  arrowOf,
  clampedTo,
  type Direction,
  holdStepMs,
  isRelease,
  mediaKeyOf,
  nextScrubRun,
  SCRUB_HOLD_REPEAT_MS,
  type ScrubRun,
  scrubStepMs,
} from './scrubSteps'

export type Scrub = {
  atMs: number
  run: ScrubRun | null
  /** A held key moves on at `nextAt`. */
  hold: { direction: Direction; since: number; nextAt: number } | null
}

export type ScrubEvent =
  | { type: 'key'; key: string; long: boolean }
  /** The time of the next held step has come. */
  | { type: 'time' }

export type ScrubFacts = { durationMs: number; now: number }

export function startedScrub(positionMs: number, durationMs: number): Scrub {
  return { atMs: clampedTo(positionMs, durationMs), run: null, hold: null }
}

/** null leaves the bar: the scrub ends without a seek. `handled` is false for keys that are not the bar's. */
export function scrubAfter(
  scrub: Scrub,
  event: ScrubEvent,
  facts: ScrubFacts,
): { scrub: Scrub | null; handled: boolean } {
  if (event.type === 'time') {
    const { hold } = scrub
    if (!hold) return { scrub, handled: false }
    return { scrub: moved(scrub, hold.direction * holdStepMs(facts.now - hold.since), facts), handled: true }
  }
  const { key, long } = event
  if (key === 'back' || key === 'menu') return { scrub: null, handled: true }
  const direction = arrowOf(key) ?? mediaKeyOf(key)
  if (direction === null) return { scrub, handled: false }
  if (long) {
    const { now } = facts
    const hold = { direction, since: now, nextAt: now + SCRUB_HOLD_REPEAT_MS }
    return { scrub: moved({ ...scrub, run: null, hold }, direction * holdStepMs(0), facts), handled: true }
  }
  const still = { ...scrub, hold: null }
  if (isRelease(key, long)) return { scrub: still, handled: true }
  const run = nextScrubRun(scrub.run, direction, facts.now)
  return { scrub: moved({ ...still, run }, direction * scrubStepMs(run.presses), facts), handled: true }
}

function moved(scrub: Scrub, byMs: number, { durationMs, now }: ScrubFacts): Scrub {
  const atMs = clampedTo(scrub.atMs + byMs, durationMs)
  const atAnEnd = atMs === 0 || atMs === durationMs
  const hold = scrub.hold && !atAnEnd ? { ...scrub.hold, nextAt: now + SCRUB_HOLD_REPEAT_MS } : null
  return { ...scrub, atMs, hold }
}
