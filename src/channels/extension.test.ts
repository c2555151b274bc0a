/*
 * Tests how a stored schedule is carried on from day to day and where a channel may start over.
 * Most tests lay out a schedule, move the clock or change the lineup, extend it again and look at
 * the slots around the join. The helper that plays several days feeds each answer into the next
 * call, along with the start times reported on the way, just as a caller has to. The films and
 * clips are made by formula, so a larger library holds the smaller one unchanged.
 */
import { expect, test } from 'vitest'
import { film, libraryOf, mediaCatalog } from '../../test/mediaLibrary'
import { extendProgramming, restartCut } from './extension'
import type { Commercial } from './inventory'
import type { Channel, Lineup, Programming, Slot } from './lineup'

const MINUTE = 60_000
const HOUR = 60 * MINUTE
const DAY = 24 * HOUR
/**
 * Ten minutes into a half hour, so that a start on the half hour lies before it.
 */
const START = Date.UTC(2026, 2, 1, 12, 10)

/**
 * The lengths go 70, 77, 84 up to 133 and begin again at 70 with f10. A film keeps its id and
 * length whatever the count.
 */
const films = (count: number) => Array.from({ length: count }, (_, i) => film(`f${i}`, 70 + ((7 * i) % 70)))
const libraryWith = (count: number) => mediaCatalog([libraryOf(films(count))])
/**
 * Clips last from 20 to 155 seconds in steps of 15, and the eleventh is as long as the first.
 */
const clips = (count: number): Commercial[] =>
  Array.from({ length: count }, (_, j) => ({
    connectionId: 'c1',
    id: `a${j}`,
    kind: 'movie',
    title: '',
    runtimeMs: (20 + ((15 * j) % 150)) * 1000,
  }))

/**
 * Each argument stands for one channel and lists only what differs from the defaults. The ids are
 * the indexes as text, so the first channel is '0' throughout.
 */
function lineupOf(...channels: Partial<Channel>[]): Lineup {
  const made = { origin: 'auto', name: 'One', logo: '', content: { kinds: ['movie'] }, editedAt: 0 } as const
  return {
    seed: 'golden',
    enabled: true,
    count: 1,
    order: 'random',
    editedAt: 0,
    breaksInside: true,
    commercialLibraries: [{ serverId: 's1', libraryId: 'clips' }],
    channels: channels.map((channel, index) => ({
      id: `${index}`,
      ...made,
      content: { kinds: ['movie'] },
      blocks: [],
      createdAt: Date.UTC(2026, 0, 1),
      ...channel,
    })),
  }
}

const at = (hour: number, minute = 0) => Date.UTC(2026, 0, 1, hour, minute)
const slot = (startMs: number, endMs: number, more: Partial<Slot> = {}): Slot => ({
  channelId: '0',
  startMs,
  endMs,
  kind: 'programme',
  item: { serverId: 's1', itemId: 'x' },
  ...more,
})
/**
 * Two programmes without a gap between 19:00 and 21:00: the first is followed by a bonus, and the
 * second goes on in a slot marked as a part.
 */
const evening = [
  slot(at(19), at(19, 40)),
  slot(at(19, 40), at(20, 10), { kind: 'bonus' }),
  slot(at(20, 10), at(20, 40)),
  slot(at(20, 40), at(21), { part: true, fromMs: 1 }),
]

// What is kept begins with the programme on air. At 19:50 the bonus is running, so the first
// programme and its bonus stay, up to 20:10. At 20:45 both slots of the second stay, and the first
// programme is dropped.
test.each([
  { why: 'the programme on air runs to its end', slots: evening, now: at(19, 50), cut: at(20, 10), kept: 2 },
  { why: 'the last one, too', slots: evening, now: at(20, 45), cut: at(21), kept: 2 },
  {
    why: 'waiting ends at the next half hour',
    slots: [slot(at(10), at(11), { kind: 'up-next' })],
    now: at(10, 10),
    cut: at(10, 30),
    kept: 1,
  },
])('a restart: $why', ({ slots, now, cut, kept }) => {
  const answer = restartCut(slots, now)
  expect(answer?.atMs).toBe(cut)
  expect(answer?.kept).toHaveLength(kept)
  // The slot that waits is cut short from 11:00 to 10:30, so that the new schedule can follow
  // without a gap.
  expect(answer?.kept.at(-1)?.endMs).toBe(cut)
})

test('nothing is left to restart from once all slots are over', () => {
  // The last slot ended at 21:00.
  expect(restartCut(evening, at(22))).toBeNull()
})

