// Lays out what the channels play. It depends on the lineup, the libraries and the window alone, never on when it is
// done: a window worked out today lines up with the one of yesterday.

import { random } from '../live/random'
import { atOnce, type Steps } from '../live/steps'
import type { MediaCatalog } from '../media/records'
import {
  BREAK_MS,
  type CommercialDraw,
  type CommercialEntry,
  commercialBreaks,
  layProgramme,
  takeCommercials,
} from './breaks'
import { nextOnGrid } from './grid'
import type { Commercial } from './inventory'
import type { Channel, Lineup, Slot } from './lineup'
import { type ChannelTitle, contentPoolSteps, passesForKids, serverIds, titlesByKeySteps } from './pool'
import { before, fits, pickShort, type Run, runSteps, startingAt } from './runs'
import { type BlockRun, type Segment, timelineSteps } from './timeline'

const HOUR_MS = 60 * 60_000
/** The most commercials at one place between titles. */
const GAP_COMMERCIALS_MS = 2 * BREAK_MS
/** A shorter rest is waited through. */
const MIN_TAIL_MS = 2 * 60_000

export type Schedules = Map<string, Slot[]>

/** Breaks need something to fill them. */
export function breaksInsideOn({ breaksInside, commercialLibraries }: Lineup): boolean {
  return breaksInside && commercialLibraries.length > 0
}

/** The slots that overlap the window, for each channel that isn't deleted. */
export function programming(
  lineup: Lineup,
  catalog: MediaCatalog,
  commercials: readonly Commercial[],
  fromMs: number,
  untilMs: number,
): Schedules {
  return atOnce(programmingSteps(lineup, catalog, commercials, fromMs, untilMs))
}

export function* programmingSteps(
  lineup: Lineup,
  catalog: MediaCatalog,
  commercials: readonly Commercial[],
  fromMs: number,
  untilMs: number,
): Steps<Schedules> {
  const titles = yield* titlesByKeySteps(catalog)
  const clips = commercialEntries(catalog, commercials)
  const schedules: Schedules = new Map()
  for (const channel of lineup.channels) {
    if (channel.deletedAt !== undefined) continue
    const runs = yield* channelRunSteps(channel, lineup, titles)
    const draws = commercialBreaks(channel.id, clips, lineup.seed)
    schedules.set(channel.id, yield* scheduleSteps({ channel, ...runs, draws, seed: lineup.seed }, fromMs, untilMs))
  }
  return schedules
}

function commercialEntries(catalog: MediaCatalog, commercials: readonly Commercial[]): CommercialEntry[] {
  const servers = serverIds(catalog)
  return commercials.flatMap(({ connectionId, id, kind, runtimeMs }) => {
    const serverId = servers.get(connectionId)
    const isPlayable = runtimeMs > 0 && (kind === 'movie' || kind === 'episode')
    return serverId && isPlayable ? [{ ref: { serverId, itemId: id }, runtimeMs }] : []
  })
}

type ChannelRuns = { own?: Run; blocks: BlockRun[] }

function* channelRunSteps(channel: Channel, lineup: Lineup, titles: readonly ChannelTitle[]): Steps<ChannelRuns> {
  const order = channel.order ?? lineup.order
  const seed = `${lineup.seed}|${channel.id}`
  const pool = yield* contentPoolSteps(channel.content, titles)
  const blockPools: ChannelTitle[][] = []
  for (const { content } of channel.blocks) blockPools.push(yield* contentPoolSteps(content, titles))
  // A channel that plays for kids only is never interrupted.
  const hasBreaks = breaksInsideOn(lineup) && ![pool, ...blockPools].every(titles => titles.every(passesForKids))
  const own = yield* runSteps(pool, order, seed, hasBreaks)
  const blocks: BlockRun[] = []
  for (const [index, block] of channel.blocks.entries()) {
    const blockSeed = `${seed}|${JSON.stringify(block.content)}`
    const run = yield* runSteps(blockPools[index] ?? [], order, blockSeed, hasBreaks)
    if (run) blocks.push({ block, run })
  }
  return { own, blocks }
}

type Laying = ChannelRuns & { channel: Channel; draws: CommercialDraw; seed: string }

function* scheduleSteps(laying: Laying, fromMs: number, untilMs: number): Steps<Slot[]> {
  const { channel, own, blocks } = laying
  if (!own && blocks.length === 0) return []
  const gridStartMs = nextOnGrid(channel.createdAt)
  // The commercials of an hour depend on the ones before them in it.
  const hourStartMs = Math.floor(fromMs / HOUR_MS) * HOUR_MS - HOUR_MS
  const segments = yield* timelineSteps(blocks, gridStartMs, untilMs)
  const slots: Slot[] = []
  if (hourStartMs < gridStartMs && channel.createdAt < gridStartMs) {
    layLeadIn(slots, laying, segments[0]?.run ?? own, channel.createdAt, gridStartMs)
  }
  const positions = new Map<Run, number>()
  for (const segment of segments) {
    if (segment.startMs >= untilMs) break
    const run = segment.run ?? own
    if (run) {
      const position = positions.get(run) ?? 0
      positions.set(run, yield* laySegmentSteps(slots, laying, run, position, segment, hourStartMs, untilMs))
    } else if (segment.endMs > hourStartMs) {
      const endMs = segment.endMs === Number.POSITIVE_INFINITY ? untilMs : segment.endMs
      slots.push(upNext(channel.id, segment.startMs, endMs))
    }
  }
  return slots.filter(({ startMs, endMs }) => endMs > fromMs && startMs < untilMs)
}

