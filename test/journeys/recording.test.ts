// A film is recorded to the household's NAS: while it is watched, over a break, over a restart, and with nobody there.

import { mkdtempSync, readdirSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openSecretStore } from '../../host/service/secretStore'
import type { DvrSchedule } from '../../src/dvr/records'
import { startTelevision, type Television } from '../driver/television'
import { type Viewer, viewerOf, walkControls } from '../driver/viewer'
import { NAS_LOGIN, type Nas, startSamba } from '../servers/nas'

/**
 * Both tests share these, and the second builds on the first: it reads the folder "Kavri DVR"
 * created there and copies a schedule left in the store below dataFolder.
 */
let dataFolder: string
let nas: Nas
let tv: Television
let viewer: Viewer

beforeAll(async () => {
  dataFolder = mkdtempSync(join(tmpdir(), 'kavri-recording-'))
  nas = await startSamba()
  writeFileSync(join(nas.folder, 'holiday.ts'), 'somebody’s own')
  tv = await startTelevision({ servers: ['xtream'], devices: [nas.device], dataFolder, aloneAfterMs: 500 })
  viewer = viewerOf(tv)
  await tv.watch('xtream')
  await tv.openTab('Live TV')
  await tv.wait('Harbour One HD')
})
afterAll(async () => {
  // The optional calls cover a beforeAll that failed before the television or the NAS was started.
  await tv?.stop()
  await nas?.close()
  rmSync(dataFolder, { recursive: true, force: true })
})

/** Goes to a control by its name, the shortest way. */
async function reach(name: string): Promise<void> {
  const control = tv.page.locator(`#stage [aria-label="${name}"]`).first()
  for (let steps = 0; steps < 12 && (await tv.label()) !== name; steps++) {
    // Positions are measured again before each press, since the page may scroll or change. With
    // the focus at y 100 and 50 high, a control at y 150 or lower is reached with down, while one
    // at y 120 overlaps its row and is approached sideways. When either frame is missing, the turn
    // is spent waiting 200 ms.
    const [to, from] = [await control.boundingBox(), (await tv.focused())?.frame]
    if (!to || !from) await tv.page.waitForTimeout(200)
    else if (to.y >= from.y + from.height) await tv.press('down')
    else if (to.y + to.height <= from.y) await tv.press('up')
    else await tv.press(to.x > from.x ? 'right' : 'left')
  }
  // The loop ends quietly after twelve turns even if the control wasn't reached, so arrival is
  // left to this call.
  await tv.focusOn(name)
}

async function choose(name: string): Promise<void> {
  await reach(name)
  await tv.press('ok')
}

async function fill(field: string, text: string): Promise<void> {
  await reach(`${field} field`)
  await tv.type(text)
}

/**
 * Reads the folder afresh on each call and throws while it doesn't exist, so it can't be used
 * before the folder has been created on the share.
 */
const files = () => readdirSync(join(nas.folder, 'Kavri DVR')).map(name => join(nas.folder, 'Kavri DVR', name))
const bytes = () => files().reduce((sum, file) => sum + statSync(file).size, 0)
/**
 * The starting size is taken at the call, so bytes written earlier don't count: from 200,000 the
 * total has to pass 250,000.
 */
const grows = async () => {
  const before = bytes()
  await expect.poll(bytes).toBeGreaterThan(before + 50_000)
}

