/*
 * Checks how long a code stays valid on the TV's clock, with and without the server's time in the
 * answer.
 */
import { expect, test } from 'vitest'
import { localDeadline } from './codeDeadline'

const now = 1_000_000_000
const minutes = 60_000
// For example, 600,999 ms left on the server's clock rounds down to 600 whole seconds, thus 10
// minutes.
test.each([
  { when: 'the TV runs an hour ahead', answer: { serverTime: 0, expiresAt: 15 * minutes }, left: 15 },
  { when: 'the server is within its second', answer: { serverTime: 0, expiresAt: 10 * minutes + 999 }, left: 10 },
  { when: 'it had run out on arrival', answer: { serverTime: 9 * minutes, expiresAt: 8 * minutes }, left: -1 },
  { when: "the server's clock is unknown", answer: { expiresAt: now + 4 * minutes }, left: 4 },
  { when: 'unknown, and far ahead', answer: { expiresAt: now + 20 * minutes }, left: 10 },
  { when: 'unknown, and already past', answer: { expiresAt: now }, left: 10 },
])('$when: $left minutes', ({ answer, left }) => {
  expect(localDeadline(answer, now)).toBe(now + left * minutes)
})
