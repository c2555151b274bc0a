// Somebody finds tomorrow's film in the guide, presses OK and forgets about it.

import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { startTelevision, type Television } from '../driver/television'
import { NAS_LOGIN, startSamba } from '../servers/nas'

const focusOn = (tv: Television, label: string | RegExp) =>
  expect
    .poll(async () => (await tv.focused())?.label, { timeout: 5000 })
    .toEqual(typeof label === 'string' ? label : expect.stringMatching(label))

/** Presses a key until the focus is there. */
async function go(tv: Television, key: string, label: string): Promise<void> {
  for (let steps = 0; steps < 20 && (await tv.focused())?.label !== label; steps++) await tv.press(key)
  await focusOn(tv, label)
}

test('a programme of the guide is set for recording onto a NAS, and is still set after a power cut', async () => {
  const nas = await startSamba()
  onTestFinished(nas.close)
  const tv = await startTelevision({ servers: ['xtream'], devices: [nas.device] })
  onTestFinished(tv.stop)
  await tv.watch('xtream', /channels · \d days/)
  await tv.wait('Movies')
  await tv.openTab('Live TV')
  await go(tv, 'down', 'UK | General')
  await tv.press('right')
  await focusOn(tv, 'Harbour One HD')

  // Further ahead than the guide reaches at first, and back to now with one press.
  const header = async () => (await tv.texts()).find(text => text.startsWith('+')) ?? ''
  const isHoursAhead = async (hours: number) => Number(/\+([\d.]+)h/.exec(await header())?.[1] ?? 0) >= hours
  for (let presses = 0; presses < 60 && !(await isHoursAhead(14)); presses++) await tv.press('right')
  expect(await isHoursAhead(14)).toBe(true)
  await tv.press('back')
  expect(await header()).toBe('')
  await focusOn(tv, 'Harbour One HD')
  for (let presses = 0; presses < 20 && !(await isHoursAhead(4)); presses++) await tv.press('right')
  await tv.press('ok')

  // Nobody has said yet where recordings go.
  await tv.wait('Pick a server or drive')
  await go(tv, 'up', 'NAS')
  await tv.press('ok')
  // Guests see what it shares, and may not go in.
  await tv.wait('Shared folders on NAS')
  await focusOn(tv, 'dvr')
  await tv.press('ok')
  await tv.wait('dvr requires a username and password.')
  await go(tv, 'up', 'Username field')
  await tv.type(NAS_LOGIN.username)
  await tv.press('right')
  await tv.type('a wrong one')
  await go(tv, 'down', 'Sign in & browse shares')
  await tv.press('ok')
  await tv.gone('dvr requires a username and password.')
  await focusOn(tv, 'Sign in & browse shares')
  await go(tv, 'up', 'Password field')
  await tv.type(NAS_LOGIN.password)
  await go(tv, 'down', 'Sign in & browse shares')
  await tv.press('ok')
  await tv.wait('Shared folders on NAS')
  await focusOn(tv, 'dvr')
  await tv.press('ok')
  await focusOn(tv, 'Use this folder')
  await tv.press('right')
  await tv.press('ok')
  await go(tv, 'down', 'Create & open folder')
  await tv.press('ok')
  await tv.wait('Created “Kavri DVR” — press Use this folder to save.')
  expect(existsSync(join(nas.folder, 'Kavri DVR'))).toBe(true)
  await go(tv, 'up', 'Use this folder')
  await tv.press('ok')

  // And on it goes with the programme that was meant.
  await tv.wait(/^UPCOMING · Harbour One HD/)
  await focusOn(tv, 'Schedule recording')
  await tv.press('ok')
  await tv.gone(/^UPCOMING/)
  await focusOn(tv, 'Harbour One HD')
  expect(await isHoursAhead(4)).toBe(true)
  await tv.press('ok')
  await tv.wait(/^SCHEDULED · Harbour One HD/)
  await focusOn(tv, 'Save changes')
  await tv.press('back')
  await tv.gone(/^SCHEDULED/)

  await tv.restart()
  await tv.wait('Recordings')
  await tv.openTab('Recordings')
  await tv.wait('Scheduled (1)')
  await tv.wait(/^NAS \/ dvr \/ Kavri DVR · .* free$/)
  await go(tv, 'down', 'Edit')
  await go(tv, 'right', 'Cancel')
  await tv.press('ok')
  await tv.wait('No recordings yet')
  await focusOn(tv, 'Set up new recording')
  expect(tv.errors).toEqual([])
})
