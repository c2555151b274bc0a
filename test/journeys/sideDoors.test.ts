// What a household locked stays locked, whichever way somebody comes. Each viewer walks through the whole television, and
// the page itself notes every name that shows, if only for a frame.

import { expect, test } from 'vitest'
import { startTelevision, type Television } from '../driver/television'
import { walkControls } from '../driver/viewer'
import { addAtSite, goToCategory, switchTo } from '../driver/viewers'

const WATCH = `
  globalThis.textsSeen = new Set()
  requestAnimationFrame(function look() {
    for (const text of globalThis.kavriRemote?.texts() ?? []) textsSeen.add(text)
    requestAnimationFrame(look)
  })`

const NETWORKS = 'Harbour|Northlight|Canal Azur|Orbit|Lantern|Meridian|Kestrel|Tandem|Ufer'
const LOCKED = new RegExp(`^(${NETWORKS}) (News|Sports 1|Late)( \\d)?( HD)?$`)
/** Watched and liked before they were locked: their tiles stay with those who may enter the PIN. */
const KEPT = ['Northlight News', 'Canal Azur Sports 1']
/** And tell what is on, which the provider is asked for until the guide has been read. */
const KEPT_GUIDES = ['short guide 2', 'short guide 3']

const GAMES = [/^Northport Gulls/, /^Pinewood/, /^Old Quarry/] as const
/** Stands on a game that this network broadcasts. The scoreboard says so, not the household's provider. */
const BROADCASTER = 'Harbour Sports 1'
const TABS = ['Home', 'Live TV', 'Movies', 'Series', 'Favorites', 'Recordings', 'My Channels']

async function watch(tv: Television, category: string, like = false): Promise<void> {
  await goToCategory(tv, category)
  await tv.wait(LOCKED)
  await tv.press('right')
  await tv.focusOn(LOCKED)
  await tv.press('ok')
  await tv.focusOn('Pause')
  if (like) {
    await walkControls(tv, 'right', 'Add to Favorites')
    await tv.press('ok')
  }
  await tv.press('stop')
  await expect.poll(tv.label).not.toMatch(/Pause|Favorites/)
}

/** What a long press on a category offers. */
async function choose(tv: Television, category: string, ...keys: string[]): Promise<void> {
  await goToCategory(tv, category)
  await tv.hold('ok', 800)
  await tv.focusOn('Hide')
  await tv.press(...keys, 'ok')
  await tv.gone('Only for this profile')
}

async function hideAdult(tv: Television): Promise<void> {
  await tv.openTab('Live TV')
  await tv.walk('right', 'Settings')
  await tv.press('ok')
  await tv.walk('down', 'Adult categories')
  await tv.press('right')
  await tv.focusOn('Hide adult categories')
  await tv.press('ok')
  await tv.wait('Showing them again asks for the PIN')
  await tv.press('back')
  await tv.back()
  await tv.gone('Showing them again asks for the PIN')
}

/** Everything that the viewer can get to without a PIN. */
async function walk(tv: Television): Promise<void> {
  const { press } = tv
  await tv.wait('Live TV')
  const shown = await tv.texts()
  for (const tab of TABS.filter(name => shown.includes(name))) {
    await tv.openTab(tab)
    if (tab === 'Home') await openGames(tv)
    await press('down', 'down', 'right', 'right', 'down', 'down', 'down', 'left')
  }
  await tv.openTab('Live TV')
  await tv.walk('right', 'Search')
  await press('ok')
  await tv.type('Northlight')
  await tv.wait('Northlight One')
  await press('down', 'down', 'down', 'back')
  await goToCategory(tv, 'UK | General')
  await press(...Array(10).fill('down'))
  await tv.walk('up', 'UK | General')
  // The list opens where the viewer was in it before.
  await tv.wait(/ One( \d+)?( HD)?$/)
  await press('right')
  await tv.walk('up', 'Harbour One HD')
  await press('ok')
  await tv.focusOn('Pause')
  await press('channelUp', 'channelUp', 'left', 'right', 'down', 'down', 'down', 'left', 'up')
  await walkControls(tv, 'right', 'Catch-up')
  await press('ok', 'down', 'back')
  await walkControls(tv, 'left', 'Multiview')
  await press('ok')
  await tv.wait(/connections? in use|Pick a live channel/)
  await press(...Array(12).fill('down'), 'right', 'down', 'back', 'stop')
}

