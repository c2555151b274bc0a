import type { AppUpdate } from '../../device/client'
import type { Installer } from './installer'
import type { UpdateState, UpdateView } from './promptView'

/** Does what the prompt's first button says, and shows how far it has come. */
export function createUpdateRun(update: AppUpdate, installer: Installer, show: (state: UpdateState) => void) {
  // The device may take its time to say whether the app may install. A second press would start a second download, which
  // the installer refuses, and the refusal would stand over the first one.
  let running = false

  async function install(): Promise<void> {
    try {
      if (!(await installer.canInstall())) return show({ kind: 'permission', settingsOpened: null })
      show({ kind: 'downloading', share: 0 })
      await installer.install(update, share => show({ kind: 'downloading', share }))
      show({ kind: 'installer' })
    } catch {
      show({ kind: 'failed' })
    }
  }

  async function openSetting(): Promise<void> {
    const settingsOpened = await installer.openInstallSettings().then(
      () => true,
      () => false,
    )
    show({ kind: 'permission', settingsOpened })
  }

  return async function run(action: UpdateView['action']): Promise<void> {
    if (running || !action) return
    running = true
    await (action === 'update' ? install() : openSetting())
    running = false
  }
}
