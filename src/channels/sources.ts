// What My Channels draw on: the household's media servers, or the built-in demo.

import type { PlaybackDescriptor } from '../live/descriptor'
import {
  DEMO_MIN_PLAY_MS,
  demoChannelSampleAt,
  demoMediaCatalog,
  demoTitlePlayback,
  isDemoTitle,
} from '../media/demoServer'
import type { MediaCatalog, MediaClient } from '../media/records'
import { resolvePlayback } from '../media/titles/playback'
import { createDemoLineupStore } from './demoLineup'
import type { CommercialInventoryCache } from './inventoryStore'
import type { LineupStore } from './lineupStore'
import type { ChannelPlayer } from './player'
import { createInMemoryProgrammingStore, type ProgrammingStore } from './programming'
import type { MyChannelsRefresh } from './refresh'

export type ChannelSource = {
  kind: 'household' | 'demo'
  catalog(media: MediaCatalog | null): MediaCatalog | null
  lineups: LineupStore
  programmings: ProgrammingStore
  commercials?: MyChannelsRefresh['commercials']
  resolve(descriptor: PlaybackDescriptor): Promise<PlaybackDescriptor>
  place?(descriptor: PlaybackDescriptor): PlaybackDescriptor
  /** Whether there is a server that can be told what is watched. */
  reports: boolean
  onItemEnded(player: Pick<ChannelPlayer, 'tune' | 'ended'>, channelId: string, playedMs: number): void
}

type Client = Pick<MediaClient, 'connections' | 'libraries' | 'items' | 'playback' | 'trailer'>

export function householdChannelSource({
  client,
  lineups,
  programmings,
  commercialCache,
}: {
  client: Client
  lineups: LineupStore
  programmings: ProgrammingStore
  commercialCache: CommercialInventoryCache
}): ChannelSource {
  return {
    kind: 'household',
    catalog: media => media,
    lineups,
    programmings,
    commercials: { client, cache: commercialCache },
    resolve: descriptor => resolvePlayback(client, descriptor),
    reports: true,
    onItemEnded: player => player.ended(),
  }
}

export function demoChannelSource({ client, today }: { client: Client; today?: () => Date }): ChannelSource {
  return {
    kind: 'demo',
    catalog: demoMediaCatalog,
    lineups: createDemoLineupStore(today),
    programmings: createInMemoryProgrammingStore(),
    resolve: async descriptor =>
      isDemoTitle(descriptor.url) ? demoTitlePlayback(descriptor) : resolvePlayback(client, descriptor),
    // There is no server that could keep a demo title alive.
    place: ({ keepAlive: _, ...descriptor }) => demoChannelSampleAt(descriptor),
    reports: false,
    onItemEnded(player, channelId, playedMs) {
      // The sample is over, but the film that it stands for is not.
      if (playedMs >= DEMO_MIN_PLAY_MS) player.tune(channelId)
      else player.ended()
    },
  }
}
