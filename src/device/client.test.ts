/*
 * Runs the device client against a local HTTP server and checks both directions: the request that
 * arrives, and what the client makes of the reply. A test sets `reply`, makes a call, then looks
 * at the result or at `seen`, where the server records requests. Both variables are shared by the
 * whole file and reset before each test, so a test must set its reply before it calls. The main
 * client holds a secret store with fixed values; two tests build clients without one.
 */
import { createServer, type IncomingMessage } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, beforeEach, describe, expect, test } from 'vitest'
import { createDeviceClient, type DeviceClient } from './client'
import { ControlPlaneError } from './errors'

// A real server in place of a mocked fetch: what matters is what arrives on the wire.
type Seen = { method?: string; url?: string; headers: IncomingMessage['headers']; body: string }
/**
 * Fields left out mean status 200, the body `{}` and no date header.
 */
type Reply = { status?: number; body?: string; date?: string | null }

let seen: Seen[] = []
let reply: Reply = {}
/**
 * The handler reads `reply` and `seen` when a request has ended, so reassigning the variables
 * takes effect without a new server.
 */
const server = createServer((request, response) => {
  let body = ''
  request.on('data', chunk => {
    body += chunk
  })
  request.on('end', () => {
    seen.push({ method: request.method, url: request.url, headers: request.headers, body })
    // Node adds a date header by itself unless told not to, and the client would then report a
    // `serverTime` in tests that expect none.
    response.sendDate = false
    if (reply.date) response.setHeader('date', reply.date)
    response.writeHead(reply.status ?? 200)
    // A 204 may not carry a body, so a configured one is ignored.
    response.end(reply.status === 204 ? undefined : (reply.body ?? '{}'))
  })
})
let origin = ''
let client: DeviceClient

beforeAll(async () => {
  // Port 0 lets the system pick a free port, known only once the server listens. The client needs
  // it for its base URL, hence the wait.
  await new Promise<void>(listening => server.listen(0, '127.0.0.1', listening))
  origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  client = createDeviceClient(origin, {
    secrets: { secret: async () => 's'.repeat(64), secretHash: async () => 'hash' },
  })
})
afterAll(() => server.close())
beforeEach(() => {
  seen = []
  reply = {}
})

/**
 * Replaces the whole reply, so a status or date set earlier in the same test is gone.
 */
const answering = (body: object, status = 200) => {
  reply = { status, body: JSON.stringify(body) }
}

// Each row holds a title, the call, the expected request line and the expected JSON body, where
// undefined means that none is sent. Ids are encoded one by one before the commas join them:
// `['a', 'b,c']` becomes `a,b%2Cc`, so a comma inside an id can't be taken for a separator.
test.each<[string, (client: DeviceClient) => Promise<unknown>, string, object | undefined]>([
  ['opens a pairing', c => c.createSession(), 'POST /pairing/sessions', { secretHash: 'hash' }],
  [
    'redeems a setup code',
    c => c.redeemSetupCode('tv', 'ABCD2345'),
    'POST /devices/tv/setup-code',
    { code: 'ABCD2345', secretHash: 'hash' },
  ],
  ['keeps a strange id in its segment', c => c.unlink('a/b c'), 'POST /devices/a%2Fb%20c/unlink', undefined],
  ['asks for its configuration', c => c.bootstrap('tv'), 'GET /devices/tv/bootstrap', undefined],
  [
    'names the installed app',
    c => c.bootstrap('tv', { app: 'android-sideload', version: 42 }),
    'GET /devices/tv/bootstrap?app=android-sideload&version=42',
    undefined,
  ],
  ['sets a first PIN', c => c.setFirstPin('tv', 'p/1', '0420'), 'POST /devices/tv/profiles/p%2F1/pin', { pin: '0420' }],
  [
    'reads controls of several sources',
    c => c.getCategoryControls('tv', ['a', 'b,c']),
    'GET /devices/tv/category-controls?ids=a,b%2Cc',
    undefined,
  ],
  [
    'writes controls',
    c => c.putCategoryControls('tv', 'a', { version: 3, ciphertext: 'x' }),
    'PUT /devices/tv/category-controls/a',
    { version: 3, ciphertext: 'x' },
  ],
])('%s', async (_, call, line, body) => {
  // One reply serves every row: `code` satisfies the calls that need a code and `status` satisfies
  // the bootstrap.
  answering({ code: 'ABC234', status: 'unpaired' })
  await call(client)
  const [request] = seen
  expect(`${request?.method} ${request?.url}`).toBe(line)
  expect(request?.body).toBe(body ? JSON.stringify(body) : '')
  expect(request?.headers['content-type']).toBe(body && 'application/json')
  // Opening a pairing registers the secret's hash; the secret itself belongs to the calls of a known device.
  expect(request?.headers['x-device-secret']).toBe(line.includes('/devices/') ? 's'.repeat(64) : undefined)
})

