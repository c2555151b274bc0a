// Seeking while the controls are hidden. Arrow keys seek by themselves a second after the last press; fast forward and
// rewind keep the position running until the viewer stops them.

import {
  arrowOf,
  clampedTo,
  type Direction,
  holdStepMs,
  isRelease,
  type MediaSpeed,
  mediaKeyOf,
  mediaStepMs,
  nextMediaSpeed,
  nextScrubRun,
  SCRUB_HOLD_REPEAT_MS,
  type ScrubRun,
  SEEK_SETTLE_MS,
  scrubStepMs,
} from './scrubSteps'

const LINGER_MS = 2_000

/**
 * originMs is where playback stood when the draft began. It is kept to tell whether the viewer
 * moved at all.
 */
type Draft = { atMs: number; originMs: number }
/**
 * A hold remembers when it began, because its step depends on how long it has lasted. A speed run
 * has its step from the speed alone.
 */
type Motion = { kind: 'hold'; direction: Direction; since: number } | { kind: 'speed'; speed: MediaSpeed }

export type Peek = {
  /** Where the seek will go. */
  draft: Draft | null
  run: ScrubRun | null
  motion: Motion | null
  /** An arrow key is down. */
  holding: boolean
  /** When something happens by itself, on the growing clock. */
  moveAt: number | null
  /**
   * At most one of moveAt, settleAt and hideAt is set at a time: a draft either runs or waits to
   * seek, and hiding is timed only once the draft is gone.
   */
  settleAt: number | null
  hideAt: number | null
}

export const NO_PEEK: Peek = {
  draft: null,
  run: null,
  motion: null,
  holding: false,
  moveAt: null,
  settleAt: null,
  hideAt: null,
}

export type PeekEvent =
  | { type: 'key'; key: string; long: boolean }
  | { type: 'time' }
  /** Something else takes the screen: what was chosen counts. */
  | { type: 'covered' }
  | { type: 'new-title' }

export type PeekFacts = { positionMs: number; durationMs: number | null; now: number }
export type PeekStep = { peek: Peek; handled: boolean; seekTo?: number }

const COMMIT_KEYS = ['select', 'playPause', 'play', 'pause']

/**
 * Keeps nothing between calls: it takes the state and an event and answers with the next state.
 * The caller has to store peek, carry out seekTo where there is one, and send a "time" event when
 * nextMoment is due.
 */
export function peekAfter(peek: Peek, event: PeekEvent, facts: PeekFacts): PeekStep {
  switch (event.type) {
    case 'new-title':
      return { peek: NO_PEEK, handled: true }
    // Seeks like a commit, but drops the lingering readout, since the peek is cleared at once.
    case 'covered': {
      const { seekTo } = committed(peek, facts)
      return { peek: NO_PEEK, handled: true, ...(seekTo !== undefined && { seekTo }) }
    }
    case 'time':
      return timed(peek, facts)
    case 'key':
      return keyed(peek, event, facts)
  }
}

/** The next moment at which a "time" event is due. */
export function nextMoment({ moveAt, settleAt, hideAt }: Peek): number | null {
  const moments = [moveAt, settleAt, hideAt].filter(moment => moment !== null)
  return moments.length > 0 ? Math.min(...moments) : null
}

export function isPeekShown({ draft, hideAt }: Peek): boolean {
  return draft !== null || hideAt !== null
}

function keyed(peek: Peek, { key, long }: { key: string; long: boolean }, facts: PeekFacts): PeekStep {
  const { durationMs, now } = facts
  // Without a finite length above zero there is nothing to clamp a position to, so the key is left
  // to others.
  if (durationMs === null || !(durationMs > 0) || !Number.isFinite(durationMs)) return { peek, handled: false }
  // These keys mean something here only while a draft exists. Otherwise they fall through to the
  // key lookups below.
  if (peek.draft) {
    if (COMMIT_KEYS.includes(key)) return committed(peek, facts)
    if (key === 'back' || key === 'menu') return { peek: NO_PEEK, handled: true }
  }
  const arrow = arrowOf(key)
  const media = mediaKeyOf(key)
  if (arrow === null && media === null) return { peek, handled: false }

  // Also of a hold that Back has cancelled, or that began under something else.
  if (isRelease(key, long)) {
    // Letting go of a key doesn't stop a speed run. After an arrow, the wait before seeking starts
    // anew from the release.
    const released = { ...peek, holding: false }
    if (!peek.draft || peek.motion?.kind === 'speed') return { peek: released, handled: true }
    return { peek: { ...released, motion: null, moveAt: null, settleAt: now + SEEK_SETTLE_MS }, handled: true }
  }

  const originMs = clampedTo(facts.positionMs, durationMs)
  // An existing draft is carried on, so playback moving underneath doesn't shift it. Clearing
  // settleAt keeps an earlier press from seeking in the middle of this one.
  const drafting: Peek = { ...peek, draft: peek.draft ?? { atMs: originMs, originMs }, settleAt: null, hideAt: null }
  if (media !== null) return { peek: withSpeed(drafting, media, facts), handled: true }
  // arrow can't be null at this point, as the case where both are null has returned above; the
  // fallback only satisfies the type.
  return { peek: withArrow(drafting, arrow ?? 1, long, facts), handled: true }
}

