/*
 * Runs `checkPin` against answers and failures of the server, with the clock fixed at 7 so that
 * the end of a lock shows it was counted from the time passed in: 7 + 30,000 gives 30,007.
 */
import { expect, test } from 'vitest'
import { ControlPlaneError } from '../errors'
import { checkPin } from './checkPin'

/**
 * Rejects only when called. A promise rejected while the table is built would count as unhandled
 * before its case runs.
 */
const failing = (error: Error) => () => Promise.reject(error)

test.each([
  { when: 'it matches', check: async () => true, shows: { kind: 'match' } },
  { when: 'it does not', check: async () => false, shows: { kind: 'notice', notice: 'PIN does not match.' } },
  {
    when: 'the server holds off',
    check: failing(new ControlPlaneError('slow-down', undefined, { retryAfterMs: 30_000 })),
    shows: { kind: 'locked', until: 30_007 },
  },
  {
    when: 'it names no time',
    check: failing(new ControlPlaneError('slow-down')),
    shows: { kind: 'locked', until: 60_007 },
  },
  {
    when: 'nobody answers',
    check: failing(new Error('offline')),
    shows: { kind: 'notice', notice: "Couldn't check the PIN. Try again." },
  },
])('when $when', async ({ check, shows }) => {
  expect(await checkPin(check, 7)).toEqual(shows)
})
