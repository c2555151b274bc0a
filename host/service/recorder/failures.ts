// Why recordings can't be written, in words of our own: a server's may hold an address with its login. The app tells by
// them whether to try again and what the viewer can do, so "denied", "disk full" and "unreachable" must stand in them.

const WORDS = {
  login: 'Access denied: the username or password was refused.',
  denied: 'Permission denied: nothing can be written here with this login.',
  'read-only': 'This folder is read-only.',
  full: 'Disk full: no space is left in this folder.',
  unreachable: 'This server is unreachable.',
  missing: 'This folder was not found in the share.',
  unmounted: 'This folder was not found. Is its drive not mounted?',
  absent: 'This recording was not found. Is its drive not mounted?',
  'no-share': 'The server has no shared folder of this name.',
  taken: 'There is already a file of this name in the storage folder.',
  name: 'Folder names can’t hold “..” or any of : * ? " < > |',
  'no-webdav': 'This address is no WebDAV folder.',
  'needs-smb3': 'This server only speaks SMB 3. Allow SMB 2 on it, or use WebDAV.',
  'needs-encryption': 'This server insists on SMB encryption. Turn that off for the share, or use WebDAV.',
  failed: 'The storage failed.',
} as const

export type StorageFault = keyof typeof WORDS

export class StorageFailure extends Error {
  constructor(readonly fault: StorageFault) {
    super(WORDS[fault])
    this.name = 'StorageFailure'
  }
}

const SYSTEM_FAULTS: Record<string, StorageFault> = {
  EACCES: 'denied',
  EPERM: 'denied',
  EROFS: 'read-only',
  ENOSPC: 'full',
  EDQUOT: 'full',
  EEXIST: 'taken',
  ENOENT: 'unmounted',
  ENOTDIR: 'unmounted',
  ENODEV: 'unmounted',
  ENAMETOOLONG: 'name',
  ECONNREFUSED: 'unreachable',
  ECONNRESET: 'unreachable',
  ENOTFOUND: 'unreachable',
  EAI_AGAIN: 'unreachable',
  EHOSTUNREACH: 'unreachable',
  ENETUNREACH: 'unreachable',
  EHOSTDOWN: 'unreachable',
  ETIMEDOUT: 'unreachable',
  EPIPE: 'unreachable',
}

/** Any failure of a storage as one of ours. */
export function storageFailure(error: unknown): StorageFailure {
  if (error instanceof StorageFailure) return error
  const cause = error instanceof AggregateError ? error.errors[0] : error
  const { code = '' } = (cause ?? {}) as NodeJS.ErrnoException
  return new StorageFailure(SYSTEM_FAULTS[code] ?? 'failed')
}
