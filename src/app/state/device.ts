import type { Bootstrap } from '../../device/client'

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
}

export const FIRST_DEVICE: DeviceState = {
  bootstrap: null,
  knownDeviceId: null,
  pairing: null,
  connected: false,
  notice: null,
}
