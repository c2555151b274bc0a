// A household's viewers by remote: who they are, what their PINs open, and what stays shut.

import { subscribe, unsubscribe } from 'node:diagnostics_channel'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { expect, onTestFinished, test } from 'vitest'
import { leaveSettings, openSettings } from '../driver/settings'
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
  // It stands still, so that the guesses all come within its minute, however slowly they are typed.
  let serverMs = Date.now()
  const tv = await television({ controlPlaneNow: () => serverMs })

  await openProfiles(tv)
  await tv.walk('right', 'Add profile')
  await tv.press('ok')
  await tv.focusOn('Name field')
  await tv.type('Kim')
  await tv.walk('down', 'Kids off')
  await tv.walk('right', 'Kids on')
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
  for (let tries = 0; tries < 5; tries++) {
    await enterPin(tv, '0000')
    await tv.wait('PIN does not match.')
    await expect.poll(() => tv.page.getByLabel('PIN 0 of 4 digits entered').count()).toBe(1)
  }
  serverMs += 50_000
  await enterPin(tv, '1234')
  await tv.wait('Too many tries. Wait a minute and try again.')
  await tv.focusOn('Digit 1')
  serverMs += 10_000
  await enterPin(tv, '1234')
  await tv.gone('Who’s watching?')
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

  // Kim finds neither that category nor the one for adults, also on the next morning.
  await tv.home()
  await tv.wake(8 * 3_600_000)
  await switchTo(tv, 'Kim')
  await tv.openTab('Live TV')
  await tv.wait('UK | Kids')
  expect((await tv.texts()).filter(text => /UK \| News|XXX/.test(text))).toEqual([])

  // A film's page is open while Kim hides all films: nothing is left to go back to but the tab.
  await tv.openTab('Movies')
  await tv.press('down')
  await tv.focusOn(/^The /)
  await tv.press('ok')
  await tv.focusOn('Play')
  await tv.walk('up', 'Movies')
  await openSettings(tv)
  await tv.press('ok')
  await tv.walk('down', /^Edit categories/)
  await tv.press('ok')
  await tv.focusOn('Live')
  await tv.press('right', 'ok', 'down')
  for (const film of ['New Releases', 'Action', 'Comedy', 'Family', 'Documentaries', 'Christmas Films']) {
    await tv.focusOn(`${film}, Shown`)
    await tv.press('ok', 'down')
  }
  await tv.back()
  await leaveSettings(tv)
  await tv.walk('down', 'Play')
  await tv.back()
  await tv.wait('Nothing here')
  await tv.focusOn('Movies')
  expect(tv.errors).toEqual([])
})

/** Everything that any server of this test is sent: addresses, headers and bodies. */
function listen() {
  const sent: string[] = []
  /** Where televisions have put what they lock: each has an address of its own. */
  const kept = new Set<string | undefined>()
  const noteEnd = (message: unknown) => {
    const { request, response } = message as { request: IncomingMessage; response: ServerResponse }
    if (request.method === 'PUT' && response.statusCode < 300) kept.add(request.url)
  }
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
  subscribe('http.server.response.finish', noteEnd)
  const stop = () => {
    unsubscribe('http.server.request.start', note)
    unsubscribe('http.server.response.finish', noteEnd)
  }
  return { sent, kept, stop }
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
  async function showsBoth(tv: Television): Promise<void> {
    const seen = async () => [
      (await tv.texts()).filter(text => /^(UK|US|DE|FR) \|/.test(text)),
      await tv.page.getByLabel('UK | News').locator('svg').count(),
    ]
    await tv.restart()
    await tv.openTab('Live TV')
    // The household's word comes a moment after the channels.
    await expect
      .poll(seen)
      .toEqual([
        ['UK | General', 'UK | News', 'UK | Sports HD', 'US | Entertainment', 'US | Sports', 'FR | Généraliste'],
        1,
      ])
  }

  await choose(one, 'UK | News', 'down')
  for (const step of ['New PIN', 'Enter it again']) {
    await one.wait(step)
    await enterPin(one, '5678')
  }
  // The other one hides something at the same moment.
  await Promise.all([one.gone('Enter it again'), choose(other, 'UK | Kids')])
  await expect.poll(() => wire.kept.size).toBe(2)

  // And then without a line to the household.
  await one.controlPlane.unplug()
  await choose(other, 'DE | Vollprogramm')
  wire.kept.clear()
  await one.controlPlane.plug()

  await showsBoth(other)
  await expect.poll(() => wire.kept.size).toBe(1)
  await showsBoth(one)
  expect(wire.sent.filter(text => text.includes('"ciphertext"')).length).toBeGreaterThan(2)
  expect(wire.sent.filter(text => /Vollprogramm|UK( |%20|\+)\|/.test(text))).toEqual([])
  expect([...one.errors, ...other.errors]).toEqual([])
})
