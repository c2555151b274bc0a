import type { AppUpdate } from '../../device/client'
import type { Installer } from './installer'
import type { UpdateState, UpdateView } from './promptView'

/** Does what the prompt's first button says, and shows how far it has come. */
export function createUpdateRun(installer: Installer, show: (state: UpdateState) => void) {
  // The device may take its time to say whether the app may install. A second press would start a second download, which
  // the installer refuses, and the refusal would stand over the first one.
  let running = false

  async function install(update: AppUpdate): Promise<void> {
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

  /** `update` is the offer of this moment: a package published anew under the same version has another digest. */
  return async function run(action: UpdateView['action'], update: AppUpdate): Promise<void> {
    if (running || !action) return
    running = true
    await (action === 'update' ? install(update) : openSetting())
    running = false
  }
}
