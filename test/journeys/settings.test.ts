// Somebody three metres away changes one thing and is gone: each section of a demo television's settings, by remote.

import { expect, onTestFinished, test } from 'vitest'
import { startTelevision, type Television } from '../driver/television'

const label = async (tv: Television) => (await tv.focused())?.label

/** Presses a key until the control has the focus, as a viewer does who sees where it is. */
async function walkTo(tv: Television, key: string, wanted: string): Promise<void> {
  for (let steps = 0; steps < 20; steps++) {
    if ((await label(tv)) === wanted) return
    await tv.press(key)
  }
  expect(await label(tv)).toBe(wanted)
}

/** A second press within a moment counts as the same one. */
async function goBack(tv: Television): Promise<void> {
  await tv.page.waitForTimeout(160)
  await tv.press('back')
}

async function openSettings(tv: Television): Promise<void> {
  await walkTo(tv, 'up', 'Live TV')
  await walkTo(tv, 'right', 'Settings')
  await tv.press('ok')
  await tv.wait('Press OK or Right to open')
  expect(await label(tv)).toBe('IPTV sources')
}

/** Opens a section from the list and comes back to its row, which then tells how things stand. */
async function inSection(
  tv: Television,
  { section, first, key = 'ok', says = section }: { section: string; first: string; key?: string; says?: string },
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
    await tv.press('down')
    await goBack(tv)
    expect(await label(tv)).toBe('Lucide')
  })
  await goBack(tv)
  await tv.gone('Press OK or Right to open')
  expect(await label(tv)).toBe('Settings')

  await tv.restart()
  await tv.wait('Live TV')
  await openSettings(tv)
  await tv.wait('3-day guide')
  expect(await tv.texts()).toEqual(expect.arrayContaining(['French', 'NFL · MLB · NHL · scores hidden']))
  expect(tv.errors).toEqual([])
})
