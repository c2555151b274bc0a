/*
 * Tests the gate that ends a wait after 300 ms, using a clock moved by hand. The cases cover waits
 * that share one timer, cancelled waits, and a change of the system time in the middle of a wait.
 */
import { expect, test } from 'vitest'
import { createSlowArtGate } from './slowArtGate'

function handClock() {
  let time = 1_000_000
  const timers = new Set<{ at: number; run(): void }>()
  return {
    now: () => time,
    after(ms: number, run: () => void) {
      const timer = { at: time + ms, run }
      timers.add(timer)
      return () => timers.delete(timer)
    },
    timers,
    /** Moves on, running timers at their time. */
    pass(ms: number) {
      const end = time + ms
      // Looks for the earliest due timer anew each round, because a callback may add or remove
      // timers.
      for (;;) {
        const next = [...timers].filter(timer => timer.at <= end).sort((a, b) => a.at - b.at)[0]
        if (!next) break
        // Set before the callback runs, so that `now()` gives the timer's due time and not the end
        // of the step.
        time = next.at
        timers.delete(next)
        next.run()
      }
      time = end
    },
    /** The television corrects its clock; running timers keep their delay. */
    correct(ms: number) {
      time += ms
      for (const timer of timers) timer.at += ms
    },
  }
}

test('cards drawn shortly after one another change together, when the first is due', () => {
  const clock = handClock()
  const wait = createSlowArtGate(clock)
  const ended: [card: number, at: number][] = []
  const start = clock.now()
  for (let card = 0; card < 40; card += 1) {
    wait(() => ended.push([card, clock.now() - start]))
    clock.pass(2)
  }
  expect(clock.timers.size).toBe(1)
  clock.pass(1000)
  // The cards start at 0, 2, up to 78 ms, yet all end at 300, in the order they were drawn.
  expect(ended).toEqual(Array.from({ length: 40 }, (_, card) => [card, 300]))
  expect(clock.timers.size).toBe(0)
})

test('a cancelled wait never ends, and the timer goes with the last one', () => {
  const clock = handClock()
  const wait = createSlowArtGate(clock)
  const ended: string[] = []
  const cancelFirst = wait(() => ended.push('loaded in time'))
  clock.pass(200)
  const cancelSecond = wait(() => ended.push('slow'))
  cancelFirst()
  // The second wait began at 200 and is due at 500; this stops at 499.
  clock.pass(299)
  expect(ended).toEqual([])
  clock.pass(1)
  expect(ended).toEqual(['slow'])
  // Cancelling a wait that has already ended must be harmless.
  cancelSecond()
  wait(() => ended.push('gone'))()
  expect(clock.timers.size).toBe(0)
})

test('a clock set back during a wait does not hold it up', () => {
  const clock = handClock()
  const wait = createSlowArtGate(clock)
  const ended: string[] = []
  wait(() => ended.push('before'))
  // One hour back. The timer still fires after 300 ms, though `now()` then reads earlier than at
  // the start.
  clock.correct(-3_600_000)
  clock.pass(300)
  expect(ended).toEqual(['before'])
})
