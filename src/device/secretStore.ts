// The secret by which the control plane knows this TV: drawn once, kept for good, shown to nobody.

import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js'

export type DeviceSecretStore = {
  secret(): Promise<string>
  /** What the server keeps in place of the secret. */
  secretHash(): Promise<string>
}

export type DeviceSecretPorts = {
  store: { read(): Promise<string | null>; write(text: string): Promise<void> }
  /** 32 bytes of the secure random source, as hex. */
  random(): Promise<string>
}

export function createDeviceSecretStore({ store, random }: DeviceSecretPorts): DeviceSecretStore {
  // Shared by all callers: two loads at once would draw two secrets, and the server would know only one of them.
  let loading: Promise<string> | undefined

  async function load(): Promise<string> {
    const kept = storedSecret(await store.read())
    if (kept) return kept
    const drawn = await random()
    if (!isSecret(drawn)) throw new Error('The secure random was not 32 bytes.')
    await store.write(JSON.stringify(drawn))
    return drawn
  }

  function secret(): Promise<string> {
    loading ??= load().catch(error => {
      loading = undefined
      throw error
    })
    return loading
  }

  return {
    secret,
    async secretHash() {
      return sha256Hex(await secret())
    },
  }
}

export function sha256Hex(text: string): string {
  return bytesToHex(sha256(utf8ToBytes(text)))
}

function storedSecret(text: string | null): string | undefined {
  if (!text) return undefined
  try {
    const value: unknown = JSON.parse(text)
    return isSecret(value) ? value : undefined
  } catch {
    return undefined
  }
}

function isSecret(value: unknown): value is string {
  return typeof value === 'string' && /^[0-9a-f]{64}$/.test(value)
}