/** Lays one segment with whole titles of the run and answers the run's position after it. */
function* laySegmentSteps(
  slots: Slot[],
  laying: Laying,
  run: Run,
  position: number,
  segment: Segment,
  fromMs: number,
  untilMs: number,
): Steps<number> {
  const lengthMs = segment.endMs - segment.startMs
  const isEndless = lengthMs === Number.POSITIVE_INFINITY
  if (segment.endMs <= fromMs) return fits(run, position, lengthMs)
  let at = position
  if (fromMs > segment.startMs) {
    at = fits(run, position, fromMs - segment.startMs)
    const last = isEndless ? Number.POSITIVE_INFINITY : fits(run, position, lengthMs)
    // Every title is over, and only the gap behind the last one reaches into the window.
    if (last > position && at >= last) at = last - filledAt(run, indexBefore(run, startingAt(run, last)))
  }
  let startMs = segment.startMs + at - position
  while (startMs < untilMs) {
    yield
    const index = startingAt(run, at)
    const entry = run.entries[index]
    const endMs = startMs + filledAt(run, index)
    if (!entry || endMs > segment.endMs) {
      layGap(slots, laying, run, startMs, segment.endMs, indexBefore(run, index))
      break
    }
    const isLast = endMs + filledAt(run, (index + 1) % run.entries.length) > segment.endMs
    const gapEndMs = isLast ? segment.endMs : endMs
    const playedMs = layProgramme(slots, laying.channel.id, startMs, entry, laying.draws)
    layGap(slots, laying, run, playedMs, gapEndMs, index)
    at += entry.filledMs
    startMs = gapEndMs
    if (isLast) break
  }
  return at
}

const filledAt = (run: Run, index: number) => run.entries[index]?.filledMs ?? 0
const indexBefore = ({ entries }: Run, index: number) => (index - 1 + entries.length) % entries.length

/** A channel that goes on air between two points of the grid begins with the end of a title, as if it had always run. */
function layLeadIn(slots: Slot[], laying: Laying, run: Run | undefined, startMs: number, endMs: number): void {
  const { channel, draws } = laying
  if (!run) {
    slots.push(upNext(channel.id, startMs, endMs))
    return
  }
  const totalMs = endMs - startMs
  const programmeMs = totalMs - (draws.hasAny ? Math.min(GAP_COMMERCIALS_MS, Math.floor(totalMs / 2)) : 0)
  const entry = programmeMs >= MIN_TAIL_MS ? before(run, 0, programmeMs, [0]) : undefined
  let atMs = startMs
  if (entry) {
    atMs += programmeMs
    const fromMs = entry.runtimeMs - programmeMs
    slots.push({ channelId: channel.id, startMs, endMs: atMs, kind: 'programme', item: entry.ref, fromMs })
  }
  atMs = takeCommercials(slots, channel.id, atMs, endMs, GAP_COMMERCIALS_MS, draws.take)
  layEnding(slots, laying, run, atMs, endMs, run.entries.length - 1)
}

/** Fills the time behind the title at `index`. */
function layGap(slots: Slot[], laying: Laying, run: Run, startMs: number, endMs: number, index: number): void {
  const { channel, draws, seed } = laying
  let atMs = takeCommercials(slots, channel.id, startMs, endMs, GAP_COMMERCIALS_MS, draws.take)
  const bonus = pickShort(run, endMs - atMs, index, random(`${seed}|bonus|${startMs}`)())
  if (bonus) {
    const bonusEndMs = atMs + bonus.runtimeMs
    slots.push({ channelId: channel.id, startMs: atMs, endMs: bonusEndMs, kind: 'bonus', item: bonus.ref })
    atMs = takeCommercials(slots, channel.id, bonusEndMs, endMs, GAP_COMMERCIALS_MS, draws.take)
  }
  layEnding(slots, laying, run, atMs, endMs, index)
}

/** Fills the rest with the last minutes of an earlier title, or waits for the next one. */
function layEnding(slots: Slot[], laying: Laying, run: Run, startMs: number, endMs: number, index: number): void {
  const restMs = endMs - startMs
  if (restMs <= 0) return
  const channelId = laying.channel.id
  const leave = [index, (index + 1) % run.entries.length]
  const entry = restMs >= MIN_TAIL_MS ? before(run, index, restMs, leave) : undefined
  slots.push(
    entry
      ? { channelId, startMs, endMs, kind: 'bonus', item: entry.ref, fromMs: entry.runtimeMs - restMs }
      : upNext(channelId, startMs, endMs),
  )
}

export function upNext(channelId: string, startMs: number, endMs: number): Slot {
  return { channelId, startMs, endMs, kind: 'up-next' }
}
