import type { AppUpdate, Bootstrap } from '../../device/client'

/** The update to offer, unless the viewer has put off this very version. The server knows which one is installed. */
export function offeredUpdate(bootstrap: Bootstrap | null, declinedVersion: number | null): AppUpdate | null {
  if (bootstrap?.status !== 'active' || !bootstrap.appUpdate) return null
  return bootstrap.appUpdate.versionCode === declinedVersion ? null : bootstrap.appUpdate
}
