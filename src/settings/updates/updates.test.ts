/*
 * Tests the way of an update from the offer to the system's installer, without a device. `atHand`
 * joins the real run and the real texts to an installer made of plain functions, and records what
 * the prompt would show, so most flows are checked as a list of lines. The smaller functions, for
 * progress, the offer and the installed version, are called directly.
 */
import { expect, test } from 'vitest'
import type { AppUpdate, Bootstrap } from '../../device/client'
import { installedApp, installedVersionName } from './installed'
import { type Installer, shareOf } from './installer'
import { offeredUpdate } from './offer'
import { type UpdateState, type UpdateView, updateView } from './promptView'
import { createUpdateRun } from './run'

const UPDATE: AppUpdate = { versionCode: 42, versionName: '4.2', url: 'http://tv.example/apk', sha256: 'ab', notes: '' }

/** An installer that answers as told, and what the prompt showed meanwhile. */
function atHand(answers: Partial<Installer> = {}) {
  // Filled while the run goes on; a test has to await the run before it reads this.
  const seen = { installs: 0, shown: [] as string[] }
  const installer: Installer = {
    canInstall: async () => true,
    openInstallSettings: async () => {},
    async install(_update, onProgress) {
      seen.installs += 1
      // Half a percent is rounded up, so 0.005 shows as "1%".
      onProgress(0.005)
      onProgress(1)
    },
    ...answers,
  }
  // `show` gets the same states as the prompt's `setState`, and they go through `updateView` to
  // become what the viewer would read.
  const run = createUpdateRun(installer, state => {
    const { status, button } = updateView(state)
    // Keeps the status up to its first full stop or percent sign: "Downloading… 100%" becomes
    // "Downloading… 100".
    seen.shown.push(`${status.split(/[.%]/)[0]} | ${button}`)
  })
  // The update can be left out, and is then the one above; a test hands in another to stand for a
  // package published anew.
  return { run: (action: UpdateView['action'], update = UPDATE) => run(action, update), seen }
}

test('an update is downloaded once, however often the button is pressed', async () => {
  const { run, seen } = atHand()
  // Both calls start before either is awaited. The first is still waiting for `canInstall` when
  // the second comes, which returns without showing anything.
  await Promise.all([run('update'), run('update')])
  expect(seen).toEqual({
    installs: 1,
    shown: [
      'Downloading… 0 | Update now',
      'Downloading… 1 | Update now',
      'Downloading… 100 | Update now',
      'Choose Install on the next screen | Update now',
    ],
  })
})

test('without permission the way leads to the device’s setting, or tells where it is', async () => {
  let opens = false
  const { run, seen } = atHand({
    canInstall: async () => false,
    // Reads `opens` at each call, so the same installer can refuse at first and open the setting
    // later.
    openInstallSettings: () => (opens ? Promise.resolve() : Promise.reject(new Error('No such setting.'))),
  })
  // Without permission the run stops before the download and only points to the setting. The next
  // two presses open it: the first is refused and gets the way there in words, the second succeeds
  // and offers to try again.
  await run('update')
  await run('open-setting')
  opens = true
  await run('open-setting')
  expect(seen.shown).toEqual([
    'First, let Kavri install its own updates | Open setting',
    'Go to Settings, then My Fire TV, then Developer options, then Install unknown apps, and turn on Kavri | Open setting',
    'Turn on Kavri, press Back, then try again | Try again',
  ])
})

// The first installer fails before the download begins, the second during it. Both have to end in
// the same state.
test.each<Partial<Installer>>([
  { canInstall: () => Promise.reject(new Error('Gone.')) },
  { install: () => Promise.reject(new Error('Another digest.')) },
])('a failure can be tried again', async failing => {
  const { run, seen } = atHand(failing)
  await run('update')
  await run('update')
  // Two such lines mean that the second press got through, so a failed run doesn't keep the button
  // blocked.
  expect(seen.shown.filter(line => line === 'That didn’t work | Try again')).toHaveLength(2)
})

test('the next try takes a package that was published anew under the same version', async () => {
  const published = 'cd'
  const { run, seen } = atHand({
    // Accepts one digest only. The first try, with "ab", fails; the second succeeds because `run`
    // takes the update with each press and doesn't hold on to the first.
    install: ({ sha256 }) => (sha256 === published ? Promise.resolve() : Promise.reject(new Error('Another digest.'))),
  })
  await run('update')
  await run('update', { ...UPDATE, sha256: published })
  expect(seen.shown.at(-1)).toBe('Choose Install on the next screen | Update now')
})

test('nothing can be pressed during a download', () => {
  const states: UpdateState[] = [{ kind: 'offer' }, { kind: 'downloading', share: 0.5 }, { kind: 'installer' }]
  expect(states.map(state => updateView(state).action)).toEqual(['update', null, 'update'])
})

// More than was announced is held at 1, so 5 of 4 doesn't show 125%. A total of 0 or none at all
// gives null, as no share can be worked out.
test.each([
  { event: { received: 1, total: 4 }, share: 0.25 },
  { event: { received: 5, total: 4 }, share: 1 },
  { event: { received: 5, total: 0 }, share: null },
  { event: { received: 5 }, share: null },
])('progress $event is $share', ({ event, share }) => {
  expect(shareOf(event)).toBe(share)
})

const active = { status: 'active', branding: {}, profiles: [], assignedSources: [], appUpdate: UPDATE } as Bootstrap
// Only the very version that was put off is held back. The comparison is for equality, so having
// declined 43 doesn't stop 42, and `Number('x')` is NaN, which equals nothing.
test.each([
  { when: 'nothing was put off', bootstrap: active, declined: null, offered: true },
  { when: 'this version was', bootstrap: active, declined: 42, offered: false },
  { when: 'a newer one was', bootstrap: active, declined: 43, offered: true },
  { when: 'what was stored is no number', bootstrap: active, declined: Number('x'), offered: true },
  {
    when: 'the TV is not in use',
    bootstrap: { ...active, status: 'revoked' } as Bootstrap,
    declined: null,
    offered: false,
  },
])('an update is offered: $offered, when $when', ({ bootstrap, declined, offered }) => {
  expect(offeredUpdate(bootstrap, declined) !== null).toBe(offered)
})

test('only an app that came without a store tells its version to the control plane', () => {
  const constants = { channel: 'android-sideload', versionCode: 7, versionName: '0.7' }
  expect(installedApp({ getConstants: () => constants })).toEqual({ app: 'android-sideload', version: 7 })
  // The constants may also lie on the module itself, without `getConstants`; both shapes give the
  // same answer.
  expect(installedApp(constants)).toEqual({ app: 'android-sideload', version: 7 })
  expect(installedApp({ ...constants, channel: 'store' })).toBeUndefined()
  // The name doesn't depend on the channel, and is null when the module has none.
  expect([installedVersionName(constants), installedVersionName({})]).toEqual(['0.7', null])
})
