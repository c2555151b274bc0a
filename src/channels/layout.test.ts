/*
 * Lays out one channel over twelve made-up films and ten commercials, and checks the slots that
 * come back. All tests but the last go through slotsOf, which calls programming. Some compare
 * exact schedules, so a change to how titles or commercials are drawn from the seed breaks them.
 * Others check rules over days, such as no gaps and no commercial twice in an hour. The last one
 * calls breakPoints directly.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { film, libraryOf, mediaCatalog } from '../../test/mediaLibrary'
import { breakPoints } from './breaks'
import type { Commercial } from './inventory'
import { programming } from './layout'
import type { Channel, Lineup, Slot } from './lineup'

const zone = process.env.TZ
// Blocks go by local time, so their slots would move with the zone of the machine.
beforeAll(() => {
  process.env.TZ = 'UTC'
})
afterAll(() => {
  process.env.TZ = zone
})

const MINUTE = 60_000
const HOUR = 60 * MINUTE
const NOON = Date.UTC(2026, 2, 1, 12)

/**
 * From f0 with 70 minutes to f11 with 147, none a multiple of 30.
 */
const catalog = mediaCatalog([libraryOf(Array.from({ length: 12 }, (_, i) => film(`f${i}`, 70 + 7 * i)))])
const clips: Commercial[] = Array.from({ length: 10 }, (_, j) => ({
  connectionId: 'c1',
  id: `a${j}`,
  kind: 'movie',
  title: `a${j}`,
  runtimeMs: (20 + 15 * j) * 1000,
}))

/**
 * The given fields are spread last, so a test can replace any of them. The second empty blocks is
 * there for its type, since "as const" makes the first read-only. breaksInside counts only because
 * a commercial library is listed.
 */
function lineupOf(channel: Partial<Channel>, breaksInside = false): Lineup {
  const made = { origin: 'auto', name: 'One', logo: '', blocks: [], editedAt: 0 } as const
  return {
    seed: 'golden',
    enabled: true,
    count: 1,
    order: 'random',
    editedAt: 0,
    breaksInside,
    commercialLibraries: [{ serverId: 's1', libraryId: 'clips' }],
    channels: [
      { id: 'one', ...made, blocks: [], content: { kinds: ['movie'] }, createdAt: Date.UTC(2026, 0, 1), ...channel },
    ],
  }
}

function slotsOf(lineup: Lineup, commercials: Commercial[], fromMs: number, untilMs: number): Slot[] {
  return programming(lineup, catalog, commercials, fromMs, untilMs).get('one') ?? []
}

const time = (ms: number) => new Date(ms).toISOString().slice(11, 19)

/** "12:12:44 commercial a8" or "12:16:29 programme f0 from 12:44". */
function told({ startMs, kind, item, fromMs }: Slot): string {
  const from =
    fromMs === undefined
      ? ''
      : ` from ${Math.floor(fromMs / MINUTE)}:${String((fromMs % MINUTE) / 1000).padStart(2, '0')}`
  return `${time(startMs)} ${kind}${item ? ` ${item.itemId}` : ''}${from}`
}

test.each([
  {
    why: 'without commercials',
    // f7 runs 119 minutes, and the one minute left is too short for a bonus. f5 ends at 15:45, so
    // the last 15 minutes of f7 fill the rest, from 119 - 15 = 104.
    slots: () => slotsOf(lineupOf({}), [], NOON, NOON + 4 * HOUR),
    told: ['12:00:00 programme f7', '13:59:00 up-next', '14:00:00 programme f5', '15:45:00 bonus f7 from 104:00'],
  },
  {
    why: 'with breaks inside the film',
    // The first break holds 140 + 50 + 35 seconds, so f0 goes on 3:45 later at the very place it
    // stopped, 12:44.
    slots: () => slotsOf(lineupOf({}, true), clips, NOON, NOON + 32 * MINUTE),
    told: [
      '12:00:00 programme f0',
      '12:12:44 commercial a8',
      '12:15:04 commercial a2',
      '12:15:54 commercial a1',
      '12:16:29 programme f0 from 12:44',
      '12:28:33 commercial a9',
      '12:31:08 programme f0 from 24:48',
    ],
  },
  {
    why: 'on air since 12:07',
    // The grid is met at 12:30, 23 minutes after the start. Eight are kept for commercials, so f3
    // plays its last 15 of 91 minutes, from 76:00. The commercials take 7:55, and five seconds are
    // waited through.
    slots: () => slotsOf(lineupOf({ createdAt: NOON + 7 * MINUTE }), clips, NOON, NOON + HOUR),
    told: [
      '12:07:00 programme f3 from 76:00',
      '12:22:00 commercial a2',
      '12:22:50 commercial a9',
      '12:25:25 commercial a8',
      '12:27:45 commercial a5',
      '12:29:20 commercial a1',
      '12:29:55 up-next',
      '12:30:00 programme f9',
    ],
  },
])('televisions that lay out the same channel agree, $why', ({ slots, told: expected }) => {
  expect(slots().map(told)).toEqual(expected)
})

const friday = { days: [5], start: '22:00', end: '02:00', content: { kinds: ['movie' as const], decades: [1990] } }
/**
 * Berlin's clocks jump from 02:00 to 03:00 on Sunday 29 March 2026, so this block then names a
 * time that doesn't exist.
 */
