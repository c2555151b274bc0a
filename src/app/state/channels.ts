import type { ChannelInfo } from '../../channels/guide'
import type { Channel, Lineup, Programming } from '../../channels/lineup'
import type { ChannelBuildState } from '../../channels/progress'
import type { LineupChange } from '../../channels/refresh'
import type { ChannelSettings } from '../../household/channelSettings'
import type { CommercialChoice } from '../../settings/panes/myChannels'

export type ChannelsState = {
  /** With the viewer's edits, also those that are still being stored. */
  lineup: Lineup | null
  lineupRead: boolean
  /** Those of its channels that are for kids, as far as that is known. */
  kidsChannels: readonly Channel[]
  programming: Programming | null
  /** A change of the settings that is still being applied. */
  lineupChange: LineupChange | null
  /** Libraries whose short videos could fill the breaks; null while they are being looked for. */
  commercialChoices: readonly CommercialChoice[] | null
  /** Shown while the viewer waits for new channels. */
  channelBuild: ChannelBuildState | null
  /** The editor, opened at one channel or at the whole lineup. */
  lineupEditor: { channelId?: string } | null
  /** null until they were read. */
  channelSettings: ChannelSettings | null
  /** The My Channels channel that plays, waits or is being tuned. */
  tunedChannelId: string | null
  /** What is on it. */
  tunedInfo: ChannelInfo | null
}

export const FIRST_CHANNELS: ChannelsState = {
  lineup: null,
  lineupRead: false,
  kidsChannels: [],
  programming: null,
  lineupChange: null,
  commercialChoices: null,
  channelBuild: null,
  lineupEditor: null,
  channelSettings: null,
  tunedChannelId: null,
  tunedInfo: null,
}
