/*
 * Checks the gap between polls, and which fact wins when several hold.
 */
import { expect, test } from 'vitest'
import { configurationPollMs } from './pollCadence'

/**
 * A television in front with no code and no wait; each row changes just the facts it is about.
 */
const waiting = { foreground: true, codePending: false, paired: false, active: false, failed: false, waitingMs: 0 }
// The waits sit on both sides of a limit: 119,999 ms still gives 2000, and 120,000 gives 5000.
test.each([
  { when: 'in the background, code or not', facts: { foreground: false, codePending: true }, gap: null },
  { when: 'a code shows on a settled TV', facts: { codePending: true, paired: true, active: true }, gap: 2000 },
  { when: 'settled', facts: { paired: true, active: true, waitingMs: 900_000 }, gap: 60_000 },
  {
    when: 'settled, and the last poll got no answer',
    facts: { paired: true, active: true, failed: true },
    gap: 10_000,
  },
  { when: 'just waiting', facts: { waitingMs: 119_999, failed: true }, gap: 2000 },
  { when: 'waiting for 2 minutes', facts: { waitingMs: 120_000 }, gap: 5000 },
  { when: 'almost 10 minutes', facts: { waitingMs: 599_999 }, gap: 5000 },
  { when: 'paired but not active for 10 minutes', facts: { paired: true, waitingMs: 600_000 }, gap: 15_000 },
])('$when: $gap', ({ facts, gap }) => {
  expect(configurationPollMs({ ...waiting, ...facts })).toBe(gap)
})
