/*
 * Checks the guide's time arithmetic against local times around one December day: where the window
 * starts, what its day is called, and where programmes and the line of now land on a timeline. One
 * helper builds every time, so a case reads as hour, minute, day and second.
 */
import { expect, test } from 'vitest'
import { programmeCells } from './GuideTimeline'
import { along, guideDayLabel, guideWindowAt } from './window'

/** Thursday 17 December 2026, local time. */
const at = (hour: number, minute = 0, day = 17, second = 0) => new Date(2026, 11, day, hour, minute, second).getTime()

test.each([
  { now: at(10, 47), offset: 0, start: at(10, 30) },
  { now: at(10, 29, 17, 59), offset: 0, start: at(10) },
  { now: at(10, 47), offset: 3, start: at(12) },
  { now: at(10, 47), offset: -2, start: at(10, 30) },
  { now: at(10, 47), offset: 400, start: at(10, 30) + 336 * 1_800_000 },
])('the window starts on the half hour, $offset half hours ahead', ({ now, offset, start }) => {
  // At 10:29:59 the half hour is still 10:00, so seconds must not round up. An offset of -2 counts
  // as 0 and 400 as 336.
  expect(guideWindowAt(now, offset).startMs).toBe(start)
})

test.each([
  { startMs: at(16, 30), label: 'Today · Thu 17 Dec' },
  { startMs: at(17), label: 'Tonight · Thu 17 Dec' },
  { startMs: at(9, 0, 18), label: 'Tomorrow · Fri 18 Dec' },
  { startMs: at(9, 0, 19), label: 'Sat · Sat 19 Dec' },
])('$label', ({ startMs, label }) => {
  expect(guideDayLabel({ startMs, nowMs: at(10) })).toBe(label)
})

test('programmes, marks and now stand on one line of time', () => {
  const window = guideWindowAt(at(10, 47), 0)
  const cells = programmeCells(
    [
      { title: 'Over', startMs: at(9), endMs: at(10, 30) },
      { title: 'On now', startMs: at(10), endMs: at(11) },
      { title: 'Runs on', startMs: at(12, 15), endMs: at(13) },
    ],
    window,
    1200,
  )
  // The window is 10:30 to 12:30, so a programme ending at 10:30 sharp has no cell. The others are
  // cut at the edges: 30 of 120 minutes make 300, and 12:15 stands at 105 / 120 × 1200 = 1050.
  expect(cells.map(({ programme: { title }, left, width }) => ({ title, left, width }))).toEqual([
    { title: 'On now', left: 0, width: 300 },
    { title: 'Runs on', left: 1050, width: 150 },
  ])
  expect(along(window.nowMs, window, 1200)).toBe(170)
})
