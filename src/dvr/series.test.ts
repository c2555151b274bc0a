import { expect, test } from 'vitest'
import { timerOf } from '../../test/timer'
import type { Programme } from '../live/records'
import type { DvrRecording, DvrSchedule } from './records'
import {
  isRepeatProgramme,
  normalizeSeriesTitle,
  withoutEndedSeries,
  withoutPast,
  withoutSchedule,
  withSeriesAirings,
} from './series'

const HOUR = 3_600_000
const DAY = 86_400_000

test.each([
  ['Castle Keep (R)', 'castle keep'],
  ['castle keep - NEW', 'castle keep'],
  ['Café Noir', 'cafe noir'],
  ['Το Νησί (New)', 'το νησι'],
  ['الحلقة', 'الحلقة'],
  ['News at Ten', 'news at ten'],
  ['LIVE!', ''],
])('%s is the series "%s"', (title, series) => {
  expect(normalizeSeriesTitle(title)).toBe(series)
})

test('guides mark repeats in the title or in the description', () => {
  expect(isRepeatProgramme('Castle Keep (r)')).toBe(true)
  expect(isRepeatProgramme('Castle Keep', 'An encore presentation.')).toBe(true)
  expect(isRepeatProgramme('Repeat Offenders', 'They do it again.')).toBe(false)
})

const airing = (id: string, day: number, fields: Partial<DvrSchedule> = {}) =>
  timerOf({ id, sourceId: 's', title: 'Castle Keep', startMs: day * DAY, repeat: 'all_episodes', ...fields })

const programme = (day: number, title = 'Castle Keep', description?: string): Programme => ({
  title,
  startMs: day * DAY,
  endMs: day * DAY + HOUR,
  ...(description ? { description } : {}),
})

const WEEK = [1, 2, 3, 4].map(day => programme(day))

function synced(schedules: readonly DvrSchedule[], programmes = WEEK, nowMs = 0, recordings: DvrRecording[] = []) {
  let ids = 0
  const makeId = () => `new-${++ids}`
  const channels = new Map([['1', programmes]])
  return withSeriesAirings(schedules, { sourceId: 's', channels, recordings, nowMs, makeId })
}

const days = (schedules: readonly DvrSchedule[]) => schedules.map(({ startMs, status }) => [startMs / DAY, status])

test('a rule adds each coming airing once, with tries of its own', () => {
  const failed = airing('a', 1, { status: 'failed', retryCount: 5, error: 'x', interruptedReason: 'x' })
  const next = synced([failed])
  expect(days(next)).toEqual([
    [1, 'failed'],
    [2, 'scheduled'],
    [3, 'scheduled'],
    [4, 'scheduled'],
  ])
  expect(next[1]).toEqual(airing('new-1', 2, { seriesTitle: 'Castle Keep' }))
  expect(synced(next)).toBe(next)
})

test('"New episodes" leaves out reruns and what was recorded, but nothing without a description', () => {
  const recordings = [{ title: 'Castle Keep', description: 'The moat.', status: 'finished' }] as DvrRecording[]
  const programmes = [
    programme(1, 'Castle Keep (R)'),
    programme(2, 'Castle Keep', 'The moat. '),
    programme(3),
    programme(4, 'Another show'),
  ]
  const rule = (repeat: DvrSchedule['repeat']) => [airing('a', 0, { repeat, status: 'completed' })]
  expect(days(synced(rule('new_episodes'), programmes, HOUR, recordings)).slice(1)).toEqual([[3, 'scheduled']])
  expect(synced(rule('all_episodes'), programmes, HOUR, recordings)).toHaveLength(4)
})

test('the same channel number of another source has other programmes', () => {
  const foreign = [airing('a', 0, { sourceId: 'other' })]
  expect(synced(foreign)).toBe(foreign)
})

test('a series is cancelled one airing after the other', () => {
  let timers = synced([airing('a', 1)])
  timers = withoutSchedule(timers, 'a')
  expect(days(synced(timers))[0]).toEqual([1, 'cancelled'])
  expect(timers.filter(({ status }) => status === 'scheduled')).toHaveLength(3)
  for (const id of ['new-1', 'new-2', 'new-3']) timers = withoutSchedule(timers, id)
  // Nothing brings it back, not even next week's guide.
  expect(synced(timers, [...WEEK, programme(8)])).toBe(timers)
})

test.each([{ status: 'recording' }, { status: 'scheduled', nextRetryAtMs: DAY }] as const)(
  'a series whose coming airings are all cancelled is over, though one is on the air: %o',
  fields => {
    const left = withoutSchedule([airing('a', 1, fields), airing('b', 2)], 'b')
    expect(left[0]).toMatchObject(fields)
    expect(synced(left, WEEK, DAY)).toBe(left)
  },
)

test('a series is over when its last coming airing gets another rule', () => {
  const past = airing('a', 1, { status: 'completed' })
  const last = airing('b', 2)
  const changed = withoutEndedSeries([past, { ...last, repeat: 'once' }], last)
  expect(synced(changed, WEEK, DAY)).toBe(changed)
  // A dismissed failure is no wish to end the series.
  const dismissed = withoutSchedule([past, { ...last, status: 'failed' }], 'b')
  expect(days(synced(dismissed, WEEK, 2.5 * DAY)).slice(2)).toEqual([
    [3, 'scheduled'],
    [4, 'scheduled'],
  ])
})

test('what is over goes after a day, but a series outlives its airings', () => {
  const list = [
    airing('film', 0, { repeat: 'once', status: 'completed' }),
    airing('failed', 0, { repeat: 'once', status: 'failed' }),
    airing('first', 0, { status: 'completed' }),
    airing('second', 1, { status: 'completed' }),
    airing('third', 2, { status: 'cancelled' }),
  ]
  expect(withoutPast(list, 20 * HOUR)).toBe(list)
  expect(withoutPast(list, 9 * DAY).map(({ id }) => id)).toEqual(['failed', 'second'])
})
