// What the root gives the browse screen, and how it steers it.

import type { ReactNode } from 'react'
import type { CatalogView, CategorySummary } from '../catalog/view'
import type { ItemFocus } from '../dvr/recordings/items'
import type { DvrSchedule } from '../dvr/records'
import type { Favorite } from '../household/favorites'
import type { Menu } from '../household/menu'
import type { Recent } from '../household/recents'
import type { GuideStore } from '../live/guideBlocks'
import type { Guide, NowNext, Playable, Programme, SeriesDetail, SeriesItem, Source } from '../live/records'
import type { TitleMetadataLookup } from '../media/metadata'
import type { ContinueItem, MediaTitles } from '../media/records'
import type { SeasonalTitles } from '../media/seasonalTitles'
import type { PlayItem } from '../playback/playItem'
import type { ChannelCardInfo } from '../playback/screens/ChannelCard'
import type { Game } from '../sports/scoreboard'
import type { GameOption } from './home/games/gameOption'
import type { Sports } from './home/games/useSportsGames'

/** Where the floating preview's picture stands, in layout pixels. */
export type PreviewRect = { x: number; y: number; width: number; height: number }

/** The household's own channels. */
export type MyChannelsBrowse = {
  channels: readonly { id: string; name: string; logo?: string }[]
  programmesOf(channelId: string): Programme[]
  /** Why some of them may be missing something. */
  notice?: string
}

/** Recording, as the guide offers it and Recordings shows it. */
export type BrowseRecording = {
  /** The timers of this source. */
  schedules: readonly DvrSchedule[]
  /** OK on a programme of the guide. */
  onChoose(
    channel: Pick<Playable, 'name' | 'id' | 'artworkUrl' | 'descriptor'> & { adult: boolean },
    programme: Programme,
  ): void
  drawRecordings(focus: ItemFocus): ReactNode
  /** Whether a recording is played by this address. */
  isRecording(url: string): Promise<boolean>
}

export type CatalogBrowseProps = {
  catalog: CatalogView
  source: Source
  /** Its next hours. */
  guide: Guide | null
  /** What lies further ahead. */
  readGuide: GuideStore['read']
  favorites: readonly Favorite[]
  /** The source's own titles, also those that this viewer hid: their hearts still open. */
  withHidden(): CatalogView
  /** Newest first. */
  recents: readonly Recent[]
  menu: Menu
  /** Who watches; null while nobody was chosen. Each gets other shelves of the day. */
  profile: string | null
  profileColour: string | null
  /** This viewer has shown their PIN. Until then locked categories tell their names alone. */
  adultUnlocked: boolean
  /** Something is drawn over the screen: it takes no focus. */
  covered: boolean
  /** The screen can't be seen at all, as under full-screen playback. Always covered too. */
  hidden: boolean
  /** The item playing in the floating window. */
  preview: PlayItem | null
  previewWaiting: boolean
  previewDown: boolean
  /** What a channel shows there while nothing plays on it. */
  previewCard: ChannelCardInfo | null
  /** Why the preview's stream can't be played here. */
  previewUnsupported: string | null
  myChannels: MyChannelsBrowse | null
  /** Absent where there is nothing to record. */
  recording?: BrowseRecording | undefined
  /** What the control plane knows of titles. Without it the provider's own facts have to do. */
  metadata?: TitleMetadataLookup
  seasonal?: SeasonalTitles
  /** Titles of the household's media servers. Absent without one. */
  continueWatching?: readonly ContinueItem[]
  recentlyAdded?: { movies: readonly Playable[]; series: readonly SeriesItem[] }
  mediaTitles?: MediaTitles
  /** The libraries are being read for the first time. */
  mediaLoading?: boolean
  /** So is what Home shows of them, which is known only at the end. */
  recentlyAddedLoading?: boolean
  onAddMediaServer?(): void
  /** Games of the leagues that this viewer follows. Absent without a scoreboard, or without channels to show them. */
  sports?: Sports | undefined
  /** Several channels show the game. */
  onChooseGameChannel(game: Game, options: readonly GameOption[]): void
  loadNowNext(source: Source, channelIds: readonly string[]): Promise<Record<string, NowNext>>
  onLoadSeries(seriesId: string): Promise<SeriesDetail>
  /** `direct` asks no question about where to resume. */
  onPlay(item: PlayItem, direct?: boolean): void
  onOpenSettings(): void
  /** Present where this viewer may change the channels. */
  onEditChannel?(channelId: string): void
  onToggleFavorite(favorite: Favorite): void
  onClearRecents?(): void
  onOpenProfiles(): void
  /** OK on a locked category. */
  onUnlockAdult(): void
  /** What a viewer may do about a live category. Absent where nothing can be kept about it. */
  onCategoryMenu?(category: CategorySummary): void
  onLeave(): void
  onPreviewFrame(rect: PreviewRect): void
}

export type CatalogBrowseHandle = {
  /** Closes the top layer, else moves focus one level out, else leaves the app. */
  back(): void
  /** Answers whether something was closed. */
  closeSubpage(): boolean
  /** Follows the playing channel; with `armFocus` focus goes there too. */
  syncLiveChannel(category: number, position: number, armFocus?: boolean): void
  syncMyChannel(channelId: string, armFocus?: boolean): void
  /** Puts focus back on the last focused content. */
  hold(): void
}
