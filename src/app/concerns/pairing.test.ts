/*
 * Runs the pairing loop against a pretend control plane and a clock moved by hand, then checks the
 * store, the stored device id and a few counters. Each test builds its own television, which
 * starts at once, so no state leaks from one to the next. A test swaps an answer on `server`,
 * moves the clock with `forward`, and looks at what came of it. The order matters: a swapped
 * answer is heard from the next request on, and the start itself needs a `forward(0)` to settle.
 */
import { expect, test } from 'vitest'
import { handClock } from '../../../test/handClock'
import type { Bootstrap, PairingSession } from '../../device/client'
import { ControlPlaneError } from '../../device/errors'
import { createAppStore } from '../state/appState'
import { createPairing, UNREACHABLE_NOTICE } from './pairing'

const ACTIVE: Bootstrap = { status: 'active', branding: {}, profiles: [], assignedSources: [] }
const UNPAIRED: Bootstrap = { status: 'unpaired' }
const MINUTE_MS = 60_000

/**
 * Plain values and promises both do, since the async methods of the device client below turn
 * either into a promise.
 */
type Answer<T> = () => T | Promise<T>

/** A TV and a control plane whose answers the test changes as it goes. */
function television({ storedId = null as string | null, drift = 0 } = {}) {
  const clock = handClock({ drift })
  const store = createAppStore()
  // The server's clock stays right while the TV's is off by `drift`, so a code's times have to be
  // converted before the TV can use them.
  const serverNow = () => clock.now() - drift
  // `sessions` goes up before the answer is made, so the first code is CODE1 for device-1.
  const seen = { sessions: 0, polls: [] as string[], forgotten: 0, stopped: 0 }
  let id = storedId
  let appState = 'active'
  const listeners = new Set<(state: string) => void>()
  // Looked up anew at each request, so a test can replace an answer while the loop runs.
  const server = {
    session: (): PairingSession | Promise<PairingSession> => ({
      deviceId: `device-${seen.sessions}`,
      code: `CODE${seen.sessions}`,
      expiresAt: serverNow() + 10 * MINUTE_MS,
      serverTime: serverNow(),
    }),
    bootstrap: (() => UNPAIRED) as Answer<Bootstrap>,
    redeem: (() => undefined) as Answer<unknown>,
    unlink: (() => undefined) as Answer<unknown>,
  }
  const pairing = createPairing({
    store,
    clock,
    deviceClient: {
      async createSession() {
        seen.sessions += 1
        return server.session()
      },
      async bootstrap(deviceId) {
        seen.polls.push(deviceId)
        return server.bootstrap()
      },
      async redeemSetupCode() {
        return server.redeem()
      },
      async unlink() {
        return server.unlink()
      },
    },
    deviceSession: {
      get: async () => id,
      set: async next => {
        id = next
      },
      clear: async () => {
        id = null
      },
    },
    life: {
      state: () => appState,
      onChange(listener) {
        listeners.add(listener)
        return () => listeners.delete(listener)
      },
    },
    player: {
      stop() {
        seen.stopped += 1
      },
    },
    async forgetHousehold() {
      seen.forgotten += 1
    },
  })
  return {
    clock,
    store,
    server,
    seen,
    pairing,
    stop: pairing.start(),
    // A function, because pairing replaces the id later; a plain value would stay what it was at
    // the start.
    storedId: () => id,
    setAppState(state: string) {
      // Set before the listeners run, so that `life.state()` already agrees with what they are
      // told.
      appState = state
      for (const listener of listeners) listener(state)
    },
  }
}

/**
 * The rejection is made when asked for. One made beforehand would count as unhandled until
 * somebody awaited it.
 */
const fails = (error: unknown) => () => Promise.reject(error)
/**
 * Not a ControlPlaneError, which is how the loop tells a dead line from a server that answered
 * with a refusal.
 */
const noAnswer = fails(new TypeError('Network request failed'))

test('a new TV shows a code, and is paired once its household typed it', async () => {
  const tv = television()
  await tv.clock.forward(0)
  expect(tv.store.getState()).toMatchObject({ pairing: { code: 'CODE1' }, loading: false, connected: false })
  tv.server.bootstrap = () => ACTIVE
  await tv.clock.forward(2_000)
  expect(tv.store.getState()).toMatchObject({ connected: true, bootstrap: ACTIVE, knownDeviceId: 'device-1' })
  expect(tv.storedId()).toBe('device-1')
})

