import { expect, test } from 'vitest'
import type { JellyfinClient } from './jellyfin/client'
import type { PlexClient } from './plex/client'
import type { MediaClient } from './records'
import { routeMediaClients } from './router'

/** A client whose every operation answers its own name and what it was given. */
function named(name: string, without: string[] = []) {
  // The target stays empty and operations exist only through this trap. Names in the without list
  // read as undefined, as an optional method does that a client lacks.
  return new Proxy({} as Record<string, unknown>, {
    get: (_, operation) =>
      without.includes(String(operation)) ? undefined : async (...args: unknown[]) => [name, operation, ...args],
  })
}

/**
 * The order is that of routeMediaClients' parameters, so the tuple can be spread into it.
 */
const clients = () =>
  [
    named('proxy', ['ids', 'keepAlive', 'previewFrames']) as unknown as MediaClient,
    named('plex') as unknown as PlexClient,
    named('jellyfin', ['ids', 'keepAlive']) as unknown as JellyfinClient,
  ] as const

const router = routeMediaClients(...clients())

/** With what each of them is given beside the connection. */
const BY_CONNECTION = {
  libraries: [],
  continueWatching: [],
  disconnect: [],
  items: ['l', 50],
  changes: ['l', 1, 'episodes'],
  recent: ['l'],
  children: ['i', 50],
  episodes: ['l', 500],
  playback: ['i'],
  report: ['i', { state: 'paused' }],
  setWatched: ['i', true],
  trailer: ['i'],
}

test.each([
  ['plex:1', 'plex'],
  ['plex-link:1', 'plex'],
  ['jellyfin:1', 'jellyfin'],
  ['emby:1', 'jellyfin'],
  ['proxy-plex:1', 'proxy'],
])('a connection %s is the business of %s', async (id, client) => {
  // The operation comes back in the answer, so a call forwarded to the wrong method fails here
  // too.
  for (const [operation, given] of Object.entries(BY_CONNECTION)) {
    const run = router[operation as keyof typeof BY_CONNECTION] as (...args: unknown[]) => Promise<unknown>
    expect(await run(id, ...given)).toEqual([client, operation, id, ...given])
  }
  const isPlex = client === 'plex'
  // Proxy and jellyfin have no ids here, and the router turns that absence into null.
  expect(await router.ids?.(id, 'a', 'items')).toEqual(isPlex ? ['plex', 'ids', id, 'a', 'items'] : null)
  const frames = client === 'proxy' ? null : [client, 'previewFrames', id, 'a']
  expect(await router.previewFrames?.(id, 'a')).toEqual(frames)
  expect(await router.keepAlive?.(id, 'a')).toBeUndefined()
})

test.each([
  ['jellyfin-quick:1', 'jellyfin'],
  ['plex-link:1', 'plex'],
  ['anything', 'plex'],
])('a sign-in %s is finished by %s', async (id, client) => {
  // The trailing undefined is the signal that was not given: the router passes it on by position
  // all the same.
  expect(await router.waitForApproval(id)).toEqual([client, 'waitForApproval', id, undefined])
  expect(await router.complete(id)).toEqual([client, 'complete', id, undefined])
})

test('a list of servers is whole or fails', async () => {
  const [proxy, plex, jellyfin] = clients()
  expect(await router.connections()).toEqual(['plex', 'connections', 'jellyfin', 'connections'])
  // Spreading the proxy copies nothing, since its target has no keys. This client has connections
  // alone, which is all the test calls.
  const broken = { ...plex, connections: () => Promise.reject(new Error('locked')) } as PlexClient
  await expect(routeMediaClients(proxy, broken, jellyfin).connections()).rejects.toThrow('locked')
})

test('without a relay there is no code for the phone', async () => {
  await expect(router.startHandoff()).rejects.toMatchObject({ code: 'handoff-unavailable' })
  expect(router.cancelHandoff('1')).toBeUndefined()
})
