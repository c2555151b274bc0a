// Which of the household's timers stand in which row of the guide.

import type { DvrSchedule } from '../../../dvr/records'
import { isForProgramme, isPending } from '../../../dvr/rules'
import type { Programme } from '../../../live/records'

export type ChannelTimers = ReadonlyMap<string, readonly DvrSchedule[]>

/** By channel. A channel's list from `before` stays while its timers do, so that only its own row is drawn again. */
export function timersByChannel(schedules: readonly DvrSchedule[], before: ChannelTimers): ChannelTimers {
  const channels = new Map<string, DvrSchedule[]>()
  for (const schedule of schedules) {
    if (!isPending(schedule)) continue
    const timers = channels.get(schedule.channelId)
    if (timers) timers.push(schedule)
    else channels.set(schedule.channelId, [schedule])
  }
  const kept = [...channels].map(([id, timers]) => {
    const known = before.get(id)
    const isSame = known?.length === timers.length && known.every((timer, index) => timer === timers[index])
    return [id, isSame ? known : timers] as const
  })
  return new Map(kept)
}

export function timerOf(timers: readonly DvrSchedule[] | undefined, programme: Programme): DvrSchedule | undefined {
  return timers?.find(timer => isForProgramme(timer, timer.channelId, programme.startMs, programme.endMs))
}
