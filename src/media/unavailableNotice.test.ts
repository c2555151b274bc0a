/*
 * Checks the one-line notice about silent servers: null for none, and a sign-in request that
 * displaces the plain outage text. A server that is `gone` counts as signed out, and for kids the
 * pointer to Settings is left off.
 */
import { expect, test } from 'vitest'
import { unavailableMediaNotice } from './unavailableNotice'

const off = { name: 'Den', kind: 'unavailable' as const }
const signedOut = { name: 'Loft', kind: 'reconnect' as const }

test.each([
  { servers: [], kids: false, notice: null },
  { servers: [off, { ...off, name: 'Attic' }], kids: false, notice: 'Den, Attic can’t be reached right now.' },
  // What the viewer can mend comes first.
  { servers: [off, signedOut], kids: false, notice: 'Loft needs signing in again. Open Settings → Media servers.' },
  {
    servers: [signedOut, { name: 'Barn', kind: 'gone' as const }],
    kids: true,
    notice: 'Loft, Barn need signing in again.',
  },
])('$notice', ({ servers, kids, notice }) => {
  expect(unavailableMediaNotice(servers, kids)).toBe(notice)
})
