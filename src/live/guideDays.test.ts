/*
 * Checks that a stored day count is taken only if it is the number 1, 3 or 7, with 7 for all else,
 * and that a window starts on a half hour.
 */
import { expect, test } from 'vitest'
import { createMemoryPort } from '../platform/stores/ports'
import { createJsonGuideDays, guideWindow } from './guideDays'

test.each([
  ['3', 3],
  ['"3"', 7],
  ['2', 7],
  ['{', 7],
  ['', 7],
  [null, 7],
])('stored %j: %i days', async (text, days) => {
  expect(await createJsonGuideDays(createMemoryPort(text)).get()).toBe(days)
})

test('what is set comes back, and an unreadable store gives the default', async () => {
  const days = createJsonGuideDays(createMemoryPort())
  await days.set(1)
  expect(await days.get()).toBe(1)
  const broken = { read: () => Promise.reject(new Error('locked')), write: async () => {} }
  expect(await createJsonGuideDays(broken).get()).toBe(7)
})

test('the window begins on the half hour', () => {
  const at = (time: string) => Date.parse(`2024-01-01T${time}Z`)
  // Rounds down even one millisecond before 10:30; seven days are 7 × 86,400,000 = 604,800,000 ms.
  expect(guideWindow(at('10:29:59.999'), 7)).toEqual({ fromMs: at('10:00:00'), toMs: at('10:00:00') + 604_800_000 })
  expect(guideWindow(at('10:30:00'), 1).fromMs).toBe(at('10:30:00'))
})
