// Several channels at once, from a provider that allows two.

import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { pressAtRandom } from '../driver/randomKeys'
import { startTelevision, type Television } from '../driver/television'
import { walkControls } from '../driver/viewer'

const PROVIDER = 'xtream/limited'
/**
 * Path under which the provider is asked for Harbour One HD. The first test counts its requests to
 * show that going to two pictures does not open the channel again.
 */
const FIRST = 'live/1.ts'

let tv: Television

beforeAll(async () => {
  tv = await startTelevision({ servers: [PROVIDER], size: { width: 1920, height: 1080 } })
  await tv.watch(PROVIDER)
})

// Checked after each test and not once at the end, so that an error is reported with the test that
// caused it.
afterEach(() => expect(tv.errors).toEqual([]))
afterAll(() => tv?.stop())

/**
 * Looked up at each call, and a missing server throws here, so that the counts below never run on
 * undefined.
 */
const provider = () => {
  const server = tv.servers[PROVIDER]?.server
  if (!server) throw new Error('The provider is off.')
  return server
}

type Picture = { place: string; time: number; isHeard: boolean }

/** From left to right, then down. */
const pictures = (): Promise<Picture[]> =>
  tv.page.evaluate(() =>
    [...document.querySelectorAll('video')]
      .map(video => ({ video, box: video.getBoundingClientRect() }))
      .sort((a, b) => a.box.x - b.box.x || a.box.y - b.box.y)
      .map(({ video, box }) => ({
        place: [box.x, box.y, box.width, box.height].map(Math.round).join(),
        time: video.currentTime,
        isHeard: !video.muted && !video.paused,
      })),
  )

/** Where pictures run, the one that is heard starred, and nothing is sent that nobody sees. */
async function expectPictures(...expected: string[]): Promise<void> {
  // What the previous poll saw. A picture counts as running when its time has grown since then, so
  // the first poll finds none and an answer takes at least two looks, 250 ms apart.
  let before: Picture[] = []
  await expect
    .poll(
      async () => {
        const last = before
        before = await pictures()
        // Compared by position in the sorted list. A picture that had no predecessor at its place
        // is compared with its own time, which is never greater, and so waits for the next poll.
        const running = before.filter(({ time }, at) => time > (last[at]?.time ?? time))
        return running.map(({ place, isHeard }) => (isHeard ? `*${place}` : place))
      },
      { interval: 250 },
    )
    .toEqual(expected)
  // As many open connections as pictures: a tile that is gone but still streams fails here.
  // Polled, because a connection may close a little later than its picture goes.
  await expect.poll(() => provider().open).toHaveLength(expected.length)
}

async function openMultiview(): Promise<void> {
  await walkControls(tv, 'right', 'Multiview')
  await tv.press('ok')
}

/** From the first category's list, which opens on its name. */
async function pick(channel: string): Promise<void> {
  await tv.wait(channel)
  await tv.focusOn('UK | General')
  await tv.press('right')
  await tv.walk('down', channel)
  await tv.press('ok')
}

async function watchFirstChannel(): Promise<void> {
  await tv.openTab('Live TV')
  await tv.walk('down', 'UK | General')
  await tv.press('right')
  await tv.focusOn(/^Harbour One HD/)
  await tv.press('ok')
  await expectPictures(`*${FULL}`)
}

/**
 * Places as x, y, width, height on the 1920 by 1080 screen. The pairs keep 20 pixels at both sides
 * and 12 between them: 20 + 934 + 12 = 966 and 966 + 934 = 1900, likewise 20 + 1233 + 12 = 1265.
 */
const FULL = '0,0,1920,1080'
const LEFT = '20,278,934,525'
const RIGHT = '966,278,934,525'
const BIG = '20,193,1233,694'
const SMALL = '1265,362,635,357'

