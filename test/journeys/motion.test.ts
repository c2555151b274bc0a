// What moves by itself, for viewers who like it and for those who asked for less.

import { afterAll, beforeAll, expect, test } from 'vitest'
import { startTelevision, type Television } from '../driver/television'

// Looks on every frame which drawings draw themselves: their strokes move, and have no offset any more once they are there.
const WATCH = `
  globalThis.isDrawing = false
  globalThis.mostDrawings = 0
  const offsets = new WeakMap()
  requestAnimationFrame(function look() {
    const strokes = [...document.querySelectorAll('path[stroke-dashoffset]')]
    const offsetOf = stroke => stroke.getAttribute('stroke-dashoffset')
    const moved = strokes.filter(stroke => offsets.has(stroke) && offsets.get(stroke) !== offsetOf(stroke))
    for (const stroke of strokes) offsets.set(stroke, offsetOf(stroke))
    isDrawing = strokes.length > 0
    mostDrawings = Math.max(mostDrawings, new Set(moved.map(stroke => stroke.closest('svg'))).size)
    requestAnimationFrame(look)
  })`

let tv: Television

beforeAll(async () => {
  tv = await startTelevision({ path: '/gallery' })
  await tv.page.addInitScript(WATCH)
})

afterAll(async () => {
  expect(tv.errors).toEqual([])
  await tv.stop()
})

async function open(section: string, reducedMotion: 'reduce' | 'no-preference') {
  await tv.page.emulateMedia({ reducedMotion })
  await tv.page.goto('about:blank')
  await tv.open(`/gallery#${section}`)
  await tv.page.waitForFunction(() => globalThis.kavriRemote?.focused())
}

const wheelStyle = () =>
  tv.page.evaluate(() => {
    const { transform, opacity } = getComputedStyle(document.querySelector('[role=progressbar]') as Element)
    return { turned: transform !== 'none', opacity: Number(opacity) }
  })

/** How many drew themselves at once, which may be over before a test could look. */
const drawnAtOnce = () => tv.page.evaluate<number>('mostDrawings')

/** Until nothing is drawn any more. */
async function allDrawn(): Promise<void> {
  await expect.poll(() => tv.page.evaluate('isDrawing')).toBe(false)
}

test('a wheel turns, and only breathes from the moment that less motion is asked for', async () => {
  await open('Motion', 'no-preference')
  await expect.poll(wheelStyle).toEqual({ turned: true, opacity: 1 })
  await tv.page.emulateMedia({ reducedMotion: 'reduce' })
  await expect.poll(wheelStyle).toMatchObject({ turned: false, opacity: expect.closeTo(0.5, 1) })
  await tv.page.emulateMedia({ reducedMotion: 'no-preference' })
  await expect.poll(wheelStyle).toEqual({ turned: true, opacity: 1 })
})

/**
 * Plays the pairing once more and waits. The page itself does both: its timers keep their order, however late a busy
 * machine runs them.
 */
const playAgain = (ms: number) =>
  tv.page.evaluate(async length => {
    const over = new Promise(done => setTimeout(done, length))
    await globalThis.kavriRemote?.press('ok')
    await over
  }, ms)

test('pairing is over when its animation is, once, and never after it has left the screen', async () => {
  await open('Motion', 'no-preference')
  await tv.wait('Times paired: 1')
  await tv.press('right')
  await tv.focusOn('Play again')
  // Another one takes its place halfway, and is not over when the first one would have been.
  await playAgain(1000)
  await playAgain(2000)
  expect(await tv.texts()).toContain('Times paired: 1')
  await tv.wait('Times paired: 2')
  await tv.page.waitForTimeout(500)
  expect(await tv.texts()).toContain('Times paired: 2')
})

test('pairing is over at once for a viewer who asked for less motion', async () => {
  await open('Motion', 'reduce')
  await tv.wait('Times paired: 1')
  await tv.press('right')
  await tv.focusOn('Play again')
  await playAgain(1000)
  expect(await tv.texts()).toContain('Times paired: 2')
})

test('the first holiday of a run draws itself on, the others are there at once', async () => {
  await open('Brands', 'no-preference')
  await expect.poll(drawnAtOnce).toBe(1)
  await allDrawn()
  // Back on the same screen: the greeting is spent.
  await tv.page.evaluate('mostDrawings = 0')
  await tv.press('down', 'ok', 'up', 'ok')
  await tv.wait('Harbour')
  expect(await drawnAtOnce()).toBe(0)

  await open('Brands', 'reduce')
  await tv.wait('Harbour')
  await allDrawn()
  expect(await drawnAtOnce()).toBe(0)
})

test('a logo that fails leaves the operator’s name', async () => {
  await open('Brands', 'reduce')
  const logos = (name: string) => tv.page.locator(`[aria-label="${name}"] img`).count()
  await expect.poll(() => logos('Harbour')).toBe(0)
  expect(await logos('Riverside')).toBe(1)
  expect(await tv.texts()).toContain('Harbour')
})

test('a long name scrolls while its row has the focus, and is shortened where nothing may move', async () => {
  await open('Texts', 'no-preference')
  const name = tv.page.getByText('The Late Evening Review')
  const isShortened = () => name.evaluate(text => text.scrollWidth > text.clientWidth)
  const left = () => name.evaluate(text => text.getBoundingClientRect().left)
  await expect.poll(isShortened).toBe(true)
  const start = await left()
  await tv.press('right', 'down')
  await expect.poll(isShortened).toBe(false)
  await expect.poll(left).toBeLessThan(start - 10)
  await tv.page.emulateMedia({ reducedMotion: 'reduce' })
  await expect.poll(isShortened).toBe(true)
  expect(await left()).toBe(start)
})
