// All state of the app, in one place. Screens hold only what they alone need.

import { createStore, type StoreApi } from 'zustand/vanilla'
import type { PreviewRect } from '../../browse/types'
import type { CatalogView } from '../../catalog/view'
import type { Bootstrap } from '../../device/client'
import type { Favorite } from '../../household/favorites'
import type { MenuSettings } from '../../household/menu'
import type { Recent } from '../../household/recents'
import type { StoredSource } from '../../household/sources'
import type { CatchUpItem, Guide, NowNext, Source } from '../../live/records'
import type { UnsupportedStream } from '../../playback/adapter'
import type { PlayItem } from '../../playback/playItem'
import type { DrawerCategory } from '../../playback/screens/drawerCategory'
import type { SurfBannerInfo } from '../../playback/screens/surfBannerInfo'
import type { SteadyPlayback } from '../../playback/split'
import type { GuideStatus } from '../../settings/onboarding/readyRows'
import type { StartupStep } from '../startup/progress'

export type StartupState = {
  /** Until the TV has a source to show, or needs its viewer. Never true again. */
  loading: boolean
  doneSteps: ReadonlySet<StartupStep>
  startupDone: boolean
}

export type DeviceState = {
  bootstrap: Bootstrap | null
  /** Set once the server knows this TV as paired. */
  knownDeviceId: string | null
  /** The code to type on the site; `expiresAt` is on the TV's own clock. */
  pairing: { code: string; expiresAt: number } | null
  /** The first moments after a fresh pairing, told on a screen of their own. */
  connected: boolean
  /** The one line that first-run screens show. */
  notice: string | null
}

export type GettingReady = {
  name: string
  source: Source
  state: { status: 'loading' } | { status: 'ready'; catalog: CatalogView } | { status: 'failed'; message: string }
}

export type SourceState = {
  source: Source | null
  view: CatalogView | null
  catalogLoadedAtMs: number | null
  /** The start handed over to the viewer: which source? */
  choosing: boolean
  gettingReady: GettingReady | null
  /** The provider refused the login while its kept catalogue still shows. */
  loginRejected: boolean
  /** What the viewer watched from before asking for another source. */
  leftSource: Source | null
  loginPromptDismissed: boolean
  personalSources: readonly StoredSource[]
}

export type GuideState = {
  /** What of a source's guide is in memory. */
  heldGuide: { source: Source; guide: Guide } | null
  guideDays: number
  guideStatus: GuideStatus
}

export type ViewerState = {
  profileId: string | null
  profileRead: boolean
  menuChanges: MenuSettings
  recents: readonly Recent[]
  favorites: readonly Favorite[]
}

/** Why the stream that should play doesn't. */
export type PlayFailure = { unsupported?: UnsupportedStream; cause?: 'server' | 'local-network-blocked' }

export type PlayerState = {
  /** Without its position, which only the pieces that show it follow. */
  playback: SteadyPlayback
  /** The item last started. A stop doesn't clear it. */
  playingItem: PlayItem | null
  inPreview: boolean
  previewRect: PreviewRect | null
  playFailure: PlayFailure | null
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

export type AppState = StartupState & DeviceState & SourceState & GuideState & ViewerState & PlayerState

export const NO_SOURCE = {
  heldGuide: null,
  source: null,
  view: null,
  catalogLoadedAtMs: null,
  choosing: false,
  gettingReady: null,
  loginRejected: false,
  leftSource: null,
} satisfies Partial<SourceState & GuideState>

export const NOTHING_PLAYING = {
  playback: { status: 'idle' },
  inPreview: false,
  playFailure: null,
  tracksOpen: false,
  drawerOpen: false,
  scrubbing: false,
  surfBanner: null,
  liveBase: null,
} satisfies Partial<PlayerState>

const INITIAL: AppState = {
  loading: true,
  doneSteps: new Set(),
  startupDone: false,
  bootstrap: null,
  knownDeviceId: null,
  pairing: null,
  connected: false,
  notice: null,
  ...NO_SOURCE,
  loginPromptDismissed: false,
  personalSources: [],
  guideDays: 7,
  guideStatus: { status: 'waiting' },
  profileId: null,
  profileRead: false,
  menuChanges: {},
  recents: [],
  favorites: [],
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

export type AppStore = StoreApi<AppState>

export function createAppStore(initial: Partial<AppState> = {}): AppStore {
  return createStore(() => ({ ...INITIAL, ...initial }))
}

/** Marks start-up steps as done. The set stays the same object when all of them were. */
export function markSteps(store: AppStore, ...steps: StartupStep[]): void {
  const { doneSteps } = store.getState()
  if (steps.every(step => doneSteps.has(step))) return
  store.setState({ doneSteps: new Set([...doneSteps, ...steps]) })
}