// The client holds a secret in both calls, yet without a device id it must send neither header.
test('a PIN check names the device only when there is one', async () => {
  answering({ match: true })
  expect(await client.checkProfilePin('p', '1234', 'tv')).toBe(true)
  await client.checkProfilePin('p', '1234')
  expect(seen.map(request => [request.headers['x-device-id'], request.headers['x-device-secret']])).toEqual([
    ['tv', 's'.repeat(64)],
    [undefined, undefined],
  ])
})

describe('refusals', () => {
  // A kind named in the body wins over the status, as the 400 with "slow-down" shows. Otherwise
  // the status decides: 429, 502 and 503 give "unavailable", 400 and 404 "rejected". The wait is
  // kept only for "slow-down" and only when it is a number.
  test.each([
    { status: 429, body: '{"error":"slow-down","retryAfterMs":30000}', kind: 'slow-down', retryAfterMs: 30_000 },
    { status: 400, body: '{"error":"slow-down","retryAfterMs":30000}', kind: 'slow-down', retryAfterMs: 30_000 },
    { status: 429, body: '{"error":"slow-down","retryAfterMs":"soon"}', kind: 'slow-down' },
    { status: 409, body: '{"error":"stale","retryAfterMs":30000}', kind: 'stale' },
    { status: 503, body: '<h1>Back soon</h1>', kind: 'unavailable' },
    { status: 429, body: '', kind: 'unavailable' },
    { status: 404, body: 'null', kind: 'rejected' },
    { status: 400, body: '{"error":"unavailable"}', kind: 'rejected' },
    { status: 502, body: '{"error":"teapot"}', kind: 'unavailable' },
  ])('$status with $body is "$kind"', async ({ status, body, kind, retryAfterMs }) => {
    reply = { status, body }
    // Turns the rejection into a value. Should the call succeed after all, its answer fails the
    // next check.
    const error = await client.unlink('tv').catch(cause => cause)
    expect(error).toBeInstanceOf(ControlPlaneError)
    // Spreading copies only enumerable properties, which leaves the error's message out of the
    // comparison.
    expect({ ...(error as ControlPlaneError) }).toEqual({
      name: 'ControlPlaneError',
      kind,
      status,
      ...(retryAfterMs !== undefined && { retryAfterMs }),
    })
  })

  test('no answer at all is no ControlPlaneError, since callers then poll sooner', async () => {
    // Nothing is expected to listen on port 1, so `fetch` itself rejects and its error passes
    // through unchanged.
    const gone = createDeviceClient('http://127.0.0.1:1')
    expect(await gone.bootstrap('tv').catch(cause => cause)).not.toBeInstanceOf(ControlPlaneError)
  })

  // Both calls throw before anything is sent, which the empty `seen` proves, and each has its own
  // kind.
  test('without a secret no code is asked for', async () => {
    const bare = createDeviceClient(origin)
    await expect(bare.requestSecretCode('tv')).rejects.toMatchObject({ kind: 'rejected' })
    await expect(bare.requestClaimCode('tv')).rejects.toMatchObject({ kind: 'unknown-device' })
    expect(seen).toEqual([])
  })
})

