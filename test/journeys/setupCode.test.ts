// A television out of its box, and a code from the provider: mistyped, run out, used by another, guessed, and right.

import { expect, onTestFinished, test } from 'vitest'
import { createDeviceClient } from '../../src/device/client'
import { startTelevision } from '../driver/television'

const MONTH_MS = 31 * 24 * 60 * 60_000

async function atSetupCode(controlPlaneNow = Date.now) {
  const tv = await startTelevision({ controlPlaneNow })
  onTestFinished(tv.stop)
  await tv.wait('New code in')
  // Even in its first moment a code has ten minutes, and no second more.
  expect((await tv.texts()).find(text => text.startsWith('New code in'))).toMatch(/ (10:00|9:5\d)$/)
  await tv.press('ok')
  await tv.wait('Enter your Setup code')
  // A worn remote sends Back twice. That closes the entry, and not the television.
  await tv.page.evaluate(() => Promise.all([1, 2].map(() => globalThis.kavriRemote?.press('back'))))
  await tv.gone('Enter your Setup code')
  await tv.wait('YOUR CODE')
  await tv.press('ok')
  await tv.wait('Enter your Setup code')
  return { tv, setupCode: tv.controlPlane.server.setupCode }
}

test('says why a code is refused, then takes the right one', async () => {
  let aheadMs = 0
  const { tv, setupCode } = await atSetupCode(() => Date.now() + aheadMs)
  await tv.type('AAAAAAAA')
  await tv.wait("That code isn't right. Check it and try again.")

  aheadMs = MONTH_MS
  await tv.type(setupCode)
  await tv.wait('That code has expired. Ask your provider for a new one.')

  aheadMs = 0
  await tv.type(setupCode)
  await tv.wait('Start watching')
  expect(tv.errors).toEqual([])
})

test('a code that another television used is refused, and guessing has to wait', async () => {
  const { tv, setupCode } = await atSetupCode()
  const hash = '9f86d081884c7d659a2feaa0c55ad015a3bf4f1b2b0b822cd15d6c15b0f00a08'
  const other = createDeviceClient(tv.controlPlane.address, {
    secrets: { secret: async () => 'test', secretHash: async () => hash },
  })
  await other.redeemSetupCode((await other.createSession()).deviceId, setupCode)
  await tv.type(setupCode)
  await tv.wait('That code was already used.')

  for (let guess = 0; guess < 5; guess++) {
    await tv.type(`AAAAAAA${guess + 2}`)
    await tv.wait("That code isn't right.")
  }
  await tv.type('AAAAAAAA')
  await tv.wait(/^Too many tries\. Try again in [01]:\d\d\.$/)
  expect(tv.errors).toEqual([])
})
