// A folder of this computer or of a drive on it.

import { createReadStream } from 'node:fs'
import { readdir, readFile, rm, stat, statfs, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { StorageFailure, storageFailure } from '../failures'
import { CHECK_CONTENT, checkName, type Target } from './target'

export function createLocalTarget(folder: string): Target {
  return {
    async check() {
      const file = join(folder, checkName())
      try {
        // Made anew, the folder of a drive that is not plugged in would fill the computer's own disk.
        if (!(await stat(folder)).isDirectory()) throw new StorageFailure('unmounted')
        await writeFile(file, CHECK_CONTENT, { flag: 'wx' })
        if (!CHECK_CONTENT.equals(await readFile(file))) throw new StorageFailure('failed')
        const { bavail, blocks, bsize } = await statfs(folder)
        return { freeBytes: bavail * bsize, totalBytes: blocks * bsize }
      } catch (error) {
        throw storageFailure(error)
      } finally {
        await rm(file, { force: true }).catch(() => {})
      }
    },
    async files() {
      return new Set(await readdir(folder).catch(fail))
    },
    read: (name, from, to) => createReadStream(join(folder, name), { start: from, end: to - 1 }),
    async remove(name) {
      // Of a drive that is not plugged in, every file seems to be gone.
      await stat(folder).catch(fail)
      await rm(join(folder, name), { force: true }).catch(fail)
    },
  }
}

function fail(error: unknown): never {
  throw storageFailure(error)
}
