// How the items of a virtual channel opened, and how closely they kept to the channel's clock.

import { titleUrl } from '../household/titleUrl'
import { MediaServerError } from '../media/errors'
import type { StreamStats } from '../playback/adapter'
import { type Facts, mediaOrErrorFacts, providerOf } from './facts'
import type { Reporter } from './reportingFailures'
import { telemetry as appTelemetry } from './telemetry'
import { isUnanswered } from './wrappers'

/** Positions within this of the clock count as steady playback. */
const STEADY_MS = 2000
/** An item that ends this much before its slot leaves a hole that the viewer sees. */
const EARLY_END_MS = 5000

/** Which items a channel is opening. It reports their failures itself, and nobody else should. */
export function channelOpens() {
  const opening = new Map<string, number>()

  function count(url: string, change: number): void {
    const open = (opening.get(url) ?? 0) + change
    if (open > 0) opening.set(url, open)
    else opening.delete(url)
  }

  return {
    track<T>(url: string, open: () => Promise<T>): Promise<T> {
      count(url, 1)
      const done = () => count(url, -1)
      try {
        const result = open()
        result.then(done, done)
        return result
      } catch (error) {
        done()
        throw error
      }
    },
    claims(operation: string, [connectionId, itemId]: readonly unknown[]): boolean {
      return (
        operation === 'playback' &&
        typeof connectionId === 'string' &&
        typeof itemId === 'string' &&
        opening.has(titleUrl(connectionId, itemId))
      )
    },
  }
}

export type OpenedItem = {
  url: string
  /** The slot's kind. */
  slot?: string
  /** Whether the catalogue knows the title. */
  listed?: boolean
}

export function openFacts(error: unknown, { url, slot, listed }: OpenedItem): Facts {
  const provider = providerOf([url])
  return {
    ...mediaOrErrorFacts(error),
    ...(provider && { provider }),
    ...(slot !== undefined && { slot }),
    ...(listed !== undefined && { listed }),
  }
}

export function reportChannelOpen(error: unknown, item: OpenedItem, telemetry: Reporter = appTelemetry): void {
  const facts = { ...openFacts(error, item), step: 'open' }
  if (error instanceof MediaServerError && isUnanswered(error)) {
    telemetry.note('Channel item’s media server didn’t answer', facts)
  } else {
    telemetry.failure('channel-item', error, facts)
  }
}

/** How the playing item stands to the clock. The first anchors mark the moment from which the two went in step. */
export type ChannelTimeline = {
  positionMs: number
  durationMs: number | null
  startSeek?: StreamStats['startSeek']
  startJumps?: number | null
  atMs?: number
  firstPositionMs?: number
  firstAtMs?: number
}

export function nextChannelTimeline(
  previous: ChannelTimeline | null | undefined,
  positionMs: number,
  durationMs: number | null,
  atMs: number,
  anchored: boolean,
  stream: Pick<StreamStats, 'startSeek' | 'startJumps'> | null | undefined,
): ChannelTimeline {
  const startSeek = previous?.startSeek ?? stream?.startSeek
  const startJumps = previous?.startSeek ? previous.startJumps : stream?.startJumps
  const timeline: ChannelTimeline = {
    positionMs,
    durationMs,
    ...(startSeek && { startSeek }),
    ...(startSeek && typeof startJumps === 'number' && { startJumps }),
  }
  if (!anchored) return timeline
  if (previous?.firstPositionMs !== undefined && previous.firstAtMs !== undefined) {
    const { firstPositionMs, firstAtMs } = previous
    return { ...timeline, atMs, firstPositionMs, firstAtMs }
  }
  if (previous?.atMs === undefined) return { ...timeline, atMs }
  const driftMs = positionMs - previous.positionMs - (atMs - previous.atMs)
  return Math.abs(driftMs) <= STEADY_MS
    ? { ...timeline, atMs, firstPositionMs: previous.positionMs, firstAtMs: previous.atMs }
    : { ...timeline, atMs }
}

/** A slot that the channel left before its end. */
export type ChannelSkip = {
  cause: 'open' | 'ended' | 'failed'
  slotKind: string
  /** The slot plays the end of a title. */
  ending: boolean
  /** A later part of a title. */
  part: boolean
  slotMs: number
  /** The position in the file at which the slot ends. */
  toMs: number
  playedMs: number
  /** How much of the slot was left. */
  shortMs: number
}

export function reportChannelSkip(
  skip: ChannelSkip,
  timeline: ChannelTimeline | null = null,
  now: number = Date.now(),
  telemetry: Reporter = appTelemetry,
): void {
  const facts = skipFacts(skip, timeline, now)
  telemetry.note('Channel item skipped', { ...facts, cause: skip.cause })
  if (skip.cause !== 'ended' || skip.shortMs < EARLY_END_MS) return
  telemetry.failure('channel-item', null, { ...facts, code: 'ended-early', step: 'ended' })
}

function skipFacts(skip: ChannelSkip, timeline: ChannelTimeline | null, now: number): Facts {
  const { slotKind, ending, part, slotMs, toMs, playedMs, shortMs } = skip
  const { positionMs, durationMs, startSeek, startJumps, atMs, firstPositionMs, firstAtMs } = timeline ?? {}

  /** How far the player stood ahead of where it had to be for the slot to end on time. */
  function leadS(position: number | undefined, at: number | undefined): number | undefined {
    if (position === undefined || at === undefined || shortMs <= 0) return undefined
    const leadMs = position - (toMs - shortMs - (now - at))
    return Number.isFinite(leadMs) ? seconds(leadMs) : undefined
  }

  const startAheadS = leadS(firstPositionMs, firstAtMs)
  const aheadS = leadS(positionMs, atMs)
  return {
    slot: slotKind,
    ending,
    part,
    slotS: seconds(slotMs),
    toS: seconds(toMs),
    playedS: seconds(playedMs),
    shortS: seconds(shortMs),
    ...(Number.isFinite(positionMs) && { atS: seconds(positionMs ?? 0) }),
    ...(durationMs && Number.isFinite(durationMs) && durationMs > 0 && { fileS: seconds(durationMs) }),
    ...(startAheadS !== undefined && { startAheadS }),
    ...(aheadS !== undefined && { aheadS }),
    ...(startSeek && { startSeek }),
    ...(startSeek === 'bytes' && typeof startJumps === 'number' && { startJumps }),
  }
}

function seconds(ms: number): number {
  return Math.round(ms / 1000)
}
