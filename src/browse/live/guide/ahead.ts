// The days that the guide was moved to. A week of all channels of a large provider is more than a television's memory
// holds, so they are read for the listed ones alone and let go once the hours held for all suffice again.

import { useEffect, useMemo, useState, useSyncExternalStore } from 'react'
import type { GuideLists } from '../../../live/entries'
import type { GuideStore } from '../../../live/guideBlocks'
import { GUIDE_BLOCK_MS } from '../../../live/guideHeader'
import { orderedProgrammes } from '../../../live/programmes'
import type { Guide, Programme, Source, TimeRange } from '../../../live/records'
import type { ChannelRow } from '../channelRows'
import type { GuideWindowState } from './window'

/** What is read to either side of the hours shown: more than a thumb gets through while the next file is read. */
const ROOM_MS = 21_600_000

type Moved = {
  source: Source
  /** The next hours of all channels. */
  guide: Guide
  rows: readonly ChannelRow[]
  shown: TimeRange
}

type Ahead = {
  rows: readonly ChannelRow[]
  fetchedAtMs: number
  /** Without a gap. */
  range: TimeRange
  channels: ReadonlyMap<string, Programme[]>
}

export function createGuideAhead(read: GuideStore['read']) {
  let moved: Moved | null = null
  let ahead: Ahead | null = null
  let isReading = false
  const listeners = new Set<() => void>()

  function show(next: Ahead | null): void {
    if (next === ahead) return
    ahead = next
    for (const listener of listeners) listener()
  }

  /** One span after the other, each for where the guide has got to by then. */
  async function readOn(): Promise<void> {
    if (isReading) return
    isReading = true
    while (moved) {
      const asked = moved
      const { source, guide, rows, shown } = asked
      // Where the list has changed, what was read before shows until the first answer comes.
      const known = ahead?.rows === rows && ahead.fetchedAtMs === guide.fetchedAtMs ? ahead : null
      const span = spanToRead(guide, shown, known?.range)
      if (!span) break
      const answer = await read(source, rows, span).catch(() => null)
      if (answer?.fetchedAtMs === guide.fetchedAtMs) {
        if (moved?.rows === rows) show({ rows, fetchedAtMs: guide.fetchedAtMs, ...joined(known, answer, span) })
      } else if (moved === asked) {
        // Tried again when the guide moves on, or with the next tick of its clock.
        break
      }
    }
    isReading = false
  }

  return {
    channels: () => ahead?.channels,
    subscribe(listener: () => void): () => void {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
    /** null when the guide is back at now. */
    moveTo(next: Moved | null): void {
      moved = next && isHeld(next.guide, next.shown) ? null : next
      if (moved) void readOn()
      else show(null)
    },
  }
}

/** Whether the hours held for all channels reach far enough. A guide without files is held whole. */
function isHeld({ loaded }: Guide, shown: TimeRange): boolean {
  return !loaded || shown.toMs + ROOM_MS <= loaded.toMs
}

/** The next whole files to read, or null while what is known has room to either side. */
export function spanToRead({ loaded }: Guide, shown: TimeRange, known?: TimeRange): TimeRange | null {
  const earliestMs = Math.max(shown.fromMs - ROOM_MS, loaded?.fromMs ?? 0)
  const fromMs = Math.floor(earliestMs / GUIDE_BLOCK_MS) * GUIDE_BLOCK_MS
  const toMs = Math.ceil((shown.toMs + ROOM_MS) / GUIDE_BLOCK_MS) * GUIDE_BLOCK_MS
  if (!known) return { fromMs, toMs }
  if (toMs > known.toMs) return { fromMs: known.toMs, toMs }
  return fromMs < known.fromMs ? { fromMs, toMs: known.fromMs } : null
}

function joined(known: Ahead | null, read: Guide, span: TimeRange): Pick<Ahead, 'range' | 'channels'> {
  if (!known) return { range: span, channels: read.channels }
  const channels = new Map(known.channels)
  for (const [id, programmes] of read.channels) {
    // What runs from one file into the next stands in both.
    channels.set(id, orderedProgrammes([...(channels.get(id) ?? []), ...programmes]))
  }
  const { fromMs, toMs } = known.range
  return { range: { fromMs: Math.min(fromMs, span.fromMs), toMs: Math.max(toMs, span.toMs) }, channels }
}

type Input = Pick<Moved, 'source' | 'rows'> & {
  guide: Guide | null
  window: GuideWindowState
  readGuide: GuideStore['read']
}

/** What the list knows of its channels' programmes, wherever the guide was moved. */
export function useGuideAhead({ source, guide, rows, window, readGuide }: Input): GuideLists | null {
  const [ahead] = useState(() => createGuideAhead(readGuide))
  useEffect(() => {
    ahead.moveTo(
      guide && window.offsetHalfHours > 0
        ? { source, guide, rows, shown: { fromMs: window.startMs, toMs: window.endMs } }
        : null,
    )
  }, [ahead, source, guide, rows, window])
  useEffect(() => () => ahead.moveTo(null), [ahead])
  const channels = useSyncExternalStore(ahead.subscribe, ahead.channels)
  return useMemo(
    () => (channels && guide ? { channels: { get: id => channels.get(id) ?? guide.channels.get(id) } } : guide),
    [channels, guide],
  )
}
