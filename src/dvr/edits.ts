// What the viewer changes about the list of timers.

import { favoriteSourceKey } from '../household/favorites'
import { streamOfNow, withoutPassword } from '../live/address'
import type { Source } from '../live/records'
import { mapped } from '../platform/stores/mapped'
import { compact } from './readers'
import type { DvrLocks, DvrSchedule, DvrScheduleChanges, DvrScheduleRequest, DvrSettings } from './records'
import { effectiveWindow, isPending, isScheduleStillAiring, occurrenceId, untried, windowsOverlap } from './rules'
import { isSeriesRule, isToCome, keepGroupOf, withoutEndedSeries, withoutSchedule, withSeriesBack } from './series'

const SHORTEST_MS = 60_000

type Schedules = readonly DvrSchedule[]

/** Where a channel is found: in the guide, and by the recorder. */
export type ChannelPlace = Pick<DvrSchedule, 'channelId' | 'streamUrl'>

export function scheduleOf(
  request: DvrScheduleRequest,
  { id, settings, nowMs }: { id: string; settings: DvrSettings; nowMs: number },
): DvrSchedule {
  const repeat = request.repeat ?? 'once'
  const title = request.title.trim() || request.channelName
  return compact<DvrSchedule>({
    ...request,
    id,
    title,
    seriesTitle: isSeriesRule({ repeat }) ? request.seriesTitle || title : undefined,
    endMs: Math.max(request.endMs, request.startMs + SHORTEST_MS),
    padStartMin: request.padStartMin ?? settings.padStartMin,
    padEndMin: request.padEndMin ?? settings.padEndMin,
    repeat,
    keepCount: request.keepCount ?? null,
    status: 'scheduled',
    createdAtMs: nowMs,
  })
}

export function withTimer(schedules: Schedules, added: DvrSchedule): Schedules {
  return byStart(withItsRule([...schedules, added], added))
}

/** A sheet may lie open while its timer begins or ends. */
export function withChanges(schedules: Schedules, id: string, changes: DvrScheduleChanges): Schedules {
  const old = schedules.find(schedule => schedule.id === id)
  if (!old) return schedules
  const { delayMin, ...moved } = old
  const isMoved = changes.startMs !== undefined && changes.startMs !== old.startMs
  const changed = { ...(isMoved ? moved : old), ...changes }
  if (old.status !== 'scheduled' && !shareTime(old, changed)) return withAnotherTime(schedules, old, changed)
  const list = schedules.map(schedule => (schedule === old ? changed : schedule))
  const next = byStart(withItsRule(list, changed))
  return changes.repeat === undefined || changes.repeat === old.repeat ? next : withoutEndedSeries(next, old)
}

/** What has begun is recorded to its end. The time that it was moved to gets a timer of its own, which goes on as the slot. */
function withAnotherTime(schedules: Schedules, begun: DvrSchedule, moved: DvrSchedule): Schedules {
  const id = occurrenceId(moved)
  const left = schedules.map(schedule =>
    schedule === begun && !isSeriesRule(begun) ? { ...begun, repeat: 'once' as const } : schedule,
  )
  return withTimer(left, { ...untried(moved), id })
}

function shareTime(a: DvrSchedule, b: DvrSchedule): boolean {
  const [one, other] = [effectiveWindow(a), effectiveWindow(b)]
  return windowsOverlap(one.recordStartMs, one.recordEndMs, other.recordStartMs, other.recordEndMs)
}

/**
 * How often and how much to keep is said of a series or slot, whichever of its timers was asked. Those that are done with
 * hear it too: the guide's next airing is made after one of them.
 */
function withItsRule(schedules: Schedules, changed: DvrSchedule): Schedules {
  const { repeat, keepCount } = changed
  const group = keepGroupOf(changed)
  if (group === null) return schedules
  return withSeriesBack(schedules, changed).map(schedule =>
    keepGroupOf(schedule) === group && (schedule.repeat !== repeat || schedule.keepCount !== keepCount)
      ? { ...schedule, repeat, keepCount }
      : schedule,
  )
}

