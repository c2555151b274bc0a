// A file on this computer that one writes while others read along.

import { EventEmitter, once } from 'node:events'
import { createReadStream } from 'node:fs'
import { type FileHandle, open, stat, statfs } from 'node:fs/promises'
import { dirname } from 'node:path'
import { StorageFailure } from './failures'

const READ_BYTES = 1024 * 1024
/** On a disk filled to its last byte the television could keep nothing of what the viewer sets. */
const LEFT_FREE_BYTES = 64 * 1024 * 1024

export type GrowingFile = {
  readonly path: string
  readonly bytes: number
  /** Whether it has its last byte. */
  readonly isWhole: boolean
  append(bytes: Uint8Array): Promise<void>
  end(): Promise<void>
  read(from: number, to: number): AsyncIterable<Buffer>
  /** The bytes from `from` on, as they come, to the very end. */
  follow(from: number, stop: AbortSignal): AsyncGenerator<Buffer>
  whole(stop: AbortSignal): Promise<void>
}

/** Fails where the name is taken. */
export async function createGrowingFile(path: string): Promise<GrowingFile> {
  return growing(path, 0, await open(path, 'wx', 0o600))
}

/** One that an earlier run has left. */
export async function wholeFile(path: string): Promise<GrowingFile> {
  return growing(path, (await stat(path)).size)
}

/** Fails where so many bytes more would fill a folder's disk. */
export async function leaveRoom(folder: string, bytes: number): Promise<void> {
  const { bavail, bsize } = await statfs(folder)
  if (bavail * bsize < LEFT_FREE_BYTES + bytes) throw new StorageFailure('full')
}

function growing(path: string, startBytes: number, handle?: FileHandle): GrowingFile {
  const changes = new EventEmitter().setMaxListeners(0)
  let bytes = startBytes
  let isWhole = handle === undefined
  const change = async (stop: AbortSignal) => void (await once(changes, 'change', { signal: stop }))

  return {
    path,
    get bytes() {
      return bytes
    },
    get isWhole() {
      return isWhole
    },
    async append(chunk) {
      await leaveRoom(dirname(path), chunk.length)
      let written = 0
      while (written < chunk.length) {
        const { bytesWritten } = (await handle?.write(chunk, written, chunk.length - written, bytes)) ?? {
          bytesWritten: 0,
        }
        written += bytesWritten
        bytes += bytesWritten
      }
      changes.emit('change')
    },
    async end() {
      if (isWhole) return
      isWhole = true
      await handle?.close()
      changes.emit('change')
    },
    read: (from, to) => createReadStream(path, { start: from, end: to - 1, highWaterMark: READ_BYTES }),
    async *follow(from, stop) {
      let at = from
      while (at < bytes || !isWhole) {
        if (at === bytes) {
          await change(stop)
          continue
        }
        stop.throwIfAborted()
        for await (const chunk of this.read(at, bytes)) {
          at += chunk.length
          yield chunk
        }
      }
    },
    async whole(stop) {
      while (!isWhole) await change(stop)
    },
  }
}
