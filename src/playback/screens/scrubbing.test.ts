/*
 * Feeds keys and invented times to the pure step functions of the two kinds of scrubbing, so no
 * real clock or timer takes part. The cases for the bar pass each returned scrub into the next
 * call and read the position it holds. The peek cases go through peekAlong, which plays the part
 * of the scheduler: it fires every moment that falls due, then hands over the key, and collects
 * the seeks with their times.
 */
import { expect, test } from 'vitest'
import { isPeekShown, NO_PEEK, nextMoment, type Peek, peekAfter } from './peekSteps'
import { type Scrub, scrubAfter, startedScrub } from './scrubBar'
import { nextMediaSpeed, playTime } from './scrubSteps'

const HOUR_MS = 3_600_000

// Time is rounded to the nearest second before it is split up: 59_499 ms is still 59 s, while
// 59_500 ms becomes 60 s and carries into the minutes.
test.each([
  [0, '0:00'],
  [59_499, '0:59'],
  [59_500, '1:00'],
  [754_000, '12:34'],
  [HOUR_MS, '1:00:00'],
])('%i ms reads %s', (ms, text) => {
  expect(playTime(ms)).toBe(text)
})

test('pressing against a running speed slows it down before it turns round', () => {
  // Two presses forward give tier 1. Three presses back then pass through tier 0 forward and tier
  // 0 backward before gaining speed again.
  let speed = nextMediaSpeed(nextMediaSpeed(null, 1), 1)
  const seen = []
  for (let press = 0; press < 3; press += 1) {
    speed = nextMediaSpeed(speed, -1)
    seen.push(speed)
  }
  expect(seen).toEqual([{ direction: 1, tier: 0 }, { direction: -1, tier: 0 }, { direction: -1, tier: 1 }]) // biome-ignore format: short
})

test('on the bar a row of taps goes further and further, and starts over after a pause', () => {
  let scrub: Scrub | null = startedScrub(0, 10 * HOUR_MS)
  const after: number[] = []
  // Presses come 500 ms apart, inside the 1_000 ms that keep a run together.
  for (let press = 1; press <= 16 && scrub; press += 1) {
    scrub = scrubAfter(
      scrub,
      { type: 'key', key: 'right', long: false },
      { durationMs: 10 * HOUR_MS, now: press * 500 },
    ).scrub
    after.push(scrub?.atMs ?? -1)
  }
  // Five taps of 10 s make 50 s, and the sixth adds 30 s. Ten taps stand at 200 s, so the
  // eleventh, worth 60 s, gives 260 s. Fifteen stand at 500 s, and the sixteenth adds 300 s.
  expect([after[4], after[5], after[10], after[15]]).toEqual([50_000, 80_000, 260_000, 800_000])
  // The last press was at 8_000, so 9_001 is one millisecond too late for the run, and the step
  // falls back to 10 s.
  const later =
    scrub && scrubAfter(scrub, { type: 'key', key: 'right', long: false }, { durationMs: 10 * HOUR_MS, now: 9_001 })
  expect(later?.scrub?.atMs).toBe(810_000)
})

test('a held key stops at the end of the title, and its release moves nothing', () => {
  const facts = (now: number) => ({ durationMs: 25_000, now })
  const start = scrubAfter(startedScrub(0, 25_000), { type: 'key', key: 'longRight', long: true }, facts(0)).scrub
  expect(start).toMatchObject({ atMs: 10_000, hold: { nextAt: 250 } })
  const next = start && scrubAfter(start, { type: 'time' }, facts(250)).scrub
  // Both the release and the later tick start from `next`, which works because scrubAfter returns
  // a new scrub and leaves the old one as it was.
  const released = next && scrubAfter(next, { type: 'key', key: 'longRight', long: false }, facts(300)).scrub
  expect(released).toMatchObject({ atMs: 20_000, hold: null })
  // The third step would reach 30 s. It is clamped to 25 s, and arriving at an end also clears the
  // hold.
  const end = next && scrubAfter(next, { type: 'time' }, facts(500)).scrub
  expect(end).toMatchObject({ atMs: 25_000, hold: null })
})

/** Presses keys at their times and lets everything happen that is due in between. */
function peekAlong(presses: [at: number, key: string, long?: boolean][], until: number, positionMs = HOUR_MS) {
  const seeks: [at: number, to: number][] = []
  let peek: Peek = NO_PEEK
  const take = (at: number, event: Parameters<typeof peekAfter>[1]) => {
    const step = peekAfter(peek, event, { positionMs, durationMs: 2 * HOUR_MS, now: at })
    peek = step.peek
    // Compared with undefined, not by truth, so that a seek to 0 would be recorded too.
    if (step.seekTo !== undefined) seeks.push([at, step.seekTo])
  }
  const passTo = (time: number) => {
    // The next moment is read again after each event, since an event can set a new one or clear
    // it.
    for (let next = nextMoment(peek); next !== null && next <= time; next = nextMoment(peek))
      take(next, { type: 'time' })
  }
  for (const [at, key, long = false] of presses) {
    // What is due up to and including the time of the key happens before the key does.
    passTo(at)
    take(at, { type: 'key', key, long })
  }
  passTo(until)
  return { peek, seeks }
}

// The expected positions fit a step of 10 s every 250 ms: a hold released at 600 has moved at 0,
// 250 and 500, and fast forward stopped at 1_100 has moved five times. OK seeks at once, the
// others 1_000 ms after the last key.
test.each<{ what: string; presses: [number, string, boolean?][]; until: number; seeks: [number, number][] }>([
  { what: 'three taps seek once, a second after the last', presses: [[0, 'right'], [300, 'right'], [600, 'right']], until: 5_000, seeks: [[1_600, HOUR_MS + 30_000]] }, // biome-ignore format: a row
  { what: 'there and back seeks nowhere', presses: [[0, 'right'], [300, 'left']], until: 5_000, seeks: [] }, // biome-ignore format: a row
  { what: 'a held key seeks after its release', presses: [[0, 'longRight', true], [600, 'longRight']], until: 5_000, seeks: [[1_600, HOUR_MS + 30_000]] }, // biome-ignore format: a row
  { what: 'fast forward runs until OK', presses: [[0, 'fastForward'], [1_100, 'select']], until: 5_000, seeks: [[1_100, HOUR_MS + 50_000]] }, // biome-ignore format: a row
  { what: 'a held key that comes up after Back moves nothing', presses: [[0, 'longRight', true], [600, 'back'], [900, 'longRight']], until: 5_000, seeks: [] }, // biome-ignore format: a row
  { what: 'Back drops it', presses: [[0, 'rewind'], [600, 'back']], until: 5_000, seeks: [] }, // biome-ignore format: a row
])('$what', ({ presses, until, seeks }) => {
  const end = peekAlong(presses, until)
  expect(end.seeks).toEqual(seeks)
  expect(isPeekShown(end.peek)).toBe(false)
})

test('a run that reaches the end of the title stops there and seeks a second later', () => {
  // With 35 s left, the steps at 0, 250 and 500 leave 5 s, and the one at 750 meets the end.
  const { seeks } = peekAlong([[0, 'fastForward']], 60_000, 2 * HOUR_MS - 35_000)
  expect(seeks).toEqual([[750 + 1_000, 2 * HOUR_MS]])
})

test('a title without a known length leaves all keys to others', () => {
  const facts = { positionMs: 0, durationMs: null, now: 0 }
  expect(peekAfter(NO_PEEK, { type: 'key', key: 'right', long: false }, facts).handled).toBe(false)
})
