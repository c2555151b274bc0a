// What can be recorded, as every screen hands it over.

import { favoriteSourceKey } from '../household/favorites'
import type { PlaybackDescriptor } from '../live/descriptor'
import type { Programme, Source } from '../live/records'
import { compact } from './readers'
import type { DvrChannelRef, DvrSchedule } from './records'
import { findProgrammeSchedule } from './rules'

export type DvrProgrammeTarget = DvrChannelRef & {
  programme: Programme
  isLiveNow: boolean
  /** The timer that has this programme already. */
  existing?: DvrSchedule
}

type Channel = {
  name: string
  id?: string | undefined
  artworkUrl?: string | undefined
  adult?: boolean
  descriptor: PlaybackDescriptor
}

export function channelRef(source: Source, { name, id, artworkUrl, adult, descriptor }: Channel): DvrChannelRef {
  return compact<DvrChannelRef>({
    sourceId: favoriteSourceKey(source),
    // Places in a list change at every refresh; a channel's address stays.
    channelId: id || descriptor.url,
    channelName: name,
    channelLogo: artworkUrl,
    streamUrl: descriptor.url,
    streamHeaders: descriptor.headers,
    adult: adult ? true : undefined,
  })
}

/** `schedules` may be those of every source. */
export function programmeTarget(
  channel: DvrChannelRef,
  programme: Programme,
  schedules: readonly DvrSchedule[],
  nowMs: number,
): DvrProgrammeTarget {
  const { startMs, endMs } = programme
  const existing = findProgrammeSchedule(schedulesOf(schedules, channel.sourceId), channel.channelId, startMs, endMs)
  const isLiveNow = startMs <= nowMs && nowMs < endMs
  return { ...channel, programme, isLiveNow, ...(existing && { existing }) }
}

/** Providers all number their channels 1, 2, 3: another source's timers mean other channels. */
export function schedulesOf(schedules: readonly DvrSchedule[], sourceId: string): readonly DvrSchedule[] {
  return schedules.every(schedule => schedule.sourceId === sourceId)
    ? schedules
    : schedules.filter(schedule => schedule.sourceId === sourceId)
}
