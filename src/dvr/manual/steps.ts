// The moves through the sheet that sets up a recording by hand.

import type { Programme } from '../../live/records'
import type { DvrChannelRef, DvrSchedule } from '../records'
import type { ShowGroup } from './shows'

export type ManualStep = 'browse' | 'programme' | 'channel' | 'configure'

export type ManualState = {
  step: ManualStep
  /** The row that led out of each step: going back returns to it. */
  opened: Partial<Record<ManualStep, string>>
  /** Where Back leads from "configure"; null closes the sheet, as when a timer is edited. */
  cameFrom: ManualStep | null
  show: ShowGroup | null
  channel: DvrChannelRef | null
  /** Title and time are the viewer's own, not a programme's. */
  custom: boolean
  title: string
  description?: string | undefined
  startMs: number
  lengthMin: number
}

/**
 * A move carries all that afterMove needs, the time included, so that function reads no clock and
 * the same state and move give the same result.
 */
export type ManualMove =
  | { to: 'show'; show: ShowGroup }
  | { to: 'channel'; channel: DvrChannelRef }
  | { to: 'airing'; channel: DvrChannelRef; programme: Programme; row: string }
  | { to: 'custom'; channel: DvrChannelRef; nowMs: number }
  | { to: 'back' }
  | { to: 'change'; changes: Partial<Pick<ManualState, 'title' | 'startMs' | 'lengthMin'>> }

const MINUTE_MS = 60_000
const QUARTER_MS = 15 * MINUTE_MS
const LEAST_MINUTES = 15

/**
 * A new recording opens at "browse" with an hour from the next quarter. An existing timer opens
 * straight at "configure", and since its cameFrom is null, Back closes the sheet from there.
 */
export function firstManualState(editing: DvrSchedule | null, nowMs: number): ManualState {
  const nothing = { opened: {}, show: null, cameFrom: null } as const
  if (!editing) {
    const time = { startMs: nextQuarter(nowMs), lengthMin: 60 }
    return { ...nothing, ...time, step: 'browse', channel: null, custom: false, title: '' }
  }
  const { title, description, startMs, endMs } = editing
  const time = { startMs, lengthMin: minutesOf(endMs - startMs) }
  // The schedule itself serves as the channel, as it carries the channel's fields. Custom is true,
  // so its title and time count as the viewer's own.
  return { ...nothing, ...time, step: 'configure', channel: editing, custom: true, title, description }
}

/** null means that the sheet closes. */
export function afterMove(state: ManualState, move: ManualMove): ManualState | null {
  // Files the row under the step that is being left, so it has to read state.step before the new
  // step replaces it.
  const opened = (row: string) => ({ ...state.opened, [state.step]: row })
  switch (move.to) {
    case 'show':
      return { ...state, step: 'programme', show: move.show, opened: opened(move.show.key) }
    case 'channel':
      return { ...state, step: 'channel', channel: move.channel, opened: opened(move.channel.channelId) }
    // This step can be reached from more than one place, so the present one is noted in cameFrom
    // for Back to use.
    case 'airing': {
      const { title, description, startMs, endMs } = move.programme
      return {
        ...state,
        step: 'configure',
        cameFrom: state.step,
        custom: false,
        channel: move.channel,
        title,
        description,
        startMs,
        lengthMin: minutesOf(endMs - startMs),
        opened: opened(move.row),
      }
    }
    // Title, description and time are all set anew, or those of a programme chosen earlier would
    // stay with the timer. The row is noted under the fixed name "custom".
    case 'custom':
      return {
        ...state,
        step: 'configure',
        cameFrom: state.step,
        custom: true,
        channel: move.channel,
        title: move.channel.channelName,
        description: undefined,
        startMs: nextQuarter(move.nowMs),
        lengthMin: 60,
        opened: opened('custom'),
      }
    // The changes are laid over the state as they come. Nothing here holds a start or a length
    // within bounds, so a caller that moves the start needs movedStart first.
    case 'change':
      return { ...state, ...move.changes }
    case 'back':
      if (state.step === 'browse') return null
      // A null cameFrom falls through the && as null, which closes the sheet.
      if (state.step === 'configure') return state.cameFrom && { ...state, step: state.cameFrom }
      // The opened rows are left as they are, so "browse" can find the one it was left by.
      return { ...state, step: 'browse' }
  }
}

/** Never into the past: a recording can't begin there. */
export function movedStart(startMs: number, minutes: number, nowMs: number): number {
  // At 14:07, a start of 14:17 moved by -15 minutes would be 14:02 and becomes 14:07.
  return Math.max(nowMs, startMs + minutes * MINUTE_MS)
}

function nextQuarter(nowMs: number): number {
  // Rounds up: 14:07 gives 14:15, while a time exactly on a quarter stays where it is.
  return Math.ceil(nowMs / QUARTER_MS) * QUARTER_MS
}

function minutesOf(ms: number): number {
  // Rounds to whole minutes, then lifts short ones: 10 minutes become 15, and 29.6 become 30.
  return Math.max(LEAST_MINUTES, Math.round(ms / MINUTE_MS))
}
