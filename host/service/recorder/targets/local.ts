// A folder of this computer or of a drive on it.

import { createReadStream } from 'node:fs'
import { link, open, readFile, rm, stat, statfs, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { unlessMissing } from '../../keyed'
import { StorageFailure, storageFailure } from '../failures'
import { leaveRoom } from '../growingFile'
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
    async files(names) {
      await stat(folder).catch(fail)
      const found = new Map<string, number>()
      for (const name of names) {
        const file = await unlessMissing(stat(join(folder, name))).catch(fail)
        if (file) found.set(name, file.size)
      }
      return found
    },
    read: (name, from, to) => createReadStream(join(folder, name), { start: from, end: to - 1 }),
    async remove(name) {
      // Of a drive that is not plugged in, every file seems to be gone.
      await stat(folder).catch(fail)
      await rm(join(folder, name), { force: true }).catch(fail)
    },
    async send(sending, stop) {
      const { file, name } = sending
      const path = join(folder, name)
      try {
        // Of an earlier try, and nobody knows how far that had come.
        if (sending.isOurs) await rm(path, { force: true })
        // On the same disk a second name is enough, and takes no room.
        const isLinked = await link(file.path, path).then(
          () => true,
          () => false,
        )
        if (isLinked) {
          sending.isOurs = true
          await file.whole(stop)
          return
        }
        await leaveRoom(folder, file.bytes)
        const copy = await open(path, 'wx', 0o600)
        sending.isOurs = true
        try {
          for await (const chunk of file.follow(0, stop)) {
            await leaveRoom(folder, chunk.length)
            await copy.appendFile(chunk)
          }
          // The first one is deleted next.
          await copy.datasync()
        } finally {
          await copy.close()
        }
      } catch (error) {
        throw storageFailure(error)
      }
    },
  }
}

function fail(error: unknown): never {
  throw storageFailure(error)
}
