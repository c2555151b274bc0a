/*
 * Checks the list functions on hand-made records. The time is passed in as a number, so no clock
 * has to be faked. The two helpers fill in a few fields and cast the rest, so a field that the
 * functions begin to read stays undefined here until a helper or a test sets it.
 */
import { expect, test } from 'vitest'
import type { DvrRecording, DvrSchedule } from '../records'
import { failure, reconnecting, recordingLists, storageStatus } from './lists'

/**
 * Runs for one hour from 0 without padding, so a `nowMs` of 0 is on air and 3_600_000 is past the
 * end.
 */
const timer = (id: string, fields: Partial<DvrSchedule>) =>
  ({ id, status: 'scheduled', startMs: 0, endMs: 3_600_000, padStartMin: 0, padEndMin: 0, ...fields }) as DvrSchedule
/**
 * One byte is enough to count as something to watch; with 0 bytes `failure` would pass over it.
 */
const recording = (id: string, fields: Partial<DvrRecording>) => ({ id, bytes: 1, ...fields }) as DvrRecording

test('each timer and recording stands in one list, in the order in which it matters', () => {
  const lists = recordingLists(
    [recording('r1', { status: 'recording' }), recording('r2', { status: 'partial' })],
    [
      timer('later', { startMs: 9 }),
      timer('sooner', { startMs: 5 }),
      timer('retry-2', { nextRetryAtMs: 8 }),
      timer('retry-1', { nextRetryAtMs: 7 }),
      timer('old', { status: 'failed', lastInterruptedAtMs: 1 }),
      timer('new', { status: 'failed', startMs: 3 }),
      timer('done', { status: 'completed' }),
      timer('gone', { status: 'cancelled' }),
    ],
  )
  // Only the ids are compared, but their order counts. "new" was never interrupted, so its start
  // of 3 is set against the interruption of "old" at 1 and comes first. The completed and the
  // cancelled timer are in no list.
  const ids = Object.entries(lists).map(([name, entries]) => [name, entries.map(({ id }) => id)])
  expect(Object.fromEntries(ids)).toEqual({
    running: ['r1'],
    reconnecting: ['retry-1', 'retry-2'],
    failed: ['new', 'old'],
    recorded: ['r2'],
    scheduled: ['sooner', 'later'],
  })
})

test.each([
  [{ ok: true, freeBytes: 5 * 2 ** 30 }, false, '5.0 GB free'],
  [{ ok: true, freeBytes: null }, true, 'Connected'],
  [{ ok: false, freeBytes: null, message: 'NAS asleep' }, true, 'NAS asleep'],
  [{ ok: false, freeBytes: null }, true, 'Storage offline'],
  [null, false, 'No storage configured'],
])('a check that says %j with storage set (%s) reads "%s"', (check, isSet, text) => {
  // The first case has a good check and no storage set: the check wins.
  const storage = isSet ? ({ kind: 'local', path: '/tv' } as const) : null
  expect(storageStatus(check && { totalBytes: null, ...check }, { storage })).toBe(text)
})

test('a reconnecting timer counts down and names its tries', () => {
  // 2,100 ms are rounded up to 3 s, and a missing count reads as the first try.
  expect(reconnecting(timer('a', { nextRetryAtMs: 2_100 }), 0)).toEqual({
    pill: 'RECONNECTING 1/5',
    reason: 'Stream disconnected',
    countdown: 'Retrying in 3s…',
  })
  // A storage reason has the lower limit of 2, and a retry time that has passed gives no negative
  // seconds.
  const storage = timer('a', { nextRetryAtMs: 0, retryCount: 2, interruptedReason: 'Storage unreachable' })
  expect(reconnecting(storage, 5)).toMatchObject({ pill: 'RECONNECTING 2/2', countdown: 'Retrying now…' })
})

test('a failure knows its partial recording, but not one that still runs', () => {
  const schedule = timer('a', { status: 'failed', error: 'Storage full' })
  const running = recording('r1', { scheduleId: 'a', status: 'recording' })
  expect(failure(schedule, [running], 3_600_000)).toEqual({ isAiring: false, isStorage: true, partial: undefined })
  const partial = recording('r2', { scheduleId: 'a', status: 'partial' })
  expect(failure(schedule, [running, partial], 0)).toEqual({ isAiring: true, isStorage: true, partial })
})