/** Extends day by day and answers all that was on air, as the viewer saw it. */
function broadcast(
  days: number,
  libraryOn: (day: number) => ReturnType<typeof libraryWith>,
  clipsOn: (day: number) => Commercial[],
) {
  let lineup = lineupOf({})
  let stored: Programming | null = null
  const seen: Slot[] = []
  const restarts: number[] = []
  for (let day = 0; day < days; day++) {
    // The same time each day, so a slot that was laid out yesterday is on air at each later call.
    const nowMs = START + day * DAY
    const starts = new Map<string, number>()
    const next: Programming = extendProgramming(stored, lineup, libraryOn(day), clipsOn(day), nowMs, {
      onRestart: (id, atMs) => {
        starts.set(id, atMs)
        restarts.push(atMs)
      },
    })
    // A restart moves the channel's start. The next day has to be extended with that new start, or
    // it would work from one that no longer fits the stored schedule.
    lineup = {
      ...lineup,
      channels: lineup.channels.map(each => ({ ...each, createdAt: starts.get(each.id) ?? each.createdAt })),
    }
    const onAir = next.channels['0'] ?? []
    expect(onAir[0]?.startMs).toBeLessThanOrEqual(nowMs)
    // Each call has to reach at least three days ahead.
    expect(onAir.at(-1)?.endMs).toBeGreaterThanOrEqual(nowMs + 3 * DAY)
    // What was on air yesterday at this time is on air now.
    const before = stored?.channels['0']?.find(({ startMs, endMs }) => startMs <= nowMs && endMs > nowMs)
    // On the first day nothing is stored yet, so there is nothing to compare.
    if (before) expect(onAir).toContainEqual(before)
    // Keeps the slots that end within the coming day and after the last one seen. Two days'
    // schedules overlap, and without the lower limit a slot would be counted twice.
    seen.push(...onAir.filter(({ endMs }) => endMs > (seen.at(-1)?.endMs ?? 0) && endMs <= nowMs + DAY))
    stored = next
  }
  return { seen, restarts }
}

/**
 * Answers the ids of the films that stopped before their end or ran past it. `count` has to cover
 * all films that can turn up, as one without a known runtime would be listed, too.
 */
function brokenOff(seen: readonly Slot[], count: number): string[] {
  const runtimes = new Map(films(count).map(({ id, runtimeMs }) => [id, runtimeMs]))
  const played = new Map<Slot, number>()
  let film: Slot | undefined
  for (const [index, each] of seen.entries()) {
    // Slots must join without a gap or overlap, also where one day's schedule meets the next.
    if (index > 0) expect(each.startMs).toBe(seen[index - 1]?.endMs)
    if (each.kind !== 'programme') continue
    // A part belongs to the film that began last, whatever lies between them.
    if (!each.part) film = each
    // How far the film has come: a part from minute 40 that lasts 30 minutes gets to minute 70.
    // Later parts overwrite earlier ones, so the last one counts. The key is the slot, so a film
    // shown twice is judged twice.
    if (film) played.set(film, (each.fromMs ?? 0) + each.endMs - each.startMs)
  }
  // The last film may still be running when the record ends.
  const whole = [...played].slice(0, -1)
  return whole.flatMap(([{ item }, until]) => (until === runtimes.get(item?.itemId ?? '') ? [] : [item?.itemId ?? '']))
}

test('two weeks with a new clip a day: every film plays whole, and the run goes on', () => {
  const library = libraryWith(200)
  const { seen, restarts } = broadcast(
    14,
    () => library,
    day => clips(40 + day),
  )
  expect(brokenOff(seen, 200)).toEqual([])
  expect(restarts).toEqual([])
  // Counts different films by their first slot. A run that kept falling back to the same ones
  // would stay below the limit.
  const played = new Set(seen.flatMap(({ kind, part, item }) => (kind === 'programme' && !part ? [item?.itemId] : [])))
  expect(played.size).toBeGreaterThan(120)
})

test('two weeks with a new film and a new clip a day: every film plays whole', () => {
  const { seen } = broadcast(
    14,
    day => libraryWith(60 + day),
    day => clips(40 + day),
  )
  // The library grows from 60 to 73 films, so 80 covers them all.
  expect(brokenOff(seen, 80)).toEqual([])
})

test('an unchanged channel goes on as if it had been laid out in one piece', () => {
  const library = libraryWith(30)
  const { seen, restarts } = broadcast(
    5,
    () => library,
    () => clips(40),
  )
  // The same channel laid out once from the first day, to compare with the five daily steps.
  const [whole] = Object.values(extendProgramming(null, lineupOf({}), library, clips(40), START).channels)
  expect(restarts).toEqual([])
  const programmes = (slots: Slot[]) =>
    slots.filter(({ kind, endMs }) => kind === 'programme' && endMs < START + 2 * DAY)
  expect(programmes(seen)).toEqual(programmes(whole ?? []))
})

