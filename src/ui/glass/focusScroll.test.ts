/*
 * Drives createFocusScroll with a fake list that records what reaches it, first around the first
 * layout and then under a hand-set clock.
 */
import { expect, test } from 'vitest'
import { createFocusScroll, type ScrollRequest } from './focusScroll'

test('runs only the last request made before the first layout, at that layout, and later ones at once', () => {
  const asked: ScrollRequest[] = []
  const scroll = createFocusScroll()
  scroll.ref.current = { scrollToIndex: request => asked.push(request) }

  scroll.scrollToIndex({ index: 3 })
  scroll.scrollToIndex({ index: 8, viewPosition: 0.4 })
  expect(asked).toEqual([])

  scroll.onLayout()
  // The first layout has used up the waiting request, so a second one must not scroll again.
  scroll.onLayout()
  expect(asked).toEqual([{ index: 8, viewPosition: 0.4 }])

  scroll.scrollToIndex({ index: 9 })
  expect(asked[1]).toEqual({ index: 9 })
})

test('glides for a thumb and jumps for a held key', () => {
  const glides: (boolean | undefined)[] = []
  let now = 0
  const scroll = createFocusScroll(() => now)
  scroll.ref.current = { scrollToIndex: ({ animated }) => glides.push(animated) }
  scroll.onLayout()
  // The steps lie 400, 50, 50 and 400 ms apart, against a limit of 120. The first has no step
  // before it and glides.
  for (const at of [0, 400, 450, 500, 900]) {
    now = at
    scroll.scrollToIndex({ index: at, animated: true })
  }
  expect(glides).toEqual([true, true, false, false, true])
})
