// Joins the root's concerns. Everything reads the state when it is called, so no call made earlier acts on old values.

import type { CatalogBrowseHandle } from '../browse/types'
import { deviceWords, sourceErrorLine } from '../household/deviceWords'
import { cachedEntryFor, type EntryCache } from '../live/entries'
import { SourceError } from '../live/records'
import { createSourceSetup } from '../live/setup'
import { createGuide } from './concerns/guide'
import { createPairing } from './concerns/pairing'
import { createPlayer } from './concerns/player'
import { createSourceChoice } from './concerns/sourceChoice'
import { createSources } from './concerns/sources'
import { createSurfing } from './concerns/surfing'
import { createViewer } from './concerns/viewer'
import { BACK_DEBOUNCE_MS, handleBack } from './input/back'
import type { Stop } from './ports'
import type { Services } from './services'
import { createAppStore, NO_SOURCE } from './state/appState'
import { browseView, playsFullScreen } from './state/derived'

const CHROME_HIDE_MS = 5_000

/** A screen's own say over keys, while it shows. Each answers whether it took the key. */
export type KeyHandler = (key: string, long: boolean) => boolean

export type Root = ReturnType<typeof createRoot>

export function createRoot(services: Services) {
  const { clock, life, controller, catalogs, loader, chosenSource, personalSources } = services
  const store = createAppStore()
  const current = () => store.getState()

  const handlers: {
    browse: CatalogBrowseHandle | null
    scrubber: KeyHandler | null
    seekPeek: KeyHandler | null
    tracksBack: (() => boolean) | null
  } = { browse: null, scrubber: null, seekPeek: null, tracksBack: null }
  const browse = () => handlers.browse

  const viewer = createViewer({
    store,
    holders: services.holders,
    secret: services.secret,
    currentProfile: services.currentProfile,
  })
  const guide = createGuide({ store, loader, blocks: services.guideBlocks, days: services.guideDays, clock })
  const setup = createSourceSetup({
    loader: { loadCatalog: source => sources.load(source).then(({ view }) => view) },
    personalSources,
    chosenSource,
  })
  const sources = createSources({
    store,
    loader,
    catalogs,
    setup,
    chosen: chosenSource,
    personal: personalSources,
    guide,
    clock,
    life,
    playsFullScreen: () => playsFullScreen(current()),
    onViewReplaced(source, from, to) {
      const { liveBase } = current()
      if (liveBase?.source === source && liveBase.view === from) store.setState({ liveBase: { source, view: to } })
    },
  })
  const entries: EntryCache = new WeakMap()
  const player = createPlayer({
    store,
    controller,
    split: services.split,
    loader,
    telemetry: services.telemetry,
    onAir: channelId => cachedEntryFor(entries, guide.currentGuide(), channelId, clock.now()),
    browse,
    remember: item => void viewer.remember(item),
  })
  services.slots.onEnded = player.onEnded
  services.slots.onTimeline = player.refresh
  services.slots.onBuffering = player.refresh
  const surfing = createSurfing({ store, player, clock, browse, browseView: () => browseView(current()) })
  const pairing = createPairing({
    store,
    client: services.deviceClient,
    session: services.deviceSession,
    clock,
    life,
    player,
    async forgetHousehold() {
      sources.cancel()
      player.stop()
      surfing.forget()
      sourceChoice.reset()
      store.setState({ ...NO_SOURCE, playingItem: null })
      void catalogs.drop(null)
      services.launcherIcon.select(undefined).catch(ignored)
      await chosenSource.clear().catch(ignored)
    },
  })
  const sourceChoice = createSourceChoice({
    store,
    sources,
    guide,
    setup,
    chosen: chosenSource,
    personal: personalSources,
    clock,
    wasRedeemed: pairing.wasRedeemed,
  })

  let stopHiding: Stop | null = null
  let lastBack = Number.NEGATIVE_INFINITY

  function hideChromeLater(): void {
    stopHiding?.()
    stopHiding = clock.after(CHROME_HIDE_MS, () => store.setState({ chromeShown: false }))
  }

  const root = {
    services,
    store,
    handlers,
    viewer,
    guide,
    catalogs,
    sources,
    player,
    surfing,
    pairing,
    sourceChoice,

    /** Answers false when the press should leave the app. */
    back(): boolean {
      // One press of a worn remote often arrives twice.
      const now = clock.elapsed()
      if (now - lastBack < BACK_DEBOUNCE_MS) return true
      lastBack = now
      return handleBack(root)
    },

    wakeChrome(): void {
      store.setState({ chromeShown: true })
      if (stopHiding) hideChromeLater()
    },

    /** The controls hide by themselves unless the viewer is in the middle of something. */
    watchChrome(): Stop | undefined {
      const { chromeShown, tracksOpen, scrubbing, drawerOpen, playback } = current()
      const paused = playback.status === 'playing' && playback.paused
      if (!chromeShown || tracksOpen || scrubbing || drawerOpen || paused) return undefined
      hideChromeLater()
      return () => {
        stopHiding?.()
        stopHiding = null
      }
    },

    playOrPause(): void {
      const { playback } = current()
      const isPaused = playback.status === 'playing' && playback.paused
      player.steer(isPaused ? controller.resume : controller.pause)
    },

    closeDrawer: () => store.setState({ drawerOpen: false, chromeShown: false }),

    closeTracks(): void {
      store.setState({ tracksOpen: false, chromeShown: true })
    },

    dismissLoginPrompt: () => store.setState({ loginPromptDismissed: true }),

    /** Closes the catalogue, so that the choice of source shows with the reason above it. */
    changeSource(): void {
      const leftSource = current().source
      player.stop()
      sources.cancel()
      store.setState({ ...NO_SOURCE, choosing: true, notice: REFUSED_LOGIN, leftSource })
    },

    /** Back to the channels as they were, for a viewer who has no other source after all. */
    keepSource(): void {
      const { leftSource } = current()
      if (!leftSource) return
      sources.cancel()
      store.setState({ ...NO_SOURCE, notice: null, loginPromptDismissed: true })
      sources.open(leftSource, false).catch(error => {
        store.setState({ choosing: true, notice: sourceErrorLine(error), leftSource: null })
      })
    },
  }
  return root
}

/** Why the viewer is asked for another source. */
export const REFUSED_LOGIN = sourceErrorLine(new SourceError('auth', 'Xtream login was rejected.'), deviceWords)

function ignored(): void {}
