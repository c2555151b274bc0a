/*
 * Runs the control plane's client against a fake HTTP function, so that no test needs a network.
 * The tests cover how failed answers become error kinds, how requests are addressed and signed,
 * which parts of a title survive reading, and what a television without an id gets.
 */
import { expect, test, vi } from 'vitest'
import type { DeviceHttp } from './deviceCall'
import { createMediaServerClient } from './proxy'

/**
 * Each call builds a fresh client with one fixed answer. `http` is handed out too, so tests can
 * read what was sent; a null id makes the television unpaired.
 */
function client(status: number, body?: unknown, id: string | null = 'tv') {
  const http = vi.fn<DeviceHttp>(async () => ({
    status,
    headers: { get: () => null },
    json: async () => (body === undefined ? JSON.parse('') : body),
  }))
  const deviceSecret = async () => 'secret'
  return {
    http,
    ...createMediaServerClient({ apiUrl: 'https://plane/', deviceId: async () => id, deviceSecret, http }),
  }
}

// The rows pin the order of the checks: 401 wins over the code "item-not-playable", but that code
// wins over a plain 500. The last row has a readable body and fails only for want of an address to
// play.
test.each([
  { status: 424, body: { error: 'provider-auth-required' }, kind: 'reconnect', code: 'provider-auth-required' },
  { status: 401, body: { error: 'item-not-playable' }, kind: 'reconnect', code: 'item-not-playable' },
  { status: 404, body: {}, kind: 'gone', code: 'unknown' },
  { status: 422, body: undefined, kind: 'unplayable', code: 'unknown' },
  { status: 500, body: { error: 'item-not-playable' }, kind: 'unplayable', code: 'item-not-playable' },
  { status: 503, body: { error: 'connection-limit' }, kind: 'unavailable', code: 'connection-limit' },
  { status: 200, body: undefined, kind: 'unavailable', code: 'invalid-response' },
  { status: 200, body: [], kind: 'unplayable', code: 'invalid-response' },
])('an answer $status with $body is "$kind", "$code"', async ({ status, body, kind, code }) => {
  await expect(client(status, body).playback('c', 'i')).rejects.toMatchObject({ kind, code })
})

test('ids are escaped, and who asks stands in the headers', async () => {
  const { http, items } = client(200, { items: [], nextOffset: 'no number' })
  // A next offset that is no number reads as the last page.
  expect(await items('a/b', 'c?d', 50)).toEqual({ items: [], nextOffset: null })
  const [address, options] = http.mock.calls[0] ?? []
  expect(address).toBe('https://plane/api/media/connections/a%2Fb/libraries/c%3Fd/items?offset=50&limit=50')
  expect(options?.headers).toEqual({ 'X-Device-Id': 'tv', 'X-Device-Secret': 'secret' })
})

test('titles keep what is whole of them', async () => {
  const items = [
    { id: '1', title: 'Film', kind: 'movie', genres: ['', 3], contentRating: '  ', artworkUrl: '/a.jpg', year: '2011' },
    { id: '2', title: 'Song', kind: 'track' },
    { id: 3, title: 'Film', kind: 'movie' },
  ]
  // The strict comparison also fails on keys that hold undefined, so it proves that unusable
  // fields are left out. The track and the numeric id cost the whole entry.
  expect((await client(200, { items }).items('c', 'l')).items).toStrictEqual([
    { connectionId: 'c', id: '1', kind: 'movie', title: 'Film', artworkUrl: 'https://plane/a.jpg' },
  ])
})

test('a TV that is not paired asks nobody', async () => {
  const unpaired = client(200, {}, null)
  expect([await unpaired.connections(), await unpaired.imageHeaders()]).toEqual([[], {}])
  // Unlike the two calls above, which answer empty, a library question fails and tells the user to
  // connect again.
  await expect(unpaired.libraries('c')).rejects.toMatchObject({ kind: 'reconnect', code: 'unauthenticated' })
  expect(unpaired.http).not.toHaveBeenCalled()
})
