/*
 * Runs the wizard without drawing it: ports in memory take the place of network and disk, the
 * tests call the same methods that the steps call, and then read step and status from the store.
 * `saved` and `told` show what left the wizard. The last tests need no wizard and check the form
 * and path helpers of `target` directly.
 */
import { expect, test } from 'vitest'
import { settled } from '../../../test/handClock'
import { DEFAULT_DVR_SETTINGS, type DvrSettings, type DvrStorage, type FoundDevice } from '../records'
import { formOf, formProblem, joinSubpath, newFolderName, parentSubpath, targetOf } from './target'
import { createStorageWizard, type WizardPorts } from './wizard'

const NAS: FoundDevice = { kind: 'smb', name: 'Office NAS', host: '10.0.0.2' }

/** A wizard over a server that lets ann in, keeps "locked" to itself and has room in "TV". */
function open(ports: Partial<WizardPorts> = {}) {
  // What `saveSettings` received and which of the two callbacks ran, in order. A test's own
  // `ports` are spread last, so they replace the defaults below.
  const saved: DvrSettings[] = []
  const told: string[] = []
  const wizard = createStorageWizard({
    settings: DEFAULT_DVR_SETTINGS,
    supportedStorageKinds: ['smb', 'local', 'webdav'],
    saveSettings: async settings => void saved.push(settings),
    // 1.5 × 2^30 bytes has to read "1.5 GB free", so a gigabyte counts 1024³ bytes here.
    testStorage: async () => ({ ok: true, freeBytes: 1.5 * 2 ** 30, totalBytes: null }),
    scanNetwork: async () => [NAS],
    listShares: async (_, username) =>
      username === 'ann' ? { ok: true, shares: ['TV', 'locked'] } : { ok: false, shares: [], authRequired: true },
    // This refusal has no `authRequired` flag, just a message, and is still expected to lead to
    // the login. "News" exists at the top of a share; deeper folders are empty.
    listFolders: async (_, share, path) =>
      share === 'locked'
        ? { ok: false, folders: [], message: 'Access DENIED' }
        : { ok: true, folders: path === '' ? ['News'] : [] },
    createFolder: async () => ({ ok: true }),
    onComplete: () => void told.push('complete'),
    onClose: () => void told.push('close'),
    ...ports,
  })
  const state = () => wizard.store.getState()
  return { wizard, saved, told, state, at: () => [state().step, state().status?.text ?? null] }
}

test('from a found server through its login to a new folder, which is checked and kept', async () => {
  const { wizard, saved, told, state, at } = open()
  await wizard.scan()
  // No username is filled in yet, so the server refuses and the login step opens.
  await wizard.chooseDevice(NAS)
  expect(at()).toEqual(['auth', 'Office NAS requires a username and password.'])
  // The spaces around the name are dropped on the way to the target, those in the password stay.
  wizard.fill({ username: ' ann ', password: ' secret ' })
  await wizard.signIn()
  await wizard.chooseShare('TV')
  expect(state().folders).toEqual(['News'])
  // Trimmed to "Kids/2024" and then stripped of its slash, this makes one folder, "Kids2024", and
  // not two nested ones.
  wizard.nameNewFolder(' Kids/2024 ')
  await wizard.createFolder()
  expect(at()).toEqual(['folder', 'Created “Kids2024” — press Use this folder to save.'])
  await wizard.keepFolder()
  expect(at()).toEqual(['folder', 'Connected · 1.5 GB free'])
  const storage = {
    kind: 'smb',
    host: '10.0.0.2',
    share: 'TV',
    path: 'Kids2024',
    username: 'ann',
    password: ' secret ',
  }
  expect(saved).toEqual([
    { ...DEFAULT_DVR_SETTINGS, enabled: true, storage: { ...storage, label: 'Office NAS / TV / Kids2024' } },
  ])
  expect(told).toEqual(['complete'])
})

test.each([
  { answer: 'a refused login', message: 'Wrong password.', says: 'Wrong password.' },
  {
    answer: 'a refusal without a word',
    message: undefined,
    says: 'Could not sign in to Office NAS. Check your username and password.',
  },
])('$answer leaves the viewer at the login: $says', async ({ message, says }) => {
  const { wizard, at } = open({ listShares: async () => ({ ok: false, shares: [], ...(message && { message }) }) })
  await wizard.chooseDevice(NAS)
  await wizard.signIn()
  expect(at()).toEqual(['auth', says])
})

test('a share that wants another login leads to it', async () => {
  const { wizard, at } = open()
  // Filled in before the device is chosen, the name gets past the list of shares, so the refusal
  // comes from the share itself.
  wizard.fill({ username: 'ann' })
  await wizard.chooseDevice(NAS)
  await wizard.chooseShare('locked')
  expect(at()).toEqual(['auth', 'locked requires a username and password.'])
})

