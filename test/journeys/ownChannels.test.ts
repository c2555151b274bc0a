// My Channels made of a household's own films, on a media server that comes and goes.

import { mkdtempSync, rmSync } from 'node:fs'
import { readdir, readFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, onTestFinished, test } from 'vitest'
import type { Programming, Slot } from '../../src/channels/lineup'
import { typeShownCode } from '../driver/otherDevice'
import { leaveSettings, openSettings } from '../driver/settings'
import { startTelevision, type Television } from '../driver/television'
import type { PlexStandIn } from '../servers/plex'

/**
 * The clock the television starts with. The test returns to this minute later, to compare the
 * guide with what it showed the first time.
 */
const EVENING = new Date('2026-12-26T18:02:00Z')

const dataFolder = mkdtempSync(join(tmpdir(), 'kavri-channels-'))

afterAll(() => rmSync(dataFolder, { recursive: true, force: true }))

async function turnOn(): Promise<Television> {
  const tv = await startTelevision({ servers: ['plex/evenings'], dataFolder, date: EVENING })
  // Registered as soon as the television runs, so it is also stopped when the test fails halfway.
  onTestFinished(tv.stop)
  return tv
}

async function signIn(tv: Television): Promise<void> {
  await tv.pair()
  await tv.wait('What would you like to watch?')
  await tv.walk('right', 'Your media servers')
  await tv.press('ok')
  await tv.wait('Your own movies and shows')
  await tv.press('ok')
  await typeShownCode(tv, `${tv.servers['plex/evenings']?.server.address}/link`)
  await tv.wait('Libraries from Den')
  await tv.back()
  await tv.wait('Den is connected.')
  await tv.press('ok')
  await tv.wait('My Channels')
}

async function openSection(tv: Television): Promise<void> {
  await openSettings(tv)
  await tv.walk('down', 'My Channels')
  await tv.press('ok')
  await tv.wait('Edit lineup')
}

/** The channels in the guide, and what is on there. */
async function onAir(tv: Television): Promise<{ channel: string; film: string }[]> {
  await tv.openTab('My Channels')
  await tv.wait(' PM – ')
  // A row reads as channel, film, time, and then further films with their times. With Sofa TV, A,
  // 6:00 PM – 7:00 PM, B, 7:00 PM – 8:00 PM, the first time has a channel two places before it and
  // is kept. The second has another time there and is skipped, so each channel gives what is on
  // first.
  const texts = await tv.texts()
  const isTime = (text = '') => text.includes(' PM – ')
  return texts.flatMap((text, at) =>
    isTime(text) && !isTime(texts[at - 2]) ? [{ channel: texts[at - 2] ?? '', film: texts[at - 1] ?? '' }] : [],
  )
}

/** Those of the first break on Sofa TV. */
async function firstCommercials(): Promise<Slot[]> {
  // Read from the files the app stores in the data folder, as the screen does not tell when a
  // break starts or which clips are in it.
  const folder = join(dataFolder, 'tv', 'files', 'texts')
  for (const name of await readdir(folder)) {
    const { programming }: { programming?: Programming } = JSON.parse(await readFile(join(folder, name), 'utf8'))
    const [, slots] = Object.entries(programming?.channels ?? {}).find(([id]) => id.startsWith('custom-')) ?? []
    const isCommercial = ({ kind }: Slot) => kind === 'commercial'
    // Without a commercial findIndex gives -1 and slice(-1) leaves the last slot, which is none,
    // so end is 0 and the next file is tried. A break that runs to the end of the slots gives -1
    // and is passed over too, as it may be incomplete.
    const later = slots?.slice(slots.findIndex(isCommercial)) ?? []
    const end = later.findIndex(slot => !isCommercial(slot))
    if (end > 0) return later.slice(0, end)
  }
  throw new Error('No commercial is scheduled.')
}

async function tune(tv: Television, channel: string): Promise<void> {
  await tv.press('down')
  await tv.walk('down', channel)
  await tv.press('ok')
}

/**
 * Returns a function, so that expect.poll can ask again and again. Without a video it answers 0,
 * which keeps the poll waiting.
 */
const playedSeconds = (tv: Television) => () =>
  tv.page.evaluate(() => document.querySelector('video')?.currentTime ?? 0)

