// The titles of a channel in the order in which they play, over and over. A position in a run counts the time laid from
// it so far; it always lies between two titles.

import { hash, shuffledSteps } from '../live/random'
import type { Steps } from '../live/steps'
import type { MediaItemRef } from '../media/itemRef'
import { BREAK_MS, breakPoints } from './breaks'
import { GRID_MS, nextOnGrid } from './grid'
import type { PlayOrder } from './lineup'
import type { ChannelTitle } from './pool'
import { sortedSteps } from './sorted'

export type RunEntry = {
  ref: MediaItemRef
  runtimeMs: number
  breaksMs?: number[]
  /** What the title takes up with its breaks, in whole units of the grid. */
  filledMs: number
}

export type Run = {
  entries: readonly RunEntry[]
  /** When each entry ends, counted from the beginning of the run. */
  ends: readonly number[]
  cycleMs: number
  /** The indexes of the entries, the shortest first. */
  byRuntime: readonly number[]
}

const STEP_TITLES = 500

/** `pool` comes sorted by key. No run comes of an empty one. */
export function* runSteps(
  pool: readonly ChannelTitle[],
  order: PlayOrder,
  seed: string,
  hasBreaksInside: boolean,
): Steps<Run | undefined> {
  if (pool.length === 0) return undefined
  const titles = order === 'random' ? yield* shuffledSteps(pool, seed) : yield* bingeSteps(pool)
  const breakSeed = hash(`${seed}|breaks|`)
  const entries: RunEntry[] = []
  const ends: number[] = []
  const runtimes: number[] = []
  const places: number[] = []
  let cycleMs = 0
  for (const { ref, key, item } of titles) {
    if (entries.length % STEP_TITLES === 0) yield
    const runtimeMs = item.runtimeMs ?? 0
    const breaksMs = hasBreaksInside ? breakPoints(runtimeMs, item.chapterMs ?? [], key, breakSeed) : []
    const filledMs = Math.max(GRID_MS, nextOnGrid(runtimeMs + breaksMs.length * BREAK_MS))
    entries.push(breaksMs.length > 0 ? { ref, runtimeMs, breaksMs, filledMs } : { ref, runtimeMs, filledMs })
    cycleMs += filledMs
    ends.push(cycleMs)
    places.push(runtimes.length)
    runtimes.push(runtimeMs)
  }
  const byRuntime = yield* sortedSteps(places, (a, b) => (runtimes[a] as number) - (runtimes[b] as number))
  return { entries, ends, cycleMs, byRuntime }
}

/** Each show in its own order, one episode of each in turn. Films count as one more show, which comes first. */
function* bingeSteps(pool: readonly ChannelTitle[]): Steps<ChannelTitle[]> {
  const groups = new Map<string, ChannelTitle[]>()
  for (const title of pool) {
    const key = title.show ? `${title.show.item.title}|${title.show.key}` : ''
    const group = groups.get(key)
    if (group) group.push(title)
    else groups.set(key, [title])
  }
  yield
  const turns: ChannelTitle[][] = []
  for (const key of [...groups.keys()].sort()) {
    turns.push((groups.get(key) ?? []).sort(key === '' ? byYear : byEpisode))
    yield
  }
  const dealt: ChannelTitle[] = []
  for (let turn = 0; dealt.length < pool.length; turn++) {
    for (const group of turns) {
      const title = group[turn]
      if (title) dealt.push(title)
    }
    yield
  }
  return dealt
}

const LAST = Number.MAX_SAFE_INTEGER

function byYear({ item: a }: ChannelTitle, { item: b }: ChannelTitle): number {
  return (a.year ?? LAST) - (b.year ?? LAST) || (a.title < b.title ? -1 : a.title > b.title ? 1 : 0)
}

function byEpisode({ item: a }: ChannelTitle, { item: b }: ChannelTitle): number {
  return (a.seasonNumber ?? LAST) - (b.seasonNumber ?? LAST) || (a.episodeNumber ?? LAST) - (b.episodeNumber ?? LAST)
}

/** The position after as many whole titles as fit into the time. */
export function fits(run: Run, position: number, lengthMs: number): number {
  const end = position + lengthMs
  const cycleStart = end - (end % run.cycleMs)
  return cycleStart + (run.ends[startingAt(run, end) - 1] ?? 0)
}

/** The index of the entry that plays at a position. */
export function startingAt({ ends, cycleMs }: Run, position: number): number {
  const inCycle = position % cycleMs
  return firstPlace(ends.length, index => (ends[index] as number) > inCycle)
}

/** A title that runs at most `roomMs`, other than the one at `leave`. `value`, from 0 up to 1, chooses. */
export function pickShort({ entries, byRuntime }: Run, roomMs: number, leave: number, value: number) {
  const runtimeOf = (index: number) => entries[index]?.runtimeMs ?? 0
  const short = firstPlace(byRuntime.length, place => runtimeOf(byRuntime[place] as number) > roomMs)
  const leaveMs = runtimeOf(leave)
  const isShort = leaveMs <= roomMs
  const place = Math.floor(value * (isShort ? short - 1 : short))
  if (short === 0 || (isShort && short === 1)) return undefined
  // Titles that run equally long stand in play order.
  const leavePlace = firstPlace(short, at => {
    const index = byRuntime[at] as number
    return runtimeOf(index) > leaveMs || (runtimeOf(index) === leaveMs && index >= leave)
  })
  return entries[byRuntime[isShort && place >= leavePlace ? place + 1 : place] as number]
}

/** The nearest entry before `index` that runs at least `leastMs` and is none of those to leave out. */
export function before({ entries }: Run, index: number, leastMs: number, leave: readonly number[]) {
  for (let back = 1; back <= entries.length; back++) {
    const at = (index - back + entries.length) % entries.length
    const entry = entries[at]
    if (entry && entry.runtimeMs >= leastMs && !leave.includes(at)) return entry
  }
  return undefined
}

/** The first place that has passed; all behind it have, too. */
function firstPlace(length: number, hasPassed: (place: number) => boolean): number {
  let low = 0
  let high = length
  while (low < high) {
    const middle = (low + high) >> 1
    if (hasPassed(middle)) high = middle
    else low = middle + 1
  }
  return low
}
