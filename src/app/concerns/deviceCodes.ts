// The two codes that tie this TV to an account: one links its secret, the other moves a provider's TV over.

import type { DeviceClient } from '../../device/client'
import type { Clock } from '../ports'
import type { AppStore } from '../state/appState'
import { claimFacts, secretLinked } from '../state/derived/device'
import { settingsOpen } from '../state/derived/screen'
import { NOTHING, step } from '../step'
import { createDeviceCode } from './deviceCode'

type Ports = {
  store: AppStore
  clock: Clock
  deviceClient: Pick<DeviceClient, 'requestSecretCode' | 'requestClaimCode'>
}

export function createDeviceCodes({ store, clock, deviceClient }: Ports) {
  const link = createDeviceCode({
    clock,
    request: id => deviceClient.requestSecretCode(id),
    onChange: linkCode => store.setState({ linkCode }),
  })
  const claim = createDeviceCode({
    clock,
    request: id => deviceClient.requestClaimCode(id),
    onChange: claimCode => store.setState({ claimCode }),
  })
  return {
    /** Asks for the codes that are needed while the settings are open, and lets the others be. */
    follow(): void {
      const state = store.getState()
      const { knownDeviceId: deviceId } = state
      const { asked, offered, claimed } = claimFacts(state)
      const open = settingsOpen(state)
      if (!open && state.claimAskedFor !== null) store.setState({ claimAskedFor: null })
      // That it is done is told once, where it was asked for.
      if (!open && claimed && state.claimCode.issued) claim.drop()
      link.follow({ deviceId, wanted: !secretLinked(state), open })
      claim.follow({ deviceId, wanted: asked && offered && !claimed, open })
    },

    /** The viewer wants this TV on the household's own account. */
    move(): void {
      claim.retry()
      store.setState({ claimAskedFor: store.getState().knownDeviceId })
    },

    wake(): void {
      link.wake()
      claim.wake()
    },

    stop(): void {
      link.stop()
      claim.stop()
    },
  }
}

export const FOLLOW_DEVICE_CODES = step(
  'ask for the codes that the settings show',
  state => [state.knownDeviceId, state.bootstrap, settingsOpen(state), state.claimAskedFor],
  ({ deviceCodes }) => deviceCodes.follow(),
)

export const KEEP_DEVICE_CODES = step(
  'replace codes that ran out while the TV slept, and ask for none at the end',
  NOTHING,
  ({ services: { life }, deviceCodes }) => {
    const stopListening = life.onChange(state => state === 'active' && deviceCodes.wake())
    return () => {
      stopListening()
      deviceCodes.stop()
    }
  },
)
