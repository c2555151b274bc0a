// My Channels as a viewer uses them, at a fixed minute, so that it is known what is on.

import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openSecretStore } from '../../host/service/secretStore'
import { DEFAULT_DVR_SETTINGS } from '../../src/dvr/records'
import { startTelevision, type Television } from '../driver/television'
import { walkControls } from '../driver/viewer'

let tv: Television
const dataFolder = mkdtempSync(join(tmpdir(), 'kavri-my-channels-'))

beforeAll(async () => {
  // Ten minutes into a film, which goes on longer than any machine needs for this.
  tv = await startTelevision({ dataFolder, date: new Date('2026-12-26T20:10:00Z') })
  await tv.demo()
})

afterAll(async () => {
  await tv?.stop()
  rmSync(dataFolder, { recursive: true, force: true })
})

/** Lets the video play for a while, as one must that counts as watched, and then skips to its end. */
function playToTheEnd(): Promise<unknown> {
  const video = document.querySelector('video')
  if (!video) throw new Error('Nothing plays.')
  const from = video.currentTime
  const skip = () => {
    if (video.currentTime < from + 6) return
    video.removeEventListener('timeupdate', skip)
    video.currentTime = video.duration - 0.5
  }
  video.addEventListener('timeupdate', skip)
  return new Promise(resolve => video.addEventListener('ended', resolve, { once: true }))
}

function isPlaying(): boolean {
  const video = document.querySelector('video')
  return video !== null && !video.ended && video.readyState >= video.HAVE_FUTURE_DATA
}

test('a channel is in the middle of something, goes on by itself, and leads to the next one and back', async () => {
  await tv.openTab('My Channels')
  await tv.wait('The Extra Door')
  expect(await tv.texts()).toContain('Pebble+')
  await tv.press('down')
  await tv.focusOn('Grip TV')

  await tv.press('ok')
  await tv.wait('Grip TV · The Extra Door')
  // The sample behind the film is over long before it, and starts again.
  await tv.page.waitForFunction(isPlaying)
  await tv.page.evaluate(playToTheEnd)
  await tv.page.waitForFunction(isPlaying)
  expect(await tv.texts()).not.toContain('Channel unavailable')

  await tv.press('channelUp')
  await tv.wait('2020s TV')
  await tv.wait('CH 2')
  await tv.press('down')
  await tv.wait('2020s Movies')
  await tv.press('left')
  await tv.wait('Previous channel')
  await tv.wait('2020s TV')

  await tv.press('back')
  await tv.gone('Previous channel')
  await tv.focusOn('2020s TV')
  await tv.press('ok')
  // Before the controls go: Right would open the channels then.
  await tv.focusOn('Pause')
  await tv.press('right', 'ok')
  await tv.wait('Build It Big: Paper Trail')
  await tv.wait('Ends at')

  // After a holiday the stored schedules have run out.
  await tv.back()
  await tv.press('stop')
  await tv.focusOn('2020s TV')
  await tv.home()
  await tv.wake(5 * 24 * 3_600_000)
  await tv.press('ok')
  await tv.page.waitForFunction(isPlaying, undefined, { timeout: 20_000 })
  expect(tv.errors).toEqual([])
})

test('beside all seven tabs there is room for the clock and every button', async () => {
  await tv.page.goto('about:blank')
  await tv.host.unplug()
  const secrets = await openSecretStore(join(dataFolder, 'tv', 'secrets'))
  await secrets.write('dvr-settings', JSON.stringify({ ...DEFAULT_DVR_SETTINGS, enabled: true }))
  await tv.host.plug()
  await tv.open('/')
  await tv.wait('Recordings')
  await tv.openTab('Live TV')
  await tv.wait('Northline News')
  await tv.press('down')
  await tv.walk('right', 'Northline News')
  await tv.press('ok')
  await tv.focusOn('Pause')
  await walkControls(tv, 'right', 'Add to Favorites')
  await tv.press('ok', 'stop')
  await tv.wait('Favorites')

  expect(await tv.texts()).toEqual(expect.arrayContaining(['Recordings', 'My Channels']))
  const profile = await tv.page.getByLabel(/^Profile /).boundingBox()
  expect((profile?.x ?? Infinity) + (profile?.width ?? 0)).toBeLessThan(1280)
})
