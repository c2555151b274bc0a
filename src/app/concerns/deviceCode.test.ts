import { expect, test } from 'vitest'
import { handClock } from '../../../test/handClock'
import type { DeviceCode } from '../../device/client'
import { type HeldCode, NO_CODE } from '../../device/codeStates'
import { ControlPlaneError } from '../../device/errors'
import { createDeviceCode } from './deviceCode'

const SECOND_MS = 1_000
const MINUTE_MS = 60_000
const OPEN = { deviceId: 'tv', wanted: true, open: true }
const CLOSED = { ...OPEN, open: false }

function codeAtHand(answer: (asked: number) => Promise<Partial<DeviceCode>> = async () => ({})) {
  const clock = handClock()
  const seen = { asked: 0, held: NO_CODE as HeldCode }
  const code = createDeviceCode({
    clock,
    onChange(held) {
      seen.held = held
    },
    async request() {
      seen.asked += 1
      const number = seen.asked
      const serverTime = 5_000_000
      return { code: `CODE${number}`, serverTime, expiresAt: serverTime + 15 * MINUTE_MS, ...(await answer(number)) }
    },
  })
  return { clock, code, seen }
}

test('a code lives as long as the server says, whatever the wall clock does, and is then replaced', async () => {
  const { clock, code, seen } = codeAtHand()
  code.follow(OPEN)
  await clock.forward(0)
  clock.correct(20 * MINUTE_MS)
  await clock.forward(15 * MINUTE_MS - 1)
  expect(seen).toMatchObject({ asked: 1, held: { code: 'CODE1' } })
  await clock.forward(1)
  expect(seen).toMatchObject({ asked: 2, held: { code: 'CODE2' } })
})

test('one that ran out while the television slept is replaced as it wakes, and one that has not ends in time', async () => {
  const { clock, code, seen } = codeAtHand()
  code.follow(OPEN)
  await clock.forward(0)
  clock.sleep(10 * MINUTE_MS)
  code.wake()
  await clock.forward(5 * MINUTE_MS - 1)
  expect(seen.held.code).toBe('CODE1')
  await clock.forward(1)
  expect(seen.held.code).toBe('CODE2')
  clock.sleep(8 * 60 * MINUTE_MS)
  code.wake()
  await clock.forward(0)
  expect(seen.held.code).toBe('CODE3')
})

test('it stays over a closed page, and is not replaced there', async () => {
  const { clock, code, seen } = codeAtHand()
  code.follow(OPEN)
  await clock.forward(0)
  code.follow(CLOSED)
  await clock.forward(MINUTE_MS)
  expect(seen.held.code).toBe('CODE1')
  await clock.forward(15 * MINUTE_MS)
  expect(seen).toMatchObject({ asked: 1, held: { code: null, issued: true } })
  code.follow(OPEN)
  await clock.forward(0)
  expect(seen.held.code).toBe('CODE2')
})

test('codes that have run out on arrival are asked for again every 2 seconds, not without end', async () => {
  const { clock, code, seen } = codeAtHand(async () => ({ expiresAt: 0 }))
  code.follow(OPEN)
  await clock.forward(10 * SECOND_MS)
  expect(seen.asked).toBe(6)
})

test('a server that is busy is left alone for as long as it asks, and then asked again', async () => {
  const { clock, code, seen } = codeAtHand(async asked => {
    if (asked === 1) throw new ControlPlaneError('slow-down', undefined, { retryAfterMs: 30 * SECOND_MS })
    return {}
  })
  code.follow(OPEN)
  await clock.forward(0)
  code.retry()
  await clock.forward(30 * SECOND_MS - 1)
  expect(seen).toMatchObject({ asked: 1, held: { code: null, outcome: 'waiting' } })
  await clock.forward(1)
  expect(seen.held).toMatchObject({ code: 'CODE2', outcome: null })
})

test.each([
  { failure: new ControlPlaneError('rejected'), outcome: 'rejected', afterReopening: 'rejected' },
  { failure: new ControlPlaneError('unavailable'), outcome: 'failed', afterReopening: null },
  { failure: new TypeError('Network request failed'), outcome: 'failed', afterReopening: null },
])('$failure.message ends as $outcome until the page opens again', async ({ failure, outcome, afterReopening }) => {
  const { clock, code, seen } = codeAtHand(async asked => {
    if (asked === 1) throw failure
    return {}
  })
  code.follow(OPEN)
  await clock.forward(MINUTE_MS)
  expect(seen).toMatchObject({ asked: 1, held: { outcome } })
  code.follow(CLOSED)
  code.follow(OPEN)
  await clock.forward(0)
  expect(seen.held.outcome).toBe(afterReopening)
  code.retry()
  await clock.forward(0)
  expect(seen.held.code).toBe('CODE2')
})

test('an answer that comes after the TV changed hands is nobody’s', async () => {
  const late: (() => void)[] = []
  const { clock, code, seen } = codeAtHand(() => new Promise(resolve => late.push(() => resolve({}))))
  code.follow(OPEN)
  code.follow({ ...OPEN, deviceId: 'another' })
  late[0]?.()
  await clock.forward(0)
  expect(seen.held).toEqual(NO_CODE)
  await clock.forward(2 * SECOND_MS)
  late[1]?.()
  await clock.forward(0)
  expect(seen.held.code).toBe('CODE2')
})
