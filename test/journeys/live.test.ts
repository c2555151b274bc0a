// An evening in front of Live TV, key by key, and an evening with the remote in the hands of a child.

import { afterAll, beforeAll, describe, expect, onTestFinished, test } from 'vitest'
import { pressAtRandom, startAgain } from '../driver/randomKeys'
import { startTelevision, type Television } from '../driver/television'
import { type Viewer, viewerOf } from '../driver/viewer'

/**
 * The tests of the group share one television, stopped by its `afterAll` before the later tests
 * put their own into these variables.
 */
let tv: Television
let viewer: Viewer

describe('a provider with catch-up', () => {
  beforeAll(async () => {
    tv = await startTelevision({ servers: ['xtream'] })
    viewer = viewerOf(tv)
    await tv.watch('xtream')
    await tv.openTab('Live TV')
    await tv.wait('Harbour One HD')
  })
  afterAll(() => tv?.stop())

  test('from the rail to a channel, through all that lies over it, and back out', async () => {
    await tv.focusOn('Live TV')
    // The keys come first, then the label that the focus must have reached.
    await viewer.press('down', 'UK | General')
    await viewer.press('down', 'UK | News')
    await viewer.press('up', 'UK | General')
    await viewer.press('right', 'Harbour One HD')
    await viewer.press('down down', 'Canal Azur One')
    await viewer.press('up up', 'Harbour One HD')

    await viewer.press('ok', 'Pause')
    await viewer.picture('full')
    await tv.press('channelUp')
    await tv.wait('CH 2')
    await tv.wait('Northlight One')
    await viewer.picture('full')
    // With the bare picture in front, left goes back to the channel played before: from channel 2
    // to Harbour One HD.
    await tv.press('left')
    await tv.wait('Previous channel')
    await tv.wait('Harbour One HD')
    await viewer.picture('full')

    // The channels beside the picture open at the playing one, wherever it stands, with its neighbours around it.
    await tv.press('channelDown')
    // One step down from the first channel goes round to the last, which the drawer shows as 42 of
    // 42.
    await viewer.picture('full')
    await viewer.press('right', 'Meridian One 5')
    await tv.wait('42 / 42')
    await tv.back()
    await tv.gone('IN THIS CATEGORY')
    // From channel 42 the first press goes round to 1 and the second reaches 2, hence "2 / 42"
    // below.
    await tv.press('channelUp', 'channelUp')
    await viewer.picture('full')
    await viewer.press('right', 'Northlight One')
    await tv.wait('2 / 42')
    await tv.wait('Harbour One HD')
    // Moving through the drawer only chooses. The channel changes with the OK that follows, which
    // also closes the drawer.
    await viewer.press('down', 'Canal Azur One')
    await tv.press('ok')
    await tv.gone('IN THIS CATEGORY')
    await viewer.picture('full')

    // The first key brings the controls back, where they were left.
    await viewer.press('up', 'Pause')
    await tv.wait('Canal Azur One')
    await viewer.press('ok', 'Play')
    await viewer.press('ok', 'Pause')
    await viewer.press('right', 'Channels')
    await viewer.press('right', 'Multiview')
    await viewer.press('right', 'Record')
    await viewer.press('right', 'Catch-up')
    // Matches whatever label isn't exactly "Catch-up", because the test doesn't know beforehand
    // which programme the list will open on.
    await viewer.press('ok', /^(?!Catch-up$)/)
    // Remembered so that opening the list a second time can be checked to start at the same
    // programme.
    const programme = await viewer.focus()
    await viewer.press('back', 'Catch-up')
    await viewer.press('ok', programme ?? '')
    await tv.press('ok')
    await viewer.picture('full')

    // Full screen and preview follow each other for as long as the viewer likes.
    for (let times = 0; times < 2; times++) {
      // The second round shows that going to the preview and back leaves nothing behind that would
      // upset the next change.
      await viewer.leavePicture('Canal Azur One')
      await viewer.picture('window')
      // While the preview plays, Back enlarges it again. Only after stop, further down, does Back
      // lead out of the guide.
      await tv.back()
      await viewer.picture('full')
    }
    await viewer.leavePicture('Canal Azur One')
    await viewer.press('stop', 'Canal Azur One')
    // The element itself must go, not merely pause. It is polled because it may disappear a little
    // after the key.
    await expect.poll(() => tv.page.locator('video').count()).toBe(0)

    await viewer.press('back', 'UK | General')
    await viewer.press('back', 'Live TV')
    await viewer.press('back', 'Home')
    await tv.back()
    await startAgain(tv)
    expect(tv.errors).toEqual([])
  })

  test('500 keys in any order leave a television that still answers', async () => {
    // `SEED` in the environment chooses another run, and 7 is used when it is unset. A variable
    // that is set but empty counts as 0, because `??` only replaces a missing value.
    const seed = Number(process.env.SEED ?? 7)
    const pressed = await pressAtRandom(tv, seed, 500)
    // The seed and the last twelve keys go into the log and into the message of both checks, so a
    // failure tells how it was reached.
    const story = `seed ${seed}, last ${pressed.slice(-12).join(' ')}`
    console.log(story)
    await tv.page.waitForTimeout(500)
    // Over a picture the controls wait unseen for the next key.
    if (!(await tv.focused())?.isShown) await tv.press('up')
    // Any focus will do, since nobody can say where random keys end. Having none at all would
    // leave the remote without effect.
    await expect.poll(viewer.focus, { message: story }).toBeDefined()
    expect(tv.errors, story).toEqual([])
  })
})

