// Where Back leads: from the topmost thing on the screen down to leaving the app. The first rule that fits and takes the
// press ends the walk.

import type { Root } from '../root'
import type { AppState } from '../state/appState'
import { failedFullScreen, loginPromptShown, playsFullScreen } from '../state/derived'

export const BACK_DEBOUNCE_MS = 150

type BackRule = [name: string, when: (state: AppState) => boolean, act: (root: Root) => boolean]

/** Answers false when the press should leave the app. */
export function handleBack(root: Root): boolean {
  for (const [, when, act] of BACK_RULES) {
    if (when(root.store.getState()) && act(root)) return true
  }
  const browse = root.handlers.browse
  if (!browse || root.store.getState().view === null) return false
  browse.back()
  return true
}

const isPlaying = (state: AppState) => state.playback.status === 'playing'
const isTrailer = (state: AppState) => state.playingItem?.descriptor.trailer === true

const BACK_RULES: readonly BackRule[] = [
  ['the login question', loginPromptShown, root => did(root.dismissLoginPrompt)],
  [
    'the question for another source',
    state => state.choosing && !state.gettingReady && state.leftSource !== null,
    root => did(root.keepSource),
  ],
  ['the track list', state => state.tracksOpen, root => root.handlers.tracksBack?.() === true || did(root.closeTracks)],
  ['the channels beside the picture', state => state.drawerOpen, root => did(root.closeDrawer)],
  ['a scrub under way', () => true, root => root.handlers.scrubber?.('back', false) === true],
  ['a seek under way', () => true, root => root.handlers.seekPeek?.('back', false) === true],
  ['a failure', failedFullScreen, root => did(root.player.leaveFailure)],
  [
    'the controls',
    state => playsFullScreen(state) && state.chromeShown && !isTrailer(state),
    root => did(() => root.store.setState({ chromeShown: false })),
  ],
  ['the full screen', playsFullScreen, root => did(root.player.closeFullScreen)],
  ['a page under the preview', state => state.inPreview, root => root.handlers.browse?.closeSubpage() === true],
  ['the preview, back to full screen', state => state.inPreview && isPlaying(state), root => did(root.player.expand)],
  ['a failed preview', state => state.inPreview, root => did(root.player.reset)],
]

function did(act: () => void): true {
  act()
  return true
}
