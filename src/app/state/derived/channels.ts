// My Channels, as this viewer has them.

import type { MyChannelsBrowse } from '../../../browse/types'
import { channelIdOf } from '../../../channels/address'
import { createChannelGuides } from '../../../channels/guide'
import type { Channel } from '../../../channels/lineup'
import { listedChannels } from '../../../channels/listed'
import { type LineupChange, type LineupSettings, withChange } from '../../../channels/refresh'
import { demoMediaCatalog } from '../../../media/demoServer'
import type { MediaCatalog } from '../../../media/records'
import { unavailableMediaNotice } from '../../../media/unavailableNotice'
import type { ChannelCardInfo } from '../../../playback/screens/ChannelCard'
import { channelStaticActive } from '../../../playback/screens/staticShown'
import { type Get, remembered } from './remembered'
import { isKids } from './viewer'

/** The demo brings libraries of its own, for a household that has none. */
export const usesDemoChannels: Get<boolean> = state => state.source?.kind === 'demo' && state.mediaServers?.length === 0

/** The libraries that My Channels are made of. */
export const channelCatalog: Get<MediaCatalog | null> = state => {
  if (usesDemoChannels(state)) return demoMediaCatalog()
  return state.mediaCatalog?.titles === false ? null : state.mediaCatalog
}

const shownMyChannels: Get<readonly Channel[]> = remembered(
  state => [state.lineup],
  ({ lineup }) => listedChannels(lineup),
)

/** The channels that this viewer finds in the guide. */
export const listedMyChannels: Get<readonly Channel[]> = state =>
  isKids(state) ? state.kidsChannels : shownMyChannels(state)

export const myChannels: Get<MyChannelsBrowse | null> = remembered(
  state => [listedMyChannels(state), state.programming, channelCatalog(state), isKids(state)],
  state => {
    const [channels, catalog] = [listedMyChannels(state), channelCatalog(state)]
    if (channels.length === 0) return null
    const kids = isKids(state)
    const notice = usesDemoChannels(state) ? null : unavailableMediaNotice(catalog?.unavailable, kids)
    return {
      channels,
      programmesOf: catalog ? createChannelGuides(state.programming, catalog, { kids }) : () => [],
      ...(notice !== null && { notice }),
    }
  },
)

const NEW_LINEUP: LineupSettings = {
  enabled: false,
  count: 50,
  order: 'random',
  breaksInside: false,
  commercialLibraries: [],
}

/** As the viewer wants them, though a change may still be under way. */
export const lineupSettings: Get<LineupSettings> = remembered(
  state => [state.lineup, state.lineupChange],
  ({ lineup, lineupChange }) => withChange(lineup ?? NEW_LINEUP, lineupChange ?? {}),
)

export const asksForChannels = ({ enabled, count, seriesCount, movieCount }: LineupChange) =>
  enabled === true || [count, seriesCount, movieCount].some(wanted => wanted !== undefined)

/** How many channels there are; null while they are being built. */
export const builtChannels: Get<number | null> = ({ lineup, lineupChange, mediaCatalog }) => {
  if (lineupChange && asksForChannels(lineupChange)) return null
  const count = lineup?.channels.filter(({ deletedAt }) => deletedAt === undefined).length ?? 0
  return lineup?.enabled && count === 0 && !mediaCatalog ? null : count
}

/** The one of My Channels that plays, or played last. */
export const playingChannelId: Get<string | null> = ({ playingItem }) =>
  playingItem && channelIdOf(playingItem.descriptor.url)

/** The one of My Channels that is on, though its picture may not have come yet. */
export const tunedOrPlaying: Get<string | null> = state => state.tunedChannelId ?? playingChannelId(state)

/** What one of My Channels shows while it has nothing to play. */
export const cardShown: Get<ChannelCardInfo | null> = ({ playFailure }) =>
  playFailure?.kind === 'card' ? playFailure.card : null

/** Whether static shows; null where it never does. */
export const channelStatic: Get<boolean | null> = state => {
  const { inPreview, playback, tunedChannelId, channelSettings } = state
  if (inPreview || playingChannelId(state) === null || channelSettings?.channelChangeStatic === false) return null
  const playing = playback.status === 'playing'
  return channelStaticActive({
    tuned: tunedChannelId !== null,
    upNext: cardShown(state) !== null,
    playing,
    buffering: playing && playback.buffering,
  })
}
