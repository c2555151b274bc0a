import { expect, test } from 'vitest'
import { cachedEntryFor } from '../../../live/entries'
import type { Programme } from '../../../live/records'
import { afterLeft, afterRight, GUIDE_AT_NOW, type GuidePlace } from './scrub'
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
function press(place: GuidePlace, key: 'left' | 'right', all: Programme[]): GuidePlace {
  const window = guideWindowAt(NOW, place.offset)
  const guide = { fetchedAtMs: 0, window: { fromMs: 0, toMs: 0 }, channels: new Map([['1', all]]) }
  const programmes = cachedEntryFor(new WeakMap(), guide, '1', NOW, window.startMs)?.programmes ?? []
  return (key === 'left' ? afterLeft : afterRight)(place, { row: 'live-0-0', programmes, window })
}

test.each([
  { lengths: 'short and long', of: [0.5, 1.5, 2, 0.25, 1, 3, 0.5] },
  { lengths: 'longer than the guide reaches ahead', of: [2, 5, 0.5, 8, 1] },
])('Right leads through the whole week over programmes that are $lengths', ({ of }) => {
  const week = evening(...Array.from({ length: 400 }, (_, index) => of[index % of.length] ?? 1))
  const seen = new Set<number>()
  let place = GUIDE_AT_NOW
  for (let presses = 0; presses < 2000 && place.offset < 336; presses++) {
    const next = press(place, 'right', week)
    expect(next.offset).toBeGreaterThanOrEqual(place.offset)
    if (next.scrubbed) seen.add(next.scrubbed.startMs)
    place = next
  }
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
  expect(press({ offset: 335, scrubbed: null }, 'right', [])).toEqual({ offset: 336, scrubbed: null })
  expect(press(once, 'left', [])).toEqual(GUIDE_AT_NOW)
})
