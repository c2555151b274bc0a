// Series rules. Every airing has a timer of its own, and all of them carry the rule, so that it outlives each of them.

import { folded } from '../live/folded'
import type { Programme } from '../live/records'
import type { DvrRecording, DvrSchedule } from './records'
import { isForProgramme, untried, withoutOccurrence } from './rules'

/** Words by which guides mark an airing; they are no part of the show's name. */
const AIRING_WORDS = new Set(['new', 'live', 'repeat', 'rerun', 'encore'])

export function normalizeSeriesTitle(title: string): string {
  const words = folded(title.replace(/\((?:r|repeat|new|live)\)/gi, ' '))
  return words
    .split(' ')
    .filter(word => word !== '' && !AIRING_WORDS.has(word))
    .join(' ')
}

const REPEAT_MARK = /\((?:r|repeat|rerun)\)|\brerun\b|\brepeat airing\b|\bencore presentation\b/i

export function isRepeatProgramme(title: string, description = ''): boolean {
  return REPEAT_MARK.test(`${title} ${description}`)
}

export function isSeriesRule(schedule: Pick<DvrSchedule, 'repeat'>): boolean {
  return schedule.repeat === 'new_episodes' || schedule.repeat === 'all_episodes'
}

function titleOf(rule: DvrSchedule): string {
  return rule.seriesTitle ?? rule.title
}

/** Which series a timer belongs to: one show on one channel. */
function seriesKey(schedule: DvrSchedule): string {
  return [schedule.sourceId, schedule.channelId, normalizeSeriesTitle(titleOf(schedule))].join('\n')
}

/** What "Keep latest 3" counts: the recordings of one series or of one daily or weekly slot. null for single timers. */
export function keepGroupOf(schedule: DvrSchedule): string | null {
  if (schedule.repeat === 'once') return null
  return isSeriesRule(schedule) ? `series\n${seriesKey(schedule)}` : `slot\n${withoutOccurrence(schedule.id)}`
}

/** Whether two of these groups are one series, on whichever channel. */
export function isSameShow(a: string, b: string): boolean {
  const [[kind, , , title], [otherKind, , , otherTitle]] = [a.split('\n'), b.split('\n')]
  return title !== undefined && kind === otherKind && title === otherTitle
}

/** The airings in a channel's guide that a rule still has to add. `schedules` are those of the rule's source. */
export function matchSeriesAirings(
  rule: DvrSchedule,
  programmes: readonly Programme[],
  schedules: readonly DvrSchedule[],
  recordings: readonly DvrRecording[],
  nowMs: number,
): Programme[] {
  const series = isSeriesRule(rule) ? normalizeSeriesTitle(titleOf(rule)) : ''
  if (series === '') return []
  const seen = new Set(recordings.filter(recording => recording.status !== 'failed').map(episodeKey))
  const isNew = (programme: Programme) =>
    !isRepeatProgramme(programme.title, programme.description) &&
    !(programme.description?.trim() && seen.has(episodeKey(programme)))
  return programmes.filter(
    programme =>
      programme.endMs > nowMs &&
      normalizeSeriesTitle(programme.title) === series &&
      // Whatever became of its timer: an airing that was cancelled or has failed must not come back by itself.
      !schedules.some(schedule => isForProgramme(schedule, rule.channelId, programme.startMs, programme.endMs)) &&
      (rule.repeat === 'all_episodes' || isNew(programme)),
  )
}

function episodeKey({ title, description = '' }: { title: string; description?: string }): string {
  return `${normalizeSeriesTitle(title)}::${description.trim().toLowerCase()}`
}

/** The timers of one source, with those added that its series rules find in the guide. Answers the same list if none are. */
export function withSeriesAirings(
  schedules: readonly DvrSchedule[],
  guide: {
    sourceId: string
    channels: ReadonlyMap<string, readonly Programme[]>
    recordings: readonly DvrRecording[]
    nowMs: number
    makeId(): string
  },
): readonly DvrSchedule[] {
  const ofSource = schedules.filter(schedule => schedule.sourceId === guide.sourceId)
  const rules = ofSource.filter(schedule => isSeriesRule(schedule) && schedule.status !== 'cancelled')
  const known = [...ofSource]
  const done = new Set<string>()
  for (const rule of rules) {
    const programmes = guide.channels.get(rule.channelId)
    if (!programmes || done.has(seriesKey(rule))) continue
    done.add(seriesKey(rule))
    for (const programme of matchSeriesAirings(rule, programmes, known, guide.recordings, guide.nowMs)) {
      known.push(airingOf(rule, programme, guide.makeId(), guide.nowMs))
    }
  }
  const added = known.slice(ofSource.length)
  return added.length > 0 ? [...schedules, ...added].sort((a, b) => a.startMs - b.startMs) : schedules
}

