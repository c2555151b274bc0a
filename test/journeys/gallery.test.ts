// The controls that every screen is made of, as a viewer with a remote meets them.

import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { startTelevision, type Television } from '../driver/television'

let tv: Television

beforeAll(async () => {
  tv = await startTelevision({ path: '/gallery' })
})

beforeEach(() => open('Brands'))

afterAll(async () => {
  expect(tv.errors).toEqual([])
  await tv.stop()
})

async function open(section: string) {
  await tv.page.goto('about:blank')
  await tv.open(`/gallery#${section}`)
  await tv.page.waitForFunction(() => globalThis.kavriRemote?.focused())
}

/** Presses a key until it leads no further, and answers the controls on the way, the one at the start included. */
async function walk(key: string): Promise<string[]> {
  const way = [await focusedInView()]
  for (;;) {
    await tv.press(key)
    const next = await focusedInView()
    if (next === way.at(-1)) return way
    way.push(next)
  }
}

/** The focused control's label. A viewer has to see it: focus beyond the screen's edge is as good as lost. */
async function focusedInView(): Promise<string> {
  const window = tv.page.viewportSize() ?? { width: 0, height: 0 }
  // A row glides to its focused card.
  const giveUpAt = performance.now() + 30_000
  for (;;) {
    const focused = await tv.focused()
    const { x, y, width, height } = focused?.frame ?? { x: -1, y: -1, width: 0, height: 0 }
    const inView = x >= 0 && y >= 0 && x + width <= window.width && y + height <= window.height
    if (focused && inView) return focused.label
    if (performance.now() > giveUpAt) throw new Error(`The focus is out of sight, on ${focused?.label ?? 'nothing'}.`)
    await tv.page.waitForTimeout(20)
  }
}

test('the remote walks through all sections and their controls, and back to where it began', async () => {
  const sections = await walk('down')
  await walk('up')
  expect(sections.length).toBeGreaterThan(10)
  const entered: string[] = []
  for (const section of sections.filter(name => !name.includes(':'))) {
    await tv.press('ok', 'right')
    if ((await focusedInView()) !== section) {
      entered.push(section)
      for (const way of ['right', 'down', 'up', 'left']) await walk(way)
      // From the section's left edge the way leads out, to the list that it was entered from. The player keeps the
      // arrows to itself, as it does over a film, and Back leads out: of the timeline, of the controls, of the film.
      // So do the rows of a title's page.
      if (section === 'Scrubbing') await tv.press('back', 'back', 'back')
      if (section === 'Titles') await tv.press('back')
    }
    expect(await focusedInView()).toBe(section)
    await tv.press('down')
  }
  expect(entered).toEqual(expect.arrayContaining(['Buttons', 'CardRow', 'Choices', 'Fields', 'Symbols', 'Texts']))
  expect((await walk('up')).at(-1)).toBe(sections[0])
})

test.each([
  { section: 'Choices', there: 'right', back: 'left', last: 'Fri', count: 5 },
  { section: 'Fields', there: 'down', back: 'up', last: 'Password field', count: 3 },
])('$section: the way back is the way there', async ({ section, there, back, last, count }) => {
  await open(section)
  await tv.press('right')
  const way = await walk(there)
  expect([way.length, way.at(-1)]).toEqual([count, last])
  expect((await walk(back)).slice(0, count)).toEqual(way.reverse())
})

test('a step along a row of 50 cards redraws the card that took the focus and the one that lost it', async () => {
  await open('CardRow')
  await tv.press('right', 'right')
  for (const [left, taken] of [
    ['Channel 2', 'Channel 3'],
    ['Channel 3', 'Channel 4'],
  ]) {
    await tv.page.evaluate(() => {
      globalThis.drawnCards = []
    })
    await tv.press('right')
    // Until the zoom has run its course: it must not redraw anything either.
    await tv.page.waitForTimeout(300)
    expect(await tv.page.evaluate(() => globalThis.drawnCards)).toEqual([left, taken])
  }
})

test('OK on a field opens the keyboard, and the focus is back on the field when it closes', async () => {
  await open('Fields')
  await tv.press('right', 'down')
  await tv.type('anna')
  await tv.wait('anna')
  expect(await focusedInView()).toBe('Username field')
  await tv.press('down')
  await tv.type('geheim')
  await tv.wait('••••••')
  expect(await tv.texts()).not.toContain('geheim')
  // Closed without confirming.
  await tv.press('ok')
  await tv.page.keyboard.press('Escape')
  expect(await focusedInView()).toBe('Password field')
})
