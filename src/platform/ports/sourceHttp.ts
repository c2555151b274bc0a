// Requests to IPTV providers. Only silence ends one: a large list over a slow line may take as long as it needs.

import { type DownloadRecord, type FileCacheModule, nativeModules } from '../native'

/** A body read in pieces, which may end anywhere but inside a character. */
export type BodyReader = {
  /** The whole length; absent when the platform does not know it. */
  readonly size?: number
  /** How much of it has been handed out. */
  readonly read: number
  /** `size` and `read` count characters; otherwise bytes. */
  readonly inCharacters?: true
  next(): Promise<string | null>
  close(): Promise<void> | void
}

export type SourceHttp = {
  /** Answers for every status; rejects when the answer did not arrive whole. */
  get(url: string): Promise<{ status: number; body: string }>
  /** The same for large answers, which wait on disk and not in memory. */
  stream?(url: string): Promise<{ status: number; reader: BodyReader }>
}

const SOURCE_IDLE_MS = 30_000
const PIECE_BYTES = 1_048_576
const TIMED_OUT = 'Request timed out.'

export function createSourceHttp(): SourceHttp {
  const files = nativeModules.FileCacheModule
  return files?.download ? { get, stream: url => stream(files as Downloads, url) } : { get }
}

function get(url: string): Promise<{ status: number; body: string }> {
  return new Promise((resolve, reject) => {
    const request = new XMLHttpRequest()
    let idle: ReturnType<typeof setTimeout>
    const giveUp = () => {
      reject(new Error(TIMED_OUT))
      request.abort()
    }
    const heard = () => {
      clearTimeout(idle)
      idle = setTimeout(giveUp, SOURCE_IDLE_MS)
    }
    const settling = (settle: () => void) => () => {
      clearTimeout(idle)
      settle()
    }
    request.open('GET', url)
    request.responseType = 'text'
    request.onprogress = heard
    request.onload = settling(() => resolve({ status: request.status, body: request.responseText }))
    // The platform tells there what went wrong, and the reason shown to the viewer is read from it.
    request.onerror = settling(() => reject(new Error(request.responseText || 'Request failed.')))
    request.ontimeout = settling(() => reject(new Error(TIMED_OUT)))
    request.send()
    heard()
  })
}

type Downloads = Required<Pick<FileCacheModule, 'download' | 'readPiece' | 'remove'>>

async function stream(files: Downloads, url: string): Promise<{ status: number; reader: BodyReader }> {
  const download = await files.download(url, SOURCE_IDLE_MS)
  return { status: download.status, reader: pieces(files, download) }
}

function pieces(files: Downloads, { id, size, charset }: DownloadRecord): BodyReader {
  let offset = 0
  let closed = false
  return {
    size,
    get read() {
      return offset < 0 ? size : offset
    },
    async next() {
      if (closed || offset < 0) return null
      const { text, next } = await files.readPiece(id, offset, PIECE_BYTES, charset ?? null)
      offset = next
      return text === '' && next < 0 ? null : text
    },
    async close() {
      if (closed) return
      closed = true
      await files.remove(id)
    },
  }
}