function airingOf(rule: DvrSchedule, programme: Programme, id: string, nowMs: number): DvrSchedule {
  const { description, ...kept } = untried(rule)
  return {
    ...kept,
    id,
    title: programme.title,
    seriesTitle: titleOf(rule),
    ...(programme.description === undefined ? {} : { description: programme.description }),
    startMs: programme.startMs,
    endMs: Math.max(programme.endMs, programme.startMs + 60_000),
    createdAtMs: nowMs,
  }
}

/**
 * Takes one timer out. Of a series it stays in the list, else the guide would add the airing again: as cancelled where it
 * was still to come, and otherwise as done with, for that says nothing about the next.
 */
export function withoutSchedule(schedules: readonly DvrSchedule[], id: string): readonly DvrSchedule[] {
  const gone = schedules.find(schedule => schedule.id === id)
  if (!gone) return schedules
  if (!isSeriesRule(gone)) return schedules.filter(schedule => schedule !== gone)
  const { error, nextRetryAtMs, ...kept } = gone
  const left: DvrSchedule = { ...kept, status: isToCome(gone) ? 'cancelled' : 'completed' }
  const next = schedules.map(schedule => (schedule === gone ? left : schedule))
  return isToCome(gone) ? withoutEndedSeries(next, gone) : next
}

/** A series nobody waits for any longer is over: the timers of its other airings stop being rules. */
export function withoutEndedSeries(schedules: readonly DvrSchedule[], left: DvrSchedule): readonly DvrSchedule[] {
  if (!isSeriesRule(left)) return schedules
  const series = seriesKey(left)
  const ofSeries = schedules.filter(
    schedule => isSeriesRule(schedule) && schedule.repeat === left.repeat && seriesKey(schedule) === series,
  )
  if (ofSeries.some(isToCome)) return schedules
  return schedules.map(schedule => (ofSeries.includes(schedule) ? { ...schedule, repeat: 'once' } : schedule))
}

/** A series that was over and is set again comes back whole: what was cancelled when it ended no longer counts. */
export function withSeriesBack(schedules: readonly DvrSchedule[], set: DvrSchedule): readonly DvrSchedule[] {
  if (!isSeriesRule(set)) return schedules
  const series = seriesKey(set)
  return schedules.filter(
    schedule => schedule.status !== 'cancelled' || isSeriesRule(schedule) || seriesKey(schedule) !== series,
  )
}

/** One that is recorded, or waits to go on, is on the air. */
export function isToCome({ status, nextRetryAtMs }: DvrSchedule): boolean {
  return status === 'scheduled' && nextRetryAtMs === undefined
}

const KEPT_AFTER_END_MS = 86_400_000

/**
 * Drops timers that are done with, a day after their end, while the guide may still list the programme. The newest of a
 * series stays, for its rule must outlive the weeks in which the guide has no airing.
 */
export function withoutPast(schedules: readonly DvrSchedule[], nowMs: number): readonly DvrSchedule[] {
  const newest = new Map<string, DvrSchedule>()
  for (const schedule of schedules) {
    if (!isSeriesRule(schedule) || schedule.status === 'cancelled') continue
    const held = newest.get(seriesKey(schedule))
    if (!held || held.startMs <= schedule.startMs) newest.set(seriesKey(schedule), schedule)
  }
  const kept = schedules.filter(schedule => {
    const isDone = schedule.status === 'completed' || schedule.status === 'cancelled'
    return !isDone || schedule.endMs + KEPT_AFTER_END_MS > nowMs || newest.get(seriesKey(schedule)) === schedule
  })
  return kept.length === schedules.length ? schedules : kept
}
