// Somebody three metres away changes one thing and is gone: each section of a demo television's settings, by remote.

import { expect, onTestFinished, test } from 'vitest'
import { goBack, label, openSettings, walkTo } from '../driver/settings'
import { startTelevision, type Television } from '../driver/television'
import { XTREAM_LOGIN } from '../servers/xtream'

/** Opens a section from the list and comes back to its row, which then tells how things stand. */
async function inSection(
  tv: Television,
  {
    section,
    first,
    key = 'ok',
    says = section,
  }: { section: string; first: string; key?: string; says?: string | RegExp },
  change: () => Promise<void>,
): Promise<void> {
  await walkTo(tv, 'down', section)
  await tv.press(key)
  await tv.wait('Menu · Back to Settings')
  expect(await label(tv)).toBe(first)
  await change()
  await goBack(tv)
  await tv.gone('Menu · Back to Settings')
  expect(await label(tv)).toBe(section)
  await tv.wait(says)
}

test('what is set in each section is told by its row, and still holds after a restart', async () => {
  const tv = await startTelevision()
  onTestFinished(tv.stop)
  await tv.demo()
  await openSettings(tv)

  await inSection(tv, { section: 'Menu', first: 'Home', says: /^\d tabs · starts on Live TV$/ }, async () => {
    await walkTo(tv, 'down', 'Series')
    await tv.press('ok')
    await walkTo(tv, 'down', 'Start on Home')
    await tv.press('right', 'ok', 'down')
    // It can be hidden now that the television no longer starts on Home.
    expect(await label(tv)).toBe('Hide the Menu')
  })
  await inSection(tv, { section: 'Guide & channels', first: '7 days', says: '3-day guide' }, async () => {
    await tv.press('left', 'ok')
    expect(await label(tv)).toBe('3 days')
    await tv.press('down')
    expect(await label(tv)).toBe('Refresh now')
  })
  await inSection(tv, { section: 'Audio', first: 'Auto', key: 'right', says: 'French' }, async () => {
    await walkTo(tv, 'right', 'French')
    await tv.press('ok')
    // Down leads to the next bar, and a language that isn't chosen stays unchosen.
    await tv.press('down')
    expect(await label(tv)).toBe('Swedish')
  })
  const sports = { section: 'Sports', first: 'Sports on Home', key: 'right', says: 'NFL · MLB · NHL · scores hidden' }
  await inSection(tv, sports, async () => {
    await tv.press('ok', 'down')
    // While sports are off there is nothing to choose among the leagues.
    expect(await label(tv)).toBe('Hide scores')
    await tv.press('ok', 'up', 'ok', 'down', 'down')
    expect(await label(tv)).toBe('NBA')
    await tv.press('ok')
  })
  await inSection(tv, { section: 'This TV', first: 'Linked to your account.', says: 'Linked' }, async () => {
    await tv.press('down', 'ok')
    expect(await label(tv)).toBe('Keep this TV')
    await tv.press('ok')
    expect(await label(tv)).toBe('Unlink this TV')
  })
  await inSection(tv, { section: 'About', first: 'FFmpeg' }, async () => {
    await tv.press('down', 'ok')
    await tv.wait('Lucide · ISC, MIT')
    expect(await label(tv)).toMatch(/^License paragraph 1 of \d+$/)
    await tv.press('down', 'menu')
    expect(await label(tv)).toBe('Lucide')
  })
  await goBack(tv)
  await tv.gone('Press OK or Right to open')
  expect(await label(tv)).toBe('Settings')

  await tv.restart()
  await expect.poll(() => label(tv), { timeout: 15_000 }).toBe('Live TV')
  expect(await tv.texts()).not.toContain('Series')
  await openSettings(tv)
  await tv.wait('3-day guide')
  expect(await tv.texts()).toEqual(expect.arrayContaining(['French', 'NFL · MLB · NHL · scores hidden']))
  await inSection(tv, { section: 'Menu', first: 'Home', says: 'All tabs · starts on Home' }, async () => {
    await walkTo(tv, 'down', 'Use provider defaults')
    await tv.press('ok')
    await tv.gone('Use provider defaults')
    expect(await label(tv)).toBe('Home')
  })
  expect(tv.errors).toEqual([])
})

test('a household’s own source is added, switched away from, and removed while it is watched', async () => {
  const tv = await startTelevision({ servers: ['xtream'] })
  onTestFinished(tv.stop)
  const provider = new URL(tv.servers.xtream?.address ?? '').host
  const openSources = async () => {
    await openSettings(tv)
    await tv.press('ok')
    await tv.wait('Personal sources stay on this TV.')
    expect(await label(tv)).toBe('Kavri')
  }
  await tv.demo()
  await tv.openTab('Live TV')
  await openSources()

  await walkTo(tv, 'down', 'Add a source')
  await tv.press('ok')
  await tv.wait('Add your own playlist')
  await goBack(tv)
  expect(await label(tv)).toBe('Add a source')
  await tv.press('ok')
  await tv.wait('Add your own playlist')
  await tv.press('down')
  await tv.type(`${tv.servers.xtream?.address}`)
  await tv.press('down')
  await tv.type(XTREAM_LOGIN.username)
  await tv.press('right')
  await tv.type('wrong')
  await tv.press('down', 'ok')
  await tv.wait('This source didn’t accept the login.')
  await tv.press('up')
  await tv.type(XTREAM_LOGIN.password)
  await tv.press('down', 'ok')
  await tv.gone('Add your own playlist')
  await tv.wait('Harbour One HD')
  expect(await label(tv)).toBe('Settings')

  await openSources()
  await tv.wait('Watching now')
  await tv.press('ok')
  await tv.gone('Personal sources stay on this TV.')
  await tv.wait('Northline News')

  await openSources()
  await tv.press('down')
  expect(await label(tv)).toBe(provider)
  await tv.press('ok')
  await tv.gone('Personal sources stay on this TV.')
  await tv.wait('Harbour One HD')

  await openSources()
  await tv.press('down', 'right')
  expect(await label(tv)).toBe(`Remove ${provider}`)
  await tv.press('ok')
  await tv.gone(provider)
  expect(await label(tv)).toBe('Add a source')
  await goBack(tv)
  await inSection(tv, { section: 'Guide & channels', first: '7 days' }, async () => {
    await tv.servers.xtream?.unplug()
    await tv.press('down', 'ok')
    await tv.wait("Couldn't refresh. Try again later.")
    expect(await label(tv)).toBe('Refresh now')
    await tv.servers.xtream?.plug()
  })
  await goBack(tv)
  await tv.gone('Press OK or Right to open')
  // What is watched stays until something else is.
  await tv.press('down', 'right', 'ok')
  await tv.page.waitForFunction(() => (document.querySelector('video')?.currentTime ?? 0) > 0)
  await tv.restart()
  await tv.wait('What would you like to watch?')
  expect(await tv.texts()).not.toContain(provider)
  expect(tv.errors).toEqual([])
})
