// Texts kept in files, one a key. Keys hold addresses with logins, slashes and "..", so a file is named by a hash.

import { createHash, randomBytes } from 'node:crypto'
import { type FileHandle, mkdir, open, readdir, rename, rm } from 'node:fs/promises'
import { dirname, join } from 'node:path'

const UNFINISHED = '.new'

export function fileOf(folder: string, key: string): string {
  return join(folder, createHash('sha256').update(key).digest('hex'))
}

/** Makes the folder where it is missing, and clears away what a killed service left half written. */
export async function openFolder(folder: string): Promise<string> {
  await mkdir(folder, { recursive: true, mode: 0o700 })
  const halves = (await readdir(folder)).filter(name => name.endsWith(UNFINISHED))
  await Promise.all(halves.map(name => rm(join(folder, name), { force: true })))
  return folder
}

/** Replaces a file whole: whoever reads it, or is killed meanwhile, finds the old content or the new one. */
export async function replaceFile(path: string, content: string | Uint8Array): Promise<void> {
  const fresh = `${path}.${randomBytes(6).toString('hex')}${UNFINISHED}`
  try {
    await withFile(fresh, 'wx', async file => {
      await file.writeFile(content)
      await file.datasync()
    })
    await rename(fresh, path)
  } catch (error) {
    await rm(fresh, { force: true })
    throw error
  }
  // The new name itself is only safe from a power cut once the folder is written. Windows cannot do this and need not.
  if (process.platform !== 'win32') await withFile(dirname(path), 'r', folder => folder.datasync())
}

async function withFile(path: string, flags: string, use: (file: FileHandle) => Promise<void>) {
  const file = await open(path, flags, 0o600)
  try {
    await use(file)
  } finally {
    await file.close()
  }
}

/** Runs the steps of one key one after the other, in the order they were asked for. Different keys don't wait. */
export function createTurns() {
  const last = new Map<string, Promise<unknown>>()
  return <T>(key: string, step: () => Promise<T>): Promise<T> => {
    const before = last.get(key) ?? Promise.resolve()
    const next = before.then(step, step)
    last.set(key, next)
    const forget = () => {
      if (last.get(key) === next) last.delete(key)
    }
    next.then(forget, forget)
    return next
  }
}

/** null for a file that is not there. Any other trouble is a failure: it must not read as "never stored". */
export async function unlessMissing<T>(read: Promise<T>): Promise<T | null> {
  try {
    return await read
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return null
    throw error
  }
}
