import type { Bootstrap } from '../../device/client'
import { type HeldCode, NO_CODE } from '../../device/codeStates'

export type DeviceState = {
  bootstrap: Bootstrap | null
  /** Set once the server knows this TV as paired. */
  knownDeviceId: string | null
  /** The code to type on the site; `expiresAt` is on the TV's own clock. */
  pairing: { code: string; expiresAt: number } | null
  /** The first moments after a fresh pairing, told on a screen of their own. */
  connected: boolean
  /** The one line that first-run screens show. */
  notice: string | null
  /** The codes that tie this TV to an account, and the TV that the viewer asked to move. */
  linkCode: HeldCode
  claimCode: HeldCode
  claimAskedFor: string | null
  /** The device can install updates of the app. */
  updatesItself: boolean
  /** The version that the viewer put off last. */
  declinedUpdate: number | null
}

export const FIRST_DEVICE: DeviceState = {
  bootstrap: null,
  knownDeviceId: null,
  pairing: null,
  connected: false,
  notice: null,
  linkCode: NO_CODE,
  claimCode: NO_CODE,
  claimAskedFor: null,
  updatesItself: false,
  declinedUpdate: null,
}
