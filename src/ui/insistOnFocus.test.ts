/*
 * Counts how often insistOnFocus asks a view for the focus when frames come slowly, with and
 * without a key press in between. Fake timers drive both the frames and the keys.
 */
import type { View } from 'react-native'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { pressKey } from '../../test/reactNative'
import { insistOnFocus } from './insistOnFocus'

const FRAME_MS = 100

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('requestAnimationFrame', (run: () => void) => setTimeout(run, FRAME_MS))
  // Passed by value, so the fake timers must be in place before this line.
  vi.stubGlobal('cancelAnimationFrame', clearTimeout)
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test.each([
  { when: 'nobody presses a key', pressedMs: [], asks: 8 },
  { when: 'the viewer moves on after the third frame', pressedMs: [350], asks: 3 },
  { when: 'a key is quicker than the first frame', pressedMs: [50], asks: 8 },
])('when $when, a slow television asks $asks times', ({ pressedMs, asks }) => {
  // Frames fall at 100, 200 and 300 ms, so a key at 350 leaves three asks.
  const requestTVFocus = vi.fn()
  insistOnFocus({ current: { requestTVFocus } as unknown as View })
  for (const ms of pressedMs) setTimeout(() => pressKey('down'), ms)
  vi.advanceTimersByTime(5000)
  expect(requestTVFocus).toHaveBeenCalledTimes(asks)
})
