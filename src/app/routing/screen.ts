// Which of the app's screens shows.

import type { AppState } from '../state/appState'
import { isActive } from '../state/derived/device'

export type Screen =
  'startup' | 'connected' | 'stage' | 'pin' | 'pairing' | 'getting-ready' | 'media-setup' | 'choose-source'

/** `shown` stays while the TV works something out, so that no screen flashes by in between. */
export function screenFor(state: AppState, shown: Screen): Screen {
  if (state.loading || !state.startupDone) return 'startup'
  if (state.connected) return 'connected'
  if (!isActive(state)) return 'pairing'
  if (opensLastSource(state)) return shown
  if (state.view) return 'stage'
  if (state.pinQuestion) return 'pin'
  if (state.gettingReady) return 'getting-ready'
  return state.addingServer?.from === 'setup' ? 'media-setup' : 'choose-source'
}

/** The household's TV has neither a source to show yet nor a question to ask, as after a start without the network. */
export function opensLastSource(state: AppState): boolean {
  return isActive(state) && !state.connected && !state.view && !state.choosing
}