export function withLock(
  schedules: Schedules,
  lock: keyof DvrLocks,
  isLocked: ReadonlyMap<string, boolean>,
): Schedules {
  return mapped(schedules, schedule => {
    const { [lock]: wasLocked = false, ...open } = schedule
    const shallLock = isLocked.get(schedule.id) ?? wasLocked
    if (shallLock === wasLocked) return schedule
    return shallLock ? { ...open, [lock]: true } : open
  })
}

/** Also those that are done with: what comes after them is made after them. */
export function withSourcesLost(schedules: Schedules): Schedules {
  if (schedules.every(({ sourceLost }) => sourceLost)) return schedules
  return schedules.map(schedule => ({ ...schedule, sourceLost: true }))
}

/**
 * As the household has its sources now: what was lost is back, and who renewed a password goes on with the new one. Of
 * several with the same key the first one counts.
 */
export function withSources(schedules: Schedules, sources: readonly Source[], nowMs: number): Schedules {
  return mapped(schedules, schedule => {
    const source = sources.find(each => favoriteSourceKey(each) === schedule.sourceId)
    if (!source) return schedule
    const { sourceLost, ...kept } = schedule
    return withAddress(sourceLost ? kept : schedule, streamOfNow(source, schedule.streamUrl), nowMs)
  })
}

/** For a provider that came back under another address. Both are keys of `favoriteSourceKey`. */
export function withSourceMoved(schedules: Schedules, formerId: string, sourceId: string): Schedules {
  return oneEach(mapped(schedules, schedule => (schedule.sourceId === formerId ? { ...schedule, sourceId } : schedule)))
}

/** For providers that numbered their channels anew. `channels` are by timer. */
export function withChannels(
  schedules: Schedules,
  channels: ReadonlyMap<string, ChannelPlace>,
  nowMs: number,
): Schedules {
  const moved = mapped(schedules, schedule => {
    const { channelId, streamUrl } = channels.get(schedule.id) ?? schedule
    return withAddress(channelId === schedule.channelId ? schedule : { ...schedule, channelId }, streamUrl, nowMs)
  })
  return oneEach(moved)
}

/** The household may have set the same at both addresses of a provider, and that may allow one stream. */
function oneEach(schedules: Schedules): Schedules {
  const known = new Set(schedules.filter(timer => isPending(timer) && !isToCome(timer)).map(whatIsRecorded))
  return schedules.filter(timer => {
    const recorded = whatIsRecorded(timer)
    const isAgain = isToCome(timer) && known.has(recorded)
    if (isToCome(timer)) known.add(recorded)
    return !isAgain
  })
}

/** By the stream: two channels of a provider may have one name, and their numbers change. */
function whatIsRecorded(timer: DvrSchedule): string {
  const { sourceId, streamUrl, title, startMs, endMs, padStartMin, padEndMin, repeat, keepCount } = timer
  const programme = [sourceId, withoutPassword(streamUrl), title, startMs, endMs]
  return JSON.stringify([...programme, padStartMin, padEndMin, repeat, keepCount])
}

/** What its provider refused under the old address is tried anew, and at once, for as long as the programme runs. */
function withAddress(schedule: DvrSchedule, streamUrl: string, nowMs: number): DvrSchedule {
  if (streamUrl === schedule.streamUrl) return schedule
  const moved = { ...schedule, streamUrl }
  const hasFailed = schedule.status === 'failed' && isScheduleStillAiring(schedule, nowMs)
  return hasFailed || schedule.nextRetryAtMs !== undefined ? triedAnew(moved) : moved
}

/** As if it had never been tried. */
export function withNewTry(schedules: Schedules, id: string): Schedules {
  return schedules.map(schedule => (schedule.id === id ? triedAnew(schedule) : schedule))
}

function triedAnew(schedule: DvrSchedule): DvrSchedule {
  const { recordingId, error, nextRetryAtMs, interruptedReason, ...kept } = schedule
  return { ...kept, status: 'scheduled', retryCount: 0 }
}

export function withoutFailed(schedules: Schedules): Schedules {
  return schedules
    .filter(({ status }) => status === 'failed')
    .reduce((left, { id }) => withoutSchedule(left, id), schedules)
}

export function byStart(schedules: readonly DvrSchedule[]): DvrSchedule[] {
  return [...schedules].sort((a, b) => a.startMs - b.startMs)
}
