// The game is on: from Home's shelf to the channel that shows it.

import { afterEach, expect, test } from 'vitest'
import { leaveSettings, openSettings } from '../driver/settings'
import { startTelevision, type Television } from '../driver/television'

let tv: Television | undefined
afterEach(async () => {
  await tv?.stop()
  tv = undefined
})

async function household(scoreboard: string): Promise<Television> {
  tv = await startTelevision({ servers: ['xtream', scoreboard], size: { width: 1920, height: 1080 } })
  await tv.watch('xtream', /channels · \d days/)
  return tv
}

test('a game leads to its channel, one of several is chosen, and one without says who shows it', async () => {
  const television = await household('scoreboard')
  await television.wait('NFL')
  await television.press('down')
  // Its channels are looked up after the shelf is drawn. Until then it tells who broadcasts it.
  await television.focusOn(/^Northport Gulls 24, at Kestrel City Rovers 17, Q3 · 5:32$/)
  await television.press('ok')
  await television.wait('Choose a channel')
  await television.focusOn(/Football: Northport v Kestrel City$/)
  await television.press('back')
  await television.gone('Choose a channel')
  await television.focusOn(/^Northport Gulls/)

  await television.press('ok')
  await television.wait('Choose a channel')
  await television.focusOn(/Football: Northport v Kestrel City$/)
  const channel = (await television.label())?.split(',')[0] ?? 'nothing'
  await television.press('ok')
  await expect.poll(() => television.servers.xtream?.server.open.length).toBe(1)
  // Under the picture the lists open at its channel, where Stop leads to.
  await television.page.locator('[aria-label="UK | General"]').waitFor({ state: 'attached' })
  await television.press('stop')
  await television.focusOn(new RegExp(`^${channel}`))
  await television.openTab('Home')

  // What was watched last stands above the games now.
  const first = television.servers.xtream?.server.requested.length ?? 0
  await television.walk('down', /^Northport Gulls/)
  await television.press('right')
  await television.focusOn(/^Pinewood Foresters, at Saltmarsh Herons, [^,]*$/)
  await television.press('right')
  await television.focusOn(/^Old Quarry Masons, at Westmere Lanterns, .*Beacon 7$/)
  await television.press('ok')
  await television.press('left')
  await television.focusOn(/^Pinewood Foresters/)
  await television.press('ok')
  await television.wait('Harbour Sports 1 HD')
  expect(television.servers.xtream?.server.requested.slice(first).filter(one => one.startsWith('live/'))).toHaveLength(
    1,
  )
  expect(television.errors).toEqual([])
})

test('whoever hides scores never reads one', async () => {
  const television = await household('scoreboard')
  await television.wait('NFL')
  await openSettings(television)
  await television.walk('down', 'Sports')
  await television.press('ok')
  await television.focusOn('Sports on Home')
  await television.walk('down', 'Hide scores')
  await television.press('ok')
  await leaveSettings(television)

  await television.openTab('Home')
  await television.press('down')
  await television.focusOn(/^Northport Gulls, at Kestrel City Rovers, Q3 · 5:32$/)
  // What stands on the cards, but for times, names of channels and the header's clock.
  const scores = ['24', '17', '101', '99']
  expect((await television.texts()).filter(text => scores.includes(text))).toEqual([])
  await television.press('ok')
  await television.wait('Northport at Kestrel City')
  expect(television.errors).toEqual([])
})

test('a game that began while the television slept is on as it wakes, on a new day', async () => {
  const television = await household('scoreboard/kick-off')
  await television.wait('NFL')
  const card = television.page.getByLabel(/^Pinewood/)
  const tellsDay = async () => /, [A-Z][a-z]{2} \d/.test((await card.getAttribute('aria-label')) ?? '')
  // It is today's game or tomorrow's, as the hour has it. A day later it is the other one of them.
  const before = await tellsDay()
  await television.home()
  await television.wake(24 * 3_600_000)
  await expect.poll(tellsDay, { timeout: 10_000 }).toBe(!before)
  await television.wait('LIVE', 10_000)
  expect(television.errors).toEqual([])
})

test.each(['scoreboard/down', 'scoreboard/page'])('%s costs nothing but the games', async server => {
  const television = await household(server)
  await television.press('down')
  expect(await television.texts()).toContain('Nothing here')
  expect(television.errors).toEqual([])
})
