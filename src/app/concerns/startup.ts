// How far the start is, as the start-up screen tells it, and what is fetched before it gives way.

import { readFirstChannels } from '../../browse/live/firstChannels'
import { prefetchArtwork } from '../startup/artwork'
import { markSteps } from '../state/appState'
import { isActive } from '../state/derived/device'
import { shownMedia } from '../state/derived/media'
import { browseView } from '../state/derived/shown'
import { step } from '../step'

const STARTUP_FALLBACK_MS = 800

export const READ_FIRST_CHANNELS = step(
  'read the first channels before they show',
  state => [browseView(state), state.gettingReady?.state],
  ({ store, controls }) => {
    const state = store.getState()
    const { gettingReady } = state
    // What shows next, as its viewer will see it.
    const coming =
      state.view || gettingReady?.state.status !== 'ready'
        ? null
        : { view: gettingReady.state.catalog, controls: controls.of(gettingReady.source) }
    const view = browseView({ ...state, ...coming })
    if (view) readFirstChannels(view)
  },
)

export const DEVICE_IS_READY = step(
  'the configuration is here',
  state => [state.bootstrap],
  ({ store }) => {
    if (store.getState().bootstrap) markSteps(store, 'device')
  },
)

export const LOADING_IS_OVER = step(
  'loading is over',
  state => [state.loading],
  ({ store }) => {
    if (!store.getState().loading) markSteps(store, 'device', 'channels', 'guide')
  },
)

export const NO_ARTWORK = step(
  'nothing to show artwork of',
  state => [state.view, isActive(state), state.loading],
  ({ store }) => {
    const { loading, view } = store.getState()
    if (!loading && (!view || !isActive(store.getState()))) markSteps(store, 'media', 'artwork')
  },
)

export const FETCH_ARTWORK = step(
  'fetch the first artwork',
  state => [state.loading, state.doneSteps.has('media')],
  ({ store, services }) => {
    const { loading, doneSteps, recents } = store.getState()
    if (loading || !doneSteps.has('media') || doneSteps.has('artwork')) return
    const done = () => markSteps(store, 'artwork')
    const continuing = shownMedia(store.getState())?.continue ?? []
    prefetchArtwork([...recents, ...continuing], browseView(store.getState()), services.prefetch).then(done, done)
  },
)

export const DONT_WAIT_FOR_ARTWORK = step(
  'don’t wait for artwork',
  state => [state.loading],
  ({ store, services }) => {
    if (store.getState().loading) return
    return services.clock.after(STARTUP_FALLBACK_MS, () => markSteps(store, 'media', 'artwork'))
  },
)
