// The controls as they leave the television: sealed, so that the control plane keeps them without reading them.

import { gcm } from '@noble/ciphers/aes.js'
import { utf8ToBytes } from '@noble/hashes/utils.js'
import { base64 } from '@scure/base'
import { utf8Text } from '../../platform/utf8'
import { type Controls, readControls } from './record'

const NONCE_BYTES = 12
const TAG_BYTES = 16

/** `nonce` must be fresh and random for every seal: used twice, it would give the key away. */
export function sealControls({ v, locks, hides }: Controls, key: Uint8Array, nonce: Uint8Array): string {
  const sealed = gcm(key, nonce).encrypt(utf8ToBytes(JSON.stringify({ v, locks, hides })))
  const bytes = new Uint8Array(NONCE_BYTES + sealed.length)
  bytes.set(nonce)
  bytes.set(sealed, NONCE_BYTES)
  return base64.encode(bytes)
}

/** null for whatever another key sealed, or that arrived damaged. */
export function openControls(text: string, key: Uint8Array): Controls | null {
  try {
    const bytes = base64.decode(text)
    if (bytes.length < NONCE_BYTES + TAG_BYTES) return null
    const plain = utf8Text(gcm(key, bytes.subarray(0, NONCE_BYTES)).decrypt(bytes.subarray(NONCE_BYTES)))
    return plain === undefined ? null : readControls(JSON.parse(plain))
  } catch {
    return null
  }
}
