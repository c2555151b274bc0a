/*
 * Drives the page cache through stored views whose page promises stay open until the test settles
 * them, so pages can arrive out of order, fail or turn up after a version change. Requests are
 * logged as strings, which shows what was asked and how often. The clock is faked because retries
 * wait on timers. The last test needs neither, since its lists are there at once.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Playable } from '../live/records'
import { type Answer, answered } from './answer'
import { memoryCatalogView } from './memoryView'
import { keepCategory, readCategory, requestCategory } from './pageCache'
import type { CatalogView } from './view'

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

/**
 * Moves the clock by nothing but lets pending promise callbacks run, so the cache has taken in a
 * page before the test goes on.
 */
const turn = () => vi.advanceTimersByTimeAsync(0)

/** A stored catalogue of categories of one size, whose pages arrive when the test says so. */
function storedView(size: number, categories = 1) {
  const asked: string[] = []
  const waiting = new Map<string, { resolve(items: Playable[]): void; reject(error: Error): void }>()
  const state = { version: '1' }
  const base = memoryCatalogView({ live: [], vod: [], series: [] })
  const view: CatalogView = {
    ...base,
    heldCategories: undefined,
    // A getter, so that a test can change the version of the same view object; the cache finds its
    // store by that object.
    get version() {
      return state.version
    },
    categories: () => Array.from({ length: categories }, (_, i) => ({ name: `${i}`, size })),
    page: ((_kind: string, category: number, offset: number, limit: number): Answer<Playable[]> => {
      const page = `${category}:${offset}+${limit}`
      asked.push(page)
      // A page asked again replaces its earlier entry here, so `arrive` and `fail` act on the
      // latest request.
      return new Promise((resolve, reject) => waiting.set(page, { resolve, reject }))
    }) as CatalogView['page'],
  }
  const arrive = async (category: number, page: number) => {
    // The last page may be short: of 100 titles, page 2 holds min(40, 100 - 80) = 20.
    const items = Array.from({ length: Math.min(40, size - page * 40) }, (_, i) => ({
      name: `${category} ${page * 40 + i}`,
      descriptor: { url: `${category} ${page * 40 + i}` },
    }))
    waiting.get(`${category}:${page * 40}+40`)?.resolve(items)
    await turn()
  }
  const fail = async (category: number, page: number) => {
    waiting.get(`${category}:${page * 40}+40`)?.reject(new Error('busy'))
    await turn()
  }
  return { view, asked, arrive, fail, state }
}

test('pages are asked as far as wanted, and read without gaps', async () => {
  const { view, asked, arrive } = storedView(100)
  requestCategory(view, 'vod', 0, 60)
  // Both pages are already under way, so nothing new is asked. Nor is it for zero titles, or for
  // category 7, which doesn't exist and so has size 0.
  requestCategory(view, 'vod', 0, 60)
  requestCategory(view, 'vod', 0, 0)
  requestCategory(view, 'vod', 7, 60)
  expect(asked).toEqual(['0:0+40', '0:40+40'])
  const read = (wanted: number) => readCategory(view, 'vod', 0, wanted)
  await arrive(0, 1)
  // Page 1 is kept but can't be read while page 0 is missing.
  expect(read(60)).toHaveLength(0)
  await arrive(0, 0)
  // 60 titles round up to two whole pages, hence 80.
  expect(read(60)).toHaveLength(80)
  expect(read(41)).toBe(read(80))
  expect(read(40)).toHaveLength(40)
  expect(read(40)).toBe(read(1))
  requestCategory(view, 'vod', 0, 100)
  await arrive(0, 2)
  expect(
    read(100)
      .map(({ name }) => name)
      .at(-1),
  ).toBe('0 99')
  // With three pages held, two are a slice of the prefix, which has to be kept for both reads to
  // give the same list.
  expect(read(80)).toBe(read(80))
})

test('a page that keeps failing is asked again ever more slowly, while someone watches', async () => {
  const { view, asked, fail, arrive } = storedView(40)
  const stop = keepCategory(view, 'vod', 0)
  requestCategory(view, 'vod', 0, 40)
  // The wait doubles from one second; the sixth would be 32 and is capped at 30.
  for (const seconds of [1, 2, 4, 8, 16, 30, 30]) {
    await fail(0, 0)
    const before = asked.length
    await vi.advanceTimersByTimeAsync(seconds * 1000 - 1)
    expect(asked).toHaveLength(before)
    await vi.advanceTimersByTimeAsync(1)
    expect(asked).toHaveLength(before + 1)
  }
  await arrive(0, 0)
  expect(readCategory(view, 'vod', 0, 40)).toHaveLength(40)
  stop()
  // Without a listener the timer still fires, but it asks for nothing.
  const unwatched = storedView(40)
  requestCategory(unwatched.view, 'vod', 0, 40)
  await unwatched.fail(0, 0)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(unwatched.asked).toHaveLength(1)
})

test('over the budget, what nobody watches goes, the longest unread first', async () => {
  const { view, arrive } = storedView(400, 6)
  const full = async (category: number) => {
    requestCategory(view, 'vod', category, 400)
    for (let page = 0; page < 10; page++) await arrive(category, page)
  }
  keepCategory(view, 'vod', 0)
  // Five categories of 400 titles make exactly the budget of 2000, so nothing goes yet.
  for (let category = 0; category < 5; category++) await full(category)
  // Reading counts as use, which leaves category 2 as the longest unread that nobody watches.
  // Category 0 is older still, but it is kept.
  readCategory(view, 'vod', 1, 40)
  await full(5)
  const held = [0, 1, 2, 3, 4, 5].filter(category => readCategory(view, 'vod', category, 40).length > 0)
  expect(held).toEqual([0, 1, 3, 4, 5])
})

test('a new version empties what is watched, tells of it, and drops what was under way', async () => {
  const { view, arrive, state } = storedView(80)
  let changes = 0
  keepCategory(view, 'vod', 0, () => changes++)
  requestCategory(view, 'vod', 0, 80)
  await arrive(0, 0)
  expect(changes).toBe(1)
  state.version = '2'
  expect(readCategory(view, 'vod', 0, 80)).toHaveLength(0)
  // The read has already emptied the entry, but listeners are told in a later microtask.
  expect(changes).toBe(1)
  await turn()
  expect(changes).toBe(2)
  // This answers a request made under the old version; its entry has been replaced, so the page is
  // dropped without telling anyone.
  await arrive(0, 1)
  expect(changes).toBe(2)
  requestCategory(view, 'vod', 0, 40)
  await arrive(0, 0)
  expect(readCategory(view, 'vod', 0, 40)).toHaveLength(40)
})

test('a category in memory is its own list, and pages known at once are there at once', () => {
  const items = [{ name: 'a', descriptor: { url: 'a' } }]
  const held = memoryCatalogView({ live: [], vod: [{ name: 'A', items }], series: [] })
  expect(readCategory(held, 'vod', 0, 0)).toBe(items)
  const atOnce = { ...held, heldCategories: undefined, page: () => answered(items) } as unknown as CatalogView
  // An answer that is known at once is settled within the request, so the read below needs no
  // await.
  requestCategory(atOnce, 'vod', 0, 1)
  expect(readCategory(atOnce, 'vod', 0, 1)).toBe(items)
})
