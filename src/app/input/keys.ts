// What the root does with the remote's keys, before any screen acts on them. The first rule that fits and takes the key
// ends the walk.

import { isBackKey, pressEnded, type TVKeyEvent } from '../../ui/glass/keyEvents'
import type { Root } from '../root'
import type { AppState } from '../state/appState'
import {
  drawerAllowed,
  overlayOpen,
  playsFullScreen,
  questionOpen,
  recordingOpen,
  settingsOpen,
} from '../state/derived/screen'

/** `long` is true as a hold begins; its release comes as a press of the same name. */
type Press = { key: string; long: boolean }

type KeyRule = [
  name: string,
  when: (state: AppState, press: Press) => boolean,
  /** Answers whether the key was used. */
  act: (root: Root, press: Press) => boolean,
]

const SURF: Record<string, 1 | -1 | undefined> = { channelUp: 1, pageUp: 1, channelDown: -1, pageDown: -1 }
const WAKE_KEYS = ['up', 'down', 'left', 'right', 'playPause']

export function handleKey(root: Root, event: TVKeyEvent): void {
  const { eventType: key } = event
  // A hold is acted on while the key is still down; everything else when the press ends.
  const long = !pressEnded(event) && (key === 'longLeft' || key === 'longRight')
  if (isBackKey(event) || !(long || pressEnded(event))) return
  const press = { key, long }
  for (const [, when, act] of KEY_RULES) {
    if (when(root.store.getState(), press) && act(root, press)) return
  }
}

/** The picture fills the screen, and nothing but the drawer lies over it. */
const watching = (state: AppState) =>
  playsFullScreen(state) &&
  !state.tracksOpen &&
  !settingsOpen(state) &&
  !recordingOpen(state) &&
  !questionOpen(state) &&
  state.playFailure === null

const KEY_RULES: readonly KeyRule[] = [
  [
    'stop',
    (state, { key }) => key === 'stop' && (state.inPreview || playsFullScreen(state)),
    root => {
      root.player.stop()
      return true
    },
  ],
  [
    'step to another channel',
    (state, { key }) => SURF[key] !== undefined && !state.inPreview && !overlayOpen(state),
    (root, { key }) => hidingChrome(root, root.surfing.step(SURF[key] ?? 1)),
  ],
  [
    'step to another of My Channels',
    (state, { key }) =>
      (key === 'up' || key === 'down') && !state.chromeShown && !state.inPreview && !overlayOpen(state),
    (root, { key }) => root.surfing.stepTuned(key === 'up' ? -1 : 1),
  ],
  [
    'the drawer has the keys',
    state => watching(state) && state.drawerOpen,
    (root, { key }) => {
      if (key === 'left') root.chrome.closeDrawer()
      return true
    },
  ],
  ['the timeline', watching, (root, { key, long }) => root.handlers.scrubber?.(key, long) === true],
  [
    'seek without the controls',
    (state, { key }) => watching(state) && (!state.chromeShown || key === 'fastForward' || key === 'rewind'),
    (root, { key, long }) => hidingChrome(root, root.handlers.seekPeek?.(key, long) === true),
  ],
  [
    'back to the previous channel',
    (state, { key }) => watching(state) && key === 'left' && !state.chromeShown,
    root => root.surfing.previous(),
  ],
  [
    'open the channels',
    (state, { key }) => key === 'right' && !state.chromeShown && drawerAllowed(state),
    root => {
      root.chrome.openDrawer()
      return true
    },
  ],
  [
    'pause or go on',
    (state, { key }) => watching(state) && key === 'playPause',
    root => {
      root.chrome.playOrPause()
      // The controls show too.
      return false
    },
  ],
  [
    'show the controls',
    (state, { key }) => watching(state) && WAKE_KEYS.includes(key),
    root => {
      root.chrome.wake()
      return true
    },
  ],
]

function hidingChrome(root: Root, handled: boolean): boolean {
  if (handled && root.store.getState().chromeShown) root.chrome.hide()
  return handled
}
