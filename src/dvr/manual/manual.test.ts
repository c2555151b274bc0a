/*
 * Tests how the recording sheet gathers shows, moves between its steps and words its choices and
 * days. Small builders make channels, programmes and a guide around one fixed moment, with hours
 * counted from it, so no result hangs on the real clock. The functions under test take the time as
 * an argument, and moves are replayed by feeding each state that afterMove returns into the next
 * call. The last test switches the process's time zone and puts it back at its end.
 */
import { expect, test } from 'vitest'
import type { Guide, Programme } from '../../live/records'
import { dayHeading, nextIn } from '../controls/choices'
import { KEEP_COUNT_OPTIONS, PAD_START_OPTIONS } from '../records'
import { channelCount, foundShows, guideShows } from './shows'
import { afterMove, firstManualState, type ManualMove, movedStart } from './steps'

const MINUTE = 60_000
const HOUR = 60 * MINUTE
/**
 * Months count from 0, so this is 12 May at 14:07 local time. The odd minute matters: the next
 * quarter is 14:15, eight minutes on.
 */
const NOW = new Date(2026, 4, 12, 14, 7).getTime()

const channel = (channelId: string) => ({ sourceId: 's', channelId, channelName: channelId, streamUrl: channelId })
const programme = (title: string, hour: number, minutes = 60): Programme => ({
  title,
  startMs: NOW + hour * HOUR,
  endMs: NOW + hour * HOUR + minutes * MINUTE,
})

function guideOf(channels: Record<string, Programme[]>): Guide {
  return { fetchedAtMs: 0, window: { fromMs: 0, toMs: 0 }, channels: new Map(Object.entries(channels)) }
}

test('a show gathers its coming airings of all channels under one name', () => {
  // The News began two hours ago and lasted one, so it is over and drops out. The three spellings
  // of Castle Keep share one key, and the title shown is the one met first, "Castle Keep (R)",
  // although that airing is the last of the three.
  const guide = guideOf({
    one: [programme('News', -2), programme('Castle Keep (R)', 3), programme('Castle Keep', 1)],
    two: [programme('castle keep - NEW', 2), programme('LIVE', 0)],
  })
  const shows = guideShows([channel('one'), channel('two')], guide, NOW)
  // "LIVE" is no more than a mark, but a viewer looks for what the guide says.
  expect(shows.map(({ title, airings }) => [title, airings.length])).toEqual([
    ['LIVE', 1],
    ['Castle Keep (R)', 3],
  ])
  const [, castle] = shows
  // The airings were added in the order 3, 1, 2 and come out sorted by start, from two different
  // channels.
  expect(
    castle && [channelCount(castle), castle.airings.map(({ programme: { startMs } }) => (startMs - NOW) / HOUR)],
  ).toEqual([...[2, [1, 2, 3]]])
})

test('a search finds the other airings too, each once', () => {
  const first = programme('Castle Keep', 1)
  const guide = guideOf({ one: [first, programme('Castle Keep', 25), programme('News', 2)] })
  const hit = { channel: channel('one'), programme: first }
  // The same airing arrives four times, twice as a hit and twice from the guide, and is kept once.
  // The one 25 hours ahead joins it through its title, which makes two.
  expect(foundShows([hit, hit], guide, NOW).map(({ airings }) => airings.length)).toEqual([2])
})

test('Back leads to the step before, and the row that was opened there', () => {
  const show = { key: 'castle keep', title: 'Castle Keep', airings: [] }
  const moves: ManualMove[] = [
    { to: 'show', show },
    { to: 'airing', channel: channel('one'), programme: programme('Castle Keep', 1, 10), row: 'one-1' },
  ]
  // afterMove gives null when the sheet closes, and the fallback keeps the last state then. The
  // programme lasts 10 minutes and is raised to 15.
  let state = moves.reduce((held, move) => afterMove(held, move) ?? held, firstManualState(null, NOW))
  // Too short a recording helps nobody.
  expect(state).toMatchObject({ step: 'configure', custom: false, title: 'Castle Keep', lengthMin: 15 })
  // Two presses lead from "configure" over "programme" to "browse". Each step still names the row
  // that was opened in it.
  const way: unknown[] = []
  for (let presses = 0; presses < 2; presses++) {
    state = afterMove(state, { to: 'back' }) ?? state
    way.push([state.step, state.opened[state.step]])
  }
  expect(way).toEqual([
    ['programme', 'one-1'],
    ['browse', 'castle keep'],
  ])
  expect(afterMove(state, { to: 'back' })).toBeNull()
})

test('a timer set by hand starts on the next quarter of an hour and never in the past', () => {
  const custom = afterMove(firstManualState(null, NOW), { to: 'custom', channel: channel('one'), nowMs: NOW })
  expect(custom).toMatchObject({ title: 'one', lengthMin: 60, startMs: NOW + 8 * MINUTE })
  // Ten minutes ahead less fifteen would be five minutes ago, so the start is held at the present.
  expect(movedStart(NOW + 10 * MINUTE, -15, NOW)).toBe(NOW)
})

test('choices go round, and start anew from what is not among them', () => {
  expect([nextIn(PAD_START_OPTIONS, 3), nextIn(PAD_START_OPTIONS, 10), nextIn(KEEP_COUNT_OPTIONS, null)]).toEqual([
    0, 0, 3,
  ])
})

test('tomorrow is tomorrow also on the day that is an hour short', () => {
  // The zone belongs to the whole process, so it is kept here to be put back below.
  const zone = process.env.TZ
  process.env.TZ = 'Europe/Berlin'
  const at = (day: number, hour: number) => new Date(2026, 2, day, hour).getTime()
  // Berlin's clocks skip an hour on 29 March 2026. From 01:00 that day to 01:00 on the next is
  // only 23 hours, so counting whole spans of 24 hours would miss "Tomorrow". The third pair looks
  // a day back and gets no such word.
  expect([
    dayHeading(at(29, 23), at(28, 8)),
    dayHeading(at(30, 1), at(29, 1)),
    dayHeading(at(27, 1), at(28, 1)),
  ]).toEqual([...['Tomorrow · Sun Mar 29', 'Tomorrow · Mon Mar 30', 'Fri Mar 27']])
  // Node turns whatever is assigned here into text, so undefined would become the zone
  // "undefined". Where none was set, UTC is.
  process.env.TZ = zone ?? 'UTC'
})
