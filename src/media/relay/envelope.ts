// How a phone seals a login for one television, so that the control plane passes it on without reading it. The phone's
// page uses the same key schedule.

import { xchacha20poly1305 } from '@noble/ciphers/chacha.js'
import { hkdf } from '@noble/hashes/hkdf.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { concatBytes, utf8ToBytes } from '@noble/hashes/utils.js'
import { base64urlnopad } from '@scure/base'
import nacl from 'tweetnacl'
import { recordOf } from '../../platform/read'
import { utf8Text } from '../../platform/utf8'
import { MediaServerError } from '../errors'
import type { ServerLogin } from '../records'

const LABEL = 'kavri-media-relay/v1'
export const ENVELOPE_VERSION = 1
const KEY_BYTES = 32
export const NONCE_BYTES = 24
const TAG_BYTES = 16

export type RelayLogin = Omit<ServerLogin, 'name'>

// The curve on plain numbers: with big integers the TV's engine takes ten times as long, and the remote hangs meanwhile.
export const relayPublicKey = (secretKey: Uint8Array): Uint8Array => nacl.scalarMult.base(secretKey)

export const relaySharedSecret = (secretKey: Uint8Array, publicKey: Uint8Array): Uint8Array =>
  nacl.scalarMult(secretKey, publicKey)

/** The key of one envelope. It depends on both public keys, so that neither side can be swapped unnoticed. */
export function relayKey(shared: Uint8Array, senderPublicKey: Uint8Array, tvPublicKey: Uint8Array): Uint8Array {
  return hkdf(sha256, shared, concatBytes(senderPublicKey, tvPublicKey), utf8ToBytes(LABEL), KEY_BYTES)
}

/** The relay's id is sealed in, which ties an envelope to the place it was made for. */
export const relayCipher = (key: Uint8Array, nonce: Uint8Array, relayId: string) =>
  xchacha20poly1305(key, nonce, utf8ToBytes(relayId))

export function openRelayLogin(secretKey: Uint8Array, relayId: string, text: string): RelayLogin {
  const login = readLogin(openedText(secretKey, relayId, text))
  if (!login) throw new MediaServerError('unavailable', 'handoff-unreadable')
  return login
}

function openedText(secretKey: Uint8Array, relayId: string, text: string): string | undefined {
  const envelope = fromBase64url(text)
  const noncesAt = 1 + KEY_BYTES
  const sealedAt = noncesAt + NONCE_BYTES
  if (!envelope || envelope.length < sealedAt + TAG_BYTES || envelope[0] !== ENVELOPE_VERSION) return undefined
  const sender = envelope.slice(1, noncesAt)
  try {
    const key = relayKey(relaySharedSecret(secretKey, sender), sender, relayPublicKey(secretKey))
    return utf8Text(relayCipher(key, envelope.slice(noncesAt, sealedAt), relayId).decrypt(envelope.slice(sealedAt)))
  } catch {
    return undefined
  }
}

function readLogin(text: string | undefined): RelayLogin | undefined {
  const { provider, baseUrl, username, password } = recordOf(parsed(text))
  const isKnown = provider === 'jellyfin' || provider === 'emby'
  if (!isKnown || typeof baseUrl !== 'string' || typeof password !== 'string') return undefined
  return typeof username === 'string' && username.trim() ? { provider, baseUrl, username, password } : undefined
}

function parsed(text: string | undefined): unknown {
  try {
    return text === undefined ? undefined : JSON.parse(text)
  } catch {
    return undefined
  }
}

export const base64url = (bytes: Uint8Array): string => base64urlnopad.encode(bytes)

const ALPHABET = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_'

/** Bits left over at the end are ignored, whatever they are: not every encoder clears them. */
export function fromBase64url(text: string): Uint8Array | undefined {
  if (text.length % 4 === 1 || !/^[\w-]*$/.test(text)) return undefined
  const bytes = new Uint8Array(Math.floor((text.length * 3) / 4))
  let bits = 0
  let count = 0
  let at = 0
  for (const character of text) {
    bits = ((bits << 6) | ALPHABET.indexOf(character)) & 0xffff
    count += 6
    if (count < 8) continue
    count -= 8
    bytes[at++] = bits >> count
  }
  return bytes
}
