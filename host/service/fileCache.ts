// Larger texts under keys, and downloads that are read back in pieces.

import { randomBytes } from 'node:crypto'
import { createReadStream, createWriteStream } from 'node:fs'
import { appendFile, mkdir, open, readFile, rename, rm, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { createGunzip } from 'node:zlib'
import type { Page } from './calls'
import { charsetOf, decoderFor, looksLikeText } from './charsets'
import { idleLimit } from './idleLimit'
import { createTurns, fileOf, openFolder, replaceFile, unlessMissing } from './keyed'
import { openOutgoing } from './outgoing'

export type DownloadRecord = { status: number; id: string; size: number; charset?: string }
export type PieceRecord = { text: string; next: number }

/** Reads on from where its last piece ended, with what the decoder still holds of a character cut in two. */
type Reading = { next: number; charset: string | null; decoder: TextDecoder }

const MOST_PIECE_BYTES = 16 * 1024 * 1024
/** A second of a radio station. */
const TELLING_BYTES = 16 * 1024

export async function openFileCache(folder: string) {
  const texts = createTexts(await openFolder(join(folder, 'texts')))
  const downloads = join(folder, 'downloads')
  // Nobody reads on in a download of an earlier run.
  await rm(downloads, { recursive: true, force: true })
  await mkdir(downloads, { mode: 0o700 })
  return {
    /** Texts are everyone's. A download belongs to the page that asked for it, and goes with it. */
    serve: (page: Page) => ({ ...texts, ...createDownloads(downloads, page.gone) }),
  }
}

function createTexts(folder: string) {
  const inTurn = createTurns()
  return {
    read: (key: string): Promise<string | null> =>
      inTurn(key, () => unlessMissing(readFile(fileOf(folder, key), 'utf8'))),
    write: (key: string, text: string): Promise<void> => inTurn(key, () => replaceFile(fileOf(folder, key), text)),
    appendKey: (key: string, text: string): Promise<void> =>
      inTurn(key, () => appendFile(fileOf(folder, key), text, { mode: 0o600 })),
    removeKey: (key: string): Promise<void> => inTurn(key, () => rm(fileOf(folder, key), { force: true })),
  }
}

function createDownloads(folder: string, gone: AbortSignal) {
  const readings = new Map<string, Reading | undefined>()
  const remove = async (id: string): Promise<void> => {
    if (readings.delete(id)) await rm(join(folder, id), { force: true })
  }
  gone.addEventListener('abort', () => {
    for (const id of [...readings.keys()]) remove(id).catch(() => {})
  })

  return {
    async download(url: string, idleMs: number): Promise<DownloadRecord> {
      const id = randomBytes(16).toString('hex')
      const path = join(folder, id)
      const idle = idleLimit(idleMs)
      const signal = AbortSignal.any([idle.signal, gone])
      try {
        const answer = await openOutgoing({ method: 'GET', url, headers: [], signal, decompress: true })
        idle.heard()
        const charset = charsetOf(answer.headers.find(([name]) => name.toLowerCase() === 'content-type')?.[1])
        const content = whileReadable(answer.body, charset, idle.heard)
        await pipeline(content, createWriteStream(path, { flags: 'wx', mode: 0o600 }))
        if (isPacked(await startOf(path))) await unpack(path)
        const { size } = await stat(path)
        gone.throwIfAborted()
        readings.set(id, undefined)
        return { status: answer.status, id, size, ...(charset && { charset }) }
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
      const file = await open(join(folder, id))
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

    remove,
  }
}

// The address of a channel or a radio station, typed as a playlist's, sends without end. Its beginning is enough to find
// no playlist in.
async function* whileReadable(body: AsyncIterable<Buffer>, charset: string | undefined, heard: () => void) {
  let start: Buffer = Buffer.alloc(0)
  for await (const chunk of body) {
    heard()
    yield chunk
    if (start.length >= TELLING_BYTES) continue
    start = Buffer.concat([start, chunk])
    if (start.length >= TELLING_BYTES && !isPacked(start) && !looksLikeText(start, charset)) return
  }
}

// Guides are often offered as a packed file, which no header of the answer speaks of.
const isPacked = (start: Uint8Array) => start[0] === 0x1f && start[1] === 0x8b

async function startOf(path: string): Promise<Uint8Array> {
  const file = await open(path)
  try {
    return (await file.read(Buffer.alloc(2), 0, 2, 0)).buffer
  } finally {
    await file.close()
  }
}

async function unpack(path: string): Promise<void> {
  const open = `${path}.open`
  await pipeline(createReadStream(path), createGunzip(), createWriteStream(open, { flags: 'wx', mode: 0o600 }))
  await rename(open, path)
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