// In both cases the stored slots are of no use for now: they begin a month later, or they ran out
// while the set was asleep.
test.each([
  { why: 'a schedule from a clock that ran ahead', clockMs: START + 30 * DAY, nowMs: START },
  { why: 'a television that slept for a week', clockMs: START, nowMs: START + 7 * DAY + HOUR },
])('$why is replaced', ({ clockMs, nowMs }) => {
  const library = libraryWith(30)
  const lineup = lineupOf({ createdAt: clockMs })
  const stored = extendProgramming(null, lineup, library, clips(40), clockMs)
  const [slots = []] = Object.values(extendProgramming(stored, lineup, library, clips(40), nowMs).channels)
  expect(slots[0]?.startMs).toBeLessThanOrEqual(nowMs)
  // The guide has no entry for a film whose beginning is missing.
  expect(slots[0]).toMatchObject({ kind: 'programme' })
  // The new schedule has to begin with the start of a film, even though that lies before now.
  expect(slots[0]).not.toHaveProperty('part')
  expect(slots.at(-1)?.endMs).toBeGreaterThanOrEqual(nowMs + 3 * DAY)
})

test('a channel that started over within this half hour and lost its schedule is on at once', () => {
  // It started over at 12:05 and it is 12:10 now. The first programme has to begin at 12:00, the
  // half hour before both, so that no wait comes up.
  const lineup = lineupOf({ createdAt: START - 5 * MINUTE })
  const [slots = []] = Object.values(extendProgramming(null, lineup, libraryWith(30), [], START).channels)
  expect(slots[0]).toMatchObject({ kind: 'programme', startMs: START - 10 * MINUTE })
})

test('a channel that plays something else starts with the next programme, and a deleted one is gone', () => {
  const library = libraryWith(30)
  const before = extendProgramming(null, lineupOf({}, {}), library, [], START)
  // Where the programme on air ends, and so where the new content may begin.
  const cut = restartCut(before.channels['0'] ?? [], START)?.atMs ?? 0
  // The start moves to the cut, so that the new run is laid out from there.
  const other = { content: { include: [{ serverId: 's1', itemId: 'f3' }] }, createdAt: cut }
  const after = extendProgramming(before, lineupOf(other, { deletedAt: 1 }), library, [], START, {
    rebuild: new Set(['0']),
  })
  expect(Object.keys(after.channels)).toEqual(['0'])
  const items = (slots: Slot[] = []) => new Set(slots.flatMap(({ item }) => item?.itemId ?? []))
  // What was on air up to the cut stays as it was, though the channel is rebuilt.
  expect(after.channels['0']?.filter(({ endMs }) => endMs <= cut)).toEqual(
    before.channels['0']?.filter(({ endMs }) => endMs <= cut),
  )
  expect(items(after.channels['0']?.filter(({ startMs }) => startMs >= cut))).toEqual(new Set(['f3']))
})

test('a run that starts over in its first film goes on with the second, also a day later', () => {
  const library = libraryWith(30)
  // On the half hour, so the first film of the run is the one on air.
  const createdAt = START - 10 * MINUTE
  const before = extendProgramming(null, lineupOf({ createdAt }), library, [], START)
  const cut = restartCut(before.channels['0'] ?? [], START)?.atMs ?? 0
  const starts: number[] = []
  // Without `rebuild` the schedule is just carried on, as on a day when nobody changes the
  // channel.
  const extend = (previous: Programming, createdAt: number, nowMs: number, rebuild: string[] = []) =>
    extendProgramming(previous, lineupOf({ createdAt }), library, clips(40), nowMs, {
      rebuild: new Set(rebuild),
      onRestart: (_, startMs) => starts.push(startMs),
    })
  const after = extend(before, cut, START, ['0'])
  // Leaves out the later parts, so each film counts once, at its beginning.
  const films = (after.channels['0'] ?? []).filter(({ kind, part }) => kind === 'programme' && !part)
  const [first, second] = films.map(({ item }) => item?.itemId)
  // A new run that began from the top would show the film that has just ended again.
  expect(second).not.toBe(first)
  expect(films[1]?.startMs).toBe(cut)

  expect(starts).toHaveLength(1)
  // Uses the start that the restart reported. The list of starts must not grow, as a second
  // restart would break the run.
  const later = extend(after, starts[0] ?? 0, START + DAY)
  expect(starts).toHaveLength(1)
  // The later schedule begins further on, so the earlier one is read from the slot with the same
  // start. The next twenty slots have to agree.
  expect(later.channels['0']?.slice(0, 20)).toEqual(
    after.channels['0']
      ?.slice(after.channels['0'].findIndex(slot => slot.startMs === later.channels['0']?.[0]?.startMs))
      .slice(0, 20),
  )
})
