// What is installed, as the device's host knows it.

import type { InstalledApp } from '../../device/client'
import { type AppVersionModule, type InstalledConstants, nativeModules } from '../../platform/native'

/** The app came as a package, without a store that would update it. */
const SIDELOAD_APP = 'android-sideload'

/** What the control plane needs to know to offer an update; nothing where a store has that job. */
export function installedApp(module: AppVersionModule | undefined = nativeModules.AppUpdateModule) {
  const { channel, versionCode } = constantsOf(module)
  if (channel !== SIDELOAD_APP || typeof versionCode !== 'number') return undefined
  return { app: SIDELOAD_APP, version: versionCode } satisfies InstalledApp
}

export function installedVersionName(
  module: AppVersionModule | undefined = nativeModules.AppUpdateModule ?? nativeModules.AppVersionModule,
): string | null {
  const { versionName } = constantsOf(module)
  return typeof versionName === 'string' ? versionName : null
}

function constantsOf(module: AppVersionModule | undefined): InstalledConstants {
  return module?.getConstants?.() ?? module ?? {}
}
