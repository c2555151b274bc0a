/*
 * Runs the targets that `openTarget` makes against a real Samba server, a real WebDAV server and a
 * local folder. The servers and the temporary folder are started once and shared by the tests,
 * which therefore find each other's leftovers: the check that expects an empty folder has to come
 * before the recordings. Results are mostly verified on the disk behind each server, not through
 * the target under test. The last test mounts small disks and runs only for an administrator.
 */
import { spawnSync } from 'node:child_process'
import { chmod, mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import type { DvrStorage } from '../../../../src/dvr/records'
import { NAS_LOGIN, type Nas, startSamba, startWebdav } from '../../../../test/servers/nas'
import { createGrowingFile, type GrowingFile } from '../growingFile'
import { openTarget } from './openTarget'
import { folderParts, isSamePlace, type Sending } from './target'

let folder: string
let smb: Nas
let dav: Nas

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'kavri-targets-'))
  ;[smb, dav] = await Promise.all([startSamba(), startWebdav()])
  await mkdir(join(smb.folder, 'TV'))
  await mkdir(join(folder, 'disk'))
  await mkdir(join(dav.folder, 'TV'))
  // Any user may write here, so the server's process need not run as the user of the tests.
  await chmod(join(dav.folder, 'TV'), 0o777)
})
afterAll(async () => {
  await Promise.all([smb.close(), dav.close()])
  await rm(folder, { recursive: true })
})

/**
 * These are functions because `smb`, `dav` and `folder` have no value until `beforeAll` has run,
 * which is after the tests were declared.
 */
const storages = {
  smb: (login = NAS_LOGIN, path = '/TV/'): DvrStorage => {
    return { kind: 'smb', host: smb.address, share: 'dvr', path, ...login }
  },
  webdav: (login = NAS_LOGIN, path = 'TV'): DvrStorage => ({ kind: 'webdav', url: `${dav.address}/${path}`, ...login }),
  local: (): DvrStorage => ({ kind: 'local', path: join(folder, 'disk') }),
}
const diskOf = {
  smb: () => join(smb.folder, 'TV'),
  webdav: () => join(dav.folder, 'TV'),
  local: () => join(folder, 'disk'),
}

async function bytesOf(parts: AsyncIterable<Buffer>): Promise<string> {
  const chunks: Buffer[] = []
  for await (const part of parts) chunks.push(part)
  return Buffer.concat(chunks).toString()
}

describe.each(['smb', 'webdav'] as const)('%s', kind => {
  test('the check leaves nothing, and says what a wrong password is', async () => {
    const { totalBytes } = await openTarget(storages[kind]()).check()
    // A WebDAV server may tell no quota, and `check` then answers null, so only the share is held
    // to a size.
    if (kind === 'smb') expect(totalBytes).toBeGreaterThan(1_000_000)
    expect(await readdir(diskOf[kind]())).toEqual([])
    const wrong = openTarget(storages[kind]({ ...NAS_LOGIN, password: 'sesame' }))
    await expect(wrong.check()).rejects.toMatchObject({ fault: 'login' })
    // 'TV/New' was never made: the check has to report the missing folder and not create it.
    const typed = openTarget(storages[kind](NAS_LOGIN, 'TV/New'))
    await expect(typed.check()).rejects.toThrow('This folder was not found in the share.')
  })
})

test.each(['smb', 'webdav', 'local'] as const)(
  '%s: a recording arrives whole, over nobody else’s file, and is read in parts',
  async kind => {
    const target = openTarget(storages[kind]())
    const file = await createGrowingFile(join(folder, `${kind}.ts`))
    const stop = new AbortController()
    const sending: Sending = { file, name: 'a film #1.ts', isOurs: false, sentBytes: 0 }
    await writeFile(join(diskOf[kind](), sending.name), 'somebody’s own')
    await file.append(Buffer.from('0123'))
    // It may be refused before the file is whole.
    const refused = expect(target.send(sending, stop.signal)).rejects.toMatchObject({ fault: 'taken' })
    await file.append(Buffer.from('4567'))
    await file.end()
    // The share refuses as soon as the file is to be created, but the WebDAV target first waits
    // for the whole recording. So `refused` can be awaited only after `end`.
    await refused
    expect(await readFile(join(diskOf[kind](), sending.name), 'utf8')).toBe('somebody’s own')

    // The same `sending` goes on under a free name. The refusal must have left `isOurs` false and
    // `sentBytes` at 0.
    sending.name = 'a film #2.ts'
    await target.send(sending, stop.signal)
    // As after a line that broke before the answer.
    await target.send(sending, stop.signal)
    // By the second call `isOurs` is true and `sentBytes` is 8. The share finds nothing left to
    // write, WebDAV uploads the whole again over its own file, and neither may double the content
    // or answer 'taken'.
    expect(await readFile(join(diskOf[kind](), sending.name), 'utf8')).toBe('01234567')
    // `to` is exclusive: from 2 to 5 are the bytes 2, 3 and 4.
    expect(await bytesOf(target.read(sending.name, 2, 5))).toBe('234')
    await target.remove(sending.name)
    await target.remove(sending.name)
    // The text has 14 characters but 16 bytes, as the curly apostrophe takes three in UTF-8.
    expect(await target.files(['a film #1.ts', 'a film #2.ts'])).toEqual(new Map([['a film #1.ts', 16]]))
  },
)

