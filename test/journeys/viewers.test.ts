// A household's viewers by remote: who they are, what their PINs open, and what stays shut.

import { expect, onTestFinished, test } from 'vitest'
import { startTelevision, type Television, type TelevisionOptions } from '../driver/television'
import { XTREAM_LOGIN } from '../servers/xtream'

async function television(options?: TelevisionOptions): Promise<Television> {
  const tv = await startTelevision({ servers: ['xtream'], ...options })
  onTestFinished(tv.stop)
  await tv.pair({ plays: 'xtream', server: tv.servers.xtream?.address ?? '', ...XTREAM_LOGIN })
  await tv.wait('What would you like to watch?')
  await tv.press('ok')
  await tv.wait('Start watching')
  await tv.press('ok')
  await tv.wait('Movies')
  return tv
}

const focusOn = (tv: Television, label: string | RegExp) =>
  expect
    .poll(async () => (await tv.focused())?.label, { timeout: 5000 })
    .toEqual(typeof label === 'string' ? label : expect.stringMatching(label))

/** Presses a key until the focus is there. */
async function go(tv: Television, key: string, label: string): Promise<void> {
  for (let steps = 0; steps < 20 && (await tv.focused())?.label !== label; steps++) await tv.press(key)
  await focusOn(tv, label)
}

async function openProfiles(tv: Television): Promise<void> {
  await tv.openTab('Live TV')
  await go(tv, 'up', 'Live TV')
  for (let steps = 0; steps < 9 && !(await tv.focused())?.label.startsWith('Profile '); steps++) await tv.press('right')
  await tv.press('ok')
  await tv.wait('Who’s watching?')
}

/** The digits by the keypad on the screen. */
async function enter(tv: Television, pin: string): Promise<void> {
  for (const digit of pin) {
    await focusOn(tv, /^(Digit|Clear|Delete)/)
    const place = (label = '') =>
      '123456789c0d'.indexOf(label.startsWith('Digit ') ? label.slice(6) : label.charAt(0).toLowerCase())
    const from = place((await tv.focused())?.label)
    const to = place(`Digit ${digit}`)
    const rows = Math.floor(to / 3) - Math.floor(from / 3)
    const columns = (to % 3) - (from % 3)
    await tv.press(...Array(Math.abs(rows)).fill(rows > 0 ? 'down' : 'up'))
    await tv.press(...Array(Math.abs(columns)).fill(columns > 0 ? 'right' : 'left'))
    await tv.press('ok')
  }
}

test('an evening: a child and a parent join, a PIN is guessed, and a category is locked', async () => {
  let serverAheadMs = 0
  const tv = await television({ controlPlaneNow: () => Date.now() + serverAheadMs })

  await openProfiles(tv)
  await go(tv, 'right', 'Add profile')
  await tv.press('ok')
  await focusOn(tv, 'Name field')
  await tv.type('Kim')
  await tv.press('down', 'down', 'right')
  await focusOn(tv, 'Kids on')
  await tv.press('ok')
  await go(tv, 'down', 'Save')
  await tv.press('ok')
  await focusOn(tv, 'Kim')

  await go(tv, 'right', 'Add profile')
  await tv.press('ok')
  await focusOn(tv, 'Name field')
  await tv.type('Ann')
  await go(tv, 'down', 'PIN field')
  await tv.type('1234')
  await go(tv, 'right', 'PIN again field')
  await tv.type('1234')
  await go(tv, 'down', 'Save')
  await tv.press('ok')
  await focusOn(tv, 'Ann')

  // Five wrong guesses, and the server has had enough for a minute. Most of it is over when the sixth comes.
  await tv.press('ok')
  const startedMs = Date.now()
  for (let tries = 0; tries < 5; tries++) {
    await enter(tv, '0000')
    await tv.wait('PIN does not match.')
    await expect.poll(() => tv.page.getByLabel('PIN 0 of 4 digits entered').count()).toBe(1)
  }
  serverAheadMs = 56_000 - (Date.now() - startedMs)
  await enter(tv, '1234')
  await tv.wait('Too many tries. Wait a minute and try again.')
  await focusOn(tv, 'Digit 1')
  await enter(tv, '1234')
  await tv.wait('Getting Home ready')
  await tv.gone('Getting Home ready')
  await expect.poll(() => tv.page.getByLabel('Profile Ann').count()).toBe(1)

  // "Home" has no PIN yet: its first lock makes one.
  await openProfiles(tv)
  await go(tv, 'left', 'Home')
  await tv.press('ok')
  await tv.wait('Getting Home ready')
  await tv.gone('Getting Home ready')
  await tv.openTab('Live TV')
  await go(tv, 'down', 'UK | News')
  await tv.hold('ok', 800)
  await focusOn(tv, 'Hide')
  await tv.press('down', 'ok')
  await tv.wait('New PIN')
  await enter(tv, '5678')
  await tv.wait('Enter it again')
  await enter(tv, '5678')
  await tv.gone('Enter it again')
  await focusOn(tv, 'UK | News')

  // The next day Home is still Home, and the lock holds until its PIN was entered.
  await tv.restart()
  await tv.openTab('Live TV')
  await go(tv, 'down', 'UK | News')
  await tv.wait('Locked · press OK to enter the PIN')
  await tv.press('ok')
  await enter(tv, '5678')
  await tv.wait('Northlight News')

  // Kim finds neither that category nor the one for adults.
  await openProfiles(tv)
  await go(tv, 'right', 'Kim')
  await tv.press('ok')
  await tv.wait('Getting Home ready')
  await tv.gone('Getting Home ready')
  await tv.openTab('Live TV')
  await tv.wait('UK | Kids')
  expect((await tv.texts()).filter(text => /UK \| News|XXX/.test(text))).toEqual([])
  expect(tv.errors).toEqual([])
})
