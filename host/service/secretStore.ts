// Logins, the device's secret and settings: in files that only this user may read, and sealed, so that a copied file or
// a backup without the key beside it tells nothing.

import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'
import { readFile, rename } from 'node:fs/promises'
import { join } from 'node:path'
import { createTurns, fileOf, openFolder, replaceFile, unlessMissing } from './keyed'

const CIPHER = 'aes-256-gcm'
const KEY_BYTES = 32
const NONCE_BYTES = 12
const TAG_BYTES = 16
const MOST_RANDOM_BYTES = 1024

export async function openSecretStore(folder: string) {
  await openFolder(folder)
  const sealingKey = await openSealingKey(join(folder, 'sealing-key'))
  const inTurn = createTurns()

  return {
    read: (key: string): Promise<string | null> =>
      inTurn(key, async () => {
        const path = fileOf(folder, key)
        const sealed = await unlessMissing(readFile(path))
        if (!sealed) return null
        try {
          return unseal(sealed, key)
        } catch {
          // It will never open again. Failing for good would cost the household all that it sets under this key later.
          await setAside(path)
          return null
        }
      }),
    write: (key: string, text: string): Promise<void> =>
      inTurn(key, () => replaceFile(fileOf(folder, key), seal(text, key))),
    async randomHex(bytes: number): Promise<string> {
      if (!Number.isInteger(bytes) || bytes < 1 || bytes > MOST_RANDOM_BYTES) throw new Error('Not a number of bytes.')
      return randomBytes(bytes).toString('hex')
    },
  }

  // The key's name is sealed in as well: a file renamed to another key's name does not open.
  function seal(text: string, name: string): Buffer {
    const nonce = randomBytes(NONCE_BYTES)
    const cipher = createCipheriv(CIPHER, sealingKey, nonce).setAAD(Buffer.from(name))
    const body = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()])
    return Buffer.concat([nonce, cipher.getAuthTag(), body])
  }

  function unseal(sealed: Buffer, name: string): string {
    const nonce = sealed.subarray(0, NONCE_BYTES)
    const tag = sealed.subarray(NONCE_BYTES, NONCE_BYTES + TAG_BYTES)
    const opener = createDecipheriv(CIPHER, sealingKey, nonce, { authTagLength: TAG_BYTES })
    opener.setAAD(Buffer.from(name)).setAuthTag(tag)
    return opener.update(sealed.subarray(NONCE_BYTES + TAG_BYTES), undefined, 'utf8') + opener.final('utf8')
  }
}

async function openSealingKey(path: string): Promise<Buffer> {
  const stored = await unlessMissing(readFile(path))
  if (stored?.length === KEY_BYTES) return stored
  if (stored) await setAside(path)
  const fresh = randomBytes(KEY_BYTES)
  await replaceFile(path, fresh)
  return fresh
}

/** Damaged files stay, for whoever can still make something of them. */
const setAside = (path: string) => rename(path, `${path}.damaged`)