test('from one channel to two, past the provider’s limit, and back to one', async () => {
  await watchFirstChannel()
  const [{ time: before } = { time: 0 }] = await pictures()
  await openMultiview()
  await tv.wait('1 of 2 connections in use on this source')
  const [first] = await pictures()
  // The same picture runs on, and the provider has seen one connection.
  expect(first?.time).toBeGreaterThan(before)
  expect(first).toMatchObject({ place: FULL, isHeard: true })
  expect(provider().requested.filter(name => name === FIRST)).toHaveLength(1)

  await pick('Northlight One')
  await expectPictures(LEFT, `*${RIGHT}`)
  expect(provider().requested.filter(name => name === FIRST)).toHaveLength(1)
  // Until the sound is locked it follows the focus, so the star moves to the left tile with this
  // key.
  await tv.press('left')
  await expectPictures(`*${LEFT}`, RIGHT)
  await tv.press('ok')
  await tv.walk('down', 'Lock audio on this screen')
  await tv.press('ok')
  await tv.focusOn(/^Harbour One HD, screen 1/)
  // The same move as before, now with the lock on: the focus goes right and the sound stays left.
  await tv.press('right')
  await expectPictures(`*${LEFT}`, RIGHT)
  await tv.press('up')
  await tv.walk('right', 'Hero layout')
  await tv.press('ok')
  await expectPictures(`*${BIG}`, SMALL)

  await tv.walk('left', 'Add screen')
  await tv.press('ok')
  await pick('Canal Azur One')
  await tv.wait('This source allows 2 streams at a time (2 active). Opening Canal Azur One')
  // Cancel drops the channel but leaves the list open, so the same pick can follow at once and be
  // answered with a swap.
  await tv.walk('right', 'Cancel')
  await tv.press('ok')
  await pick('Canal Azur One')
  await tv.focusOn('Swap active screen')
  await tv.press('ok')
  await tv.focusOn('Canal Azur One, screen 2')
  await expectPictures(`*${BIG}`, SMALL)

  await tv.press('up')
  await tv.walk('left', 'Add screen')
  await tv.press('ok')
  await pick('Orbit One HD')
  await tv.walk('right', 'Try anyway')
  await tv.press('ok')
  await tv.wait('Stream unavailable')
  // The tile gives up after three requests for this stream, and none of them may be missing or
  // added.
  expect(provider().requested.filter(name => name === 'live/31.ts')).toHaveLength(3)
  await tv.focusOn('Orbit One HD, screen 3')
  await tv.walk('up', 'Add screen')
  await tv.press('ok')
  await pick('Northlight One')
  await tv.walk('right', 'Try anyway')
  await tv.press('ok')
  await tv.focusOn('Northlight One, screen 4')
  // The small pictures reach up to the buttons, and still the big one is beside them.
  await tv.walk('up', 'Hero layout')
  await tv.press('ok', 'down')
  await tv.focusOn('Canal Azur One, screen 2')
  await tv.press('left')
  await tv.focusOn(/^Harbour One HD, screen 1/)
  // Each round starts from the big tile at the left and ends when its Remove screen button is
  // gone, since the next key would otherwise still meet the old menu.
  for (const name of ['Northlight One, screen 4', 'Orbit One HD, screen 3']) {
    await tv.press('right')
    await tv.walk('down', name)
    await tv.press('ok')
    await tv.walk('down', 'Remove screen')
    await tv.press('ok')
    await tv.gone('Remove screen')
  }
  await expectPictures(`*${LEFT}`, RIGHT)

  await tv.press('ok')
  await tv.focusOn('Full screen')
  await tv.press('ok')
  // Full screen has to close the other tile's connection too, which expectPictures checks along
  // with the place.
  await expectPictures(`*${FULL}`)
  await tv.back()
  await tv.back()
  await expectPictures(`*${LEFT}`, RIGHT)
  await tv.press('up')
  await tv.walk('right', 'Exit')
  await tv.press('ok')
  await expectPictures(`*${FULL}`)
  await tv.wait('Harbour One HD')
})

// Goes on from the single full picture in which the test before ended, so the two cannot change
// places.
test('a tile whose line breaks comes back by itself, and so do all after the Home key', async () => {
  await openMultiview()
  await pick('Northlight One')
  await expectPictures(LEFT, `*${RIGHT}`)
  const steady = (await pictures())[0]?.time ?? 0
  // Requests made so far. Slicing from here shows the new ones alone: the cut channel is asked for
  // again, and its neighbour is not.
  const asked = provider().requested.length
  provider().cut('live/11.ts')
  await expect.poll(() => provider().requested.slice(asked)).toEqual(['live/11.ts'])
  await expectPictures(LEFT, `*${RIGHT}`)
  expect((await pictures())[0]?.time).toBeGreaterThan(steady)

  await tv.home()
  await expect.poll(pictures).toEqual([])
  await expect.poll(() => provider().open).toEqual([])
  await tv.wake()
  await expectPictures(LEFT, `*${RIGHT}`)
})

test('two hundred keys at random lose neither the focus nor a stream', async () => {
  const pressed = await pressAtRandom(tv, 20, 200)
  // The keys go into both failure messages, as a random run could not be retraced without them.
  const keys = pressed.join(' ')
  await expect.poll(tv.focused, { message: keys }).not.toBeNull()
  await expect.poll(async () => provider().open.length - (await pictures()).length, { message: keys }).toBe(0)
})
