// The typed form of a storage target, and the folder paths inside a share.

import { compact, parseStorage } from '../readers'
import type { DvrStorage, DvrStorageKind } from '../records'

/** What the fields hold. Those of the other kinds stay filled, so that switching back and forth loses nothing. */
export type StorageForm = {
  kind: DvrStorageKind
  localPath: string
  host: string
  share: string
  subpath: string
  url: string
  username: string
  password: string
}

export function kindLabel(kind: DvrStorageKind): string {
  return { smb: 'Network share (SMB)', webdav: 'WebDAV server', local: 'Local / Drive' }[kind]
}

export function formOf(storage: DvrStorage | null, firstKind: DvrStorageKind): StorageForm {
  const smb = storage?.kind === 'smb' ? storage : null
  const login = storage?.kind === 'local' ? null : storage
  return {
    kind: storage?.kind ?? firstKind,
    localPath: storage?.kind === 'local' ? storage.path : '',
    host: smb?.host ?? '',
    share: smb?.share ?? '',
    subpath: smb?.path ?? '',
    url: storage?.kind === 'webdav' ? storage.url : '',
    username: login?.username ?? '',
    password: login?.password ?? '',
  }
}

export const NOT_SAVED = 'These settings could not be saved. Try again.'
const FIELDS_MISSING = 'Fill in the required fields first.'
const NO_WEB_ADDRESS = 'The address has to begin with http:// or https://.'
const FOLDER_REFUSED = 'A folder can’t be called “..”.'

/** What is wrong with the form, or null. */
export function formProblem(form: StorageForm): string | null {
  const target = targetOf(form)
  // What can't be read back would be gone the next time the television is turned on.
  if (!parseStorage(target)) return target?.kind === 'webdav' ? NO_WEB_ADDRESS : FIELDS_MISSING
  return form.kind === 'smb' && leavesItsFolder(form.share, form.subpath) ? FOLDER_REFUSED : null
}

/** null while a required field is empty. */
export function targetOf(form: StorageForm, label?: string): DvrStorage | null {
  const filled = (text: string) => text.trim() || undefined
  const login = { username: filled(form.username), password: form.password || undefined }
  const host = filled(form.host)
  const share = filled(form.share)
  const localPath = filled(form.localPath)
  const url = filled(form.url)
  switch (form.kind) {
    case 'local':
      return localPath ? compact<DvrStorage>({ kind: 'local', path: localPath, label }) : null
    case 'smb':
      return host && share
        ? compact<DvrStorage>({ kind: 'smb', host, share, path: filled(form.subpath), ...login, label })
        : null
    case 'webdav':
      return url ? compact<DvrStorage>({ kind: 'webdav', url, ...login, label }) : null
  }
}

/** A name may not lead out of the folder that the viewer chose. */
function leavesItsFolder(...paths: string[]): boolean {
  return paths.some(path => path.split(/[/\\]/).some(name => name.trim() === '..'))
}

/** The name of a folder to make, or what is wrong with it. */
export function newFolderName(typed: string): { name: string; problem?: string } {
  const name = typed.trim().replace(/[/\\]+/g, '')
  if (name === '') return { name, problem: 'Enter a folder name first.' }
  return name === '..' || name === '.' ? { name, problem: FOLDER_REFUSED } : { name }
}

export function joinSubpath(base: string, name: string): string {
  return [base, name].map(withoutEdgeSlashes).filter(Boolean).join('/')
}

export function parentSubpath(path: string): string {
  return piecesOf(path).slice(0, -1).join('/')
}

export function piecesOf(path: string): string[] {
  return path.split('/').filter(Boolean)
}

const withoutEdgeSlashes = (text: string) => text.replace(/^\/+|\/+$/g, '')