describe('answers', () => {
  test('204 yields nothing, and a success without JSON an empty record', async () => {
    reply = { status: 204 }
    expect(await client.unlink('tv')).toBeUndefined()
    reply = { body: 'OK' }
    expect(await client.unlink('tv')).toEqual({})
  })

  // Calls that need a field fail because the page parses to an empty record; the others, such as
  // `unlink`, fail on the leading `<`.
  test('a page in place of a code or a configuration is no answer', async () => {
    reply = { body: '<h1>Back soon</h1>' }
    const asks = [
      () => client.createSession(),
      () => client.requestSecretCode('tv'),
      () => client.bootstrap('tv'),
      () => client.redeemSetupCode('tv', 'ABCD2345'),
      () => client.setFirstPin('tv', 'p', '1234'),
      () => client.checkProfilePin('p', '1234', 'tv'),
      () => client.unlink('tv'),
    ]
    // The calls are wrapped in functions so that each starts only when its rejection is awaited.
    for (const ask of asks) {
      await expect(ask()).rejects.toMatchObject({ kind: 'unavailable', status: 200 })
    }
  })

  // The default reply `{}` is valid JSON and no page, so only the check for the needed field can
  // refuse it.
  test('a profile needs an id, and a PIN check its outcome', async () => {
    const newProfile = { name: 'Ann', colour: null, kids: false }
    await expect(client.saveProfile('tv', newProfile)).rejects.toMatchObject({ kind: 'unavailable' })
    await expect(client.editProfile('tv', 'p', { name: 'Ann' })).rejects.toMatchObject({ kind: 'unavailable' })
    await expect(client.checkProfilePin('p', '1234')).rejects.toMatchObject({ kind: 'unavailable' })
  })

  // A date that can't be parsed, or is missing, must leave `serverTime` out instead of yielding
  // NaN.
  test.each([
    ['Thu, 01 Jan 2026 00:00:10 GMT', Date.UTC(2026, 0, 1, 0, 0, 10)],
    ['yesterday, I think', undefined],
    [null, undefined],
  ])("a code carries the server's clock from the date header %s", async (date, serverTime) => {
    reply = { date, body: '{"code":"ABC234","expiresAt":5,"deviceId":"tv"}' }
    for (const ask of [client.createSession(), client.requestSecretCode('tv'), client.requestClaimCode('tv')]) {
      const answer = await ask
      expect(answer).toEqual({ code: 'ABC234', expiresAt: 5, deviceId: 'tv', ...(serverTime && { serverTime }) })
    }
  })

  // Only addresses starting with a slash get the origin in front, and only when the status is
  // "active".
  test("an active TV's own addresses become absolute, others stay", async () => {
    const active = { status: 'active', profiles: [], assignedSources: [] }
    answering({ ...active, branding: { logoUrl: '/logos/a.png' }, appUpdate: { url: '/app.apk', versionCode: 2 } })
    expect(await client.bootstrap('tv')).toMatchObject({
      branding: { logoUrl: `${origin}/logos/a.png` },
      appUpdate: { url: `${origin}/app.apk`, versionCode: 2 },
    })
    const elsewhere = { ...active, branding: { logoUrl: 'https://cdn.example/a.png' } }
    answering(elsewhere)
    expect(await client.bootstrap('tv')).toEqual(elsewhere)
    // An address that isn't text is no logo, and the television starts all the same.
    const odd = { ...active, branding: { logoUrl: 5 } }
    answering(odd)
    expect(await client.bootstrap('tv')).toEqual(odd)
    // A status the types don't list passes through untouched, its relative logo address included.
    const paused = { status: 'paused', branding: { logoUrl: '/a.png' } }
    answering(paused)
    expect(await client.bootstrap('tv')).toEqual(paused)
  })
})
