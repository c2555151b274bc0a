/*
 * Drives createHeldFocus without React: controls are registered and removed by hand, and `follow`
 * stands for a finished drawing. What the code asks to focus lands in `asked`, and what it reports
 * as replaced lands in `replaced`; both are shared and emptied before each test. Time is faked, so
 * whether the timers run before or after a control is hidden decides if the viewer counts as
 * having moved on.
 */
import type { View } from 'react-native'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createHeldFocus } from './items'

const asked: string[] = []
const replaced: string[][] = []

beforeEach(() => {
  // Has to come before the stubs: clearTimeout is handed over as a value, and it must be the fake
  // one to cancel what the fake setTimeout started.
  vi.useFakeTimers()
  asked.length = 0
  replaced.length = 0
  vi.stubGlobal('requestAnimationFrame', (run: () => void) => setTimeout(run, 0))
  vi.stubGlobal('cancelAnimationFrame', clearTimeout)
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

function listed(...keys: string[]) {
  const held = createHeldFocus({
    registerItem() {},
    onFocusItem() {},
    onReplaced: (...keys) => replaced.push(keys),
  })
  // The control notes the request but never reports the focus back, so repeated requests show up
  // as repeated keys.
  const show = (key: string) => held.items.register(key, { requestTVFocus: () => asked.push(key) } as unknown as View)
  keys.forEach(show)
  return { ...held.items, show, follow: held.follow, hide: (key: string) => held.items.register(key, null) }
}

const ROWS = ['first', 'a', 'b']

test.each([
  { gone: 'the row that was left', rows: ['first', 'a'], to: 'rec-play:a' },
  { gone: 'every row', rows: ['first'], to: 'recordings:first' },
])('when $gone has gone, the focus is on $to', ({ rows, to }) => {
  // Row b stands at index 2. With two rows left that is capped to 1, which is row a; with one left
  // it is capped to 0, the entry.
  const list = listed('recordings:first', 'rec-play:a', 'rec-del:a', 'rec-play:b', 'rec-del:b')
  list.follow(ROWS)
  list.focused('rec-del:b')
  for (const key of ['rec-play:b', 'rec-del:b', ...(rows.length === 1 ? ['rec-play:a', 'rec-del:a'] : [])])
    list.hide(key)
  list.follow(rows)
  // A frame later the platform would have led to the top of the page, and the page would have followed it.
  expect(asked).toEqual([to])
  vi.runAllTimers()
  expect(new Set(asked)).toEqual(new Set([to]))
})

test('a question takes the place of the button that asked it', () => {
  const list = listed('rec-play:a', 'rec-del:a')
  list.follow(ROWS)
  list.focused('rec-del:a')
  list.left('rec-del:a')
  list.hide('rec-del:a')
  list.show('rec-keep:a')
  list.follow(ROWS)
  vi.runAllTimers()
  expect(asked[0]).toBe('rec-keep:a')
})

test('a recording that ends while it is watched is where the way back leads', () => {
  const list = listed('recordings:first', 'rec-watch:a', 'rec-stop:a')
  list.follow(ROWS)
  list.focused('rec-watch:a')
  list.left('rec-watch:a')
  // The control is still registered when the timer runs, so the focus counts as gone elsewhere and
  // is not asked for later.
  vi.runAllTimers()
  for (const key of ['rec-watch:a', 'rec-stop:a']) list.hide(key)
  for (const key of ['rec-play:a', 'rec-del:a']) list.show(key)
  list.follow(ROWS)
  vi.runAllTimers()
  expect([asked, replaced]).toEqual([[], [['rec-watch:a', 'rec-play:a']]])
})

test('a viewer who has moved on is left alone', () => {
  const list = listed('rec-play:a')
  list.follow(ROWS)
  list.focused('rec-play:a')
  list.left('rec-play:a')
  vi.runAllTimers()
  list.hide('rec-play:a')
  list.follow(['first'])
  vi.runAllTimers()
  expect(asked).toEqual([])
})