test.each([
  { clockRuns: 'an hour ahead', drift: 60 * MINUTE_MS },
  { clockRuns: 'a year behind', drift: -365 * 24 * 60 * MINUTE_MS },
])('a TV whose clock runs $clockRuns keeps one code for its whole life', async ({ drift }) => {
  const tv = television({ drift })
  await tv.clock.forward(9 * MINUTE_MS)
  expect(tv.seen.sessions).toBe(1)
  const { pairing } = tv.store.getState()
  // Ten minutes of life less the nine gone by leave one, measured on the TV's own clock despite
  // its drift.
  expect((pairing?.expiresAt ?? 0) - tv.clock.now()).toBe(MINUTE_MS)
  // Eleven minutes in, the code has run out and the next tick asks for another.
  await tv.clock.forward(2 * MINUTE_MS)
  expect(tv.seen.sessions).toBe(2)
})

test.each([
  { answer: 'the server forgot this TV', bootstrap: fails(new ControlPlaneError('unknown-device')), notice: null },
  { answer: '"unpaired" after pairing', bootstrap: () => UNPAIRED, notice: null },
  {
    answer: 'the household removed it',
    bootstrap: () => ({ status: 'revoked' }) as const,
    notice: 'This TV was removed. Pair it again to keep watching.',
  },
])('pairs again when $answer', async ({ bootstrap, notice }) => {
  const tv = television({ storedId: 'old' })
  tv.server.bootstrap = () => ACTIVE
  await tv.clock.forward(0)
  // `connected` marks a pairing made during this run. A TV that starts with a stored id counts as
  // paired already, so it stays false.
  expect(tv.store.getState().connected).toBe(false)
  tv.server.bootstrap = bootstrap
  // The next poll of a paired TV falls at the end of this minute, so the new answer leads to a
  // single reset.
  await tv.clock.forward(MINUTE_MS)
  expect(tv.seen).toMatchObject({ forgotten: 1, sessions: 1 })
  expect(tv.storedId()).toBeNull()
  // Still to be read by whoever looks up a while later.
  tv.server.bootstrap = () => UNPAIRED
  await tv.clock.forward(MINUTE_MS)
  expect(tv.store.getState()).toMatchObject({ bootstrap: UNPAIRED, pairing: { code: 'CODE1' }, notice })
  tv.server.bootstrap = () => ACTIVE
  await tv.clock.forward(2_000)
  // Pairing anew clears whatever notice was left, unlike an ordinary poll, which takes away just
  // the unreachable one.
  expect(tv.store.getState()).toMatchObject({ connected: true, notice: null })
})

test.each([
  { tv: 'paired', storedId: 'device-0' },
  { tv: 'new', storedId: null },
])('a $tv TV that starts before its router does says so, and goes on once there are answers', async ({ storedId }) => {
  const tv = television({ storedId })
  const { session } = tv.server
  // Promises that never settle: no error ever arrives, so the notice has to come from a time
  // limit.
  const silence = () => new Promise<never>(() => {})
  Object.assign(tv.server, { session: silence, bootstrap: silence })
  await tv.clock.forward(14_000)
  expect(tv.store.getState()).toMatchObject({ loading: true, notice: null })
  await tv.clock.forward(1_000)
  expect(tv.store.getState()).toMatchObject({ loading: false, notice: UNREACHABLE_NOTICE })
  Object.assign(tv.server, { session, bootstrap: () => (storedId ? ACTIVE : UNPAIRED) })
  await tv.clock.forward(16_000)
  expect(tv.store.getState()).toMatchObject({ bootstrap: { status: storedId ? 'active' : 'unpaired' }, notice: null })
})

test('a paired TV rides out a fault of the network or the server', async () => {
  const tv = television({ storedId: 'kept' })
  tv.server.bootstrap = noAnswer
  await tv.clock.forward(0)
  expect(tv.store.getState()).toMatchObject({ notice: UNREACHABLE_NOTICE, loading: false })
  // The server did answer this time, but of the refusals just "unknown-device" makes a poll give
  // up the stored id.
  tv.server.bootstrap = fails(new ControlPlaneError('unavailable'))
  await tv.clock.forward(MINUTE_MS)
  expect(tv.storedId()).toBe('kept')
  tv.server.bootstrap = () => ACTIVE
  await tv.clock.forward(MINUTE_MS)
  expect(tv.store.getState()).toMatchObject({ notice: null, bootstrap: ACTIVE })
})

