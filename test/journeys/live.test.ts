// An evening in front of Live TV, key by key, and an evening with the remote in the hands of a child.

import { afterAll, beforeAll, describe, expect, onTestFinished, test } from 'vitest'
import { pressAtRandom, startAgain } from '../driver/randomKeys'
import { startTelevision, type Television } from '../driver/television'

let tv: Television

/** The control that the viewer sees focused: the player's own may wait unseen. */
const focus = async () => {
  const focused = await tv.focused()
  return focused?.isShown ? focused.label : undefined
}

/** Presses the keys and waits until focus is where a viewer expects it. */
async function press(keys: string, expected: string | RegExp): Promise<void> {
  if (keys === 'back') await back()
  else await tv.press(...keys.split(' '))
  await expect.poll(focus, { message: `after ${keys}`, timeout: 5000 }).toEqual(asMatcher(expected))
}

const asMatcher = (expected: string | RegExp) =>
  typeof expected === 'string' ? expected : expect.stringMatching(expected)

/** A press of its own. Two within a moment count as one: worn remotes send them. */
async function back(): Promise<void> {
  await tv.page.waitForTimeout(200)
  await tv.press('back')
}

async function hideControls(): Promise<void> {
  await expect.poll(focus, { timeout: 5000 }).toBeDefined()
  await back()
  await expect.poll(focus, { timeout: 5000 }).toBeUndefined()
}

/** The picture runs, full screen or in the window. */
async function picture(place: 'full' | 'window'): Promise<void> {
  await tv.page.waitForFunction(
    isFull => {
      const video = document.querySelector('video')
      if (!video || video.currentTime === 0 || !video.checkVisibility({ visibilityProperty: true })) return false
      return (video.getBoundingClientRect().width === innerWidth) === isFull
    },
    place === 'full',
    { timeout: 15_000 },
  )
}

describe('a provider with catch-up', () => {
  beforeAll(async () => {
    tv = await startTelevision({ servers: ['xtream'] })
    await tv.watch('xtream')
    await tv.openTab('Live TV')
    await tv.wait('Harbour One HD')
  })
  afterAll(() => tv?.stop())

  test('from the rail to a channel, through all that lies over it, and back out', async () => {
    await expect.poll(focus, { timeout: 5000 }).toBe('Live TV')
    await press('down', 'UK | General')
    await press('down', 'UK | News')
    await press('up', 'UK | General')
    await press('right', 'Harbour One HD')
    await press('down down', 'Canal Azur One')
    await press('up up', 'Harbour One HD')

    await press('ok', 'Pause')
    await picture('full')
    await tv.press('channelUp')
    await tv.wait('CH 2')
    await tv.wait('Northlight One')
    await picture('full')
    await tv.press('left')
    await tv.wait('Previous channel')
    await tv.wait('Harbour One HD')
    await picture('full')

    // The channels beside the picture open at the playing one, wherever it stands, with its neighbours around it.
    await tv.press('channelDown')
    await picture('full')
    await press('right', 'Meridian One 5')
    await tv.wait('42 / 42')
    await back()
    await tv.gone('IN THIS CATEGORY')
    await tv.press('channelUp', 'channelUp')
    await picture('full')
    await press('right', 'Northlight One')
    await tv.wait('2 / 42')
    await tv.wait('Harbour One HD')
    await press('down', 'Canal Azur One')
    await tv.press('ok')
    await tv.gone('IN THIS CATEGORY')
    await picture('full')

    // The first key brings the controls back, where they were left.
    await press('up', 'Pause')
    await tv.wait('Canal Azur One')
    await press('ok', 'Play')
    await press('ok', 'Pause')
    await press('right', 'Channels')
    await press('right', 'Multiview')
    await press('right', 'Record')
    await press('right', 'Catch-up')
    await press('ok', /^(?!Catch-up$)/)
    const programme = await focus()
    await press('back', 'Catch-up')
    await press('ok', programme ?? '')
    await tv.press('ok')
    await picture('full')

    // Full screen and preview follow each other for as long as the viewer likes.
    for (let times = 0; times < 2; times++) {
      // The first press only takes the controls away.
      await hideControls()
      await press('back', 'Canal Azur One')
      await picture('window')
      await back()
      await picture('full')
    }
    await hideControls()
    await press('back', 'Canal Azur One')
    await press('stop', 'Canal Azur One')
    await expect.poll(() => tv.page.locator('video').count()).toBe(0)

    await press('back', 'UK | General')
    await press('back', 'Live TV')
    await press('back', 'Home')
    await back()
    await startAgain(tv)
    expect(tv.errors).toEqual([])
  })

  test('500 keys in any order leave a television that still answers', async () => {
    const seed = Number(process.env.SEED ?? 7)
    const pressed = await pressAtRandom(tv, seed, 500)
    const story = `seed ${seed}, last ${pressed.slice(-12).join(' ')}`
    console.log(story)
    await tv.page.waitForTimeout(500)
    // Over a picture the controls wait unseen for the next key.
    if (!(await tv.focused())?.isShown) await tv.press('up')
    await expect.poll(focus, { message: story, timeout: 5000 }).toBeDefined()
    expect(tv.errors, story).toEqual([])
  })
})

test('the demo source: a channel, the next one, the drawer, the preview and back out', async () => {
  tv = await startTelevision()
  onTestFinished(tv.stop)
  await tv.demo()
  await tv.openTab('Live TV')
  await tv.wait('Northline News')
  await press('down', 'News')
  await press('right', 'Northline News')
  await press('ok', 'Pause')
  await picture('full')
  await tv.press('channelUp')
  await tv.wait('CH 2')
  await press('right', 'Meridian 24')
  await press('down', 'Civic Desk')
  await tv.press('left')
  await tv.gone('IN THIS CATEGORY')
  await press('back', 'Meridian 24')
  await picture('window')
  await press('stop', 'Meridian 24')
  await press('left', 'News')
  await press('up', 'Live TV')
  expect(tv.errors).toEqual([])
})
