// A household's own films: each way to bring a media server to the television, and what becomes of them then.

import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import jsQR from 'jsqr'
import { PNG } from 'pngjs'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { onAnotherDevice, typeShownCode } from '../driver/otherDevice'
import { leaveSettings, openSettings } from '../driver/settings'
import { startTelevision, type Television } from '../driver/television'
import { MEDIA_LOGIN, type MediaBrowserStandIn } from '../servers/media/mediaBrowser'
import type { PlexStandIn } from '../servers/plex'
import { everythingSentTo } from './heard'

/**
 * All tests here use one television and build on each other: the servers connected along the way
 * are the ones that the last test counts.
 */
let tv: Television
/**
 * Kept by the test itself, so that it can read the television's database from disk.
 */
let dataFolder: string

beforeAll(async () => {
  dataFolder = mkdtempSync(join(tmpdir(), 'kavri-media-'))
  tv = await startTelevision({ servers: ['plex', 'jellyfin', 'emby', 'emby/router'], dataFolder })
  await tv.pair()
  await tv.wait('What would you like to watch?')
})

afterAll(async () => {
  // Checked once at the end, which covers the whole file.
  expect(tv.errors).toEqual([])
  await tv.stop()
  // The folder goes only after the television has stopped, as its database lies in there.
  rmSync(dataFolder, { recursive: true, force: true })
})

const serverAt = <Server>(name: string) => tv.servers[name]?.server as Server

/** From the settings to the three makes of server. */
async function openAddServer(): Promise<void> {
  await openSettings(tv)
  await tv.press('down', 'ok')
  await tv.wait('My media servers')
  await tv.walk('down', 'Add a media server')
  await tv.press('ok')
  await tv.focusOn('Plex')
}

async function fill(field: 'Address' | 'Username' | 'Password', text: string): Promise<void> {
  await tv.focusOn(`${field} field`)
  await tv.type(text)
}

async function librariesOf(name: string): Promise<void> {
  await tv.wait(`Libraries from ${name}`)
  await tv.focusOn(/, shown$/)
}

async function takeAllLibraries(name: string): Promise<void> {
  await librariesOf(name)
  // Every library keeps the state it was offered with, because nothing is pressed on the way to
  // Continue.
  await tv.walk('down', 'Continue')
  await tv.press('ok')
  await tv.wait(`${name} is connected.`)
  await tv.focusOn('Done')
  await tv.press('ok')
  // Ends inside the settings, so the caller has to leave them.
  await tv.wait('My media servers')
}

