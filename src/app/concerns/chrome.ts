// The player's controls, and what opens from them. They hide by themselves unless the viewer is in the middle of
// something.

import type { Clock, Stop } from '../ports'
import type { AppStore } from '../state/appState'
import { step } from '../step'
import type { Player } from './player'

const CHROME_HIDE_MS = 5_000

export type ChromePorts = {
  store: AppStore
  clock: Clock
  controller: { pause(): void; resume(): void }
  player: Pick<Player, 'steer'>
}

export function createChrome({ store, clock, controller, player }: ChromePorts) {
  let stopHiding: Stop | null = null

  function hideLater(): void {
    stopHiding?.()
    stopHiding = clock.after(CHROME_HIDE_MS, () => store.setState({ chromeShown: false }))
  }

  return {
    wake(): void {
      store.setState({ chromeShown: true })
      if (stopHiding) hideLater()
    },

    hide: () => store.setState({ chromeShown: false }),

    watch(): Stop | undefined {
      const { chromeShown, tracksOpen, scrubbing, drawerOpen, playback } = store.getState()
      const paused = playback.status === 'playing' && playback.paused
      if (!chromeShown || tracksOpen || scrubbing || drawerOpen || paused) return undefined
      hideLater()
      return () => {
        stopHiding?.()
        stopHiding = null
      }
    },

    playOrPause(): void {
      const { playback } = store.getState()
      const isPaused = playback.status === 'playing' && playback.paused
      player.steer(isPaused ? controller.resume : controller.pause)
    },

    openDrawer: () => store.setState({ drawerOpen: true }),
    closeDrawer: () => store.setState({ drawerOpen: false, chromeShown: false }),
    closeTracks: () => store.setState({ tracksOpen: false, chromeShown: true }),
  }
}

export const HIDE_CHROME = step(
  'hide the player’s controls',
  state => [
    state.chromeShown,
    state.tracksOpen,
    state.scrubbing,
    state.drawerOpen,
    state.playback.status === 'playing' && state.playback.paused,
    // Whoever starts another stream from the controls gets to see them over it.
    state.playback.status === 'playing' && state.playback.descriptor,
  ],
  ({ chrome }) => chrome.watch(),
)
