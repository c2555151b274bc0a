// A household's television from its box on: paired through the site, started again the next day, and with a part of the
// world gone.

import { expect, onTestFinished, test } from 'vitest'
import { startTelevision, type Television, type TelevisionOptions } from '../driver/television'
import { viewerOf } from '../driver/viewer'

// A wrong screen that flashes by is gone before a test could look, so the page itself looks at every frame. Each screen
// is known by a text that only it has.
const WATCH = `
  globalThis.screensSeen = []
  const screens = {
    'Connect this TV': 'pairing',
    'What would you like to watch?': 'choice',
    'Start watching': 'getting ready',
    'Live TV': 'television',
  }
  requestAnimationFrame(function look() {
    const texts = globalThis.kavriRemote?.texts() ?? []
    const mark = Object.keys(screens).find(mark => texts.some(text => text.includes(mark)))
    if (mark && screensSeen.at(-1) !== screens[mark]) screensSeen.push(screens[mark])
    requestAnimationFrame(look)
  })`

async function television(options?: TelevisionOptions) {
  const tv = await startTelevision(options)
  onTestFinished(tv.stop)
  await tv.page.addInitScript(WATCH)
  return tv
}

/** What a viewer saw after the start-up screen, since the television was last switched on. */
const screensSinceStart = (tv: Television) => tv.page.evaluate('screensSeen')

/** The television's page on a phone. */
async function atSite(tv: Television) {
  const phone = await tv.page.context().browser()?.newPage()
  if (!phone) throw new Error('The browser has gone.')
  await phone.goto(tv.controlPlane.address)
  await phone.locator('a[href^="/televisions/"]').click()
  return phone
}

async function removeAtSite(tv: Television): Promise<void> {
  const phone = await atSite(tv)
  await phone.getByRole('button', { name: 'Remove this television' }).click()
  await phone.getByRole('status').waitFor()
  await phone.close()
}

test('a new television joins its household, goes straight to its channels the next day, and leaves again', async () => {
  const tv = await television()
  await tv.wait('YOUR CODE')
  await tv.focusOn('Have a code from your provider?')
  await tv.pair()
  await tv.wait('This TV is connected.')
  await tv.wait('What would you like to watch?')
  await tv.focusOn('Kavri provider source')
  await tv.press('ok')
  await tv.wait('Start watching')
  await tv.wait(/^\d+ channels · 7 days$/)
  expect(await tv.texts()).toEqual(expect.arrayContaining(['33 ready', '67 films · 26 series']))
  await tv.focusOn('Start watching')
  await tv.press('ok')
  await tv.wait('Live TV')
  await tv.focusOn('Home')

  await tv.restart()
  await tv.wait('Live TV')
  expect(await screensSinceStart(tv)).toEqual(['television'])
  await tv.focusOn('Home')

  // Taken out of the household while a channel plays.
  await tv.openTab('Live TV')
  await tv.wait('Northline News')
  await tv.press('down', 'right', 'ok')
  await tv.gone('Live TV')
  await removeAtSite(tv)
  await tv.home()
  await tv.wake()
  await tv.wait('This TV was removed. Pair it again to keep watching.')
  expect(await tv.page.locator('video').count()).toBe(0)
  await tv.wait('New code in')
  await tv.focusOn('Have a code from your provider?')
  expect(tv.errors).toEqual([])
})

test('a television that slept beside its pairing code wakes up with a new one', async () => {
  const tv = await television()
  const code = () => tv.page.getByTestId('code-tiles').innerText()
  const lastEvening = await code()
  await tv.home()
  await tv.wake(8 * 3_600_000)
  await expect.poll(code, { timeout: 20_000 }).not.toBe(lastEvening)
  await tv.pair()
  await tv.wait('This TV is connected.')
  expect(tv.errors).toEqual([])
})

test('a new password typed at the site reaches a television that slept, which stays where it was', async () => {
  const tv = await television({ servers: ['xtream'] })
  const { press, focus, picture, leavePicture } = viewerOf(tv)
  await tv.watch('xtream')
  await tv.openTab('Movies')
  await press('down*2 right*3', /^The /)
  const film = (await focus()) ?? ''
  await press('ok', 'Play')
  await press('ok', 'Pause')
  await picture('full')
  const minute = 60
  await tv.page.locator('video').evaluate((video: HTMLVideoElement, at) => {
    video.currentTime = at
  }, minute)
  await tv.wait(/^1:0\d$/)
  await press('stop', 'Play')

  await tv.home()
  const { address = '', server } = tv.servers.xtream ?? {}
  server?.renewPassword?.('renewed')
  const phone = await atSite(tv)
  await phone.getByText('Add something to play').click()
  await phone.locator('[name=plays][value=xtream]').check()
  await phone.locator('[name=server]').fill(address)
  await phone.locator('[name=username]').fill('viewer')
  await phone.locator('[name=password]').fill('renewed')
  await phone.getByRole('button', { name: 'Add', exact: true }).click()
  await phone.getByRole('status').waitFor()
  await phone.close()
  await tv.wake(8 * 3_600_000)
  await tv.page.waitForTimeout(4000)

  // The film goes on where it was left, from its page as well as from Home.
  const place = () => tv.page.locator('video').evaluate((video: HTMLVideoElement) => video.currentTime)
  await press('ok', 'Pause')
  await picture('full')
  expect(await place()).toBeGreaterThanOrEqual(minute)
  await leavePicture('Play')
  await press('stop back', film)
  await tv.openTab('Home')
  await press('down', 'Play')
  await press('ok', 'Pause')
  await picture('full')
  expect(await place()).toBeGreaterThanOrEqual(minute)
  expect(tv.errors).toEqual([])
})

test('a television that was paired shows its kept channels while a server is gone', async () => {
  const tv = await television({ servers: ['xtream'] })
  const provider = tv.servers.xtream
  await tv.watch('xtream')
  await tv.openTab('Live TV')
  await tv.wait('Harbour One HD')

  // Only the provider is gone: the channels are there, without a word about it.
  await provider?.unplug()
  await tv.restart()
  await tv.wait('Live TV')
  expect(await screensSinceStart(tv)).toEqual(['television'])
  await tv.focusOn('Home')
  await tv.openTab('Live TV')
  await tv.wait('Harbour One HD')
  await tv.press('down', 'right', 'ok')
  await tv.wait('Still trying')
  // The next channel has only just been asked.
  await tv.press('channelUp')
  await tv.wait('CH 2')
  expect((await tv.texts()).join()).not.toContain('Still trying')

  // Nobody says whether this TV still belongs to the household. It waits, and goes on by itself.
  await tv.controlPlane.unplug()
  await tv.restart()
  await tv.wait("Can't reach the service. Check this TV's network.")
  await tv.controlPlane.plug()
  await tv.wait('Live TV')
  expect(await screensSinceStart(tv)).toEqual(['pairing', 'television'])
  await tv.focusOn('Home')
  await tv.openTab('Live TV')
  await tv.wait('Harbour One HD')
  expect(tv.errors).toEqual([])
})