test('Plex, from the first run to a film that goes on where it was stopped', async () => {
  const plex = serverAt<PlexStandIn>('plex')
  await tv.walk('right', 'Your media servers')
  await tv.press('ok')
  await tv.focusOn('Plex')
  await tv.press('ok')
  await typeShownCode(tv, `${plex.address}/link`)
  await tv.wait('Which server?')
  // The label goes on after the name, so only its beginning is compared.
  await tv.focusOn(/^Den /)
  await tv.press('ok')
  await librariesOf('Den')
  // Down passes the first library, and OK turns the second from shown to hidden.
  await tv.press('down', 'ok')
  await tv.wait('Hidden')
  await tv.press('down', 'ok')
  await tv.wait('Den is connected.')
  await tv.press('ok')
  await tv.wait('Recently Added Movies')
  // A title of the library just hidden must not reach the screen.
  expect(await tv.texts()).not.toContain('Harbour Patrol')

  await tv.openTab('Movies')
  // Found in the page by its label, whether or not it has the focus. One title can stand in
  // several rows, hence the first.
  const card = (name: string) => tv.page.locator(`[aria-label="${name}"]`).first()
  await card('Low Tide').waitFor()
  await tv.walk('down', 'The Glass Ferry')
  plex.library.addFilm('The Borrowed Coat', 2026)
  await card('The Borrowed Coat').waitFor()
  // The new film arrived while the list was open, without a key, and must not have moved the
  // viewer's place.
  await tv.focusOn('The Glass Ferry')

  await tv.press('ok')
  await tv.walk('down', 'Mark as watched')
  await tv.walk('right', 'Add to Favorites')
  // Nothing lies straight above.
  await tv.press('up')
  await tv.focusOn('Play')
  await tv.press('ok')
  // Satisfied by a remaining time from 1:50 to 1:59, so the film is really running before it is
  // paused.
  await tv.wait('-1:5')
  await tv.press('playPause', 'stop')
  await tv.wait('Resume')
  // The server's own record of requests shows what it was told: one report for each change, in
  // this order.
  const reports = plex.asked.filter(({ path }) => path === '/:/timeline').map(({ query }) => query)
  expect(reports.map(({ state }) => state)).toEqual(['playing', 'paused', 'stopped'])
  // The time is in milliseconds, so the film must have got past half a second. A report without a
  // time gives NaN and fails too.
  expect(Number(reports.at(-1)?.time)).toBeGreaterThan(500)

  await tv.openTab('Home')
  await tv.wait('Continue Watching')
  // Down in the last row, where a page leads back to its tile, and all the way up.
  await tv.walk('down', 'The Borrowed Coat')
  await tv.press('ok')
  await tv.focusOn('Play')
  await tv.back()
  // Focus alone isn't enough: the tile must also be in view after the page over it closes.
  await expect.poll(() => tv.focused()).toMatchObject({ label: 'The Borrowed Coat', isShown: true })
  await tv.walk('up', 'Play')
  // Unplugged before the restart, so the rows that follow can only come from what the television
  // has stored.
  await tv.servers.plex?.unplug()
  await tv.restart()
  await tv.wait('Continue Watching')
  await tv.openTab('Movies')
  const poster = card('The Borrowed Coat').locator('img[src*="/photo/"]')
  await card('The Borrowed Coat').waitFor()
  // The card stays while its picture is taken away, because the picture has to come from the
  // server that is gone.
  await poster.waitFor({ state: 'detached' })
  await tv.servers.plex?.plug()
  // A television is often on before its servers are.
  await tv.home()
  await tv.wake()
  // Waking is enough to bring the picture back, without a restart or a key.
  await poster.waitFor()

  // A favourite that its server has no longer: its heart can still be taken away.
  await tv.walk('down', 'The Borrowed Coat')
  await tv.press('ok')
  await tv.walk('right', 'Add to Favorites')
  await tv.press('ok')
  await tv.wait('In Favorites')
  await tv.back()
  plex.library.remove(plex.library.named('The Borrowed Coat'))
  // Gone from Movies, though the favourite stays, as the next steps show.
  await card('The Borrowed Coat').waitFor({ state: 'detached' })
  await tv.openTab('Favorites')
  await tv.walk('down', 'The Borrowed Coat')
  await tv.press('ok')
  // The page of a film that no server has any more still opens, and its buttons can be reached.
  await tv.walk('down', 'Mark as watched')
  await tv.walk('right', 'In Favorites')
  await tv.press('ok')
  await tv.wait('Add to Favorites')
  await tv.back()
  await tv.openTab('Movies')
})

