// What the root does when it first shows and whenever something it watches changes, in this order. Each clean-up runs
// before the step runs again and when the root goes away.

import { readFirstChannels } from '../browse/live/firstChannels'
import { withoutAdultCategories } from '../catalog/layers'
import { MEMORY_SAMPLE_MS } from '../telemetry/memory'
import { GUIDE_TOP_UP_CHECK_MS } from './concerns/guide'
import { ASK_AGAIN_MS } from './concerns/player'
import { SOURCE_CHECK_MS } from './concerns/sources'
import type { Stop } from './ports'
import type { Root } from './root'
import { prefetchArtwork } from './startup/artwork'
import { type AppState, markSteps } from './state/appState'
import { browseHidden, browseView, drawerAllowed, isActive, playsFullScreen } from './state/derived'

export type Step = {
  name: string
  /** Values that keep their identity for as long as nothing changed. */
  watch(state: AppState): readonly unknown[]
  run(root: Root): Stop | undefined
}

const NOTHING = () => []
const STARTUP_FALLBACK_MS = 800

export const STEPS: readonly Step[] = [
  step('open the catalogue store', NOTHING, root => void root.catalogs.store().catch(() => {})),
  step(
    'select the launcher icon',
    state => [state.bootstrap],
    ({ store, services }) => {
      const { bootstrap } = store.getState()
      if (!bootstrap) return
      services.launcherIcon
        .select(bootstrap.status === 'active' ? bootstrap.branding.iconPreset : undefined)
        .catch(() => {})
    },
  ),
  step(
    'sample the memory of a new catalogue',
    state => [state.view],
    ({ store, services }) => void services.memory.catalog(store.getState().view),
  ),
  step('sample the memory as time passes', NOTHING, ({ services: { clock, life, memory } }) =>
    clock.every(MEMORY_SAMPLE_MS, () => life.state() !== 'background' && memory.sample()),
  ),
  step(
    'read the first channels before they show',
    state => [state.view, state.gettingReady?.state],
    ({ store }) => {
      const { view, gettingReady } = store.getState()
      const coming = view ?? (gettingReady?.state.status === 'ready' ? gettingReady.state.catalog : null)
      if (coming) readFirstChannels(withoutAdultCategories(coming))
    },
  ),
  step('hide the surf banner at the end', NOTHING, ({ surfing }) => surfing.hideBanner),
  step('top up the guide', NOTHING, ({ services, guide }) => {
    const stopChecks = services.clock.every(GUIDE_TOP_UP_CHECK_MS, guide.topUp)
    const stopListening = services.life.onChange(state => state === 'active' && guide.topUp())
    return () => {
      stopChecks()
      stopListening()
    }
  }),
  step('read the guide days', NOTHING, ({ guide, store }) => {
    guide.readDays().then(guideDays => store.setState({ guideDays }))
  }),
  step(
    'stop playing at the end',
    NOTHING,
    ({ services }) =>
      () =>
        services.controller.stop(),
  ),
  step(
    'open the stores of whoever watches',
    state => [state.profileId],
    ({ viewer, surfing, store }) => {
      surfing.forget()
      return viewer.openStores(store.getState().profileId)
    },
  ),
  step('read the favourites', NOTHING, ({ viewer }) => void viewer.readFavorites()),
  step(
    'bring the favourites up to date',
    state => [state.source, state.view],
    ({ viewer }) => viewer.refreshFavorites(),
  ),
  step(
    'hide the player’s controls',
    state => [
      state.chromeShown,
      state.tracksOpen,
      state.scrubbing,
      state.drawerOpen,
      state.playback.status === 'playing' && state.playback.paused,
    ],
    root => root.watchChrome(),
  ),
  step(
    'check a kept catalogue once it shows',
    state => [state.view],
    ({ sources }) => sources.checkKept(),
  ),
  step('check the source every hour', NOTHING, ({ services, sources }) => {
    const { clock, life } = services
    let stopChecks: Stop = life.state() === 'active' ? clock.every(SOURCE_CHECK_MS, sources.check) : () => {}
    const stopListening = life.onChange(state => {
      stopChecks()
      if (state !== 'active') return
      sources.check()
      stopChecks = clock.every(SOURCE_CHECK_MS, sources.check)
    })
    return () => {
      stopListening()
      stopChecks()
      sources.stopRefreshing()
    }
  }),
  step(
    'check the source when the picture leaves the full screen',
    state => [playsFullScreen(state)],
    ({ store, services, sources }) => {
      if (!playsFullScreen(store.getState()) && services.life.state() === 'active') sources.check()
    },
  ),
  step('read who watched last', NOTHING, ({ viewer }) => void viewer.readProfile()),
  step(
    'choose a viewer',
    state => [state.profileRead, state.bootstrap, state.profileId],
    ({ viewer }) => viewer.chooseDefault(),
  ),
  step('read the personal sources', NOTHING, ({ sources, store }) => {
    sources.readPersonal().catch(() => store.setState({ notice: 'Personal Sources could not be read.' }))
  }),
  step(
    'choose the source',
    state => [state.bootstrap],
    ({ sourceChoice, store }) => void sourceChoice.begin(store.getState().bootstrap),
  ),
  step('keep the TV paired', NOTHING, ({ pairing }) => pairing.start()),
  step(
    'remember the channel before this one',
    state => [state.playingItem],
    ({ surfing, store }) => surfing.follow(store.getState().playingItem),
  ),
  step(
    'the configuration is here',
    state => [state.bootstrap],
    ({ store }) => {
      if (store.getState().bootstrap) markSteps(store, 'device')
    },
  ),
  step(
    'loading is over',
    state => [state.loading],
    ({ store }) => {
      if (!store.getState().loading) markSteps(store, 'device', 'channels', 'guide')
    },
  ),
  // Media servers have no screens yet, so there is nothing of theirs to wait for.
  step('no media libraries to open', NOTHING, ({ store }) => markSteps(store, 'media')),
  step(
    'nothing to show artwork of',
    state => [state.view, isActive(state), state.loading],
    ({ store }) => {
      const { loading, view } = store.getState()
      if (!loading && (!view || !isActive(store.getState()))) markSteps(store, 'media', 'artwork')
    },
  ),
  step(
    'fetch the first artwork',
    state => [state.loading, state.doneSteps.has('media')],
    ({ store, services }) => {
      const { loading, doneSteps, recents } = store.getState()
      if (loading || !doneSteps.has('media') || doneSteps.has('artwork')) return
      const done = () => markSteps(store, 'artwork')
      prefetchArtwork(recents, browseView(store.getState()), services.prefetch).then(done, done)
    },
  ),
  step(
    'don’t wait for artwork',
    state => [state.loading],
    ({ store, services }) => {
      if (store.getState().loading) return
      return services.clock.after(STARTUP_FALLBACK_MS, () => markSteps(store, 'media', 'artwork'))
    },
  ),
  step(
    'keep asking what is on the playing channel',
    state => [state.playingItem, state.playback.status],
    ({ store, services, player }) => {
      if (store.getState().playback.status === 'playing') return services.clock.every(ASK_AGAIN_MS, player.askNowNext)
    },
  ),
  step(
    'find the live category',
    state => [state.liveBase, state.source, state.view, state.playingItem],
    ({ surfing }) => surfing.findCategory(),
  ),
  step(
    'close the channels beside the picture',
    state => [drawerAllowed(state)],
    ({ store }) => {
      if (!drawerAllowed(store.getState())) store.setState({ drawerOpen: false })
    },
  ),
  step(
    'place the playing channel in the lists',
    state => [state.source, state.view, browseHidden(state), state.playingItem, state.profileId],
    ({ surfing }) => surfing.placeInLists(),
  ),
]

function step(name: string, watch: Step['watch'], run: (root: Root) => unknown): Step {
  return {
    name,
    watch,
    run(root) {
      const stop = run(root)
      return typeof stop === 'function' ? (stop as Stop) : undefined
    },
  }
}