function withSpeed(peek: Peek, direction: Direction, facts: PeekFacts): Peek {
  const running = !peek.holding && peek.motion?.kind === 'speed' ? peek.motion.speed : null
  const speed = nextMediaSpeed(running, direction)
  const motion = { kind: 'speed', speed } as const
  // A run that is already going changes its speed and keeps moveAt, so repeated presses neither
  // delay the next step nor add one.
  if (running) return { ...peek, motion }
  const started = { ...peek, holding: false, motion, moveAt: null }
  const moved = movedBy(started, speed.direction * mediaStepMs(speed), facts)
  // Motion and moveAt are set even if this first step has already reached an end. The next "time"
  // event then finds the end and stops the run.
  return { ...moved, motion, moveAt: facts.now + SCRUB_HOLD_REPEAT_MS, settleAt: null }
}

function withArrow(peek: Peek, direction: Direction, long: boolean, facts: PeekFacts): Peek {
  const { now } = facts
  const still = { ...peek, motion: null, moveAt: null }
  if (long) {
    const moved = movedBy({ ...still, holding: true }, direction * holdStepMs(0), facts)
    return { ...moved, motion: { kind: 'hold', direction, since: now }, moveAt: now + SCRUB_HOLD_REPEAT_MS }
  }
  // Single presses are counted as a run, and the count sets how far this press goes.
  const run = nextScrubRun(peek.run, direction, now)
  const moved = movedBy({ ...still, run }, direction * scrubStepMs(run.presses), facts)
  return { ...moved, settleAt: now + SEEK_SETTLE_MS }
}

function timed(peek: Peek, facts: PeekFacts): PeekStep {
  const { now } = facts
  const { motion, moveAt, settleAt, hideAt } = peek
  if (settleAt !== null && settleAt <= now) return committed(peek, facts)
  if (hideAt !== null && hideAt <= now) return { peek: NO_PEEK, handled: true }
  if (!motion || moveAt === null || moveAt > now) return { peek, handled: false }
  const byMs =
    motion.kind === 'speed'
      ? motion.speed.direction * mediaStepMs(motion.speed)
      : motion.direction * holdStepMs(now - motion.since)
  // The next step is timed from now and not from when this one was due, so a late timer doesn't
  // set off a burst of steps.
  return { peek: movedBy({ ...peek, moveAt: now + SCRUB_HOLD_REPEAT_MS }, byMs, facts), handled: true }
}

function movedBy(peek: Peek, byMs: number, { durationMs, now }: PeekFacts): Peek {
  if (!peek.draft || durationMs === null) return peek
  const atMs = clampedTo(peek.draft.atMs + byMs, durationMs)
  const moved = { ...peek, draft: { ...peek.draft, atMs } }
  // With a length of 60,000 ms, a step of 10,000 from 55,000 is cut to 60,000 and counts as the
  // end. A single press has no moveAt and goes back on the next line.
  const atAnEnd = atMs === 0 || atMs === durationMs
  if (!atAnEnd || moved.moveAt === null) return moved
  // A run that reached an end stops there, and seeks like a press that came to rest.
  const isSpeed = moved.motion?.kind === 'speed'
  // A speed run has no release to wait for, so it gets its settle time here. A hold gets it when
  // the key is let go.
  return { ...moved, moveAt: null, motion: null, settleAt: isSpeed ? now + SEEK_SETTLE_MS : moved.settleAt }
}

function committed({ draft }: Peek, { now }: PeekFacts): PeekStep {
  // A draft that came back to its starting point seeks nowhere, and seekTo is then missing from
  // the result.
  const moved = draft !== null && draft.atMs !== draft.originMs
  // The readout stays for a moment and shows where the picture really is.
  const peek = { ...NO_PEEK, hideAt: draft ? now + LINGER_MS : null }
  return { peek, handled: true, ...(moved && { seekTo: draft.atMs }) }
}
