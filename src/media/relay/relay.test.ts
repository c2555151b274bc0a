/*
 * Checks a login's way from the phone's sealing code to the TV: first the envelope alone, then the
 * relay that polls for it, and last the arithmetic of a slot's lifetime. The relay runs on
 * scripted replies and on a clock that moves just when it waits, so minutes of polling pass at
 * once. Both halves share one key pair, since the relay's random source yields the same bytes as
 * the key used for sealing.
 */
import { expect, test, vi } from 'vitest'
import { type Scanned, sealLogin } from '../../../control-plane/site/phone/seal'
import type { DeviceHttp } from '../deviceCall'
import { fromBase64url, openRelayLogin, relayPublicKey } from './envelope'
import { createMediaRelay, handoffThrough, localDeadline } from './relay'

/**
 * The bytes 1 to 32. The stored envelope below and the hex that `random` returns both depend on
 * them, so the three must change together.
 */
const TV_KEY = Uint8Array.from({ length: 32 }, (_, index) => index + 1)
const RELAY_ID = 'relay-0123456789'
/**
 * The empty password is deliberate input: `readLogin` asks for a string, not for a filled one,
 * whereas a blank username is refused.
 */
const LOGIN = { provider: 'jellyfin', baseUrl: 'http://192.168.1.20:8096', username: 'Zoë', password: '' } as const

const scanned: Scanned = { relayId: RELAY_ID, tvPublicKey: relayPublicKey(TV_KEY) }
const bytes = (length: number) => new Uint8Array(length).fill(7)
const seal = (login: object, place = scanned) => sealLogin(place, login as typeof LOGIN, bytes)

test('opens what other libraries sealed', () => {
  // A fixed text instead of a call to `seal`: if sealing and opening changed in the same way, a
  // round trip would still pass, but this would not.
  const envelope =
    'AWSxAbHQvlqHBL0Hj5iVAB_APo6flSLxiN0SjZhG1IRmgYKDhIWGh4iJiouMjY6PkJGSk5SVlpeYOolPSAZtPgNgRPpMTa4NpST6FkrZkImG0e2_vgcTvvLXoN5O_czsGx_lCKzkb7X805yHMzxQllXlAZ2FqXi_2B7-YZHOhk4SIWjpVPpja4ez5OnQyNKBVeWOe1RfBoH3VefLkuov9UAFvLTa'
  expect(openRelayLogin(TV_KEY, RELAY_ID, envelope)).toEqual(LOGIN)
})

// "B" in place of the first "A" turns the version byte from 1 into 5. Ninety characters decode to
// 67 bytes, fewer than the 73 that version, public key, nonce and tag take up. The last three are
// sealed properly and fail when the login's fields are read.
test.each([
  { what: 'another version', text: seal(LOGIN).replace(/^A/, 'B') },
  { what: 'a changed byte', text: `${seal(LOGIN).slice(0, -4)}AAAA` },
  { what: 'another slot', text: seal(LOGIN, { ...scanned, relayId: 'relay-9876543210' }) },
  { what: 'too little', text: seal(LOGIN).slice(0, 90) },
  { what: 'no base64', text: `${seal(LOGIN)}=` },
  { what: 'a Plex login', text: seal({ ...LOGIN, provider: 'plex' }) },
  { what: 'a blank name', text: seal({ ...LOGIN, username: '  ' }) },
  { what: 'no password', text: seal({ ...LOGIN, password: undefined }) },
])('refuses $what', ({ text }) => {
  expect(() => openRelayLogin(TV_KEY, RELAY_ID, text)).toThrow('couldn’t read what your phone sent')
})

test('bits left over at the end are ignored', () => {
  // The characters stand for 62, 63 and 60, which is 18 bits: 251, 255 and two bits over. "9"
  // differs from "8" in those two bits alone.
  expect(fromBase64url('-_8')).toEqual(new Uint8Array([251, 255]))
  expect(fromBase64url('-_9')).toEqual(new Uint8Array([251, 255]))
  // A fifth character brings 6 bits, too few for a byte, so no encoder produces this length.
  expect(fromBase64url('AAAAA')).toBeUndefined()
})

type Reply = [status: number, body?: object, date?: string] | 'no answer'

function relay(replies: Reply[], { id = 'tv' as string | null } = {}) {
  const waits: number[] = []
  let elapsed = 0
  const http = vi.fn<DeviceHttp>(async () => {
    // The last reply stays in the list and answers all later calls, which lets a wait go on until
    // its deadline.
    const reply = replies.length > 1 ? replies.shift() : replies[0]
    if (!reply || reply === 'no answer') throw new TypeError('Network request failed')
    const [status, body, date = null] = reply
    return { status, headers: { get: () => date }, json: async () => body }
  })
  const client = createMediaRelay({
    apiUrl: 'https://plane/',
    deviceId: async () => id,
    // An unreadable secret must not stop a request. It goes out with the device id alone, as the
    // check of the headers shows.
    deviceSecret: () => Promise.reject(new Error('locked')),
    random: async () => '0102030405060708090A0B0C0D0E0F101112131415161718191a1b1c1d1e1f20',
    http,
    // The wall clock stands still while `elapsed` grows, so a deadline that is reached was
    // measured by `elapsed`.
    now: () => 1_000_000,
    elapsed: () => elapsed,
    wait: async ms => {
      waits.push(ms)
      elapsed += ms
    },
  })
  return { client, http, waits }
}

/**
 * Without a date in the reply, the lifetime comes from the TV's own clock: 1,300,000 − 1,000,000
 * is 300 seconds.
 */
const OPENED: Reply = [201, { id: RELAY_ID, url: 'https://plane/go', expiresAt: 1_300_000 }]

