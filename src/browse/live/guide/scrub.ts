// How Left and Right lead through the guide of one channel, and on into the days after today.

import type { Programme } from '../../../live/records'
import type { ContentKey } from '../../keys'
import { type GuideWindowState, HALF_HOUR_MS, MAX_OFFSET } from './window'

/** Where the viewer is in the guide. */
export type GuidePlace = {
  /** How many half hours the guide is moved ahead. */
  offset: number
  /** The highlighted programme, by its channel's row and its start. */
  scrubbed: { row: ContentKey; startMs: number } | null
}

export const GUIDE_AT_NOW: GuidePlace = { offset: 0, scrubbed: null }

/** One press moves the guide by an hour where no programme leads on. */
const STEP = 2

type Scrub = {
  row: ContentKey
  /** The row's programmes from now on, by start. */
  programmes: readonly Programme[]
  window: Pick<GuideWindowState, 'startMs' | 'endMs' | 'nowMs'>
}

export function afterRight(place: GuidePlace, { row, programmes, window }: Scrub): GuidePlace {
  const { startMs, endMs, nowMs } = window
  const at = placeIn(programmes, place, row)
  const isInView = (programme: Programme) => programme.endMs > startMs && programme.startMs < endMs
  // In a guide that is moved already, this evening's programmes would lead back.
  const first =
    programmes.find(isInView) ??
    (place.offset === 0 ? programmes.find(programme => programme.endMs > nowMs) : undefined)
  const next = at < 0 ? first : programmes[at + 1]
  if (!next) return { offset: Math.min(MAX_OFFSET, place.offset + STEP), scrubbed: null }
  const isCut = next.startMs >= endMs || next.endMs > endMs
  return {
    // Right leads on: a programme that began before the window stays where it is.
    offset: isCut ? Math.max(place.offset, offsetOf(next.startMs, window, place.offset)) : place.offset,
    scrubbed: { row, startMs: next.startMs },
  }
}

export function afterLeft(place: GuidePlace, { row, programmes, window }: Scrub): GuidePlace {
  if (place.scrubbed?.row !== row) {
    const offset = Math.max(0, place.offset - STEP)
    return offset === 0 ? GUIDE_AT_NOW : { ...place, offset }
  }
  const before = programmes[placeIn(programmes, place, row) - 1]
  if (!before || before.endMs <= window.nowMs) return GUIDE_AT_NOW
  const isOn = before.startMs <= window.nowMs
  if (isOn && place.offset === 0) return GUIDE_AT_NOW
  const isEarlier = before.startMs < window.startMs
  const offset = isOn ? 0 : isEarlier ? offsetOf(before.startMs, window, place.offset) : place.offset
  return { offset, scrubbed: { row, startMs: before.startMs } }
}

/**
 * Time goes on under the highlighted programme. The guide keeps it in sight, and is at now again once it is over or a newer
 * guide has none that begins then: the focus would be nowhere to be seen.
 */
export function afterWaiting(place: GuidePlace, { row, programmes, window }: Scrub): GuidePlace {
  const { scrubbed } = place
  if (scrubbed?.row !== row) return place
  const programme = programmes[placeIn(programmes, place, row)]
  const last = programmes.at(-1)
  // Beyond the list the guide is still being read.
  if (!programme && last && last.startMs < scrubbed.startMs) return place
  if (!programme || programme.endMs <= window.nowMs) return GUIDE_AT_NOW
  if (programme.endMs > window.startMs) return place
  return { ...place, offset: offsetOf(programme.startMs, window, place.offset) }
}

function placeIn(programmes: readonly Programme[], { scrubbed }: GuidePlace, row: ContentKey): number {
  return scrubbed?.row === row ? programmes.findIndex(({ startMs }) => startMs === scrubbed.startMs) : -1
}

/** How far to move the guide for this time to stand in its first half hour. */
function offsetOf(timeMs: number, { startMs }: Scrub['window'], offset: number): number {
  const halfHours = offset + Math.floor((timeMs - startMs) / HALF_HOUR_MS)
  return Math.min(MAX_OFFSET, Math.max(0, halfHours))
}
