import { NativeEventEmitter, type NativeModule } from 'react-native'
import type { AppUpdate } from '../../device/client'
import { type AppUpdateModule, nativeModules } from '../../platform/native'
import { isRecord } from '../../platform/stores/shapes'

export type Installer = {
  canInstall(): Promise<boolean>
  /** Rejects where the device has no such setting to open. */
  openInstallSettings(): Promise<void>
  /** Resolves once the system's installer has the package. `onProgress` gets the part that has arrived, from 0 to 1. */
  install(update: AppUpdate, onProgress: (share: number) => void): Promise<void>
}

/** Null where the app can't update itself. */
export function createNativeInstaller(module: AppUpdateModule | undefined = nativeModules.AppUpdateModule) {
  if (!module) return null
  const events = new NativeEventEmitter(module as unknown as NativeModule)
  return {
    canInstall: () => module.canInstall(),
    openInstallSettings: () => module.openInstallSettings(),
    async install({ url, sha256 }, onProgress) {
      const subscription = events.addListener('AppUpdateProgress', event => {
        const share = shareOf(event)
        if (share !== null) onProgress(share)
      })
      try {
        await module.install(url, sha256)
      } finally {
        subscription.remove()
      }
    },
  } satisfies Installer
}

/** Null while the size isn't known. A server may send more than it announced. */
export function shareOf(event: unknown): number | null {
  if (!isRecord(event)) return null
  const { received, total } = event
  if (typeof received !== 'number' || typeof total !== 'number' || !(total > 0)) return null
  return Math.min(1, received / total)
}
