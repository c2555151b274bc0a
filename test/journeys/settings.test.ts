// Somebody three metres away changes one thing and is gone: each section of a demo television's settings, by remote.

import { expect, onTestFinished, test } from 'vitest'
import { openSettings } from '../driver/settings'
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
  // Walking goes downwards from the row that has the focus, and each visit ends on its own row, so
  // calls in a row must follow the order of the list. The change has to leave the focus where a
  // single Back returns to the list. Without says, just the section's name is waited for.
  await tv.walk('down', section)
  await tv.press(key)
  await tv.wait('Menu · Back to Settings')
  await tv.focusOn(first)
  await change()
  await tv.back()
  await tv.gone('Menu · Back to Settings')
  await tv.focusOn(section)
  await tv.wait(says)
}

test('what is set in each section is told by its row, and still holds after a restart', async () => {
  const tv = await startTelevision()
  // Registered at once, so the television is stopped even when a later step fails.
  onTestFinished(tv.stop)
  await tv.demo()
  await openSettings(tv)

  // Hiding Series and moving the start to Live TV both show in the row. The number of tabs is left
  // open, as any digit matches.
  await inSection(tv, { section: 'Menu', first: 'Home', says: /^\d tabs · starts on Live TV$/ }, async () => {
    await tv.walk('down', 'Series')
    await tv.press('ok')
    await tv.walk('down', 'Start on Home')
    await tv.press('right', 'ok', 'down')
    // It can be hidden now that the television no longer starts on Home.
    await tv.focusOn('Hide the Menu')
  })
  // One step left of 7 days lies 3 days, and the row repeats the choice.
  await inSection(tv, { section: 'Guide & channels', first: '7 days', says: '3-day guide' }, async () => {
    await tv.press('left', 'ok')
    await tv.focusOn('3 days')
    await tv.press('down')
    await tv.focusOn('Refresh now')
  })
  // Opened with Right here, where other sections use OK; both keys have to work.
  await inSection(tv, { section: 'Audio', first: 'Auto', key: 'right', says: 'French' }, async () => {
    await tv.walk('right', 'French')
    await tv.press('ok')
    // Down leads to the next bar, and a language that isn't chosen stays unchosen.
    await tv.press('down')
    await tv.focusOn('Swedish')
  })
  const sports = { section: 'Sports', first: 'Sports on Home', key: 'right', says: 'NFL · MLB · NHL · scores hidden' }
  await inSection(tv, sports, async () => {
    await tv.press('ok', 'down')
    // While sports are off there is nothing to choose among the leagues.
    await tv.focusOn('Hide scores')
    // OK hides the scores, Up and OK switch sports on again, and two steps down reach the NBA
    // among the leagues that are back. OK there takes it out, which leaves NFL, MLB and NHL in the
    // row.
    await tv.press('ok', 'up', 'ok', 'down', 'down')
    await tv.focusOn('NBA')
    await tv.press('ok')
  })
  await inSection(tv, { section: 'This TV', first: 'Linked to your account.', says: 'Linked' }, async () => {
    await tv.press('down', 'ok')
    // Unlinking asks first and puts the focus on the harmless answer. Choosing it keeps the row at
    // "Linked".
    await tv.focusOn('Keep this TV')
    await tv.press('ok')
    await tv.focusOn('Unlink this TV')
  })
  await inSection(tv, { section: 'About', first: 'FFmpeg' }, async () => {
    await tv.press('down', 'ok')
    await tv.wait('Lucide · ISC, MIT')
    await tv.focusOn(/^License paragraph 1 of \d+$/)
    // Menu leads from the licence text back to its entry in the list, so the Back in inSection
    // then leaves the section itself.
    await tv.press('down', 'menu')
    await tv.focusOn('Lucide')
  })
  await tv.back()
  await tv.gone('Press OK or Right to open')
  await tv.focusOn('Settings')

  await tv.restart()
  // The focus on Live TV shows that the chosen start tab was stored, not just displayed.
  await tv.focusOn('Live TV')
  expect(await tv.texts()).not.toContain('Series')
  await openSettings(tv)
  await tv.wait('3-day guide')
  expect(await tv.texts()).toEqual(expect.arrayContaining(['French', 'NFL · MLB · NHL · scores hidden']))
  await inSection(tv, { section: 'Menu', first: 'Home', says: 'All tabs · starts on Home' }, async () => {
    await tv.walk('down', 'Use provider defaults')
    await tv.press('ok')
    // With the defaults restored there is nothing left to reset, so the button goes away and the
    // focus has to find a new place.
    await tv.gone('Use provider defaults')
    await tv.focusOn('Home')
  })
  expect(tv.errors).toEqual([])
})