test('a share takes a recording while it grows', async () => {
  const target = openTarget(storages.smb())
  const file: GrowingFile = await createGrowingFile(join(folder, 'growing.ts'))
  const sent = target.send({ file, name: 'growing.ts', isOurs: false, sentBytes: 0 }, new AbortController().signal)
  for (const part of ['first', ' and second']) {
    await file.append(Buffer.from(part))
    // The recording has not ended yet, so each part must reach the share's disk while `send` still
    // runs. Until the file exists, the failed read counts as empty text.
    await expect
      .poll(async () => (await readFile(join(diskOf.smb(), 'growing.ts'), 'utf8').catch(() => '')).endsWith(part))
      .toBe(true)
  }
  await file.end()
  await sent
})

test('a local folder must be there, and a drive that is not plugged in is not made up', async () => {
  const { freeBytes } = await openTarget({ kind: 'local', path: folder }).check()
  expect(freeBytes).toBeGreaterThan(1_000_000)
  const gone = openTarget({ kind: 'local', path: join(folder, 'usb') })
  await expect(gone.check()).rejects.toMatchObject({ fault: 'unmounted' })
  // A missing file is no failure for `remove`, but a missing folder is.
  await expect(gone.remove('film.ts')).rejects.toMatchObject({ fault: 'unmounted' })
  expect(await readdir(folder)).not.toContain('usb')
})

test('a web folder is the same however its host is written', () => {
  const at = (url: string): DvrStorage => ({ kind: 'webdav', url })
  // Parsing the address lowers the case of the host and drops port 80, which is the default for
  // http, and `placeOf` cuts the last slash. The path keeps its case, so 'TV' and 'tv' stay two
  // places.
  expect(isSamePlace(at('http://NAS.local/TV'), at('http://nas.local:80/TV/'))).toBe(true)
  expect(isSamePlace(at('http://nas.local/TV'), at('http://nas.local/tv'))).toBe(false)
})

test.each(['..', 'TV/../..', 'a\\..\\b', 'what?', 'a\0b'])('the folder %j leads nowhere', path => {
  // The dots are looked for in the failure's message, not in the path, so 'what?' and the name
  // with a null character must bring them too.
  expect(() => folderParts(path)).toThrow('..')
})

// Only an administrator can make a disk that is full.
const isAdmin = process.getuid?.() === 0 && run('unshare', '-m', 'true')

test.runIf(isAdmin)(
  'a full disk is called so, on this computer and behind a share, and gets its recording once it has room',
  async () => {
    const path = join(smb.folder, 'full')
    await mkdir(path)
    // The small disk lies inside the share's folder, so the local target and the share both write
    // to it. Its 16 KiB cannot hold the 64 KiB of `CHECK_CONTENT`.
    expect(run('mount', '-t', 'tmpfs', '-o', 'size=16k', 'none', path)).toBe(true)
    try {
      await expect(openTarget({ kind: 'local', path }).check()).rejects.toMatchObject({ fault: 'full' })
      const share = openTarget({ kind: 'smb', host: smb.address, share: 'dvr', path: 'full', ...NAS_LOGIN })
      await expect(share.check()).rejects.toMatchObject({ fault: 'full' })
      expect(await readdir(path)).toEqual([])
      run('mount', '-o', 'remount,size=32m', path)
      const film = await createGrowingFile(join(path, 'film.ts'))
      // The rest is for what the television itself has to write.
      await expect(film.append(Buffer.alloc(1024))).rejects.toMatchObject({ fault: 'full' })
      await film.end()
      // The source lies outside the small disk, so only the target can run out of room.
      const held = await createGrowingFile(join(folder, 'held.ts'))
      await held.append(Buffer.from('0123'))
      await held.end()
      const sending: Sending = { file: held, name: 'held.ts', isOurs: false, sentBytes: 0 }
      const send = () => openTarget({ kind: 'local', path }).send(sending, new AbortController().signal)
      // Four bytes would fit into 32 MiB, so this refusal comes from the room that is kept back.
      // At 100 MiB the same `sending` gets through.
      await expect(send()).rejects.toMatchObject({ fault: 'full' })
      run('mount', '-o', 'remount,size=100m', path)
      await send()
      expect(await readFile(join(path, 'held.ts'), 'utf8')).toBe('0123')
    } finally {
      // `-l` detaches the disk even if it is still in use; the share's session outlives its last
      // call by 20 seconds.
      run('umount', '-l', path)
    }
  },
)

/**
 * False also when the command does not exist, as `status` is then null. `isAdmin` relies on that
 * where there is no `unshare`.
 */
function run(command: string, ...args: string[]): boolean {
  return spawnSync(command, args, { stdio: 'ignore' }).status === 0
}
