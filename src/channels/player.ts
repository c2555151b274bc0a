// Makes a channel behave like broadcast television: it plays what is on at this minute, goes on by itself, and waits where
// there is nothing to play. It owns no player; whoever does tells it when a title ends or fails.

import type { PlaybackDescriptor } from '../live/descriptor'
import type { MediaCatalog } from '../media/records'
import { type ChannelViewer, channelGuide, channelSlotTitle, channelTuneIn, channelUpNext } from './guide'
import type { Slot } from './lineup'
import { isSameSlot, tuneIn } from './slots'

export type CantTune = 'nothing-scheduled' | 'not-linked'

export type ChannelPlayerState =
  | { kind: 'playing'; channelId: string; slot: Slot }
  | {
      kind: 'waiting'
      channelId: string
      untilMs: number
      /** What comes next. */
      title?: string
      /** The wait follows a title that didn't play to the end of its slot. */
      skipped?: true
      /** The programme that could not be played. */
      failed?: string
    }
  | { kind: 'idle'; channelId: string; reason: 'loading' | CantTune }
  | { kind: 'idle'; channelId?: undefined }

type Waiting = ChannelPlayerState & { kind: 'waiting' }

export type ChannelSkip = {
  channelId: string
  cause: 'open' | 'ended' | 'failed'
  slotKind: Slot['kind']
  /** The slot plays the end of a title. */
  ending: boolean
  part: boolean
  slotMs: number
  /** Where in the title the slot ends. */
  toMs: number
  playedMs: number
  shortMs: number
}

export type ChannelPlayerOptions = {
  slotsFor(channelId: string): readonly Slot[]
  catalog(): MediaCatalog | null
  resolve(descriptor: PlaybackDescriptor): Promise<PlaybackDescriptor>
  /** Told also of titles that nobody waits for any more. */
  failedToOpen?(title: { channelId: string; url: string; slot: Slot['kind']; title?: string }, error: unknown): void
  skipped?(skip: ChannelSkip): void
  /** The last word on where to begin. */
  place?(descriptor: PlaybackDescriptor): PlaybackDescriptor
  play(descriptor: PlaybackDescriptor): void
  stop(): void
  onChange(state: ChannelPlayerState): void
  viewer(): ChannelViewer
  now(): number
  /** Answers what cancels it. */
  setTimer(action: () => void, delayMs: number): () => void
}

export type ChannelPlayer = ReturnType<typeof createChannelPlayer>

const CATALOG_RETRY_MS = 1000
const LOOK_MS = 60_000
/** A timer of a busy television may be late by less. */
const CLOCK_JUMP_MS = 30_000

