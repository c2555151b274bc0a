// Where breaks fall inside a title, and which commercials fill them and the gaps between titles.

import { random, shuffled } from '../live/random'
import type { MediaItemRef } from '../media/itemRef'
import type { Slot } from './lineup'

/** The most commercials in one break inside a programme; as much time is set aside for it. */
export const BREAK_MS = 4 * 60_000
const LEAST_SPACING_MS = 12 * 60_000
const MOST_SPACING_MS = 15 * 60_000
/** No break is closer to the end of a title. */
const BREAK_MARGIN_MS = 5 * 60_000
/** How far beyond the usual spacing a chapter may still draw a break to itself. */
const CHAPTER_SNAP_MS = 2 * 60_000
const HOUR_MS = 60 * 60_000

/** A clip for breaks. */
export type CommercialEntry = { ref: MediaItemRef; runtimeMs: number }

/** The next commercial for that moment that runs no longer than `roomMs`. */
export type TakeCommercial = (startMs: number, roomMs: number) => CommercialEntry | undefined

export type CommercialDraw = {
  hasAny: boolean
  take: TakeCommercial
  /** Draws for the breaks inside the programme that starts then. */
  inside(programmeStartMs: number): TakeCommercial
}

/** Offsets into a title, ascending. `begun` is the hash of what stands before `seed`. */
export function breakPoints(runtimeMs: number, chapterMs: readonly number[], seed: string, begun?: number): number[] {
  const lastMs = runtimeMs - BREAK_MARGIN_MS
  const points: number[] = []
  if (lastMs < LEAST_SPACING_MS - CHAPTER_SNAP_MS) return points
  const chapters = chapterMs.filter(at => at >= BREAK_MARGIN_MS && at <= lastMs)
  const next = random(seed, begun)
  for (let before = 0; ; ) {
    const target = before + LEAST_SPACING_MS + 1000 * Math.round((next() * (MOST_SPACING_MS - LEAST_SPACING_MS)) / 1000)
    const point = chapters.length > 0 ? snapped(target, before, chapters) : target
    if (point > lastMs) return points
    points.push(point)
    before = point
  }
}

function snapped(target: number, before: number, chapters: readonly number[]): number {
  const from = before + LEAST_SPACING_MS - CHAPTER_SNAP_MS
  const until = before + MOST_SPACING_MS + CHAPTER_SNAP_MS
  let nearest: number | undefined
  for (const at of chapters) {
    if (at < from || at > until) continue
    if (nearest === undefined || Math.abs(at - target) < Math.abs(nearest - target)) nearest = at
  }
  return nearest ?? target
}

/** Lays a title with its breaks and answers when it really ends. A break that nothing fits into is left out. */
export function layProgramme(
  slots: Slot[],
  channelId: string,
  startMs: number,
  { ref, runtimeMs, breaksMs }: { ref: MediaItemRef; runtimeMs: number; breaksMs?: readonly number[] },
  draw: CommercialDraw,
): number {
  let partMs = startMs
  let fromMs = 0
  const part = (endMs: number): Slot => {
    const slot: Slot = { channelId, startMs: partMs, endMs, kind: 'programme', item: ref }
    return fromMs > 0 ? { ...slot, fromMs, part: true } : slot
  }
  const take = breaksMs && draw.inside(startMs)
  for (const breakMs of take ? breaksMs : []) {
    const atMs = partMs + breakMs - fromMs
    const commercials: Slot[] = []
    const endMs = takeCommercials(commercials, channelId, atMs, atMs + BREAK_MS, BREAK_MS, take as TakeCommercial)
    if (commercials.length === 0) continue
    slots.push(part(atMs), ...commercials)
    partMs = endMs
    fromMs = breakMs
  }
  const endMs = partMs + runtimeMs - fromMs
  slots.push(part(endMs))
  return endMs
}

/** Lays commercials back to back until none fits any more, and answers when the last one ends. */
export function takeCommercials(
  slots: Slot[],
  channelId: string,
  startMs: number,
  limitMs: number,
  budgetMs: number,
  take: TakeCommercial,
): number {
  const endMs = Math.min(limitMs, startMs + budgetMs)
  let atMs = startMs
  for (;;) {
    const commercial = take(atMs, endMs - atMs)
    if (!commercial) return atMs
    const nextMs = atMs + commercial.runtimeMs
    slots.push({ channelId, startMs: atMs, endMs: nextMs, kind: 'commercial', item: commercial.ref })
    atMs = nextMs
  }
}

/**
 * A channel's commercials, drawn by the hour of the clock: even and odd hours have different halves of them, so that
 * neighbouring hours never share one, and within an hour the gaps repeat none.
 */
export function commercialBreaks(
  channelId: string,
  commercials: readonly CommercialEntry[],
  lineupSeed: string,
): CommercialDraw {
  if (commercials.length === 0) return { hasAny: false, take: () => undefined, inside: () => () => undefined }
  const seed = `${lineupSeed}|${channelId}|`
  const all = shuffled(commercials, `${seed}commercials`)
  const halves = [0, 1].map(half => all.filter((_, index) => index % 2 === half))
  const orderOf = (hour: number, orderSeed: string) => shuffled(halves[hour % 2] ?? [], `${orderSeed}${hour}`)
  const gapOrders = new Map<number, CommercialEntry[]>()
  const gapTaken = new Map<number, Set<CommercialEntry>>()
  return {
    hasAny: true,
    take(startMs, roomMs) {
      const hour = hourOf(startMs)
      const order = madeOnce(gapOrders, hour, () => orderOf(hour, seed))
      return draw(order, roomMs, [takenIn(gapTaken, hour)])
    },
    inside(programmeStartMs) {
      const orders = new Map<number, CommercialEntry[]>()
      const taken = new Map<number, Set<CommercialEntry>>()
      return (startMs, roomMs) => {
        const hour = hourOf(startMs)
        const order = madeOnce(orders, hour, () => orderOf(hour, `${seed}inside|${programmeStartMs}|`))
        return draw(order, roomMs, [takenIn(taken, hour), takenIn(gapTaken, hour)])
      }
    },
  }
}

/** Only the first set rules commercials out; the one that is drawn goes into all. */
function draw(
  order: readonly CommercialEntry[],
  roomMs: number,
  taken: readonly Set<CommercialEntry>[],
): CommercialEntry | undefined {
  const found = order.find(entry => entry.runtimeMs <= roomMs && !taken[0]?.has(entry))
  if (found) for (const set of taken) set.add(found)
  return found
}

const hourOf = (ms: number) => Math.floor(ms / HOUR_MS)

const takenIn = (sets: Map<number, Set<CommercialEntry>>, hour: number) =>
  madeOnce(sets, hour, () => new Set<CommercialEntry>())

function madeOnce<K, V>(known: Map<K, V>, key: K, make: () => V): V {
  const value = known.get(key) ?? make()
  known.set(key, value)
  return value
}
