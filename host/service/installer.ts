// Fetches updates of the app as the device's own installer does. Nothing of what arrives is ever run or unpacked here:
// the next start reads which version it is, and that is all.

import { createHash, randomBytes } from 'node:crypto'
import { createWriteStream } from 'node:fs'
import { mkdir, rename, rm, stat, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { releaseIn } from '../release'
import type { Page } from './calls'
import { idleLimit } from './idleLimit'
import { unlessMissing } from './keyed'
import { openOutgoing } from './outgoing'

const FIRST = { versionCode: 1, versionName: '0.1.0' }
/** Both buttons of the update are off while it arrives, so a server that falls silent must not keep them so. */
const SILENCE_MS = 30_000
const PROGRESS_MS = 100

export type InstallerOptions = {
  silenceMs?: number
  /** Some devices keep the setting where no app can open it. */
  hasSettings?: boolean
}

export async function openInstaller(folder: string, options: InstallerOptions = {}) {
  const { silenceMs = SILENCE_MS, hasSettings = true } = options
  const arriving = join(folder, 'arriving')
  const installed = join(folder, 'installed')
  const allowed = join(folder, 'allowed')
  const app = join(installed, 'package')
  // What a killed service left half fetched.
  await rm(arriving, { recursive: true, force: true })
  for (const each of [arriving, installed]) await mkdir(each, { recursive: true, mode: 0o700 })
  let busy = false

  async function fetchPackage(url: string, sha256: string, page: Page): Promise<void> {
    // Nothing of the address or the answer becomes part of a path.
    const path = join(arriving, randomBytes(16).toString('hex'))
    const idle = idleLimit(silenceMs)
    const signal = AbortSignal.any([idle.signal, page.gone])
    try {
      // Plain bytes: the digest is the package's as it was published.
      const answer = await openOutgoing({ method: 'GET', url, headers: [], signal, decompress: false })
      if (answer.status !== 200) throw new Error(`The server answered ${answer.status}.`)
      const digest = createHash('sha256')
      const tell = progressOf(answer.headers, page)
      async function* counted(): AsyncGenerator<Buffer> {
        for await (const chunk of answer.body as AsyncIterable<Buffer>) {
          idle.heard()
          digest.update(chunk)
          tell(chunk.length)
          yield chunk
        }
      }
      await pipeline(counted, createWriteStream(path, { flags: 'wx', mode: 0o600, flush: true }), { signal })
      if (digest.digest('hex') !== sha256.toLowerCase())
        throw new Error('The package is not the one that was published.')
      await rename(path, app)
    } catch (error) {
      await rm(path, { force: true })
      throw idle.signal.aborted ? idle.signal.reason : error
    } finally {
      idle.stop()
    }
  }

  return {
    /** What the app reads as it starts. */
    async constants() {
      return { channel: 'android-sideload', ...FIRST, ...(await releaseIn(app)) }
    },

    serve: (page: Page) => ({
      canInstall: async (): Promise<boolean> => (await unlessMissing(stat(allowed))) !== null,

      async openInstallSettings(): Promise<void> {
        if (!hasSettings) throw new Error('There is no such setting.')
        // Nobody sits before a workstation's settings: opening them is agreeing.
        await writeFile(allowed, '', { mode: 0o600 })
      },

      async install(url: string, sha256: string): Promise<void> {
        // An empty digest must never come to mean that none is checked.
        if (typeof sha256 !== 'string' || !/^[0-9a-f]{64}$/i.test(sha256)) throw new Error('Not a SHA-256 digest.')
        if (busy) throw new Error('An update is being installed already.')
        busy = true
        try {
          await fetchPackage(url, sha256, page)
        } finally {
          busy = false
        }
      },
    }),
  }
}

/** Tells the page of the bytes that have arrived, a few times a second. */
function progressOf(headers: readonly (readonly [string, string])[], page: Page) {
  const announced = Number(headers.find(([name]) => name.toLowerCase() === 'content-length')?.[1])
  const total = Number.isFinite(announced) ? announced : 0
  let received = 0
  let told = 0
  return (bytes: number) => {
    received += bytes
    const now = performance.now()
    if (now - told < PROGRESS_MS && received !== total) return
    told = now
    page.emit('AppUpdateProgress', { received, total })
  }
}
