// My Channels: the virtual channels that the app schedules itself from the household's media libraries.

import type { MediaItemRef } from '../media/itemRef'

export type PlayOrder = 'random' | 'binge'

/** What a channel plays. No field holds an empty list, and the order of the fields is kept: schedules are seeded by it. */
export type ChannelContent = {
  kinds?: ('movie' | 'series')[]
  genres?: string[]
  /** 1990 means 1990 to 1999. */
  decades?: number[]
  include?: MediaItemRef[]
  exclude?: MediaItemRef[]
  kids?: true
}

/** What a channel plays at set hours of the week instead. */
export type TimeBlock = {
  /** 0 is Sunday. */
  days: number[]
  /** Local time as HH:MM. An end at or before the start lies on the next day. */
  start: string
  end: string
  content: ChannelContent
}

export type Channel = {
  id: string
  /** "custom" once the viewer changed it; automatic runs then leave it alone. */
  origin: 'auto' | 'custom'
  name: string
  logo: string
  order?: PlayOrder
  content: ChannelContent
  blocks: TimeBlock[]
  createdAt: number
  editedAt: number
  hidden?: true
  /** A deleted channel stays in its place, so that no automatic run brings it back. */
  deletedAt?: number
}

export type Lineup = {
  seed: string
  enabled: boolean
  count: number
  seriesCount?: number
  movieCount?: number
  order: PlayOrder
  commercialLibraries: { serverId: string; libraryId: string }[]
  breaksInside: boolean
  channels: Channel[]
  editedAt: number
  /** Channels whose stored schedule no longer fits what they play; they are forgotten once a new one is stored. */
  outdated?: string[]
  /** Other channels are wanted, and the libraries have not been there to make them of since. */
  unfilled?: true
  resumable?: ResumableRun[]
}

/** A channel lost programmes with a media server that was given up. With that server it goes back to the run it had. */
export type ResumableRun = { channelId: string; serverId: string; createdAt: number }

/** A stretch of a channel's time. A channel's slots follow one another without a gap. */
export type Slot = {
  channelId: string
  startMs: number
  endMs: number
  /** "bonus" fills what is left behind a programme, and "up-next" waits through what nothing fills. */
  kind: 'programme' | 'commercial' | 'bonus' | 'up-next'
  item?: MediaItemRef
  /** Where in the title the slot begins. */
  fromMs?: number
  /** The rest of a programme after a break inside it. */
  part?: true
}

/** The stored schedules of all channels. */
export type Programming = {
  untilMs: number
  /** Whether breaks inside programmes were on when it was laid out. */
  breaksInside?: true
  /** By channel id. */
  channels: Record<string, Slot[]>
}
