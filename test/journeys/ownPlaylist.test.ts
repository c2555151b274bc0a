// A household types its own provider's login with the remote.

import { afterAll, beforeAll, expect, test } from 'vitest'
import { startTelevision, type Television } from '../driver/television'
import { XTREAM_LOGIN } from '../servers/xtream'

let tv: Television

beforeAll(async () => {
  tv = await startTelevision({ servers: ['xtream'] })
  await tv.pair()
  await tv.wait('What would you like to watch?')
})

// Errors are looked at once for both tests, which share one television.
afterAll(async () => {
  expect(tv.errors).toEqual([])
  await tv.stop()
})

// Ends on the question it began with, the focus on the provider source. The next test starts with
// the same two keys and depends on that.
test('the form keeps what was typed while its kind changes, and going back asks again', async () => {
  await tv.press('right', 'ok')
  await tv.wait('Add your own playlist')
  await tv.focusOn('Xtream login')
  await tv.press('down')
  await tv.type('tv.example')
  await tv.press('up', 'right')
  await tv.wait('Playlist link')
  expect(await tv.texts()).not.toContain('tv.example')
  await tv.press('left')
  await tv.wait('tv.example')
  await tv.press('up', 'ok')
  await tv.wait('What would you like to watch?')
  await tv.focusOn(/provider source/)
})

test('a wrong password is told in plain words, and the right one opens the source', async () => {
  const { username, password } = XTREAM_LOGIN
  await tv.press('right', 'ok')
  await tv.wait('Add your own playlist')
  await tv.press('down')
  // The whole link from the provider's mail, in place of the server's address.
  await tv.type(`${tv.servers.xtream?.address}/get.php?username=${username}&password=${password}&type=m3u_plus`)
  // Two steps lead past the user name to the password. The name is never typed, so the later
  // success also shows that it was taken from the link.
  await tv.press('down', 'down')
  await tv.type('wrong')
  await tv.press('down', 'ok')
  await tv.wait('This source didn’t accept the login.')
  await tv.focusOn('Connect')

  await tv.press('up')
  // Typing has to replace what the field holds: added to the wrong password, the right one would
  // be refused as well.
  await tv.type(password)
  await tv.press('down', 'ok')
  await tv.wait('Start watching')
  // The number of ready items is left open, while its form is not.
  expect(await tv.texts()).toEqual(expect.arrayContaining(['Done', expect.stringMatching(/^\d+ ready$/)]))
  await tv.focusOn('Start watching')
  await tv.press('ok')
  await tv.wait('Live TV')
})