test('a phone’s login reaches the TV through lost answers, once', async () => {
  const { client, http, waits } = relay([
    OPENED,
    [200, { status: 'pending' }],
    'no answer',
    [429, { retryAfterMs: 9000 }],
    [200, { status: 'ready', ciphertext: seal(LOGIN) }],
  ])
  const { id, url, expiresAt } = await client.start()
  // Neither the address, the id nor the base64url key contains a dot here, so the split leaves the
  // key as the second part.
  expect([url.split('.')[0], expiresAt]).toEqual([`https://plane/go#${RELAY_ID}`, 1_300_000])
  expect(fromBase64url(url.split('.')[1] ?? '')).toEqual(scanned.tvPublicKey)
  const signIn = vi.fn(async () => ({ id: 'jellyfin:1', provider: 'jellyfin', name: 'Den' }))
  const { waitForHandoff } = handoffThrough(client, signIn)
  await waitForHandoff(id)
  expect(signIn).toHaveBeenCalledWith({ ...LOGIN, name: '192.168.1.20' })
  // One pause each after "pending", the lost answer and the 429, whose advice of 9000 replaces the
  // usual 3000. The ready answer is opened without a pause.
  expect(waits).toEqual([3000, 3000, 9000])
  expect(http.mock.lastCall?.[1].headers).toEqual({ 'X-Device-Id': 'tv' })
  // The key is wiped and forgotten once a wait ends, however it ends, so the same id can't be
  // collected twice.
  await expect(waitForHandoff(id)).rejects.toMatchObject({ code: 'authorization-expired' })
})

// Advice that is absent or not positive becomes a minute, and 9e9 is cut to ten minutes. A start
// needs status 201 and an id of at least 16 characters without a dot; `slice(1)` leaves 15.
test.each<{ reply: Reply; code: string; retryAfterMs?: number }>([
  { reply: [429], code: 'slow-down', retryAfterMs: 60_000 },
  { reply: [429, { retryAfterMs: -1 }], code: 'slow-down', retryAfterMs: 60_000 },
  { reply: [429, { retryAfterMs: 9e9 }], code: 'slow-down', retryAfterMs: 600_000 },
  { reply: [403, { error: 'rejected' }], code: 'handoff-no-account' },
  { reply: [403], code: 'unauthenticated' },
  { reply: [401], code: 'unauthenticated' },
  { reply: [200, { id: RELAY_ID, url: 'https://a' }], code: 'handoff-unavailable' },
  { reply: [201, { id: RELAY_ID.slice(1), url: 'https://a' }], code: 'handoff-unavailable' },
  { reply: [201, { id: 'relay.0123456789', url: 'https://a' }], code: 'handoff-unavailable' },
  { reply: 'no answer', code: 'network' },
])('a start answered $reply is "$code"', async ({ reply, ...failure }) => {
  await expect(relay([reply]).client.start()).rejects.toMatchObject(failure)
})

// "AQ" decodes to the single byte 1: the right version, but far too short to open.
test.each<{ reply: Reply; code: string }>([
  { reply: [404], code: 'authorization-expired' },
  { reply: [410], code: 'authorization-expired' },
  { reply: [401], code: 'unauthenticated' },
  { reply: [500], code: 'handoff-unavailable' },
  { reply: [200, { status: 'ready' }], code: 'handoff-unavailable' },
  { reply: [200, { status: 'ready', ciphertext: 'AQ' }], code: 'handoff-unreadable' },
  // Five minutes by the server, and half a minute more for the phone.
  { reply: 'no answer', code: 'authorization-expired' },
])('a wait answered $reply is "$code"', async ({ reply, code }) => {
  const { client, waits } = relay([OPENED, reply])
  const { id } = await client.start()
  await expect(client.collect(id)).rejects.toMatchObject({ code })
  // 300 seconds plus 30 of grace, at 3 seconds a pause, make 110 pauses. The other replies end the
  // wait before its first pause.
  expect(waits.length).toBe(reply === 'no answer' ? 110 : 0)
})

test('a TV that is not paired asks nobody, and a cancelled slot is withdrawn', async () => {
  const unpaired = relay([OPENED], { id: null })
  await expect(unpaired.client.start()).rejects.toMatchObject({ kind: 'reconnect', code: 'unauthenticated' })
  expect(unpaired.http).not.toHaveBeenCalled()

  const { client, http } = relay([OPENED, [200, {}]])
  const { id } = await client.start()
  // The space doesn't fit the id pattern, so no request goes out. The two calls counted below are
  // the start and one DELETE.
  client.cancel('no id')
  client.cancel(id)
  // `cancel` returns before its request is sent and gives no promise to await.
  await vi.waitFor(() => expect(http.mock.lastCall?.[1].method).toBe('DELETE'))
  expect(http).toHaveBeenCalledTimes(2)
  await expect(client.collect(id)).rejects.toMatchObject({ code: 'authorization-expired' })
})

// Remaining times: 500 − 400 = 100; 9,000,000, cut to ten minutes; 5 − 10, which is negative and
// so counts as the full ten; 1,000,050 − 1,000,000 = 50.
test.each([
  { what: 'the server’s clock counts', expiresAt: 500, serverTime: 400, lasts: 100 },
  { what: 'no longer than ten minutes', expiresAt: 9e6, serverTime: 0, lasts: 600_000 },
  { what: 'an expiry in the past is a mistake', expiresAt: 5, serverTime: 10, lasts: 600_000 },
  { what: 'without it, the TV’s own', expiresAt: 1_000_050, serverTime: undefined, lasts: 50 },
])('how long a slot lasts: $what', ({ expiresAt, serverTime, lasts }) => {
  expect(localDeadline(expiresAt, serverTime, 1_000_000)).toBe(1_000_000 + lasts)
})
