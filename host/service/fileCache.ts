// Larger texts under keys, and downloads that are read back in pieces.

import { randomBytes } from 'node:crypto'
import { createReadStream, createWriteStream } from 'node:fs'
import { appendFile, mkdir, open, readFile, rename, rm, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { Transform } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import { createGunzip } from 'node:zlib'
import { charsetOf, decoderFor } from './charsets'
import { createTurns, fileOf, replaceFile, unlessMissing } from './keyed'
import { openOutgoing } from './outgoing'

export type DownloadRecord = { status: number; id: string; size: number; charset?: string }
export type PieceRecord = { text: string; next: number }

/** Reads on from where its last piece ended, with what the decoder still holds of a character cut in two. */
type Reading = { next: number; charset: string | null; decoder: TextDecoder }

const MOST_PIECE_BYTES = 16 * 1024 * 1024

export async function openFileCache(folder: string) {
  const texts = join(folder, 'texts')
  const downloads = join(folder, 'downloads')
  await mkdir(texts, { recursive: true, mode: 0o700 })
  // Nobody reads on in a download of an earlier run.
  await rm(downloads, { recursive: true, force: true })
  await mkdir(downloads, { mode: 0o700 })
  const inTurn = createTurns()
  const readings = new Map<string, Reading | undefined>()

  return {
    read: (key: string): Promise<string | null> =>
      inTurn(key, () => unlessMissing(readFile(fileOf(texts, key), 'utf8'))),
    write: (key: string, text: string): Promise<void> => inTurn(key, () => replaceFile(fileOf(texts, key), text)),
    appendKey: (key: string, text: string): Promise<void> =>
      inTurn(key, () => appendFile(fileOf(texts, key), text, { mode: 0o600 })),
    removeKey: (key: string): Promise<void> => inTurn(key, () => rm(fileOf(texts, key), { force: true })),

    async download(url: string, idleMs: number): Promise<DownloadRecord> {
      const id = randomBytes(16).toString('hex')
      const path = join(downloads, id)
      const idle = idleLimit(idleMs)
      try {
        const answer = await openOutgoing({ method: 'GET', url, headers: [], signal: idle.signal, decompress: true })
        idle.heard()
        await pipeline(answer.body, idle.watch, createWriteStream(path, { flags: 'wx', mode: 0o600 }))
        if (await isPacked(path)) await unpack(path)
        const charset = charsetOf(answer.headers.find(([name]) => name.toLowerCase() === 'content-type')?.[1])
        readings.set(id, undefined)
        return { status: answer.status, id, size: (await stat(path)).size, ...(charset && { charset }) }
      } catch (error) {
        await rm(path, { force: true })
        await rm(`${path}.open`, { force: true })
        throw idle.signal.aborted ? idle.signal.reason : error
      } finally {
        idle.stop()
      }
    },

    async readPiece(id: string, offset: number, maxBytes: number, charset: string | null): Promise<PieceRecord> {
      if (!readings.has(id)) throw new Error('There is no such download.')
      if (!(offset >= 0) || !(maxBytes >= 1)) throw new Error('Not a place to read from.')
      const file = await open(join(downloads, id))
      try {
        const buffer = Buffer.allocUnsafe(Math.min(maxBytes, MOST_PIECE_BYTES))
        const { bytesRead } = await file.read(buffer, 0, buffer.length, offset)
        const bytes = buffer.subarray(0, bytesRead)
        const last = readings.get(id)
        const reading =
          last?.next === offset && last.charset === charset
            ? last
            : { next: offset, charset, decoder: decoderFor(charset ?? declaredInside(bytes)) }
        const isEnd = offset + bytesRead >= (await file.stat()).size
        const text = reading.decoder.decode(bytes, { stream: !isEnd })
        reading.next = offset + bytesRead
        readings.set(id, isEnd ? undefined : reading)
        return { text, next: isEnd ? -1 : reading.next }
      } finally {
        await file.close()
      }
    },

    async remove(id: string): Promise<void> {
      if (readings.delete(id)) await rm(join(downloads, id), { force: true })
    },
  }
}

// Guides are often offered as a packed file, which no header of the answer speaks of.
async function isPacked(path: string): Promise<boolean> {
  const file = await open(path)
  try {
    const { buffer, bytesRead } = await file.read(Buffer.alloc(2), 0, 2, 0)
    return bytesRead === 2 && buffer[0] === 0x1f && buffer[1] === 0x8b
  } finally {
    await file.close()
  }
}

async function unpack(path: string): Promise<void> {
  const open = `${path}.open`
  await pipeline(createReadStream(path), createGunzip(), createWriteStream(open, { flags: 'wx', mode: 0o600 }))
  await rename(open, path)
}

// Only silence ends a download: a large guide over a slow line may take as long as it needs.
function idleLimit(idleMs: number) {
  const stop = new AbortController()
  const silent = () => stop.abort(Object.assign(new Error('ETIMEDOUT: no data arrived'), { code: 'ETIMEDOUT' }))
  let timer = setTimeout(silent, idleMs)
  const heard = () => {
    clearTimeout(timer)
    timer = setTimeout(silent, idleMs)
  }
  const watch = new Transform({
    transform(chunk, _encoding, done) {
      heard()
      done(null, chunk)
    },
  })
  return { signal: stop.signal, heard, watch, stop: () => clearTimeout(timer) }
}

function declaredInside(start: Uint8Array): string {
  if (start[0] === 0xff && start[1] === 0xfe) return 'utf-16le'
  if (start[0] === 0xfe && start[1] === 0xff) return 'utf-16be'
  const opening = Buffer.from(start.subarray(0, 200)).toString('latin1')
  const declared = /^\s*<\?xml[^>]*encoding\s*=\s*["']([^"']+)/.exec(opening)?.[1]
  return declared ?? (looksLikeUtf8(start) ? 'utf-8' : 'windows-1252')
}

// Playlists that were saved on an old computer say nothing of their letters. One broken character proves nothing either:
// providers cut names in the middle of one.
function looksLikeUtf8(bytes: Uint8Array): boolean {
  const text = new TextDecoder().decode(bytes, { stream: true })
  const broken = text.match(/\uFFFD/g)?.length ?? 0
  return broken === 0 || broken <= (text.match(/[^\0-\x7F\uFFFD]/g)?.length ?? 0)
}
