// What fills the screen, and what lies over it.

import { updateOffer } from './device'
import type { Get } from './remembered'

export const playsFullScreen: Get<boolean> = state => state.playback.status === 'playing' && !state.inPreview

/** A failure, or a trailer still being looked up, in the picture's place. */
export const failedFullScreen: Get<boolean> = state => state.playFailure !== null && !state.inPreview

export const looksUpFullScreen: Get<boolean> = state => state.isLookingUp && !state.inPreview

/** Several channels fill the screen. */
export const multiviewOpen: Get<boolean> = state => state.multiview?.open === true

/** Somebody watches, and nothing heavy may be done meanwhile. */
export const watchesFullScreen: Get<boolean> = state => playsFullScreen(state) || multiviewOpen(state)

export const browseHidden: Get<boolean> = state =>
  watchesFullScreen(state) || failedFullScreen(state) || looksUpFullScreen(state)

export const drawerAllowed: Get<boolean> = state =>
  state.liveCategory !== null &&
  playsFullScreen(state) &&
  state.playFailure === null &&
  !state.tracksOpen &&
  !settingsOpen(state) &&
  !recordingOpen(state) &&
  !questionOpen(state)

/** The viewer is setting something: a preview stops, and no question comes up. */
export const settingsOpen: Get<boolean> = state =>
  state.panel !== null || state.lineupEditor !== null || state.addingServer !== null

/** Something lies over the settings or profiles: they stay as they are, and take no focus. */
export const settingsCovered: Get<boolean> = state =>
  state.lineupEditor !== null ||
  state.channelBuild !== null ||
  questionOpen(state) ||
  recordingOpen(state) ||
  sheetOpen(state) ||
  state.addingServer !== null

/** The viewer is setting up a recording. What plays goes on under it. */
export const recordingOpen: Get<boolean> = state => state.recordingSheet !== null || state.storageSetup !== null

/** A question that has to be answered before anything else goes on. */
export const questionOpen: Get<boolean> = state => state.resumeOffer !== null || state.pinQuestion !== null

/** A sheet of the browse screen's own, or the way to another viewer. */
const sheetOpen: Get<boolean> = state =>
  state.categorySheet !== null || state.gameChoice !== null || state.profileSwitch !== null

const somethingOpen: Get<boolean> = state =>
  settingsOpen(state) || questionOpen(state) || recordingOpen(state) || sheetOpen(state)

/** Nothing is open or playing that a question of the app's own would disturb. */
const promptRoom: Get<boolean> = state => state.view !== null && !somethingOpen(state) && !browseHidden(state)

/** The app's own question that shows. A source that may not play matters more than a new version. */
export const prompt: Get<'login' | 'update' | null> = state => {
  if (!promptRoom(state)) return null
  if (state.loginRejected && !state.loginPromptDismissed) return 'login'
  return updateOffer(state) ? 'update' : null
}

/** Something over the picture has the keys, so that none of them steps to another channel. */
export const overlayOpen: Get<boolean> = state =>
  state.tracksOpen ||
  state.drawerOpen ||
  multiviewOpen(state) ||
  settingsOpen(state) ||
  questionOpen(state) ||
  recordingOpen(state) ||
  state.gameChoice !== null ||
  prompt(state) !== null

/** Something is drawn over the browse screen: it takes no focus. */
export const covered: Get<boolean> = state => browseHidden(state) || somethingOpen(state) || prompt(state) !== null
