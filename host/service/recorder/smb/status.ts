// What a server's status numbers mean for a recording.

import { StorageFailure, type StorageFault } from '../failures'
import type { Command } from './wire'

export const STATUS = {
  pending: 0x103,
  moreToCome: 0xc0000016,
  longerThanAsked: 0x80000005,
  noMoreFiles: 0x80000006,
  endOfFile: 0xc0000011,
} as const

const ACCESS_DENIED = 0xc0000022

const FAULTS: Record<number, StorageFault> = {
  [ACCESS_DENIED]: 'denied',
  // Wrong password, and accounts that are locked, expired, switched off or not meant for the network.
  3221225581: 'login',
  3221225582: 'login',
  3221225583: 'login',
  3221225584: 'login',
  3221225585: 'login',
  3221225586: 'login',
  3221225819: 'login',
  3221225875: 'login',
  3221226020: 'login',
  3221226036: 'login',
  3221225523: 'name',
  3221225524: 'missing',
  3221225525: 'taken',
  3221225530: 'missing',
  3221225676: 'no-share',
  3221225599: 'full',
  3221225540: 'full',
  3221225634: 'read-only',
  3221225659: 'needs-smb3',
}

export function smbFailure(command: Command, status: number): StorageFailure {
  // A wrong password has a status of its own. Who is refused at the login for another reason came unencrypted.
  const isEncryptionWanted = status === ACCESS_DENIED && command === 'setup'
  return new StorageFailure(isEncryptionWanted ? 'needs-encryption' : (FAULTS[status] ?? 'failed'))
}
