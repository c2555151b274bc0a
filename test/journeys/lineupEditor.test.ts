// A viewer makes a channel of their own with nothing but the remote, and finds every change in the guide.

import { afterAll, beforeAll, expect, test } from 'vitest'
import { startTelevision, type Television } from '../driver/television'

/**
 * Both tests share this television and must run in order: the second starts on the row where the
 * first leaves the focus.
 */
let tv: Television

beforeAll(async () => {
  // A Saturday, shortly before the evening's first film.
  tv = await startTelevision({ date: new Date('2026-12-26T19:50:00Z') })
  await tv.demo()
})

// A start that failed leaves `tv` unset, and the optional call then keeps a second error from
// covering the first.
afterAll(() => tv?.stop())

/** What stands beside a channel in the guide, without the times. */
const programmesOf = (channel: string) => async () => {
  // A channel's name is followed by its first programme, that one's time, and the next programme.
  // With the name at index 10, `at` is 11, and the titles are read from 11 and 13 while 12 is
  // skipped.
  const texts = await tv.texts()
  const at = texts.indexOf(channel) + 1
  return [texts[at], texts[at + 2]]
}

/** Holds OK on the channel that has the focus in the guide. */
async function edit(name: string) {
  await tv.focusOn(name)
  await tv.hold('ok', 800)
  await tv.wait('Timed blocks')
  await tv.focusOn('Channel name field')
}

test('a channel is renamed, filled anew, scheduled and hidden, and the guide follows', async () => {
  await tv.openTab('My Channels')
  await tv.wait('Grip TV')
  await tv.press('down')
  await edit('Grip TV')

  // `edit` ends with the focus in the name field, so the typing can begin at once.
  await tv.type('Saturday Club')
  await tv.wait('Saturday Club')
  await tv.focusOn('Channel name field')

  await tv.walk('down', 'Logo')
  await tv.press('ok')
  // The dot asks for at least one character after "Logo ", so the row called plain "Logo" can't
  // pass for an entry of the picker.
  await tv.focusOn(/^Logo ./)
  const before = await tv.label()
  await tv.press('right')
  // Kept until the end of the test, where the guide's picture has to be this one.
  const other = await tv.label()
  expect(other).not.toBe(before)
  await tv.press('ok')
  await tv.focusOn('Logo')

  await tv.walk('down', 'What it plays')
  await tv.press('ok')
  await tv.focusOn('Titles')
  for (const genre of ['Comedy', 'Family']) {
    await tv.walk('down', genre)
    await tv.press('ok')
  }
  await tv.walk('up', 'Titles')
  await tv.press('ok')
  await tv.focusOn('Search titles field')
  await tv.type('ferry')
  await tv.wait('1 match')
  await tv.press('down')
  await tv.focusOn('The Last Ferry Home')
  await tv.press('ok')
  // Each step back must land on the row that opened the screen being left, which is why a focus
  // check follows it.
  await tv.back()
  await tv.wait('1 title added')
  await tv.focusOn('Titles')
  await tv.back()
  await tv.focusOn('What it plays')

  await tv.walk('down', 'Timed blocks')
  await tv.press('ok')
  await tv.focusOn('New block')
  await tv.press('ok')
  // The clock was started at 19:50, so the block on offer begins with the next full hour.
  await tv.wait('Sat 8:00 PM–10:00 PM on Saturday Club')
  await tv.focusOn('Sun')
  await tv.walk('down', 'What the block plays')
  await tv.press('ok')
  await tv.focusOn('Titles')
  await tv.press('ok')
  await tv.focusOn('Search titles field')
  await tv.type('snow fox')
  await tv.press('down', 'ok')
  await tv.back()
  await tv.focusOn('Titles')
  await tv.back()
  await tv.focusOn('What the block plays')
  await tv.back()
  await tv.focusOn('New block')
  await tv.back()
  await tv.focusOn('Timed blocks')
  await tv.back()
  await tv.focusOn('Saturday Club')
  // The film on air is not cut off for it.
  await expect.poll(programmesOf('Saturday Club')).toEqual(['The Whispering Well', 'The Snow Fox Express'])
  // A label "Logo X" is cut to "X" and looked for as "/X-" in the address of the picture. The
  // count of 1 also rules out a second copy on the stage.
  expect(await tv.page.locator(`#stage img[src*="/${other?.replace('Logo ', '')}-"]`).count()).toBe(1)

  await edit('Saturday Club')
  await tv.walk('down', 'Hidden')
  await tv.press('ok')
  await tv.back()
  await tv.gone('Saturday Club')
  // The hidden channel can't hold the focus any longer, so a neighbour has to take it.
  await tv.focusOn('2020s TV')
})

test('a channel goes only when the viewer says so twice', async () => {
  const name = '2020s Movies'
  // Relies on the focus being on "2020s TV", where the test before ended.
  await tv.press('down')
  await edit(name)
  await tv.walk('down', 'Delete channel')
  await tv.press('ok')
  // The question opens on the answer that keeps the channel, so OK pressed twice by accident
  // deletes nothing.
  await tv.focusOn(`Keep ${name}`)
  await tv.press('ok')
  await tv.focusOn('Delete channel')
  await tv.press('ok')
  await tv.focusOn(`Keep ${name}`)
  await tv.press('right')
  await tv.focusOn(`Yes, delete ${name}`)
  await tv.press('ok')
  await tv.gone(name)
  await tv.focusOn('2010s Movies')
  // Covers the first test as well, since the television is the same.
  expect(tv.errors).toEqual([])
})
