/*
 * Tests how Left, Right and the passing of time change the place in the guide, which is an offset
 * in half hours and perhaps a highlighted programme. Places go in and come out as plain values, so
 * a test walks by feeding each result into the next press. The row is built anew for every press,
 * because the programmes and the window it holds depend on the place. All times count from one
 * evening at 20:00, with now at 20:10.
 */
import { expect, test } from 'vitest'
import { cachedEntryFor } from '../../../live/entries'
import type { Programme } from '../../../live/records'
import { afterLeft, afterRight, afterWaiting, GUIDE_AT_NOW, type GuidePlace } from './scrub'
import { guideWindowAt } from './window'

const HOUR = 3_600_000
const NOW = new Date(2026, 11, 17, 20, 10).getTime()
const at = (hours: number) => new Date(2026, 11, 17, 20).getTime() + hours * HOUR

/** Programmes that follow one another from nineteen o'clock on, by their length in hours. */
function evening(...hours: number[]): Programme[] {
  let startMs = at(-1)
  return hours.map((length, index) => {
    const programme = { title: `${index}`, startMs, endMs: startMs + length * HOUR }
    startMs = programme.endMs
    return programme
  })
}

/** The row's programmes as the list gives them, wherever the guide is. */
function rowAt(place: GuidePlace, all: Programme[], nowMs = NOW) {
  const window = guideWindowAt(nowMs, place.offset)
  const guide = { fetchedAtMs: 0, window: { fromMs: 0, toMs: 0 }, channels: new Map([['1', all]]) }
  // A fresh cache for every call, so no entry made for an earlier place or time is given back.
  const programmes = cachedEntryFor(new WeakMap(), guide, '1', nowMs, window.startMs)?.programmes ?? []
  return { row: 'live-0-0' as const, programmes, window }
}

const press = (place: GuidePlace, key: 'left' | 'right', all: Programme[]) =>
  (key === 'left' ? afterLeft : afterRight)(place, rowAt(place, all))

test.each([
  { lengths: 'short and long', of: [0.5, 1.5, 2, 0.25, 1, 3, 0.5] },
  { lengths: 'longer than the guide reaches ahead', of: [2, 5, 0.5, 8, 1] },
])('Right leads through the whole week over programmes that are $lengths', ({ of }) => {
  const week = evening(...Array.from({ length: 400 }, (_, index) => of[index % of.length] ?? 1))
  const seen = new Set<number>()
  let place = GUIDE_AT_NOW
  // An offset of 336 half hours is the full week. The limit on presses ends the loop, and lets the
  // test fail, if the guide should ever stop moving.
  for (let presses = 0; presses < 2000 && place.offset < 336; presses++) {
    const next = press(place, 'right', week)
    expect(next.offset).toBeGreaterThanOrEqual(place.offset)
    if (next.scrubbed) seen.add(next.scrubbed.startMs)
    place = next
  }
  // Programmes that start in the week's last three hours are left out, as the walk stops once the
  // offset gets to the end.
  const passed = week.filter(({ startMs, endMs }) => endMs > NOW && startMs < at(7 * 24 - 3))
  expect(passed.filter(({ startMs }) => !seen.has(startMs))).toEqual([])
})

test('Left walks back the same way, and the programme on now lets go of the guide', () => {
  const programmes = evening(2, 1, 2, 1, 1)
  let place = GUIDE_AT_NOW
  const way: (number | undefined)[] = []
  for (let presses = 0; presses < 4; presses++) {
    place = press(place, 'right', programmes)
    way.push(place.scrubbed?.startMs)
  }
  // The programmes start at 19:00, 21:00, 22:00, midnight and 1:00. The first press only
  // highlights the one on now, from 19:00, and the next ones move along.
  expect(way).toEqual([at(-1), at(1), at(2), at(4)])
  for (const startMs of [at(2), at(1), at(-1), undefined]) {
    place = press(place, 'left', programmes)
    expect(place.scrubbed?.startMs).toBe(startMs)
  }
  expect(place).toEqual(GUIDE_AT_NOW)
})

test('without programmes each press moves the guide by an hour, up to a week', () => {
  const once = press(GUIDE_AT_NOW, 'right', [])
  expect(once).toEqual({ offset: 2, scrubbed: null })
  // One hour more would be 337, so the step is cut to 336.
  expect(press({ offset: 335, scrubbed: null }, 'right', [])).toEqual({ offset: 336, scrubbed: null })
  expect(press(once, 'left', [])).toEqual(GUIDE_AT_NOW)
})

// From 20:10 on, with the programme from 23:00 to 24:00 highlighted in a guide that begins there.
test.each([
  { hours: 0.2, offset: 6, why: 'nothing has moved yet' },
  { hours: 0.5, offset: 6, why: 'its second half is in sight' },
  { hours: 1, offset: 4, why: 'it would have left the guide' },
  { hours: 3, offset: 0, why: 'it is on now' },
  { hours: 12, offset: null, why: 'the television slept, and it is over' },
])('after $hours hours the highlighted programme is still to be seen, if there is one: $why', ({ hours, offset }) => {
  // After one hour it is 21:10. An offset of 6 would open the guide at midnight, just when the
  // programme ends, while 4 opens it at 23:00, where the programme starts. After half an hour, 6
  // still opens it at 23:30.
  const programmes = evening(4, 1, 24)
  const place = { offset: 6, scrubbed: { row: 'live-0-0' as const, startMs: at(3) } }
  const next = afterWaiting(place, rowAt(place, programmes, NOW + hours * HOUR))
  expect(next).toEqual(offset === null ? GUIDE_AT_NOW : { ...place, offset })
})

test('a highlighted programme further ahead than was read so far is waited for', () => {
  const place = { offset: 60, scrubbed: { row: 'live-0-0' as const, startMs: at(30) } }
  // The programmes read end at midnight, while the highlighted one starts 30 hours after 20:00.
  // Not finding it must not count as its being over, so the very same place comes back.
  expect(afterWaiting(place, rowAt(place, evening(4, 1)))).toBe(place)
})