test('what is on now is recorded into a new folder behind a login, watched from its start, and deleted', async () => {
  await tv.walk('down', 'UK | General')
  await viewer.press('right', 'Harbour One HD')
  await tv.press('ok')
  await viewer.picture('full')
  await walkControls(tv, 'right', 'Record')
  await tv.press('ok')
  // It begins on whichever is there first.
  await tv.focusOn(/^(NAS|Rescan network)$/)
  await choose('NAS')
  await tv.focusOn('dvr')
  await tv.press('ok')
  await tv.wait('dvr requires a username and password.')
  await tv.focusOn('Sign in & browse shares')
  await fill('Username', NAS_LOGIN.username)
  await fill('Password', 'a wrong one')
  await choose('Sign in & browse shares')
  await tv.wait('Check your username and password.')
  // The username isn't entered again, so the form has to keep it after a refused login.
  await fill('Password', NAS_LOGIN.password)
  await choose('Sign in & browse shares')
  // This share can be opened but not written to, which has to come out when the folder is chosen,
  // before a recording depends on it.
  await choose('readonly')
  await tv.focusOn('Use this folder')
  await tv.press('ok')
  await tv.wait('Permission denied')
  await choose('Change share')
  await tv.focusOn('dvr')
  await tv.press('ok')
  await tv.focusOn('Use this folder')
  await choose('+ New folder')
  // No name is typed: the app proposes "Kavri DVR", and files() relies on exactly that name.
  await choose('Create & open folder')
  await tv.wait('Created “Kavri DVR”')
  await choose('Use this folder')
  await tv.focusOn('Start recording')
  await tv.press('ok')
  await grows()
  await viewer.leavePicture('Harbour One HD')
  // While a picture plays in the window, Back leads to it.
  await choose('Recordings')
  await tv.wait('Recording now (1)')

  // The provider is away for a moment: the recording goes on in the same file.
  await tv.servers.xtream?.unplug()
  await tv.page.waitForTimeout(2000)
  await tv.servers.xtream?.plug()
  // Measured after the provider is back, so this growth comes from the resumed stream. The single
  // file below shows that it was continued and not begun anew.
  await grows()
  expect(files()).toHaveLength(1)

  await choose('Watch')
  await viewer.picture('full')
  await viewer.leavePicture('Watch')
  await choose('Stop')
  await tv.wait('Recorded (1)')
  // It bears the name of whatever was on.
  const film = (await tv.page.locator('#stage [aria-label^="Play "]').getAttribute('aria-label')) ?? ''
  await choose(film)
  await viewer.picture('full')
  await viewer.leavePicture(film)
  await choose('Delete')
  // The focus lands on Keep, so a second OK pressed by mistake deletes nothing.
  await tv.focusOn('Keep')
  await choose('Confirm delete')
  await tv.wait('No recordings yet')
  // For a moment there is the file that tells how much room is left.
  await expect.poll(files).toEqual([])
  // The emptied folder stays, and so does the file that was on the share beforehand. The capital K
  // sorts before the small h.
  expect(readdirSync(nas.folder).sort()).toEqual(['Kavri DVR', 'holiday.ts'])
})

test('with nobody there, a timer is kept, and a restart in the middle costs a moment and no more', async () => {
  await tv.page.goto('about:blank')
  // The host is stopped before its stored schedules are edited, and reads them when it is plugged
  // in again.
  await tv.host.unplug()
  const secrets = await openSecretStore(join(dataFolder, 'tv', 'secrets'))
  // The first test's schedule serves as a template, supplying the fields that aren't set again
  // below.
  const [past] = JSON.parse((await secrets.read('dvr-schedules')) ?? '[]') as DvrSchedule[]
  const startMs = Date.now() + 2000
  const timer = { ...past, id: 'sched-film', title: 'Night Train', status: 'scheduled', padStartMin: 0, startMs }
  // Seven one-hour timers a day apart, with ids from sched-film-0 to sched-film-6. Just the first
  // falls due during the test; the one for day 1 starts 86,400,000 ms later.
  const week = [0, 1, 2, 3, 4, 5, 6].map(day => {
    const dayMs = startMs + day * 86_400_000
    return { ...timer, id: `${timer.id}-${day}`, startMs: dayMs, endMs: dayMs + 3_600_000 }
  })
  // This replaces the whole list, so the schedule from the first test is gone.
  await secrets.write('dvr-schedules', JSON.stringify(week))
  await tv.host.plug()
  await grows()
  await tv.host.unplug()
  await tv.host.plug()
  // Unlike a break at the provider, a restart of the host begins a second file. The piece before
  // it then counts as recorded while the new one is still running.
  await expect.poll(() => files().length).toBe(2)

  await tv.open('/')
  await tv.openTab('Recordings')
  await tv.wait('Recording now (1)')
  await tv.wait('Recorded (1)')
  await choose('Play Night Train')
  await viewer.picture('full')

  // The cord is pulled while somebody watches.
  await tv.restart()
  await expect.poll(() => files().length).toBe(3)
  await tv.openTab('Recordings')
  await tv.wait('Recorded (2)')
  expect((await tv.texts()).filter(text => /missed|attention/i.test(text))).toEqual([])
  await choose('Watch')
  await viewer.picture('full')
  await viewer.leavePicture('Watch')

  // Home names what plays, and both recordings that were watched.
  await choose('Home')
  // Whole texts are compared, so a longer line that merely contains the title doesn't count.
  await expect.poll(async () => (await tv.texts()).filter(text => text === 'Night Train').length).toBe(3)

  // The small picture lies over the foot of the page, but never over the button that has the focus.
  await choose('Recordings')
  await tv.wait('Recorded (2)')
  await tv.press(...Array(12).fill('down'))
  // Gives the lower edge of the focused control, or undefined when nothing has the focus, in which
  // case the poll below tries again.
  const foot = async () => {
    const frame = (await tv.focused())?.frame
    return frame && frame.y + frame.height
  }
  // Without a video the limit becomes 0, which no control on the screen can stay above, so a
  // missing picture fails the test.
  const top = (await tv.page.locator('video').boundingBox())?.y
  await expect.poll(foot).toBeLessThan(top ?? 0)
})
