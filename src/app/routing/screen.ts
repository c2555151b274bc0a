// Which of the app's screens shows.

import type { AppState } from '../state/appState'
import { isActive } from '../state/derived'

export type Screen = 'startup' | 'connected' | 'stage' | 'pairing' | 'getting-ready' | 'choose-source'

/** `shown` stays while the TV works something out, so that no screen flashes by in between. */
export function screenFor(state: AppState, shown: Screen): Screen {
  if (state.loading || !state.startupDone) return 'startup'
  if (state.connected) return 'connected'
  if (isActive(state)) {
    if (state.view && state.source) return 'stage'
    if (state.choosing) return state.gettingReady ? 'getting-ready' : 'choose-source'
    // The source watched last is still being opened, as after a start without the network.
    return shown
  }
  return 'pairing'
}
