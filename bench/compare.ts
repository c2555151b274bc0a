// What a bench file says about a comparison, and the clock that each side of it runs under. `scripts/bench.mjs` gives
// every contender a process of its own, in Node and in the TV's kind of engine, so nothing here belongs to either.

import type { ReadTurns } from '../src/platform/ports/readTurns'
import type { BodyReader } from '../src/platform/ports/sourceHttp'

export type Comparison = {
  title: string
  /** Ours first; the others are measured against it. */
  contenders: Contender[]
}

export type Contender = {
  name: string
  /** Needs what only Node has. */
  nodeOnly?: true
  /** Runs first and is not measured. */
  prepare?(): void | Promise<void>
  /** Answers what it found, which has to be the same for all of them. */
  run(meter: Meter): Answer | Promise<Answer>
}

type Answer = string | number

export type Meter = {
  /** Turns of the script thread; the time between two is what a viewer feels as a frozen remote. */
  turns: ReadTurns
  /** Leaves out the time of what is only there for the bench, such as making its input. */
  aside<T>(work: () => T): T
  /** A body that arrives in pieces from outside, each of which gives the thread back. */
  body(pieces: Iterable<string>): BodyReader
}

/** `idleTurnMs` is the longest turn of a loop that does nothing, which is the machine's doing and not the contender's. */
export type Measured = { answer: Answer; ms: number; longestTurnMs: number; idleTurnMs: number }

// A timer waits a millisecond at least, which is no work of anybody's.
const soon = (callback: (value: unknown) => void) => (globalThis.setImmediate ?? setTimeout)(callback)

export async function measure(contender: Contender): Promise<Measured> {
  await contender.prepare?.()
  let asideMs = 0
  let longestTurnMs = 0
  const workedMs = () => Date.now() - asideMs
  const startedMs = workedMs()
  let turnMs = startedMs

  async function nextTurn(): Promise<void> {
    longestTurnMs = Math.max(longestTurnMs, workedMs() - turnMs)
    await new Promise(soon)
    turnMs = workedMs()
  }

  function aside<T>(work: () => T): T {
    const beganMs = Date.now()
    const made = work()
    asideMs += Date.now() - beganMs
    return made
  }

  function body(pieces: Iterable<string>): BodyReader {
    const rest = pieces[Symbol.iterator]()
    return {
      read: 0,
      async next() {
        const piece = aside(() => rest.next())
        await nextTurn()
        return piece.done ? null : piece.value
      },
      close() {},
    }
  }

  const answer = await contender.run({ turns: { now: () => Date.now(), nextTurn }, aside, body })
  const endedMs = workedMs()
  const ms = endedMs - startedMs
  longestTurnMs = Math.max(longestTurnMs, endedMs - turnMs)
  return { answer, ms, longestTurnMs, idleTurnMs: await longestIdleTurnMs(Math.min(ms, IDLE_MOST_MS)) }
}

const IDLE_MOST_MS = 3000
const SLICE_MS = 8

/** As many slices as readers take in that time, without the reading. */
async function longestIdleTurnMs(forMs: number): Promise<number> {
  let longestMs = 0
  for (const startedMs = Date.now(); Date.now() - startedMs < forMs; await new Promise(soon)) {
    const turnMs = Date.now()
    let nowMs = turnMs
    while (nowMs - turnMs < SLICE_MS) nowMs = Date.now()
    longestMs = Math.max(longestMs, nowMs - turnMs)
  }
  return longestMs
}
