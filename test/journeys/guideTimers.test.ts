// Somebody finds tomorrow's film in the guide, presses OK and forgets about it.

import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { startTelevision } from '../driver/television'
import { NAS_LOGIN, startSamba } from '../servers/nas'

test('a programme of the guide is set for recording onto a NAS, and is still set after a power cut', async () => {
  const nas = await startSamba()
  onTestFinished(nas.close)
  const tv = await startTelevision({ servers: ['xtream'], devices: [nas.device] })
  onTestFinished(tv.stop)
  await tv.watch('xtream', /channels · \d days/)
  await tv.wait('Movies')
  await tv.openTab('Live TV')
  await tv.walk('down', 'UK | General')
  await tv.press('right')
  await tv.focusOn('Harbour One HD')

  // Further ahead than the guide reaches at first, and back to now with one press.
  const header = async () => (await tv.texts()).find(text => text.startsWith('+')) ?? ''
  const isHoursAhead = async (hours: number) => Number(/\+([\d.]+)h/.exec(await header())?.[1] ?? 0) >= hours
  // Days that are still being read hold the focus back for a moment.
  for (let presses = 0; presses < 500 && !(await isHoursAhead(14)); presses++) await tv.press('right')
  expect(await isHoursAhead(14)).toBe(true)
  await tv.wait(/ [AP]M – /)
  await tv.press('back')
  await expect.poll(header).toBe('')
  await tv.focusOn('Harbour One HD')
  for (let presses = 0; presses < 500 && !(await isHoursAhead(4)); presses++) await tv.press('right')
  await tv.press('ok')

  // Nobody has said yet where recordings go.
  await tv.wait('Pick a server or drive')
  await tv.walk('up', 'NAS')
  await tv.press('ok')
  // Guests see what it shares, and may not go in.
  await tv.wait('Shared folders on NAS')
  await tv.focusOn('dvr')
  await tv.press('ok')
  await tv.wait('dvr requires a username and password.')
  await tv.walk('up', 'Username field')
  await tv.type(NAS_LOGIN.username)
  await tv.press('right')
  await tv.type('a wrong one')
  await tv.walk('down', 'Sign in & browse shares')
  await tv.press('ok')
  await tv.gone('dvr requires a username and password.')
  await tv.focusOn('Sign in & browse shares')
  await tv.walk('up', 'Password field')
  await tv.type(NAS_LOGIN.password)
  await tv.walk('down', 'Sign in & browse shares')
  await tv.press('ok')
  await tv.wait('Shared folders on NAS')
  await tv.focusOn('dvr')
  await tv.press('ok')
  await tv.focusOn('Use this folder')
  await tv.press('right')
  await tv.press('ok')
  await tv.walk('down', 'Create & open folder')
  await tv.press('ok')
  await tv.wait('Created “Kavri DVR” — press Use this folder to save.')
  expect(existsSync(join(nas.folder, 'Kavri DVR'))).toBe(true)
  await tv.walk('up', 'Use this folder')
  await tv.press('ok')

  // And on it goes with the programme that was meant.
  await tv.wait(/^UPCOMING · Harbour One HD/)
  await tv.focusOn('Schedule recording')
  await tv.press('ok')
  await tv.gone(/^UPCOMING/)
  await tv.focusOn('Harbour One HD')
  await expect.poll(() => isHoursAhead(4)).toBe(true)
  await tv.press('ok')
  await tv.wait(/^SCHEDULED · Harbour One HD/)
  await tv.focusOn('Save changes')
  await tv.press('back')
  await tv.gone(/^SCHEDULED/)

  await tv.restart()
  await tv.wait('Recordings')
  await tv.openTab('Recordings')
  await tv.wait('Scheduled (1)')
  await tv.wait(/^NAS \/ dvr \/ Kavri DVR · .* free$/)
  await tv.walk('down', 'Edit')
  await tv.walk('right', 'Cancel')
  await tv.press('ok')
  await tv.wait('No recordings yet')
  await tv.focusOn('Set up new recording')
  expect(tv.errors).toEqual([])
})
