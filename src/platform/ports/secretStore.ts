// The secure store: one small text a key, and secure random bytes.

import { nativeModules } from '../native'
import type { TextPort } from '../stores/ports'

const MISSING = 'SecretStoreModule is not linked'
const RANDOM_BYTES = 32

export function createNativeSecretStore(key: string): TextPort {
  const native = nativeModules.SecretStoreModule
  if (!native) throw new Error(MISSING)
  return { read: () => native.read(key), write: text => native.write(key, text) }
}

/** 64 lower-case hex digits. */
export async function nativeRandomHex(): Promise<string> {
  const native = nativeModules.SecretStoreModule
  if (!native) throw new Error(MISSING)
  return native.randomHex(RANDOM_BYTES)
}
