import type { PlaybackDescriptor } from '../live/descriptor'
import type { TitleWatch } from '../live/records'

/** The live list a channel was chosen in, so that channel surfing and Back return to the same one. */
export type LiveOrigin = { sourceKey: string; category: number; name: string }

/** `seriesId` tells series of one name apart. */
export type EpisodePlace = { show: string; seriesId?: string; season?: number; number: number }

/** What every screen hands over to be played. */
export type PlayItem = {
  name: string
  kind: 'live' | 'vod' | 'series'
  /** It comes from a category for adults. */
  adult: boolean
  /** A recording that guarded viewers get nothing of. */
  guarded?: true
  descriptor: PlaybackDescriptor
  channelId?: string
  /** The provider that it comes from, where that may not be the open one. */
  sourceKey?: string
  artworkUrl?: string
  posterUrl?: string
  episode?: EpisodePlace
  liveOrigin?: LiveOrigin
  /** What a trailer belongs to: a film's address, or a series' id. It is locked with it. */
  trailerOf?: string
  /** How far a media server counts the title as watched. */
  watch?: TitleWatch
  /** The media server's series that an episode belongs to. */
  series?: { id: string; name: string }
  /** The episodes that follow, played one after the other. */
  upNext?: PlayItem[]
}

/** The provider that an item comes from, as far as it says so. */
export const knownSourceKey = ({ sourceKey, liveOrigin }: PlayItem) => sourceKey ?? liveOrigin?.sourceKey