export function createChannelPlayer(options: ChannelPlayerOptions) {
  const { slotsFor, catalog, resolve, place = descriptor => descriptor, play, stop, onChange, viewer, now } = options
  // An answer that was asked for before the last tuning, skip or leaving comes too late.
  let generation = 0
  let cancelTimer: (() => void) | undefined
  let current: { channelId: string; slot: Slot; startedMs?: number } | undefined
  /** The card of the present wait. It stays while the same wait goes on. */
  let card: Waiting | undefined
  /** Its title was over before its time. */
  let over: Slot | undefined
  let loadingFor: string | undefined

  /** A television may set its clock right while a film plays. Something else is on then, and nobody waits for its end. */
  function at(timeMs: number, action: () => void): void {
    cancelTimer?.()
    const leftMs = Math.max(0, timeMs - now())
    const delayMs = Math.min(leftMs, LOOK_MS)
    cancelTimer = options.setTimer(() => {
      const stillMs = timeMs - now()
      const hasJumped = Math.abs(stillMs - (leftMs - delayMs)) > CLOCK_JUMP_MS
      // Timers can fire a little early, and the last moment of a film must not be opened once more.
      if (stillMs > 0 && !hasJumped) at(timeMs, action)
      else action()
    }, delayMs)
  }

  function tuneStep(channelId: string): void {
    generation += 1
    over = undefined
    const titles = catalog()
    const slots = slotsFor(channelId)
    const nowMs = now()
    const found = titles && channelTuneIn(slots, titles, nowMs, viewer())
    const slot = tuneIn(slots, nowMs)?.slot
    if (found && slot) {
      loadingFor = undefined
      open(channelId, slot, found, nowMs)
      return
    }
    current = undefined
    stop()
    if (!titles) {
      card = undefined
      at(nowMs + CATALOG_RETRY_MS, () => tuneStep(channelId))
      if (loadingFor !== channelId) {
        loadingFor = channelId
        onChange({ kind: 'idle', channelId, reason: 'loading' })
      }
      return
    }
    loadingFor = undefined
    const next = channelUpNext(slots, titles, nowMs, viewer())
    if (next) {
      at(next.untilMs, () => tuneStep(channelId))
      const isSameWait = card?.channelId === channelId && card.untilMs === next.untilMs
      if (isSameWait && (card?.skipped || card?.title === next.title)) return
      card = { kind: 'waiting', channelId, ...next }
      onChange(card)
      return
    }
    cancelTimer?.()
    cancelTimer = undefined
    card = undefined
    const isLinked = !slot?.item || titles.servers.some(({ serverId }) => serverId === slot.item?.serverId)
    onChange({ kind: 'idle', channelId, reason: isLinked ? 'nothing-scheduled' : 'not-linked' })
  }

  function open(channelId: string, slot: Slot, found: { url: string; key: string; resumeMs: number }, askedMs: number) {
    const { url } = found
    const asked = generation
    current = { channelId, slot }
    at(slot.endMs, () => tuneStep(channelId))
    resolve({ url }).then(
      resolved => {
        if (asked !== generation) return
        const startedMs = now()
        current = { channelId, slot, startedMs }
        card = undefined
        // Commercials leave no mark on the media server.
        const isReported = viewer().report && slot.kind !== 'commercial'
        const key = isReported ? { key: url } : { key: found.key, keepAlive: url }
        play(place({ ...resolved, ...key, resumeMs: found.resumeMs + startedMs - askedMs }))
        onChange({ kind: 'playing', channelId, slot })
      },
      error => {
        if (asked === generation) skip('open')
        const titles = catalog()
        const title = titles ? channelSlotTitle(slot, titles) : undefined
        options.failedToOpen?.({ channelId, url, slot: slot.kind, ...(title === undefined ? {} : { title }) }, error)
      },
    )
  }

  function skip(cause: ChannelSkip['cause']): void {
    if (!current) return
    const { channelId, slot, startedMs } = current
    const nowMs = now()
    const slotMs = slot.endMs - slot.startMs
    options.skipped?.({
      channelId,
      cause,
      slotKind: slot.kind,
      ending: slot.fromMs !== undefined && !slot.part,
      part: slot.part === true,
      slotMs,
      toMs: (slot.fromMs ?? 0) + slotMs,
      playedMs: startedMs === undefined ? 0 : nowMs - startedMs,
      shortMs: Math.max(0, slot.endMs - nowMs),
    })
    generation += 1
    current = undefined
    over = cause === 'ended' ? slot : undefined
    stop()
    at(slot.endMs, () => tuneStep(channelId))

    const titles = catalog()
    const guide = titles ? channelGuide(slotsFor(channelId), titles, viewer()) : []
    const next = guide.find(({ startMs }) => startMs >= slot.endMs)
    const untilMs = next?.startMs ?? slot.endMs
    const before = card?.channelId === channelId && card.untilMs === untilMs ? card : undefined
    const hasFailed = cause !== 'ended' && slot.kind === 'programme'
    const failed = (hasFailed && titles ? channelSlotTitle(slot, titles) : undefined) ?? before?.failed
    if (before && before.title === next?.title && before.failed === failed) return
    card = {
      kind: 'waiting',
      channelId,
      untilMs,
      ...(next ? { title: next.title } : {}),
      skipped: true,
      ...(failed === undefined ? {} : { failed }),
    }
    onChange(card)
  }

  return {
    tune(channelId: string): void {
      card = undefined
      loadingFor = undefined
      tuneStep(channelId)
    },
    /** Schedules, libraries or the viewer have changed. What is still on goes on; anything else makes way. */
    reconsider(channelId: string): void {
      const titles = catalog()
      const slots = slotsFor(channelId)
      const onAir = tuneIn(slots, now())?.slot
      const isOn = (slot: Slot) => onAir !== undefined && isSameSlot(slot, onAir)
      if (over && isOn(over)) return
      // While the libraries are read anew there is nothing to judge by.
      if (current && !titles) return
      if (current && titles && isOn(current.slot)) {
        // Of a deleted film nothing tells whether it is for kids. The schedule without it is on its way.
        const isGone = current.slot.kind !== 'commercial' && channelSlotTitle(current.slot, titles) === undefined
        if (isGone || !channelUpNext(slots, titles, now(), viewer())) return
      }
      tuneStep(channelId)
    },
    /** The title that plays is over. */
    ended(): void {
      if (current?.startedMs !== undefined) skip('ended')
    },
    failed(): void {
      if (current?.startedMs !== undefined) skip('failed')
    },
    /** Whoever leaves stops the playback, too. */
    leave(): void {
      generation += 1
      current = undefined
      card = undefined
      loadingFor = undefined
      cancelTimer?.()
      cancelTimer = undefined
      onChange({ kind: 'idle' })
    },
  }
}
