import type { PreviewRect } from '../../browse/types'
import type { CatalogView } from '../../catalog/view'
import type { PlaybackDescriptor } from '../../live/descriptor'
import type { CatchUpItem, NowNext, Source } from '../../live/records'
import type { PlayItem } from '../../playback/playItem'
import type { ChannelCardInfo } from '../../playback/screens/ChannelCard'
import type { DrawerCategory } from '../../playback/screens/drawerCategory'
import type { SurfBannerInfo } from '../../playback/screens/surfBannerInfo'
import type { UnavailableCause } from '../../playback/screens/unavailableWords'
import type { SteadyPlayback } from '../../playback/split'

/** Why the stream that should play doesn't. */
export type PlayFailure =
  /** Another try may help. */
  | { kind: 'unavailable'; cause: UnavailableCause }
  /** Another try would end the same, for the reason that the viewer reads. */
  | { kind: 'refused'; reason: string }
  /** A channel of the household's own has nothing to play just now. */
  | { kind: 'card'; card: ChannelCardInfo }

export type PlayMode = 'full' | 'preview'

/** The title waits for an answer: from where it was left, or from the start? */
export type ResumeOffer = {
  item: PlayItem
  mode: PlayMode
  quiet: boolean
  descriptor: PlaybackDescriptor
  resumeMs: number
}

export type PlayerState = {
  /** Without its position, which only the pieces that show it follow. */
  playback: SteadyPlayback
  /** The item last started. A stop doesn't clear it. */
  playingItem: PlayItem | null
  inPreview: boolean
  previewRect: PreviewRect | null
  playFailure: PlayFailure | null
  /** The address of the title to play is being looked up, and the viewer waits for it. */
  isLookingUp: boolean
  chromeShown: boolean
  tracksOpen: boolean
  tracksSection: 'audio' | 'subtitles' | 'catch-up'
  scrubbing: boolean
  drawerOpen: boolean
  surfBanner: SurfBannerInfo | null
  /** The catalogue that the playing channel was started from. */
  liveBase: { source: Source; view: CatalogView } | null
  liveCategory: DrawerCategory | null
  livePosition: { url: string; category: number; position: number } | null
  catchUpProgrammes: readonly CatchUpItem[]
  playingNowNext: NowNext | null
}

export const NOTHING_PLAYING = {
  playback: { status: 'idle' },
  inPreview: false,
  playFailure: null,
  isLookingUp: false,
  tracksOpen: false,
  drawerOpen: false,
  scrubbing: false,
  surfBanner: null,
  liveBase: null,
} satisfies Partial<PlayerState>

export const FIRST_PLAYER: PlayerState = {
  ...NOTHING_PLAYING,
  playingItem: null,
  previewRect: null,
  chromeShown: false,
  tracksSection: 'audio',
  liveCategory: null,
  livePosition: null,
  catchUpProgrammes: [],
  playingNowNext: null,
}
