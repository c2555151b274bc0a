import { expect, test } from 'vitest'
import { timerOf } from '../../test/timer'
import { parseSchedule } from './readers'
import type { DvrRecording, DvrSchedule } from './records'
import {
  effectiveWindow,
  findProgrammeSchedule,
  nextOccurrence,
  pickPruneCandidates,
  planRecordingRecovery,
  recordingFileName,
  scheduleConflict,
} from './rules'

const HOUR = 3_600_000
const MINUTE = 60_000
const EVENING = new Date(2026, 4, 12, 20).getTime()

const timer = (fields: Partial<DvrSchedule> = {}) =>
  timerOf({
    id: 'sched-abc-5',
    sourceId: 'a',
    startMs: EVENING,
    padStartMin: 2,
    padEndMin: 5,
    createdAtMs: EVENING,
    ...fields,
  })

test('a programme without a length is recorded for a minute', () => {
  const window = effectiveWindow(timer({ endMs: EVENING, padStartMin: 0, padEndMin: 0 }))
  expect(window).toEqual({ recordStartMs: EVENING, recordEndMs: EVENING + MINUTE })
})

test.each([
  { when: 'half an hour within a long timer', from: 30, to: 60, found: true },
  { when: 'a programme much longer than the timer', from: 0, to: 240, found: false },
  { when: 'a start that the guide moved', from: 10, to: 70, found: true },
  { when: 'the programme behind it', from: 60, to: 90, found: false },
])('the timer for $when: $found', ({ from, to, found }) => {
  const programme = ['1', EVENING + from * MINUTE, EVENING + to * MINUTE] as const
  expect(Boolean(findProgrammeSchedule([timer()], ...programme))).toBe(found)
  expect(findProgrammeSchedule([timer({ status: 'completed' })], ...programme)).toBeUndefined()
})

test.each([
  { when: 'the day after', repeat: 'daily', hoursLater: 2, startsOn: 13 },
  { when: 'one that is on air already', repeat: 'daily', hoursLater: 48.5, startsOn: 14 },
  { when: 'the week after', repeat: 'weekly', hoursLater: 2, startsOn: 19 },
] as const)('the next occurrence is $when', ({ repeat, hoursLater, startsOn }) => {
  const next = nextOccurrence(timer({ repeat, retryCount: 2, error: 'x' }), EVENING + hoursLater * HOUR)
  const startMs = new Date(2026, 4, startsOn, 20).getTime()
  expect(next).toEqual({ ...timer({ repeat, startMs, createdAtMs: EVENING }), id: `sched-abc-${startMs}` })
  // Its id does not grow from day to day.
  expect(next && nextOccurrence(next, startMs)?.id).toMatch(/^sched-abc-\d+$/)
})

test.each([
  { when: 'the clocks are put forward', month: 2, day: 28, hour: 20, days: ['28 20:00', '29 20:00', '30 20:00'] },
  { when: 'the clocks are put back', month: 9, day: 24, hour: 20, days: ['24 20:00', '25 20:00', '26 20:00'] },
  { when: 'its hour is skipped', month: 2, day: 28, hour: 2, days: ['28 02:00', '29 03:00', '30 02:00'] },
])('a daily timer keeps to the clock on the wall when $when', ({ month, day, hour, days }) => {
  const zone = process.env.TZ
  process.env.TZ = 'Europe/Berlin'
  try {
    let next: DvrSchedule | null = timer({ repeat: 'daily', startMs: new Date(2026, month, day, hour).getTime() })
    const starts: string[] = []
    while (next && starts.length < 3) {
      const start = new Date(next.startMs)
      starts.push(`${start.getDate()} ${start.toTimeString().slice(0, 5)}`)
      expect(next.endMs - next.startMs).toBe(HOUR)
      next = parseSchedule(nextOccurrence(next, next.endMs))
    }
    expect(starts).toEqual(days)
  } finally {
    process.env.TZ = zone ?? 'UTC'
  }
})

test('the connection limit counts timers of the same source that run at the same time', () => {
  const others = [
    timer({ id: 'b', title: 'News' }),
    // Touches only because of the paddings.
    timer({ id: 'c', startMs: EVENING + HOUR }),
    timer({ id: 'd', sourceId: 'b' }),
    timer({ id: 'e', status: 'failed' }),
    timer(),
  ]
  expect(scheduleConflict(others, timer(), 2.7)).toMatchObject({ limit: 2, exceedsLimit: true })
  expect(scheduleConflict(others, timer(), 3).exceedsLimit).toBe(false)
  expect(scheduleConflict(others, timer(), 0)).toMatchObject({ limit: null, exceedsLimit: false })
  expect(scheduleConflict(others, timer(), 2).overlapping.map(({ id }) => id)).toEqual(['b', 'c'])
})

test.each([
  { when: 'the stream broke off', error: 'read ECONNRESET', retries: 2, retry: 60_000 },
  { when: 'the last try is used up', error: 'read ECONNRESET', retries: 5, retry: null },
  { when: 'the share refuses a third time', error: 'Storage permission denied', retries: 2, retry: null },
  { when: 'the app was asleep', wasOrphaned: true, retries: 4, retry: 0 },
  { when: 'less than a minute is left', minutes: 64.5, retry: null },
  { when: 'the viewer turned resuming off', autoResume: false, retry: null },
])(
  'when $when, the next try comes after $retry ms',
  ({ retries = 0, retry, minutes = 10, autoResume = true, ...what }) => {
    const nowMs = EVENING + minutes * MINUTE
    const plan = planRecordingRecovery(timer({ retryCount: retries }), { nowMs, autoResume, ...what })
    expect(plan.action === 'retry' ? plan.nextRetryAtMs - nowMs : null).toBe(retry)
  },
)

test('old recordings go first, then the oldest of those that are too large together', () => {
  const day = 86_400_000
  const recording = (
    id: string,
    endedDaysAgo: number,
    gigabytes: number,
    status: DvrRecording['status'] = 'finished',
  ) =>
    ({
      id,
      status,
      startedAtMs: -endedDaysAgo * day,
      endedAtMs: -endedDaysAgo * day,
      bytes: gigabytes * 2 ** 30,
    }) as DvrRecording
  const listed = [recording('d', 1, 2), recording('c', 1, 50, 'recording'), recording('b', 2, 3), recording('a', 10, 1)]
  const picked = (keepDays: number | null, maxStorageGb: number | null) =>
    pickPruneCandidates(listed, { keepDays, maxStorageGb }, 0).map(({ id }) => id)
  expect(picked(7, 4)).toEqual(['a', 'b'])
  expect(picked(null, 5)).toEqual(['a'])
  expect(picked(null, null)).toEqual([])
})

test('a file name holds nothing that a share could refuse', () => {
  const at = new Date(2025, 2, 7, 9, 5).getTime()
  expect(recordingFileName('Night Owls: Live!', 'Harbour One HD', at, 'rec-m8x-1a')).toBe(
    '2025-03-07_09-05_harbour-one-hd_night-owls-live_cm8x1a.ts',
  )
  expect(recordingFileName('../Ταινία', '', at, '')).toBe('2025-03-07_09-05_recording_recording_000000.ts')
})
