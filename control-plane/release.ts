// A new version of the app, offered to televisions that no store updates: `kavri.apk` in the folder "release", with
// what is new in `notes.txt` beside it.

import { createHash } from 'node:crypto'
import { createReadStream } from 'node:fs'
import { readFile, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { releaseIn } from '../host/release'
import type { AppUpdate } from '../src/device/client'
import type { Call } from './web'

/** Where people fetch it by hand, too. */
export const PACKAGE_PATH = '/apk'

export type Releases = ReturnType<typeof createReleases>

export function createReleases(dataFolder: string) {
  const file = join(dataFolder, 'release', 'kavri.apk')
  let known: { stamp: string; sha256: string } | undefined

  /** Read from the package itself, once for each one that is put there. */
  async function digest(): Promise<string> {
    const { mtimeMs, size, ino } = await stat(file)
    const stamp = `${ino} ${size} ${mtimeMs}`
    if (known?.stamp !== stamp) {
      const hash = createHash('sha256')
      await pipeline(createReadStream(file), hash)
      known = { stamp, sha256: hash.digest('hex') }
    }
    return known.sha256
  }

  return {
    /** What to offer the television that asks, by the app and version in its question. */
    async offerFor(query: URLSearchParams): Promise<AppUpdate | undefined> {
      if (query.get('app') !== 'android-sideload') return undefined
      const release = await releaseIn(file)
      if (!release || !(Number(query.get('version')) < release.versionCode)) return undefined
      const notes = await readFile(join(dataFolder, 'release', 'notes.txt'), 'utf8').catch(() => '')
      return { ...release, url: PACKAGE_PATH, sha256: await digest(), notes: notes.trim() }
    },

    async send({ method, response }: Call): Promise<void> {
      const found = await stat(file).catch(() => undefined)
      if (!found) {
        response.writeHead(404, { 'content-type': 'text/plain; charset=utf-8' }).end('There is no package here yet.')
        return
      }
      response.writeHead(200, {
        'content-type': 'application/vnd.android.package-archive',
        'content-disposition': 'attachment; filename="kavri.apk"',
        'content-length': found.size,
        'cache-control': 'no-store',
      })
      if (method === 'HEAD') response.end()
      else await pipeline(createReadStream(file), response).catch(() => {})
    },
  }
}
