/*
 * Opens a device session at a running server, pairs it by setup code or through the pairing form,
 * and returns the id and secret as async getters.
 */
import { createDeviceClient } from '../src/device/client'
import { sha256Hex } from '../src/device/secretStore'

/** A television of the household, or of the provider whose setup code it typed. */
export async function pairedDevice(address: string, secret = 'a'.repeat(64), setupCode?: string) {
  const secrets = { secret: async () => secret, secretHash: async () => sha256Hex(secret) }
  const client = createDeviceClient(address, { secrets })
  const { deviceId, code } = await client.createSession()
  if (setupCode) await client.redeemSetupCode(deviceId, setupCode)
  else {
    // The form's token has to be read from the page first, because the pairing request sends it
    // back.
    const token = /name="token" value="(\w+)"/.exec(await (await fetch(address)).text())?.[1] ?? ''
    await fetch(`${address}/pair/${code}`, { method: 'POST', body: new URLSearchParams({ token, plays: 'demo' }) })
  }
  return { deviceId: async () => deviceId, deviceSecret: secrets.secret }
}