test('a folder that cannot be written to is not kept', async () => {
  const { wizard, saved, told, at } = open({
    testStorage: async () => ({ ok: false, freeBytes: null, totalBytes: null, message: 'Read-only.' }),
  })
  // Choosing a local drive runs the check at once, with no login or folder step, and a failed one
  // leaves the viewer on the list.
  await wizard.chooseDevice({ kind: 'local', name: 'Stick', host: '', path: '/stick' })
  expect(at()).toEqual(['devices', 'Read-only.'])
  expect([saved, told]).toEqual([[], []])
})

test.each([
  { way: 'closed', leave: 'close' },
  { way: 'taken away', leave: 'end' },
  { way: 'led back', leave: 'back' },
] as const)('a check that passes after the wizard was $way turns nothing on', async ({ leave }) => {
  // Does nothing until `testStorage` is called and swaps in the function that resolves the check.
  let pass = () => {}
  const { wizard, saved, told } = open({
    testStorage: () =>
      new Promise(resolve => {
        pass = () => resolve({ ok: true, freeBytes: null, totalBytes: null })
      }),
  })
  wizard.goTo('manual')
  wizard.fill({ kind: 'local', localPath: '/tv' })
  // Not awaited, since it can't finish before `pass` runs; the wizard has to be left in between.
  void wizard.saveTyped()
  wizard[leave]()
  pass()
  // Lets the resolved check run on; without the wait, an empty `saved` would prove nothing.
  await settled()
  expect(saved).toEqual([])
  expect(told).not.toContain('complete')
})

test('Back climbs out of the folders, to the shares, to the servers and out', async () => {
  const { wizard, told, state } = open()
  wizard.fill({ username: 'ann' })
  await wizard.chooseDevice(NAS)
  await wizard.chooseShare('TV')
  await wizard.openFolder('News')
  await wizard.openFolder('2024')
  // With the box open, the first press just closes it, which is why "News/2024" heads the list
  // below. The sixth press finds nothing behind the device list and closes the wizard.
  wizard.toggleNewFolder()
  const way: string[] = []
  for (let presses = 0; presses < 6; presses++) {
    wizard.back()
    await settled()
    way.push(`${state().step} ${state().form.subpath}`.trim())
  }
  expect(way).toEqual(['folder News/2024', 'folder News', 'folder', 'shares', 'devices', 'devices'])
  expect(told).toEqual(['close'])
})

test('a WebDAV server is completed by hand', async () => {
  const { wizard, state } = open()
  await wizard.chooseDevice({ kind: 'webdav', name: 'Box', host: 'box.local', port: 5005 })
  expect([state().step, state().form.url]).toEqual(['manual', 'http://box.local:5005/'])
})

const stored: DvrStorage = { kind: 'smb', host: 'nas', share: 'tv', path: 'a', username: 'ann', password: ' p ' }

// The second argument is a fallback kind and plays no part while a storage is given.
test('the form gives back the target that it was filled from', () => {
  expect(targetOf(formOf(stored, 'local'))).toEqual(stored)
})

// Each case overrides part of a valid form. The share "/" is not blank, so `targetOf` builds a
// target from it, and `parseStorage` is what refuses it.
test.each([
  { form: { share: ' ' }, problem: 'Fill in the required fields first.' },
  { form: { share: '/' }, problem: 'Fill in the required fields first.' },
  {
    form: { kind: 'webdav' as const, url: 'nas:5005/tv' },
    problem: 'The address has to begin with http:// or https://.',
  },
  { form: { subpath: 'a/../../b' }, problem: 'A folder can’t be called “..”.' },
  { form: { share: '..' }, problem: 'A folder can’t be called “..”.' },
  // A drive's path is the viewer's own business.
  { form: { kind: 'local' as const, localPath: '../videos' }, problem: null },
])('$form: $problem', ({ form, problem }) => {
  expect(formProblem({ ...formOf(stored, 'local'), ...form })).toBe(problem)
})

test('names of folders hold no way out', () => {
  // "//" loses its slashes and ends up empty; " .. " is trimmed before the comparison.
  expect(['News/2024', '//', ' .. ', '.'].map(name => newFolderName(name).problem ?? newFolderName(name).name)).toEqual(
    [...['News2024', 'Enter a folder name first.', 'A folder can’t be called “..”.', 'A folder can’t be called “..”.']],
  )
  expect([joinSubpath('/TV/', '/News/'), joinSubpath('', 'News'), joinSubpath('TV', '')]).toEqual([
    'TV/News',
    'News',
    'TV',
  ])
  // The parent of a top folder is the empty path, which stands for the share itself.
  expect([parentSubpath('TV/News/2024'), parentSubpath('TV')]).toEqual(['TV/News', ''])
})
