/*
 * Tests the handing over of a login through a real control plane: a television opens a slot, the
 * phone's part is played by `send`, and the television collects what was sealed. The clock is a
 * variable that the control plane reads, so slots can expire without waiting. The other cases
 * cover foreign and provider televisions and the limits on slots and size.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { createMediaRelay } from '../../src/media/relay/relay'
import { pairedDevice } from '../../test/pairedDevice'
import { type ControlPlane, startControlPlane } from '../main'
import { readFragment, sealLogin } from '../site/phone/seal'

let dataFolder: string
let plane: ControlPlane
/**
 * Shared by all tests and not set back between them; each control plane starts at the time it
 * finds here.
 */
let now = Date.UTC(2026, 0, 1)

beforeEach(async () => {
  dataFolder = mkdtempSync(join(tmpdir(), 'kavri-relay-'))
  plane = await startControlPlane({ dataFolder, now: () => now })
})
afterEach(async () => {
  await plane.close()
  rmSync(dataFolder, { recursive: true })
})

const LOGIN = { provider: 'emby', baseUrl: 'http://den:8096', username: 'Zoë', password: 'lantern' } as const

async function television(secret: string, setupCode?: string) {
  return createMediaRelay({
    apiUrl: plane.address,
    ...(await pairedDevice(plane.address, secret, setupCode)),
    random: async () => secret,
    wait: () => new Promise(resolve => setTimeout(resolve, 5)),
  })
}

function send(url: string, id: string): Promise<Response> {
  // What the phone needs for sealing stands after the `#`, a part that `fetch` and browsers don't
  // send to the server.
  const scanned = readFragment(new URL(url).hash)
  if (!scanned) throw new Error('Not an address for phones.')
  const ciphertext = sealLogin(scanned, LOGIN, bytes => crypto.getRandomValues(new Uint8Array(bytes)))
  return fetch(`${plane.address}/media-login/${id}`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ ciphertext }),
  })
}

test('one login passes from the phone to the television that asked', async () => {
  const tv = await television('a'.repeat(64))
  const { id, url } = await tv.start()
  const page = await fetch(url)
  expect(page.headers.get('content-security-policy')).toContain("script-src 'self'")
  const login = tv.collect(id)
  expect((await send(url, id)).status).toBe(204)
  expect(await login).toEqual(LOGIN)
  // 409 and not 404: the slot outlives its collection and still holds the first login, which a
  // second one can't replace.
  expect((await send(url, id)).status).toBe(409)
})

test('another television, an expired slot and a provider’s television get nothing', async () => {
  const tv = await television('a'.repeat(64))
  const { id, url } = await tv.start()
  const other = await television('b'.repeat(64))
  // The slot belongs to `tv`, so this withdraws nothing and the phone can still send.
  other.cancel(id)
  expect((await send(url, id)).status).toBe(204)

  const later = await tv.start()
  // Exactly the ten minutes of a slot's life; at that very moment it already counts as expired.
  now += 600_000
  expect((await send(later.url, later.id)).status).toBe(404)
  await expect(tv.collect(later.id)).rejects.toMatchObject({ code: 'authorization-expired' })

  const provided = await television('c'.repeat(64), plane.setupCode)
  await expect(provided.start()).rejects.toMatchObject({ code: 'handoff-no-account' })
})

test('too many slots, an unknown television and a letter that is too long are refused', async () => {
  const tv = await television('a'.repeat(64))
  for (let slot = 0; slot < 10; slot += 1) await tv.start()
  // The clock hasn't moved since the first of the ten slots, so the wait until it expires is the
  // full 600,000 ms.
  await expect(tv.start()).rejects.toMatchObject({ code: 'slow-down', retryAfterMs: 600_000 })
  const headers = { 'x-device-id': 'x', 'x-device-secret': 'y' }
  expect((await fetch(`${plane.address}/api/media-relay`, { method: 'POST', headers })).status).toBe(401)
  // 9000 letters exceed the limit of 8192 bytes. Slot `x` doesn't exist, yet the answer is 413,
  // because the body is read before the slot is looked up.
  const body = JSON.stringify({ ciphertext: 'A'.repeat(9000) })
  const long = await fetch(`${plane.address}/media-login/x`, { method: 'POST', body })
  expect(long.status).toBe(413)
})
