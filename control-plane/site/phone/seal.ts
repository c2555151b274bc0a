// Seals a login for the television whose code was scanned. Nobody on the way can read it, this server included.

import type { RelayLogin } from '../../../src/media/relay/envelope'
import {
  base64url,
  ENVELOPE_VERSION,
  fromBase64url,
  NONCE_BYTES,
  relayCipher,
  relayKey,
  relayPublicKey,
  relaySharedSecret,
} from '../../../src/media/relay/envelope'

export type Scanned = { relayId: string; tvPublicKey: Uint8Array }

/** What stands after the "#" of the scanned address. Browsers keep that part to themselves. */
export function readFragment(fragment: string): Scanned | undefined {
  const [, relayId = '', key = ''] = /^#([\w-]{16,64})\.([\w-]{43})$/.exec(fragment) ?? []
  const tvPublicKey = fromBase64url(key)
  return relayId && tvPublicKey ? { relayId, tvPublicKey } : undefined
}

export function sealLogin({ relayId, tvPublicKey }: Scanned, login: RelayLogin, random: (bytes: number) => Uint8Array) {
  const secretKey = random(32)
  const publicKey = relayPublicKey(secretKey)
  const nonce = random(NONCE_BYTES)
  const key = relayKey(relaySharedSecret(secretKey, tvPublicKey), publicKey, tvPublicKey)
  const sealed = relayCipher(key, nonce, relayId).encrypt(new TextEncoder().encode(JSON.stringify(login)))
  return base64url(new Uint8Array([ENVELOPE_VERSION, ...publicKey, ...nonce, ...sealed]))
}
