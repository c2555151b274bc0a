// Joins the real keyboard, and whoever drives the page, to the remote's keys.

import { tvFocus } from '../focus/engine'
import { appState } from './appState'
import { createRemoteKeys } from './keys'
import { emitKey, goBack } from './listeners'
import { createPresses } from './presses'
import { typing } from './typing'

const KEYBOARD: { [key: string]: string } = {
  ArrowUp: 'up',
  ArrowDown: 'down',
  ArrowLeft: 'left',
  ArrowRight: 'right',
  Enter: 'select',
  Escape: 'back',
  Backspace: 'back',
  BrowserBack: 'back',
  GoBack: 'back',
  ' ': 'playPause',
  PageUp: 'channelUp',
  PageDown: 'channelDown',
  ChannelUp: 'channelUp',
  ChannelDown: 'channelDown',
  m: 'menu',
  M: 'menu',
  ContextMenu: 'menu',
  MediaPlayPause: 'playPause',
  MediaPlay: 'play',
  MediaPause: 'pause',
  MediaRewind: 'rewind',
  MediaFastForward: 'fastForward',
  MediaStop: 'stop',
}

const after = (ms: number, step: () => void) => {
  const timer = setTimeout(step, ms)
  return () => clearTimeout(timer)
}

export const remoteKeys = createRemoteKeys({
  emit: emitKey,
  move: tvFocus.move,
  press: createPresses(tvFocus.focused, { after }),
  back: goBack,
  after,
})

/** Listens to the keyboard of the whole page. */
export function connectKeyboard(): void {
  // Before the page's own handlers: react-native-web would press a button too.
  addEventListener('keydown', keyDown, { capture: true })
  addEventListener('keyup', event => remoteKeys.up(remoteKeyOf(event) ?? ''), { capture: true })
  addEventListener('blur', () => remoteKeys.letGo())
  appState.onChange(() => remoteKeys.letGo())
  // Enter submits in the input's own handler, which runs before this one.
  addEventListener('keydown', event => event.key === 'Enter' && typing.hide())
  // A click or Tab would give an input the keyboard without the remote's focus.
  addEventListener('mousedown', event => event.preventDefault(), { capture: true })
}

function keyDown(event: KeyboardEvent) {
  if (event.key === 'Tab') event.preventDefault()
  if (typing.isOpen()) {
    if (event.key !== 'Escape') return
    event.preventDefault()
    event.stopPropagation()
    typing.hide()
    return
  }
  const key = remoteKeyOf(event)
  if (!key || appState.current() !== 'active') return
  event.preventDefault()
  event.stopPropagation()
  if (!event.repeat) remoteKeys.down(key)
}

function remoteKeyOf(event: KeyboardEvent): string | undefined {
  // Reloading the page and the browser's own tools stay within reach.
  if (event.ctrlKey || event.metaKey || event.altKey) return undefined
  return /^[0-9]$/.test(event.key) ? event.key : KEYBOARD[event.key]
}
