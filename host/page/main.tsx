/*
 * Brings up the page: it prepares the stage and the input, gets the settings with the service's
 * token, and hands the root element to the app. A page left as closed stops before anything is
 * fetched and waits for a key. The settings are in the global before a screen is imported, because
 * `native/index.ts` reads them while it loads.
 */
import type { PageSettings } from '../service/pages'
import { loadFonts } from './fonts'
import { installNetwork, serviceToken } from './net'
import { keepKey } from './net/key'
import { connectDriver } from './remote/driver'
import { CLOSED } from './remote/leaveApp'
import { onKey } from './remote/listeners'
import { connectKeyboard } from './remote/remote'
import { fitStage } from './stage'

declare global {
  /** The app reads the build's as `process.env`. */
  var kavriSettings: PageSettings
}

// The gallery and the focus test load on their own pages only.
const screens: { [path: string]: () => Promise<unknown> } = {
  '/gallery': () => import('./gallery/gallery'),
  '/focus-test': () => import('./gallery/focusTest'),
}

async function start() {
  const [stage, root] = [document.getElementById('stage'), document.getElementById('root')]
  if (!stage || !root) return
  fitStage(stage)
  connectKeyboard()
  connectDriver(stage)
  if (location.hash === CLOSED) return showClosed(root)
  const settings = await fetch(`/settings?token=${serviceToken}`)
  if (!settings.ok) return say(root, 'Please open the television with the whole address that “npm start” shows.')
  keepKey()
  globalThis.kavriSettings = await settings.json()
  installNetwork()
  // A path without a screen of its own gets the app. `runApplication` below can find 'Player' only
  // once a loaded module has registered it.
  await Promise.all([loadFonts(), (screens[location.pathname] ?? (() => import('../../src/app/index')))()])
  const { AppRegistry } = await import('react-native')
  AppRegistry.runApplication('Player', { rootTag: root })
}

/** Where the television was left. It starts again as from the home screen: from nothing. */
function showClosed(root: HTMLElement) {
  say(root, 'Kavri is closed. Press OK to start it again.')
  onKey(({ eventType, eventKeyAction }) => {
    if (eventType !== 'select' || eventKeyAction === 0) return
    // A reload keeps the hash, so with `CLOSED` still in the address this page would come back.
    history.replaceState(null, '', location.pathname + location.search)
    location.reload()
  })
}

function say(root: HTMLElement, line: string) {
  root.style.cssText = 'place-content:center;text-align:center;color:#f4efe6;font:28px Figtree,system-ui,sans-serif'
  root.textContent = line
}

start()
