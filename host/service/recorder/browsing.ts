// What the storage wizard asks of a server. It shows the answers' messages as they are, and asks for a login where one
// speaks of being denied.

import type { FolderCreation, FolderList, ShareList } from '../../../src/dvr/records'
import { StorageFailure, storageFailure } from './failures'
import { openSmb, type SmbSession } from './smb/client'
import { folderParts } from './targets/target'

type Login = [username: string, password: string]

export async function listShares(host: string, ...login: Login): Promise<ShareList> {
  try {
    const shares = await within(host, login, session => session.shares())
    // Those with a "$" are the system's own.
    return { ok: true, shares: shares.filter(name => !name.endsWith('$')) }
  } catch (error) {
    const { fault, message } = storageFailure(error)
    const authRequired = fault === 'login' || fault === 'denied'
    // Of a wrong password the wizard speaks itself, and names the server.
    return { ok: false, shares: [], ...(authRequired ? { authRequired } : { message }) }
  }
}

export async function listFolders(host: string, share: string, subpath: string, ...login: Login): Promise<FolderList> {
  try {
    const path = folderParts(subpath).join('/')
    const entries = await within(host, login, async session => (await session.share(share)).list(path))
    const folders = entries.filter(({ name, isFolder }) => isFolder && !name.startsWith('.')).map(({ name }) => name)
    return { ok: true, folders: folders.sort((a, b) => a.localeCompare(b)) }
  } catch (error) {
    return { ok: false, folders: [], message: storageFailure(error).message }
  }
}

export async function createFolder(
  host: string,
  share: string,
  subpath: string,
  ...login: Login
): Promise<FolderCreation> {
  try {
    const path = folderParts(subpath).join('/')
    await within(host, login, async session => (await session.share(share)).createFolder(path))
    return { ok: true }
  } catch (error) {
    // Who makes a folder wants to be in it, and it is there.
    if (error instanceof StorageFailure && error.fault === 'taken') return { ok: true }
    return { ok: false, message: storageFailure(error).message }
  }
}

async function within<Answer>(
  host: string,
  [username, password]: Login,
  ask: (session: SmbSession) => Promise<Answer>,
): Promise<Answer> {
  const session = await openSmb(host, { username, password })
  try {
    return await ask(session)
  } finally {
    session.close()
  }
}