test('a household’s own source is added, switched away from, and removed while it is watched', async () => {
  const tv = await startTelevision({ servers: ['xtream'] })
  onTestFinished(tv.stop)
  // The new source is listed under its host, port included, and this name finds its row later.
  // Without an address the URL constructor throws, and the test ends here.
  const provider = new URL(tv.servers.xtream?.address ?? '').host
  // The sources are the first row of the settings, so OK opens them without walking. The focus
  // then starts on Kavri, which the steps below count from.
  const openSources = async () => {
    await openSettings(tv)
    await tv.press('ok')
    await tv.wait('Personal sources stay on this TV.')
    await tv.focusOn('Kavri')
  }
  await tv.demo()
  await tv.openTab('Live TV')
  await openSources()

  await tv.walk('down', 'Add a source')
  await tv.press('ok')
  await tv.wait('Add your own playlist')
  // Leaving the form must return the focus to the row that opened it, from where OK opens it
  // again.
  await tv.back()
  await tv.focusOn('Add a source')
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
  // After the refusal the focus is still on the button, and Up leads back to the password. The
  // address and username aren't entered again.
  await tv.press('up')
  await tv.type(XTREAM_LOGIN.password)
  await tv.press('down', 'ok')
  await tv.gone('Add your own playlist')
  await tv.wait('Harbour One HD')
  await tv.focusOn('Settings')

  await openSources()
  await tv.wait('Watching now')
  // OK on a source switches to it: the demo's channel appears here, and the provider's own after
  // the next switch.
  await tv.press('ok')
  await tv.gone('Personal sources stay on this TV.')
  await tv.wait('Northline News')

  await openSources()
  await tv.press('down')
  await tv.focusOn(provider)
  await tv.press('ok')
  await tv.gone('Personal sources stay on this TV.')
  await tv.wait('Harbour One HD')

  await openSources()
  // Right of a source's row lies the button that removes it.
  await tv.press('down', 'right')
  await tv.focusOn(`Remove ${provider}`)
  await tv.press('ok')
  await tv.gone(provider)
  await tv.focusOn('Add a source')
  await tv.back()
  await inSection(tv, { section: 'Guide & channels', first: '7 days' }, async () => {
    // The provider is cut off so that the refresh fails. The message must appear with the focus
    // still on the button, and the provider is plugged in again before playback is tried.
    await tv.servers.xtream?.unplug()
    await tv.press('down', 'ok')
    await tv.wait("Couldn't refresh. Try again later.")
    await tv.focusOn('Refresh now')
    await tv.servers.xtream?.plug()
  })
  await tv.back()
  await tv.gone('Press OK or Right to open')
  // What is watched stays until something else is.
  await tv.press('down', 'right', 'ok')
  // A clock above zero shows that a channel still plays although its source is gone from the list.
  await tv.page.waitForFunction(() => (document.querySelector('video')?.currentTime ?? 0) > 0)
  await tv.restart()
  // The restart is what ends the removed source: the television asks what to watch, and the host's
  // name no longer appears.
  await tv.wait('What would you like to watch?')
  expect(await tv.texts()).not.toContain(provider)
  expect(tv.errors).toEqual([])
})