test('a wall of logos fills, breaks are real, and a server that is away takes no film off the air', async () => {
  const tv = await turnOn()
  const plex = tv.servers['plex/evenings']
  await signIn(tv)
  await openSection(tv)
  await tv.press('ok')
  await tv.gone('Edit lineup')
  // At each frame: the libraries are known, and the channels may be built before the remote looks again.
  const isBuilding = tv.page.waitForFunction(() =>
    globalThis.kavriRemote?.texts().some(text => text.includes('Building your channels')),
  )
  await tv.press('ok')
  await isBuilding
  await tv.wait('Your libraries fill 22 channels')
  await tv.wait('Done')
  await tv.press('ok')
  await tv.gone('Ready')
  // Turned on before Sofa TV is made, because the test later needs a break in its schedule.
  await tv.walk('down', 'Commercials')
  await tv.press('ok')

  await tv.walk('up', 'Edit lineup')
  await tv.press('ok')
  await tv.wait('New channel')
  await tv.press('ok')
  await tv.wait('Pick from the channel logos')
  await tv.type('Sofa TV')
  await tv.walk('down', 'What it plays')
  await tv.press('ok')
  await tv.walk('down', 'Drama')
  await tv.press('ok')
  await tv.back()
  await tv.back()
  await tv.wait('OK opens a channel')
  await tv.press('down', 'right', 'right')
  await tv.focusOn('Move Sofa TV down')
  // The focus has to travel with the row, as the next press relies on being on the same button.
  // Two moves take the channel from first to third place.
  await tv.press('ok')
  await tv.focusOn('Move Sofa TV down')
  await tv.press('ok')
  await tv.focusOn('Move Sofa TV down')
  // Further down than the screen reaches, the channel stays in view.
  const further = Array<string>(9).fill('ok')
  await tv.press(...further)
  await expect.poll(async () => (await tv.focused())?.frame.y).toBeLessThan(600)
  await tv.walk('left', 'Move Sofa TV up')
  // Nine up undo the nine down, so Sofa TV is third again, which is index 2 in the guide below.
  await tv.press(...further)
  await tv.back()
  await leaveSettings(tv)

  const before = await onAir(tv)
  expect(before[2]?.channel).toBe('Sofa TV')
  await tune(tv, 'Sofa TV')
  await tv.wait(`Sofa TV · ${before[2]?.film}`)
  // The film is joined where the schedule stands and not at its beginning: a player that has just
  // opened is already past two minutes.
  await expect.poll(playedSeconds(tv)).toBeGreaterThan(120)

  // To shortly before the film ends.
  const commercials = await firstCommercials()
  // Restart takes a shift of the clock in milliseconds. With a break one hour away it is 3,600,000
  // - 20,000, which leaves 20 seconds of film before the first clip.
  await tv.restart((commercials[0]?.startMs ?? 0) - (await tv.now()) - 20_000)
  await tv.wait('My Channels')
  await tv.openTab('My Channels')
  await tv.wait('Sofa TV')
  await tune(tv, 'Sofa TV')
  // The server's part paths carry the item's id with a 0 behind it: item 12 is looked for as
  // /library/parts/120/.
  const clips = commercials.map(({ item }) => `/library/parts/${item?.itemId}0/`)
  const server = plex?.server as PlexStandIn
  await expect.poll(() => server.asked.some(({ path }) => clips.some(clip => path.includes(clip)))).toBe(true)
  await tv.press('ok')
  await tv.wait('Now: Commercial')
  await tv.press('stop')
  await tv.gone('Now: Commercial')

  await plex?.unplug()
  // Back to the hour in which the same films were on.
  await tv.restart(EVENING.getTime() - (await tv.now()))
  await tv.wait('My Channels')
  // The server is unplugged by now, so an equal guide must come from what the television stored.
  expect(await onAir(tv)).toEqual(before)
  await tune(tv, 'Sofa TV')
  await tv.wait('Up next at')
  await tv.press('channelUp')
  await tv.back()
  await tv.focusOn('Surge TV')
  await tv.openTab('My Channels')
  await openSection(tv)
  await tv.walk('down', '30 TV channels')
  await tv.press('right', 'ok')
  await tv.wait("Den didn't answer. Your channels build when it's back.")
  // The log says what didn't open.
  expect(
    tv.errors.filter(error => !error.includes('server-unavailable') && !error.includes('slot was skipped')),
  ).toEqual([])
})
