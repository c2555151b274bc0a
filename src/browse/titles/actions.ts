import type { Favorite } from '../../household/favorites'
import type { TitleWatch } from '../../live/records'
import type { MediaTitles } from '../../media/records'
import type { PlayItem } from '../../playback/playItem'

/** What a title page can do. */
export type TitleActionsProps = {
  /** Present on a title of a media server. */
  media: { titles: MediaTitles; url: string } | null
  watch?: TitleWatch | undefined
  runtimeMinutes?: number | undefined
  /** Those of every season; absent for a film. */
  episodes?: readonly Pick<PlayItem, 'descriptor' | 'watch'>[]
  /** The episode that Play starts was begun. */
  resumes?: boolean
  playDetail?: string | undefined
  onPlay?: ((fromStart: boolean) => void) | undefined
  favorite: Favorite | null
  favorites: readonly Favorite[]
  onToggleFavorite(favorite: Favorite): void
  /** The video id of a trailer outside. */
  trailerId: string | undefined
  onYoutubeTrailer(id: string): void
  /** The media server's own trailer. */
  onTrailer(): void
}
