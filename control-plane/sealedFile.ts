// One JSON value on disk. It holds the household's provider logins, so it is sealed and only its user can read it.

import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'
import { closeSync, existsSync, fsyncSync, mkdirSync, openSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

export type SealedFile = {
  /** undefined when nothing was ever written. */
  read(): unknown
  /** On disk when it returns. */
  write(value: unknown): void
}

export function createSealedFile(folder: string, name: string): SealedFile {
  mkdirSync(folder, { recursive: true, mode: 0o700 })
  const path = join(folder, name)
  const key = keyAt(join(folder, `${name}.key`))
  return {
    read() {
      if (!existsSync(path)) return undefined
      const sealed = readFileSync(path)
      try {
        return JSON.parse(open(sealed, key))
      } catch {
        // Kept, not overwritten: the key may turn up again in a backup.
        const aside = `${path}.unreadable`
        renameSync(path, aside)
        console.warn(`The household's file could not be read. It was set aside as ${aside}; televisions pair anew.`)
        return undefined
      }
    },
    write(value) {
      writeWhole(path, seal(JSON.stringify(value), key))
    },
  }
}

const NONCE_BYTES = 12
const TAG_BYTES = 16

function seal(text: string, key: Buffer): Buffer {
  const nonce = randomBytes(NONCE_BYTES)
  const cipher = createCipheriv('aes-256-gcm', key, nonce)
  const sealed = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()])
  return Buffer.concat([nonce, cipher.getAuthTag(), sealed])
}

function open(bytes: Buffer, key: Buffer): string {
  const decipher = createDecipheriv('aes-256-gcm', key, bytes.subarray(0, NONCE_BYTES), { authTagLength: TAG_BYTES })
  decipher.setAuthTag(bytes.subarray(NONCE_BYTES, NONCE_BYTES + TAG_BYTES))
  return decipher.update(bytes.subarray(NONCE_BYTES + TAG_BYTES), undefined, 'utf8') + decipher.final('utf8')
}

function keyAt(path: string): Buffer {
  if (existsSync(path)) return readFileSync(path)
  const key = randomBytes(32)
  writeWhole(path, key)
  return key
}

// A crash in the middle of a write must leave the old value, never half of the new one.
function writeWhole(path: string, bytes: Buffer): void {
  const fresh = `${path}.new`
  const file = openSync(fresh, 'w', 0o600)
  try {
    // Unlike a single write, it goes on after a part or fails: a full disk takes half a file without a word.
    writeFileSync(file, bytes)
    fsyncSync(file)
  } finally {
    closeSync(file)
  }
  renameSync(fresh, path)
}
