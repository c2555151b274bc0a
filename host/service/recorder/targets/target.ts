// A place that recordings go to, whatever stands behind it. Every call may fail with a `StorageFailure`.

import { join } from 'node:path'
import type { DvrStorage } from '../../../../src/dvr/records'
import { StorageFailure } from '../failures'
import type { GrowingFile } from '../growingFile'

export type Space = { freeBytes: number | null; totalBytes: number | null }

export type Target = {
  /** Writes, reads and deletes a file of its own: a server may show a folder that it lets nobody write in. */
  check(): Promise<Space>
  /** Those of these files that are in the folder, with their sizes. Others may be among them. */
  files(names: readonly string[]): Promise<Map<string, number>>
  /** The bytes from `from` up to, but without, `to`. */
  read(name: string, from: number, to: number): AsyncIterable<Buffer>
  /** A file that is gone already is no failure. */
  remove(name: string): Promise<void>
  /** Answers once the whole of a file has arrived, however long it grows. */
  send(sending: Sending, stop: AbortSignal): Promise<void>
  /** Ends what is kept open for the next call. */
  close?(): void
}

export type Sending = {
  file: GrowingFile
  name: string
  /** Whether the file under this name is our own, of an earlier try. Any other is left alone: the name counts as taken. */
  isOurs: boolean
  /** What has surely arrived. */
  sentBytes: number
}

export const CHECK_CONTENT = Buffer.alloc(64 * 1024, 'Kavri can write here. ')
export const checkName = () => `kavri-check-${Math.random().toString(36).slice(2)}.tmp`

/** The parts of a folder's path below a share. Up and out of it leads none. */
export function folderParts(path: string): string[] {
  const parts = path.split(/[\\/]/).filter(part => part.trim() !== '')
  if (!parts.every(isPlainName)) throw new StorageFailure('name')
  return parts
}

/** Whether a text can be a file's name everywhere, and nothing but a name. */
export function isPlainName(name: string): boolean {
  // biome-ignore lint/suspicious/noControlCharactersInRegex: they are what must not be in it
  return name !== '' && !/^\.+$/.test(name) && !/[\x00-\x1f\\/:*?"<>|]/.test(name)
}

/** Whether two storages are the same place, whatever they are called, however they were typed and whoever logs in. */
export function isSamePlace(a: DvrStorage, b: DvrStorage): boolean {
  return placeOf(a) === placeOf(b)
}

function placeOf(storage: DvrStorage): string {
  if (storage.kind === 'local') return `local\n${join(storage.path, '.')}`
  if (storage.kind === 'webdav') {
    const url = URL.canParse(storage.url) ? new URL(storage.url).href : storage.url
    return `webdav\n${url.replace(/\/+$/, '')}`
  }
  const folder = `${storage.share}/${storage.path ?? ''}`.split(/[\\/]/).filter(Boolean)
  return `smb\n${[storage.host, ...folder].join('\n')}`.toLowerCase()
}
