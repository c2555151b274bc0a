// Where Back leads: from the topmost thing on the screen down to leaving the app. The first rule that fits and takes the
// press ends the walk.

import type { Clock } from '../ports'
import type { Root } from '../root'
import type { AppState } from '../state/appState'
import { failedFullScreen, looksUpFullScreen, multiviewOpen, playsFullScreen, prompt } from '../state/derived/screen'

/**
 * A press 100 ms after the last accepted one is taken for its echo; one after 150 ms or more acts
 * again.
 */
const BACK_DEBOUNCE_MS = 150

/**
 * The walk ignores the name, which only tells the reader what is meant. A rule whose act answers
 * false leaves the press to the rules after it.
 */
type BackRule = [name: string, when: (state: AppState) => boolean, act: (root: Root) => boolean]

/** What the remote's Back does. Answers false when the press should leave the app. */
export function createBackPress(clock: Pick<Clock, 'elapsed'>) {
  // The first press is infinitely far from this, so it acts even when the clock starts at zero.
  let last = Number.NEGATIVE_INFINITY
  return (root: Root): boolean => {
    // One press of a worn remote often arrives twice.
    const now = clock.elapsed()
    // Answering true counts the press as handled, so an echo can't leave the app. It doesn't move
    // last either: of presses at 0, 100 and 200 ms, the first and the third act.
    if (now - last < BACK_DEBOUNCE_MS) return true
    last = now
    return handleBack(root)
  }
}

/**
 * Walks the rules from the top and hands what none of them takes to browse. It answers false only
 * without a browse handler or without a view.
 */
function handleBack(root: Root): boolean {
  for (const [, when, act] of BACK_RULES) {
    // The state is read anew for each rule, since an act that declined the press may still have
    // changed it.
    if (when(root.store.getState()) && act(root)) return true
  }
  const browse = root.handlers.browse
  if (!browse || root.store.getState().view === null) return false
  browse.back()
  return true
}

const isPlaying = (state: AppState) => state.playback.status === 'playing'
const isTrailer = (state: AppState) => state.playingItem?.descriptor.trailer === true

/**
 * The order decides. A layer with steps of its own gets the press through layerBacks before its
 * sheet is closed. Rules that fit at all times rely on act to decline. With the controls shown
 * over a film, one Back hides them and the next closes the full screen; a trailer skips the first
 * step. In a preview, a subpage closes first, then a playing picture expands, and anything else is
 * left as a failure.
 */
const BACK_RULES: readonly BackRule[] = [
  ['the entry of a setup code', () => true, root => root.layerBacks.press('setup-code')],
  ['the change to another viewer', state => state.profileSwitch !== null, () => true],
  ['the question for a PIN', state => state.pinQuestion !== null, root => did(root.pins.close)],
  [
    'the choice of a folder for recordings',
    state => state.storageSetup !== null,
    root => root.layerBacks.press('storage') || did(root.recording.closeStorage),
  ],
  [
    'a recording being set up',
    state => state.recordingSheet !== null,
    root => root.layerBacks.press('recording') || did(root.recording.closeSheet),
  ],
  ['the sheets about categories', state => state.categorySheet !== null, root => did(root.controls.closeSheet)],
  ['the login question', state => prompt(state) === 'login', root => did(root.loginQuestion.dismiss)],
  ['the offered update', state => prompt(state) === 'update', root => did(root.updates.later)],
  ['the channels of a game', state => state.gameChoice !== null, root => did(root.games.close)],
  ['the question where to resume', state => state.resumeOffer !== null, root => did(root.player.closeResume)],
  ['the channels being built', state => state.channelBuild !== null, root => did(root.channels.closeBuild)],
  [
    'the lineup editor',
    state => state.lineupEditor !== null,
    root => root.layerBacks.press('lineup') || did(root.channels.closeEditor),
  ],
  [
    'the media server being added',
    state => state.addingServer !== null,
    root => root.layerBacks.press('add-server') || did(root.mediaSetup.close),
  ],
  [
    'settings or profiles',
    state => state.panel !== null,
    root => root.layerBacks.press('panel') || did(root.panel.close),
  ],
  ['several channels at once', multiviewOpen, root => root.layerBacks.press('multiview')],
  [
    'the track list',
    state => state.tracksOpen,
    root => root.layerBacks.press('tracks') || did(root.chrome.closeTracks),
  ],
  ['the channels beside the picture', state => state.drawerOpen, root => did(root.chrome.closeDrawer)],
  ['a scrub under way', () => true, root => root.handlers.scrubber?.('back', false) === true],
  ['a seek under way', () => true, root => root.handlers.seekPeek?.('back', false) === true],
  [
    'a failure, or a title being looked up',
    state => failedFullScreen(state) || looksUpFullScreen(state),
    root => did(root.player.leaveFailure),
  ],
  [
    'the controls',
    state => playsFullScreen(state) && state.chromeShown && !isTrailer(state),
    root => did(root.chrome.hide),
  ],
  // Found later, it would begin wherever the viewer is by then.
  ['the search for a title to play', () => true, root => root.player.endSearch()],
  ['the full screen', playsFullScreen, root => did(root.player.closeFullScreen)],
  ['a page under the preview', state => state.inPreview, root => root.handlers.browse?.closeSubpage() === true],
  ['the preview, back to full screen', state => state.inPreview && isPlaying(state), root => did(root.player.expand)],
  ['a failed preview', state => state.inPreview, root => did(root.player.leaveFailure)],
]

/**
 * Lets an act without an answer count as having taken the press. The methods arrive here detached
 * from their objects, so they must not rely on this.
 */
function did(act: () => void): true {
  act()
  return true
}
