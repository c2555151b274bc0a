// The update that the control plane offers, and the one that the viewer put off.

import type { InstalledApp } from '../../device/client'
import type { TextPort } from '../../platform/stores/ports'
import type { AppStore } from '../state/appState'
import { updateOffer } from '../state/derived/device'
import { NOTHING, step } from '../step'

type Ports = { store: AppStore; installed?: InstalledApp; secret(key: string): TextPort }

export function createUpdates({ store, installed, secret }: Ports) {
  const declined = installed && secret('app-update-later')
  return {
    async readDeclined(): Promise<void> {
      const text = await declined?.read().catch(() => null)
      if (text) store.setState({ declinedUpdate: Number(text) })
    },

    /** Not this version, then. The next one is offered again. */
    later(): void {
      const update = updateOffer(store.getState())
      if (!update) return
      store.setState({ declinedUpdate: update.versionCode })
      declined?.write(String(update.versionCode)).catch(() => {})
    },
  }
}

export const READ_DECLINED_UPDATE = step(
  'read which update was put off',
  NOTHING,
  ({ updates }) => void updates.readDeclined(),
)
