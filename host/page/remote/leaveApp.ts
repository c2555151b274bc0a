import { appState } from './appState'

/** Marks the page that stands where the app was left. */
export const CLOSED = '#closed'

/** The player stops in the background, and what it reports last has to get out before the page goes. */
const FAREWELL_MS = 500

let leaving = false

export function leaveApp(): void {
  if (leaving || location.hash === CLOSED) return
  leaving = true
  appState.goHome()
  setTimeout(() => {
    location.hash = CLOSED
    location.reload()
  }, FAREWELL_MS)
}
