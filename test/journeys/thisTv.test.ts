// The television itself: it joins an account, leaves it, and updates itself.

import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { openSettings } from '../driver/settings'
import { startTelevision, type Television } from '../driver/television'

/** The code that the focused row shows, as it is spoken. */
async function shownCode(tv: Television, name: string): Promise<string> {
  // The pattern wants the name and then six single characters, each after a space, so the wait
  // lasts until the focused row carries a whole code.
  await tv.focusOn(new RegExp(`^${name}( \\w){6}$`))
  // A label such as "Link code A B 3 D 5 F" loses its name first and then its spaces, which leaves
  // "AB3D5F" for typing.
  return (await tv.label())?.slice(name.length).replaceAll(' ', '') ?? ''
}

/** Types a code on the television's own page or, for an account, on the account's. */
async function typeAtSite(tv: Television, code: string, page: 'television' | 'account'): Promise<void> {
  // A page opened from the browser gets a context of its own, so the phone shares no cookies or
  // storage with the television's page.
  const phone = await tv.page.context().browser()?.newPage()
  if (!phone) throw new Error('There is no phone.')
  await phone.goto(`${tv.controlPlane.address}${page === 'account' ? '/account' : ''}`)
  if (page === 'television') await phone.getByRole('link', { name: 'Television' }).last().click()
  await phone.getByLabel('Code on your TV').fill(code)
  await phone.getByRole('button', { name: 'Continue' }).click()
  // The status is the site's answer to Continue. Closing the page before it appears could cut the
  // request off.
  await phone.getByRole('status').waitFor()
  await phone.close()
}

test('a provider’s television is linked, moved to the household’s account, and given back', async () => {
  const tv = await startTelevision()
  onTestFinished(tv.stop)
  await tv.wait('New code in')
  await tv.press('ok')
  await tv.wait('Enter your Setup code')
  await tv.type(tv.controlPlane.server.setupCode)
  await tv.wait('Start watching')
  await tv.press('ok')
  await tv.gone('Start watching')
  await openSettings(tv)
  await tv.walk('down', 'This TV')
  await tv.press('ok')

  // The code is read from the focused row, so the focus has to be on it before the phone opens.
  // The same holds for the account code below.
  await typeAtSite(tv, await shownCode(tv, 'Link code'), 'television')
  await tv.wait('Linked to your account.')
  await tv.press('down')
  await tv.focusOn('Move to your own account')
  await tv.press('ok')
  await typeAtSite(tv, await shownCode(tv, 'Account code'), 'account')
  await tv.wait('Done. This TV is on your account now.')

  // The question opens with the focus on Keep this TV. OK there must lead back to the row and
  // leave the link as it was.
  await tv.press('down', 'ok')
  await tv.focusOn('Keep this TV')
  await tv.press('ok')
  await tv.focusOn('Unlink this TV')
  // The network goes after the row has the focus and before the question is answered, so it is the
  // unlinking itself that fails. The row must then still be there for a second attempt.
  await tv.controlPlane.unplug()
  await tv.press('ok', 'right', 'ok')
  await tv.wait("Couldn't unlink this TV. Check the network and try again.")
  await tv.focusOn('Unlink this TV')
  await tv.controlPlane.plug()
  await tv.press('ok', 'right', 'ok')
  await tv.wait('This TV was unlinked.')
  await tv.wait('New code in')

  // The next household begins with its channels, not with the settings that were open.
  await tv.demo()
  await tv.wait('Live TV')
  expect(await tv.texts()).not.toContain('Press OK or Right to open')
  expect(tv.errors).toEqual([])
})

test('an update is allowed, fetched and installed; one that was put off or tampered with is not', async () => {
  const dataFolder = mkdtempSync(join(tmpdir(), 'kavri-updates-'))
  onTestFinished(() => rmSync(dataFolder, { recursive: true }))
  // Every call overwrites the same two files, so one release is on offer at a time. Version 2 is
  // written as versionCode 2 and versionName 0.2.0, with the content on the line below.
  const release = (version: number, content = 'the app') => {
    const folder = join(dataFolder, 'control-plane/release')
    mkdirSync(folder, { recursive: true })
    const head = JSON.stringify({ versionCode: version, versionName: `0.${version}.0` })
    writeFileSync(join(folder, 'kavri.apk'), `${head}\n${content}`)
    writeFileSync(join(folder, 'notes.txt'), 'Channels appear faster.')
  }
  release(2)
  const tv = await startTelevision({ dataFolder })
  onTestFinished(tv.stop)
  await tv.demo()
  await tv.wait('Kavri 0.2.0')
  expect(await tv.texts()).toContain('Channels appear faster.')
  await tv.focusOn('Update now')
  await tv.press('ok')
  await tv.wait('First, let Kavri install its own updates.')
  await tv.focusOn('Open setting')
  await tv.press('ok')
  await tv.wait('Turn on Kavri, press Back, then try again.')
  await tv.press('ok')
  await tv.wait('Choose Install on the next screen.')
  await tv.focusOn('Update now')

  await tv.restart()
  await tv.wait('Version 0.2.0')
  await tv.wait('Live TV')
  expect(await tv.texts()).not.toContain('Kavri 0.2.0')

  release(3)
  await tv.restart()
  await tv.wait('Kavri 0.3.0')
  // The version stays 3 and "the apq" is as long as "the app", so neither the number nor the size
  // gives the change away. The offer on the screen was made for the earlier content.
  release(3, 'the apq')
  await tv.press('ok')
  await tv.wait('That didn’t work.')
  await tv.focusOn('Try again')
  await tv.press('back')
  await tv.gone('That didn’t work.')
  await tv.restart()
  await tv.wait('Live TV')
  expect(await tv.texts()).not.toContain('Kavri 0.3.0')

  // Putting off 0.3.0 must not silence what follows: a higher version is offered again.
  release(4)
  await tv.restart()
  await tv.wait('Kavri 0.4.0')
  // Published anew while its offer is on the screen: the television hears of it at its next question.
  release(4, 'the app, mended')
  await tv.press('ok')
  await tv.wait('That didn’t work.')
  await tv.home()
  await tv.wake()
  // Each try presses OK again before it reads the screen, because the moment at which the
  // television knows the new release isn't fixed.
  const tryAgain = () => tv.press('ok').then(tv.texts)
  await expect.poll(tryAgain).toContainEqual(expect.stringMatching(/^Choose Install on the next screen/))
  expect(tv.errors).toEqual([])
})