test('the demo source: a channel, the next one, the drawer, the preview and back out', async () => {
  // This test has a television of its own, so it doesn't depend on where the random keys left the
  // other one.
  tv = await startTelevision()
  viewer = viewerOf(tv)
  onTestFinished(tv.stop)
  await tv.demo()
  await tv.openTab('Live TV')
  await tv.wait('Northline News')
  await viewer.press('down', 'News')
  await viewer.press('right', 'Northline News')
  await viewer.press('ok', 'Pause')
  await viewer.picture('full')
  await tv.press('channelUp')
  await tv.wait('CH 2')
  await viewer.press('right', 'Meridian 24')
  await viewer.press('down', 'Civic Desk')
  // Left closes the drawer without tuning to Civic Desk, so the next Back must find Meridian 24 in
  // focus.
  await tv.press('left')
  await tv.gone('IN THIS CATEGORY')
  await viewer.press('back', 'Meridian 24')
  await viewer.picture('window')
  await viewer.press('stop', 'Meridian 24')
  await viewer.press('left', 'News')
  await viewer.press('up', 'Live TV')
  expect(tv.errors).toEqual([])
})

test('a television that slept wakes up with the programmes of today, and has its guide fetched again', async () => {
  tv = await startTelevision()
  onTestFinished(tv.stop)
  await tv.demo()
  await tv.openTab('Live TV')
  const day = /^(Today|Tonight) · /
  await tv.wait(day)
  // The exact heading is kept, because the one that replaces it matches the same pattern.
  const yesterday = (await tv.texts()).find(text => day.test(text)) ?? ''
  await tv.home()
  await tv.wake(24 * 3_600_000)
  // At once, and not with the next tick of the clock. Counted in frames, which a busy machine draws later.
  const isGone = await tv.page.evaluate(async text => {
    // This loop runs inside the page and can't see the test's variables, so the old heading is
    // handed over as an argument. It looks before it waits, so a heading already gone ends it in
    // the first round.
    for (let frame = 0; frame < 60; frame++) {
      if (!globalThis.kavriRemote?.texts().includes(text)) return true
      await new Promise(requestAnimationFrame)
    }
    return false
  }, yesterday)
  expect(isGone).toBe(true)
  await tv.wait(day)

  // Longer than the stored guide reaches.
  await tv.home()
  await tv.wake(14 * 24 * 3_600_000)
  // The stored programmes have run out by now, so there is more time here for new ones to be
  // fetched.
  await tv.wait(day, 20_000)
})