const sunday = { days: [0], start: '02:30', end: '03:00', content: { kinds: ['movie' as const] } }
const DAY = 24 * HOUR

test.each([
  { why: 'one endless run', zone: 'UTC', lineup: lineupOf({}) },
  { why: 'breaks inside', zone: 'UTC', lineup: lineupOf({}, true) },
  {
    why: 'blocks over the start of summer time',
    zone: 'Europe/Berlin',
    lineup: lineupOf({ blocks: [friday, sunday] }, true),
  },
  {
    why: 'a zone off the grid',
    zone: 'Asia/Kathmandu',
    lineup: lineupOf({ blocks: [friday], createdAt: NOON + 7 * MINUTE }),
  },
])('slots leave no gap, and any two windows hold the same programmes: $why', ({ zone, lineup }) => {
  // Must come before slotsOf, which works out the local hours of the blocks.
  process.env.TZ = zone
  const from = Date.UTC(2026, 2, 27)
  const whole = slotsOf(lineup, clips, from, from + 9 * DAY)
  expect(whole[0]?.startMs).toBeLessThanOrEqual(from)
  expect(whole.at(-1)?.endMs).toBeGreaterThanOrEqual(from + 9 * DAY)
  for (const [index, slot] of whole.entries()) {
    expect(slot.endMs).toBeGreaterThan(slot.startMs)
    if (index > 0) expect(slot.startMs, told(slot)).toBe(whole[index - 1]?.endMs)
  }
  const programmes = (slots: Slot[], after: number, until: number) =>
    slots.filter(({ kind, startMs, endMs }) => kind === 'programme' && startMs < until && endMs > after)
  // Steps of 17 hours start each window at another hour of the day. The last starts at hour 141
  // and ends at 213, still inside the 216 hours of the whole.
  for (let hour = 5; hour < 6 * 24; hour += 17) {
    const [after, until] = [from + hour * HOUR, from + hour * HOUR + 3 * DAY]
    const part = slotsOf(lineup, clips, after, until)
    expect(part[0]?.startMs).toBeLessThanOrEqual(after)
    expect(programmes(part, after, until)).toEqual(programmes(whole, after, until))
  }
  process.env.TZ = 'UTC'
})

test('a block plays its own titles at its own hours, and a channel without others waits', () => {
  const [before, inside] = [
    slotsOf(
      lineupOf({ content: {}, blocks: [{ ...friday, content: { kinds: ['movie'] } }] }),
      [],
      Date.UTC(2026, 2, 6, 21),
      Date.UTC(2026, 2, 6, 23),
    ),
  ].flat()
  // Only the end is checked: the wait began after the block of the week before, and slots aren't
  // cut to the window.
  expect(before).toMatchObject({ kind: 'up-next', endMs: Date.UTC(2026, 2, 6, 22) })
  expect(inside).toMatchObject({ kind: 'programme', startMs: Date.UTC(2026, 2, 6, 22) })
  expect(slotsOf(lineupOf({ content: {} }), clips, NOON, NOON + HOUR)).toEqual([])
})

test('a lone title has nothing else to fill its gaps with', () => {
  const lone = lineupOf({ content: { include: [{ serverId: 's1', itemId: 'f3' }] } })
  // With one entry in the run, the title just played is also the next one, and neither may serve
  // as a bonus.
  expect(slotsOf(lone, [], NOON, NOON + 2 * HOUR).map(({ kind }) => kind)).toEqual(['programme', 'up-next'])
})

test('a commercial plays once an hour between titles, and neighbouring hours share none', () => {
  const hours = new Map<number, string[]>()
  for (const { kind, startMs, item } of slotsOf(lineupOf({}), clips, NOON, NOON + 3 * DAY)) {
    const hour = Math.floor(startMs / HOUR)
    if (kind === 'commercial') hours.set(hour, [...(hours.get(hour) ?? []), item?.itemId ?? ''])
  }
  // Without any commercials the loop below would pass unseen.
  expect(hours.size).toBeGreaterThan(20)
  for (const [hour, played] of hours) {
    expect(new Set(played).size).toBe(played.length)
    expect(played.filter(id => hours.get(hour + 1)?.includes(id))).toEqual([])
  }
})

test.each([
  { why: 'no chapters', minutes: 95, chapters: [], seconds: [796, 1573, 2379, 3220, 4074, 4923] },
  { why: 'a chapter just before the usual spacing', minutes: 16, chapters: [10.5], seconds: [630] },
  { why: 'too short without one', minutes: 16, chapters: [], seconds: [] },
  { why: 'a chapter too close to the end', minutes: 15, chapters: [10.5], seconds: [] },
])('breaks fall $seconds: $why', ({ minutes, chapters, seconds }) => {
  const chapterMs = chapters.map(minute => minute * MINUTE)
  // A chapter at 10.5 minutes leaves 5.5 of 16 minutes, which is enough for a break, but only 4.5
  // of 15, which is not.
  expect(breakPoints(minutes * MINUTE, chapterMs, 'golden|one|breaks|s1|f3')).toEqual(seconds.map(s => s * 1000))
})
