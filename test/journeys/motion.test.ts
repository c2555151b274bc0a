// What moves by itself, for viewers who like it and for those who asked for less.

import { afterAll, beforeAll, expect, test } from 'vitest'
import { startTelevision, type Television } from '../driver/television'

let tv: Television

beforeAll(async () => {
  tv = await startTelevision({ path: '/gallery' })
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

/** How many drawings have a stroke that is still on its way. */
const drawingsUnderWay = () =>
  tv.page.evaluate(
    () => new Set([...document.querySelectorAll('path[stroke-dashoffset]')].map(path => path.closest('svg'))).size,
  )

test('a wheel turns, and only breathes from the moment that less motion is asked for', async () => {
  await open('Motion', 'no-preference')
  await expect.poll(wheelStyle).toEqual({ turned: true, opacity: 1 })
  await tv.page.emulateMedia({ reducedMotion: 'reduce' })
  await expect.poll(wheelStyle).toMatchObject({ turned: false, opacity: expect.closeTo(0.5, 1) })
  await tv.page.emulateMedia({ reducedMotion: 'no-preference' })
  await expect.poll(wheelStyle).toEqual({ turned: true, opacity: 1 })
})

test('pairing is over when its animation is, once, and never after it has left the screen', async () => {
  await open('Motion', 'no-preference')
  await tv.page.waitForTimeout(800)
  expect(await tv.texts()).toContain('Times paired: 0')
  // Another one takes its place halfway.
  await tv.press('right', 'ok')
  await tv.page.waitForTimeout(1900)
  expect(await tv.texts()).toContain('Times paired: 0')
  await tv.wait('Times paired: 1')
  await tv.page.waitForTimeout(500)
  expect(await tv.texts()).toContain('Times paired: 1')
})

test('pairing is over at once for a viewer who asked for less motion', async () => {
  await open('Motion', 'reduce')
  await expect.poll(tv.texts, { timeout: 1000 }).toContain('Times paired: 1')
})

test('the first holiday of a run draws itself on, the others are there at once', async () => {
  await open('Brands', 'no-preference')
  expect(await drawingsUnderWay()).toBe(1)
  await expect.poll(drawingsUnderWay, { timeout: 10_000 }).toBe(0)
  // Back on the same screen: the greeting is spent.
  await tv.press('down', 'ok', 'up', 'ok')
  await tv.wait('Harbour')
  expect(await drawingsUnderWay()).toBe(0)

  await open('Brands', 'reduce')
  await expect.poll(drawingsUnderWay, { timeout: 400 }).toBe(0)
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
  expect(await isShortened()).toBe(true)
  const start = await left()
  await tv.press('right', 'down')
  await expect.poll(isShortened).toBe(false)
  await expect.poll(left, { timeout: 5000 }).toBeLessThan(start - 10)
  await tv.page.emulateMedia({ reducedMotion: 'reduce' })
  await expect.poll(isShortened).toBe(true)
  expect(await left()).toBe(start)
})
