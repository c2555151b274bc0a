// Proves to a server that we know the password without sending it (NTLM, version 2).

import { createHmac, randomBytes } from 'node:crypto'
import jsMd4 from 'js-md4'
import { type Field, pack, wide } from './wire'

export type SmbLogin = { username: string; password: string }

// Its types name an export that its file doesn't have: the function is all there is.
const md4 = jsMd4 as unknown as typeof jsMd4.md4

const MARK = Buffer.from('NTLMSSP\0')
// Texts in two bytes a letter, signed messages, the newer proof, and the server's names in its challenge.
const ABILITIES = 0x208a0215

export const greeting = (): Buffer => pack(MARK, [4, 1], [4, ABILITIES], Buffer.alloc(16))

/** The answer to a server's challenge, and the key that signs all that follows. */
export function proof(challenge: Buffer, { username, password }: SmbLogin): { message: Buffer; key: Buffer } {
  const namesAt = challenge.readUInt32LE(44)
  const names = challenge.subarray(namesAt, namesAt + challenge.readUInt16LE(40))
  const [, domain = '', user = username] = /^(.*?)\\(.*)$/.exec(username) ?? []
  const secret = hmacMd5(Buffer.from(md4.arrayBuffer(wide(password))), wide(user.toUpperCase() + domain))
  const salted = pack([4, 0x101], [4, 0], serverTime(names), randomBytes(8), [4, 0], names, [4, 0])
  const seal = hmacMd5(secret, challenge.subarray(24, 32), salted)

  const parts = [Buffer.alloc(24), pack(seal, salted), wide(domain), wide(user), wide('KAVRI'), Buffer.alloc(0)]
  let at = MARK.length + 4 + parts.length * 8 + 4
  const places = parts.map(({ length }) => {
    const place = pack([2, length], [2, length], [4, at])
    at += length
    return place
  })
  const message: Field[] = [MARK, [4, 3], ...places, [4, ABILITIES], ...parts]
  return { message: pack(...message), key: hmacMd5(secret, seal) }
}

// Televisions' clocks may be wrong, and servers refuse a proof that is too old. Most tell their own time.
function serverTime(names: Buffer): Buffer {
  for (let at = 0; at + 4 <= names.length; at += 4 + names.readUInt16LE(at + 2)) {
    const sort = names.readUInt16LE(at)
    if (sort === 7) return names.subarray(at + 4, at + 12)
    if (sort === 0) break
  }
  const SINCE_1601_MS = 11_644_473_600_000n
  return pack([8, (BigInt(Date.now()) + SINCE_1601_MS) * 10_000n])
}

const hmacMd5 = (key: Buffer, ...parts: Buffer[]): Buffer =>
  createHmac('md5', key).update(Buffer.concat(parts)).digest()
