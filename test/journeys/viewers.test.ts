// A household's viewers by remote: who they are, what their PINs open, and what stays shut.

import { subscribe, unsubscribe } from 'node:diagnostics_channel'
import type { IncomingMessage } from 'node:http'
import { expect, onTestFinished, test } from 'vitest'
import { startTelevision, type Television, type TelevisionOptions } from '../driver/television'
import { enterPin, goToCategory, openProfiles, switchTo } from '../driver/viewers'

async function television(options?: TelevisionOptions): Promise<Television> {
  const tv = await startTelevision({ servers: ['xtream'], ...options })
  onTestFinished(tv.stop)
  await tv.watch('xtream')
  await tv.wait('Movies')
  return tv
}

test('an evening: a child and a parent join, a PIN is guessed, and a category is locked', async () => {
  let serverAheadMs = 0
  const tv = await television({ controlPlaneNow: () => Date.now() + serverAheadMs })

  await openProfiles(tv)
  await tv.walk('right', 'Add profile')
  await tv.press('ok')
  await tv.focusOn('Name field')
  await tv.type('Kim')
  await tv.press('down', 'down', 'right')
  await tv.focusOn('Kids on')
  await tv.press('ok')
  await tv.walk('down', 'Save')
  await tv.press('ok')
  await tv.focusOn('Kim')

  await tv.walk('right', 'Add profile')
  await tv.press('ok')
  await tv.focusOn('Name field')
  await tv.type('Ann')
  await tv.walk('down', 'PIN field')
  await tv.type('1234')
  await tv.walk('right', 'PIN again field')
  await tv.type('1234')
  await tv.walk('down', 'Save')
  await tv.press('ok')
  await tv.focusOn('Ann')

  // Five wrong guesses, and the server has had enough for a minute. Most of it is over when the sixth comes.
  await tv.press('ok')
  const startedMs = Date.now()
  for (let tries = 0; tries < 5; tries++) {
    await enterPin(tv, '0000')
    await tv.wait('PIN does not match.')
    await expect.poll(() => tv.page.getByLabel('PIN 0 of 4 digits entered').count()).toBe(1)
  }
  serverAheadMs = 56_000 - (Date.now() - startedMs)
  await enterPin(tv, '1234')
  await tv.wait('Too many tries. Wait a minute and try again.')
  await tv.focusOn('Digit 1')
  await enterPin(tv, '1234')
  await tv.wait('Getting Home ready')
  await tv.gone('Getting Home ready')
  await expect.poll(() => tv.page.getByLabel('Profile Ann').count()).toBe(1)

  // "Home" has no PIN yet: its first lock makes one.
  await switchTo(tv, 'Home')
  await goToCategory(tv, 'UK | News')
  await tv.hold('ok', 800)
  await tv.focusOn('Hide')
  await tv.press('down', 'ok')
  await tv.wait('New PIN')
  await enterPin(tv, '5678')
  await tv.wait('Enter it again')
  await enterPin(tv, '5678')
  await tv.gone('Enter it again')
  await tv.focusOn('UK | News')

  // The next day Home is still Home, and the lock holds until its PIN was entered.
  await tv.restart()
  await goToCategory(tv, 'UK | News')
  await tv.wait('Locked · press OK to enter the PIN')
  await tv.press('ok')
  await enterPin(tv, '5678')
  await tv.wait('Northlight News')

  // Kim finds neither that category nor the one for adults.
  await switchTo(tv, 'Kim')
  await tv.openTab('Live TV')
  await tv.wait('UK | Kids')
  expect((await tv.texts()).filter(text => /UK \| News|XXX/.test(text))).toEqual([])
  expect(tv.errors).toEqual([])
})

/** Everything that any server of this test is sent: addresses, headers and bodies. */
function listen(): { sent: string[]; stop(): void } {
  const sent: string[] = []
  const note = (message: unknown) => {
    const { request } = message as { request: IncomingMessage }
    sent.push(`${request.url} ${JSON.stringify(request.headers)}`)
    const push = request.push.bind(request)
    request.push = (chunk, encoding) => {
      if (chunk) sent.push(String(chunk))
      return push(chunk, encoding)
    }
  }
  subscribe('http.server.request.start', note)
  return { sent, stop: () => void unsubscribe('http.server.request.start', note) }
}

test('what one television locks, the other locks too, and the household’s server learns no name of it', async () => {
  const one = await television()
  const other = await startTelevision({ controlPlane: one.controlPlane })
  onTestFinished(other.stop)
  await other.watch(one.servers.xtream?.address ?? '')
  await other.wait('Movies')
  const wire = listen()
  onTestFinished(wire.stop)

  async function choose(tv: Television, category: string, ...keys: string[]): Promise<void> {
    await goToCategory(tv, category)
    await tv.hold('ok', 800)
    await tv.focusOn('Hide')
    await tv.press(...keys, 'ok')
    await tv.gone('Only for this profile')
  }
  const listed = async (tv: Television) => {
    await tv.restart()
    await tv.openTab('Live TV')
    await tv.wait('UK | General')
    // The household's word comes a moment after the channels.
    await tv.page.waitForTimeout(1000)
    const locks = await tv.page.getByLabel('UK | News').locator('svg').count()
    return [(await tv.texts()).filter(text => /^(UK|US|DE|FR) \|/.test(text)), locks]
  }

  await choose(one, 'UK | News', 'down')
  for (const step of ['New PIN', 'Enter it again']) {
    await one.wait(step)
    await enterPin(one, '5678')
  }
  // The other one hides something at the same moment.
  await Promise.all([one.gone('Enter it again'), choose(other, 'UK | Kids')])
  await one.page.waitForTimeout(2500)

  // And then without a line to the household.
  await one.controlPlane.unplug()
  await choose(other, 'DE | Vollprogramm')
  await other.page.waitForTimeout(2000)
  await one.controlPlane.plug()

  const both = [
    ['UK | General', 'UK | News', 'UK | Sports HD', 'US | Entertainment', 'US | Sports', 'FR | Généraliste'],
    1,
  ]
  expect(await listed(other)).toEqual(both)
  expect(await listed(one)).toEqual(both)
  expect(wire.sent.filter(text => text.includes('"ciphertext"')).length).toBeGreaterThan(2)
  expect(wire.sent.filter(text => /Vollprogramm|UK( |%20|\+)\|/.test(text))).toEqual([])
  expect([...one.errors, ...other.errors]).toEqual([])
})