test('a Jellyfin login typed on a phone reaches nobody but the television', async () => {
  const jellyfin = serverAt<MediaBrowserStandIn>('jellyfin')
  const logged: string[] = []
  tv.page.on('console', message => logged.push(message.text()))
  // Listening has to start before the login is typed, or the decisive requests would be missed.
  const sent = everythingSentTo(tv.controlPlane.address)
  await openAddServer()
  await tv.walk('right', 'Jellyfin')
  await tv.press('ok')
  await tv.wait('Waiting for your phone…')

  // The code is read from a screenshot, as a phone's camera would, so it must be legible and not
  // merely present.
  const { data, width, height } = PNG.sync.read(await tv.page.screenshot())
  const code = jsQR(Uint8ClampedArray.from(data), width, height)
  // Without a readable code an empty address is passed on, and the phone has no form to fill in.
  const phone = await onAnotherDevice(tv, code?.data ?? '')
  await phone.getByLabel('Server address').fill(jellyfin.address)
  await phone.getByLabel('User name').fill(MEDIA_LOGIN.username)
  await phone.getByLabel('Password').fill(MEDIA_LOGIN.password)
  await phone.getByRole('button').click()
  await phone.getByText('Sent.').waitFor()
  await phone.close()
  await takeAllLibraries('127.0.0.1')

  // Pictures are asked for without it.
  const tokens = jellyfin.asked.flatMap(({ headers }) => /Token="(\w+)"/.exec(headers.authorization ?? '')?.[1] ?? [])
  // The last token seen is the one in use after signing in.
  const token = tokens.at(-1) ?? 'none'
  // The second file is SQLite's write-ahead log, where recent writes can stand before they reach
  // the database. Latin-1 turns each byte into one character, so binary content can be searched
  // for plain text.
  const stored = ['catalog.db', 'catalog.db-wal'].map(name => readFileSync(join(dataFolder, 'tv', name), 'latin1'))
  // `stop` ends the listening and throws if nothing was heard, so a silent listener can't pass for
  // a kept secret.
  for (const place of [sent.stop(), logged.join('\n'), ...stored]) {
    expect(place).not.toContain(MEDIA_LOGIN.password)
    expect(place).not.toContain(token)
  }
  await leaveSettings(tv)
})

test('Jellyfin by Quick Connect', async () => {
  // The same server as in the test before, now connected a second time by another way.
  const { address } = serverAt<MediaBrowserStandIn>('jellyfin')
  await openAddServer()
  await tv.walk('right', 'Jellyfin')
  await tv.press('ok')
  await fill('Address', address)
  await tv.focusOn('Quick Connect')
  await tv.press('ok')
  await typeShownCode(tv, `${address}/web/quickconnect`)
  await takeAllLibraries('127.0.0.1')
  await leaveSettings(tv)
})

test('Emby by typing, after everything that can be typed wrong', async () => {
  await openAddServer()
  await tv.walk('right', 'Emby')
  await tv.press('ok')
  await tv.focusOn('Address field')
  // Back from the empty form returns to the make that was chosen, not to the first in the row.
  await tv.back()
  await tv.focusOn('Emby')
  await tv.press('ok')
  await fill('Address', '192.168.1.20')
  await tv.wait('Enter the server’s full address')

  // Fills in the whole form and leaves the outcome to the caller. The order matters, as each field
  // is waited for in turn.
  const signIn = async (address: string, password: string) => {
    await fill('Address', address)
    await fill('Username', MEDIA_LOGIN.username)
    await fill('Password', password)
  }
  // Nothing is expected to listen on port 9, so the connection itself fails.
  await signIn('http://127.0.0.1:9', 'x')
  await tv.wait('The server didn’t answer.')
  await tv.focusOn('Address field')
  // This one does answer, but not as an Emby server would, which has to give a different message.
  await signIn(tv.servers['emby/router']?.address ?? '', 'x')
  await tv.wait('The server sent something unexpected.')
  await signIn(tv.servers.emby?.address ?? '', 'wrong')
  await tv.wait('The server didn’t accept that login.')
  // After a refused login the focus is back on the password, and the address and user name needn't
  // be typed again.
  await tv.focusOn('Password field')
  await tv.type(MEDIA_LOGIN.password)
  await takeAllLibraries('127.0.0.1')
})

test('the last row of the servers leads on to what is wrong with them', async () => {
  for (const name of ['plex', 'jellyfin', 'emby']) await tv.servers[name]?.unplug()
  // The test before ended inside the settings. They are left and opened anew now that the servers
  // are gone.
  await leaveSettings(tv)
  await openSettings(tv)
  await tv.press('down', 'ok')
  await tv.walk('down', 'Edit lineup')
  const offline = async () => (await tv.texts()).filter(text => text.endsWith('can’t be reached right now'))
  // Three and not four: the Jellyfin server was connected twice but is listed once. The long limit
  // leaves time for each server to be found missing.
  await expect.poll(offline, { timeout: 30_000 }).toHaveLength(3)
})