/** A game leads to the channels that show it. */
async function openGames(tv: Television): Promise<void> {
  await tv.walk('down', GAMES[0])
  for (const game of GAMES) {
    await tv.walk('right', game)
    await tv.press('ok')
    await tv.press((await tv.texts()).includes('Choose a channel') ? 'back' : 'stop')
    await tv.focusOn(game)
  }
}

test.concurrent.each([
  { viewers: ['Home', 'Ann'], guarded: false },
  { viewers: ['Kim', 'Hanna'], guarded: true },
])('no side door leads $viewers to what is hidden or locked', async ({ viewers, guarded }) => {
  const tv = await startTelevision({ servers: ['xtream', 'scoreboard'] })
  try {
    await tv.watch('xtream')
    await tv.wait('Movies')
    if (guarded) {
      await addAtSite(tv, { name: 'Kim', kids: true })
      await addAtSite(tv, { name: 'Hanna' })
    }
    await addAtSite(tv, { name: 'Ann', pin: '1234' })
    await tv.home()
    await tv.wake()

    // Everybody has watched all of it before, and hidden the sports.
    for (const name of new Set([...viewers, 'Ann'])) {
      if (name !== 'Home') await switchTo(tv, name, name === 'Ann' ? '1234' : undefined)
      await watch(tv, 'UK | News', name === viewers[0])
      await watch(tv, 'UK | Sports HD', name === viewers[0])
      if (name === 'Ann') {
        await choose(tv, 'UK | News', 'down')
        await choose(tv, 'UK | Sports HD', 'down')
      }
      await choose(tv, 'UK | Sports HD')
      if (name === 'Hanna') await hideAdult(tv)
    }

    await tv.page.addInitScript(WATCH)
    await tv.restart()
    const { requested } = tv.servers.xtream?.server ?? { requested: [] }
    // Ann is still there. Her PIN was entered yesterday, and not today.
    for (const name of viewers.toReversed()) {
      if (name !== 'Ann') await switchTo(tv, name)
      requested.length = 0
      await tv.page.evaluate('textsSeen.clear()')
      await walk(tv)
      if (!guarded) await askForKept(tv)
      const seen = await tv.page.evaluate<string[]>('[...textsSeen]')
      const shut = guarded ? ['UK | News', 'UK | Sports HD', 'XXX | Adults 18+', 'Adult 18+'] : ['UK | Sports HD']
      const mayShow = (text: string) => text === BROADCASTER || (!guarded && KEPT.includes(text))
      const wrong = seen.filter(text => shut.includes(text) || (LOCKED.test(text) && !mayShow(text)))
      expect(wrong, `what ${name} saw`).toEqual([])
      const mayAsk = (asked: string) => !guarded && KEPT_GUIDES.includes(asked)
      const locked = requested.filter(asked => isLocked(asked) && !mayAsk(asked))
      expect(locked, `what was asked for ${name}`).toEqual([])
      expect(requested.length).toBeGreaterThan(0)
    }
    expect(tv.errors).toEqual([])
  } finally {
    await tv.stop()
  }
})

/** What was liked before is still there, behind the PIN. */
async function askForKept(tv: Television): Promise<void> {
  for (const kept of KEPT) {
    await tv.openTab('Favorites')
    await tv.press('down')
    await tv.walk('down', 'Channels')
    await tv.press('down')
    await tv.walk('right', kept)
    await tv.press('ok')
    await tv.wait('PARENTAL CONTROLS')
    await tv.press('back')
    await tv.gone('PARENTAL CONTROLS')
  }
}

/** The provider's channels stand in ten categories in turn: News is the second, Sports the third, Adults the last. */
function isLocked(asked: string): boolean {
  const id = Number(/^(?:live\/|short guide )(\d+)/.exec(asked)?.[1])
  return [2, 3, 0].includes(id % 10)
}