test('a paired TV asks once a minute, every ten seconds while nobody answers, and never in the background', async () => {
  const tv = television({ storedId: 'kept' })
  tv.server.bootstrap = () => ACTIVE
  await tv.clock.forward(5 * MINUTE_MS)
  // One poll at the start and one at the end of each of the five minutes.
  expect(tv.seen.polls.length).toBe(6)
  tv.server.bootstrap = noAnswer
  await tv.clock.forward(2 * MINUTE_MS)
  // The poll due at minute six fails, and six more follow ten seconds apart up to minute seven.
  expect(tv.seen.polls.length).toBeGreaterThanOrEqual(6 + 7)
  tv.setAppState('background')
  const before = tv.seen.polls.length
  await tv.clock.forward(60 * MINUTE_MS)
  expect(tv.seen.polls.length).toBe(before)
  tv.setAppState('active')
  // Coming back resets the time of the last poll, so the next tick asks at once instead of waiting
  // out the cadence.
  await tv.clock.forward(2_000)
  expect(tv.seen.polls.length).toBe(before + 1)
})

test.each<{ late: string; answer: Answer<Bootstrap> }>([
  { late: 'a failure', answer: noAnswer },
  // Said just before the household typed the code: taken for news, it would throw the household out.
  { late: '"unpaired"', answer: () => UNPAIRED },
  { late: '"unknown device"', answer: fails(new ControlPlaneError('unknown-device')) },
])('$late that comes after a newer answer changes nothing', async ({ answer }) => {
  const tv = television()
  await tv.clock.forward(0)
  let comeLate = () => {}
  // Holds the poll open until `comeLate` is called. Resolving with a rejected promise rejects, so
  // failures can come late in the same way.
  tv.server.bootstrap = () => new Promise(resolve => (comeLate = () => resolve(answer())))
  await tv.clock.forward(2_000)
  tv.server.bootstrap = () => ACTIVE
  await tv.clock.forward(2_000)
  comeLate()
  await tv.clock.forward(0)
  // The held poll has a lower number than the one that brought ACTIVE, so its answer is dropped,
  // whatever it says.
  expect(tv.seen.forgotten).toBe(0)
  expect(tv.store.getState()).toMatchObject({ notice: null, bootstrap: ACTIVE })
})

test('a server that asks to slow down is left alone for as long as it says', async () => {
  const tv = television()
  tv.server.session = fails(new ControlPlaneError('slow-down', undefined, { retryAfterMs: 30_000 }))
  // One second short of the 30 asked for; ticks go on meanwhile, but with no device id they send
  // nothing.
  await tv.clock.forward(29_000)
  expect(tv.seen.sessions).toBe(1)
  expect(tv.store.getState()).toMatchObject({ notice: null, loading: false })
  await tv.clock.forward(5_000)
  expect(tv.seen.sessions).toBe(2)
})

test('an accepted setup code pairs the TV, even after its pairing code ran out', async () => {
  const tv = television()
  await tv.clock.forward(0)
  await tv.pairing.redeemSetupCode('ABCD2345')
  expect(tv.pairing.wasRedeemed()).toBe(true)
  // Past the ten minutes of the code. Without the accepted setup code, the loop would have asked
  // for a second session here.
  await tv.clock.forward(11 * MINUTE_MS)
  expect(tv.seen.sessions).toBe(1)
  tv.server.bootstrap = () => ACTIVE
  await tv.clock.forward(15_000)
  expect(tv.store.getState().connected).toBe(true)
})

test('a setup code typed while a new code is fetched fails as a passing matter', async () => {
  const tv = television()
  tv.server.session = () => new Promise(() => {})
  await tv.clock.forward(0)
  // Refused on the TV itself: with no pending device there is nobody to redeem the code for.
  await expect(tv.pairing.redeemSetupCode('ABCD2345')).rejects.toMatchObject({ kind: 'unknown-device' })
})

test('nothing changes after the root went away', async () => {
  const tv = television()
  await tv.clock.forward(0)
  const before = tv.store.getState()
  tv.stop()
  tv.server.bootstrap = () => ACTIVE
  await tv.clock.forward(MINUTE_MS)
  // Compares the state object itself, so even a write of equal values would have to leave it in
  // place.
  expect(tv.store.getState()).toBe(before)
})
