// A folder on a web server.

import { createReadStream } from 'node:fs'
import type { Readable } from 'node:stream'
import { AuthType, createClient, type WebDAVClientError } from 'webdav'
import type { DvrStorage } from '../../../../src/dvr/records'
import { StorageFailure, type StorageFault, storageFailure } from '../failures'
import { CHECK_CONTENT, checkName, type Target } from './target'

/** A sleeping disk takes a while to spin up. */
const PATIENCE_MS = 30_000

export function createWebdavTarget(storage: Extract<DvrStorage, { kind: 'webdav' }>): Target {
  const { url, username = '', password = '' } = storage
  const client = createClient(url, { username, password, authType: AuthType.Auto })
  // Made anew for each request, since the time runs from the moment the signal is created.
  const soon = () => ({ signal: AbortSignal.timeout(PATIENCE_MS) })

  async function put(name: string, content: Buffer | Readable, bytes: number, overwrite: boolean, signal: AbortSignal) {
    const headers = { 'Content-Length': `${bytes}` }
    // The client answers false when `overwrite` is off and the server reports that the file
    // exists.
    if (!(await client.putFileContents(`/${name}`, content, { headers, overwrite, signal }))) {
      throw new StorageFailure('taken')
    }
  }

  const target: Target = {
    async check() {
      const name = checkName()
      try {
        await put(name, CHECK_CONTENT, CHECK_CONTENT.length, false, soon().signal)
        const read = await client.getFileContents(`/${name}`, soon())
        if (!CHECK_CONTENT.equals(Buffer.from(read as Buffer))) throw new StorageFailure('failed')
      } finally {
        // Also runs after a failed upload, which may have left a part. Its own failure is dropped
        // so that it can't hide the first one.
        await client.deleteFile(`/${name}`, soon()).catch(() => {})
      }
      // Not every server tells its quota. The folder was proven writable above, so this only costs
      // the numbers.
      const quota = await client.getQuota(soon()).catch(() => null)
      const { available, used } = quota && 'used' in quota ? quota : { available: null, used: 0 }
      return typeof available === 'number'
        ? { freeBytes: available, totalBytes: available + used }
        : { freeBytes: null, totalBytes: null }
    },

    async files() {
      const entries = await client.getDirectoryContents('/', { ...soon(), details: false })
      return new Map(entries.map(({ basename, size }) => [basename, size]))
    },

    async *read(name, from, to) {
      // The end of a range is inclusive: 2 to 5 asks for 'bytes=2-4'.
      const headers = { Range: `bytes=${from}-${to - 1}` }
      const answer = await client.customRequest(`/${name}`, { method: 'GET', headers, ...soon() })
      // A server that knows no parts sends the whole file.
      let skipped = answer.status === 206 ? from : 0
      let left = to - from
      for await (const chunk of (answer as unknown as { body: AsyncIterable<Buffer> }).body) {
        // `skipped` counts the bytes before this chunk, up to `from`. If a whole file comes in
        // chunks of 4 and 5 to 9 is wanted, the first gives nothing, the second its last three
        // bytes and the third one byte, which brings `left` to 0.
        const wanted = chunk.subarray(from - skipped).subarray(0, left)
        skipped = Math.min(from, skipped + chunk.length)
        left -= wanted.length
        if (wanted.length > 0) yield wanted
        if (left === 0) return
      }
    },

    async remove(name) {
      await client.deleteFile(`/${name}`, soon()).catch(error => {
        if (error.status !== 404) throw error
      })
    },

    async send(sending, stop) {
      const { file, name } = sending
      // The upload is a single request that states its length first, so it can't begin while the
      // recording grows.
      await file.whole(stop)
      // Asked not to write over a file, some servers do it all the same and say yes. This also brings the login, which a
      // stream could not be sent again for.
      if ((await target.files([name])).has(name) && !sending.isOurs) throw new StorageFailure('taken')
      const isFirst = !sending.isOurs
      // Claimed before the upload, so that a next try may write over what a broken one left.
      // `isFirst` keeps the old value, and the first try still goes out without `overwrite`.
      sending.isOurs = true
      try {
        await put(name, createReadStream(file.path), file.bytes, !isFirst, stop)
      } catch (error) {
        // Only this answer shows that the file is somebody else's; after other failures the claim
        // stays.
        if (failureOf(error).fault === 'taken') sending.isOurs = false
        throw error
      }
      sending.sentBytes = file.bytes
    },
  }
  return withOwnFailures(target)
}

/**
 * WebDAV answers 409 to an upload into a folder that does not exist, so it stands beside 404.
 */
const FAULTS: Record<number, StorageFault> = {
  401: 'login',
  403: 'denied',
  423: 'denied',
  404: 'missing',
  409: 'missing',
  412: 'taken',
  405: 'no-webdav',
  501: 'no-webdav',
  413: 'full',
  507: 'full',
}

/**
 * Timeouts and aborts carry no status and are told by name. With a status the table decides: 507
 * gives 'full', while 500 is not listed and gives 'failed'.
 */
function failureOf(error: unknown): StorageFailure {
  const { status, name } = error as WebDAVClientError
  if (name === 'AbortError' || name === 'TimeoutError') return new StorageFailure('unreachable')
  return status ? new StorageFailure(FAULTS[status] ?? 'failed') : storageFailure(error)
}

function withOwnFailures(target: Target): Target {
  const own = <Args extends unknown[], Result>(call: (...args: Args) => Promise<Result>) => {
    return (...args: Args) =>
      call(...args).catch(error => {
        throw failureOf(error)
      })
  }
  return {
    check: own(target.check),
    files: own(target.files),
    remove: own(target.remove),
    send: own(target.send),
    // A generator returns no promise that `own` could catch on. Its errors come up while it is
    // being read, so `yield*` has to stand inside the `try`.
    async *read(name, from, to) {
      try {
        yield* target.read(name, from, to)
      } catch (error) {
        throw failureOf(error)
      }
    },
  }
}
