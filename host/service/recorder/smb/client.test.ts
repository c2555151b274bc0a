import { readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { NAS_LOGIN, type Nas, startSamba } from '../../../../test/servers/nas'
import { openSmb } from './client'

let nas: Nas

beforeAll(async () => {
  nas = await startSamba()
})
afterAll(() => nas.close())

test('files are written as they grow, read in parts, listed and removed', async () => {
  const session = await openSmb(nas.address, NAS_LOGIN)
  expect(await session.shares()).toEqual(['dvr', 'open', 'readonly'])
  const share = await session.share('dvr')
  await share.createFolder('TV')
  const content = Buffer.from(Array.from({ length: 300_000 }, (_, at) => at % 251))
  const file = await share.create('TV/Größe 1.ts')
  await file.write(content.subarray(0, 200_001), 0)
  await file.write(content.subarray(200_001), 200_001)
  const reader = await share.openToRead('TV/Größe 1.ts')
  expect(reader.bytes).toBe(content.length)
  expect((await reader.read(65_530, 100_000)).equals(content.subarray(65_530, 165_530))).toBe(true)
  expect(await reader.read(299_999, 10)).toHaveLength(1)
  await Promise.all([reader.close(), file.close()])
  expect((await readFile(join(nas.folder, 'TV/Größe 1.ts'))).equals(content)).toBe(true)
  await expect(share.create('TV/Größe 1.ts')).rejects.toMatchObject({ fault: 'taken' })
  expect(await share.list('')).toEqual([{ name: 'TV', bytes: 0, isFolder: true }])
  await share.remove('TV/Größe 1.ts')
  expect(await share.list('TV')).toEqual([])
  expect((await share.space('')).freeBytes).toBeGreaterThan(1_000_000)
  session.close()
  await expect(share.list('')).rejects.toMatchObject({ fault: 'unreachable' })
})

test('a folder with more files than one answer holds is listed whole', async () => {
  const names = Array.from({ length: 1500 }, (_, at) => `${at}-${'x'.repeat(60)}`)
  await Promise.all(names.map(name => writeFile(join(nas.folder, name), '')))
  const session = await openSmb(nas.address, { username: '', password: '' })
  const listed = await (await session.share('open')).list('')
  expect(listed.filter(({ isFolder }) => !isFolder)).toHaveLength(names.length)
  session.close()
})

const { username, password } = NAS_LOGIN
test.each([
  { when: 'the password is wrong', login: { username, password: 'secret' }, share: 'dvr', fault: 'login' },
  { when: 'nobody has that name', login: { username: 'nobdy', password }, share: 'open', fault: 'login' },
  { when: 'guests may not come in', login: { username: '', password: '' }, share: 'dvr', fault: 'denied' },
  { when: 'there is no such share', login: NAS_LOGIN, share: 'movies', fault: 'no-share' },
  { when: 'the share is read-only', login: NAS_LOGIN, share: 'readonly', fault: 'denied' },
])('says so when $when', async ({ login, share, fault }) => {
  const create = async () => {
    const session = await openSmb(nas.address, login)
    try {
      await (await session.share(share)).create('x.ts')
    } finally {
      session.close()
    }
  }
  await expect(create()).rejects.toMatchObject({ fault })
})

test.each([
  { setting: 'smb encrypt = required', fault: 'needs-encryption' },
  { setting: 'server min protocol = SMB3', fault: 'needs-smb3' },
])('names what a server with "$setting" wants', async ({ setting, fault }) => {
  const strict = await startSamba({ setting })
  try {
    await expect(openSmb(strict.address, NAS_LOGIN)).rejects.toMatchObject({ fault })
  } finally {
    await strict.close()
  }
})
