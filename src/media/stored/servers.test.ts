/*
 * Runs loads of a media library into a catalog store against local Plex, Jellyfin and Emby test
 * servers and checks what a second load does. One helper starts a server and signs a routed client
 * in to it, the other opens a database and returns a load bound to that client and database. Two
 * televisions made from one client therefore share the server but not what is stored. Whatever has
 * to be shut down is pushed to a shared list that is worked off after each test.
 */
import { afterEach, expect, test } from 'vitest'
import { createNodeMediaHttp } from '../../../control-plane/media/nodeHttp'
import { openTestDatabase } from '../../../test/catalogDatabase'
import { startEmby } from '../../../test/servers/emby'
import { startJellyfin } from '../../../test/servers/jellyfin'
import { MEDIA_LOGIN } from '../../../test/servers/media/mediaBrowser'
import { startPlex } from '../../../test/servers/plex'
import { sqlDatabaseOver } from '../../catalog/db/database'
import { createCatalogStore } from '../../catalog/db/store'
import { createMemoryPort } from '../../platform/stores/ports'
import { createJellyfinOnDevice } from '../jellyfin/client'
import { createPlexOnDevice } from '../plex/client'
import { createMediaServerClient } from '../proxy'
import { routeMediaClients } from '../router'
import { loadMediaIntoStore, type MediaResult } from './load'

/**
 * Closed one at a time in the order they were pushed. splice(0) empties the list as it is read, so
 * the next test doesn't close the same things again.
 */
const closing: (() => Promise<unknown>)[] = []
afterEach(async () => {
  for (const close of closing.splice(0)) await close()
})

const MAKES = ['plex', 'jellyfin', 'emby'] as const

async function household(make: (typeof MAKES)[number]) {
  // The table holds functions and just the chosen one is called, so one server starts per test.
  const server = await { plex: () => startPlex({ scenario: 'one-server' }), jellyfin: startJellyfin, emby: startEmby }[
    make
  ]()
  closing.push(server.close)
  const http = createNodeMediaHttp({ trusted: server.certificate })
  const client = routeMediaClients(
    createMediaServerClient({ apiUrl: '', deviceId: async () => null }),
    createPlexOnDevice({
      store: createMemoryPort(),
      http,
      accountUrl: server.address,
      socket: () => ({ onmessage: null, onclose: null, close() {} }),
    }),
    createJellyfinOnDevice({ store: createMemoryPort(), http }),
  )
  if (make !== 'plex') {
    await client.signIn({ provider: make, name: 'Den', baseUrl: server.address, ...MEDIA_LOGIN })
  } else {
    // The code has to be posted to the link page before the wait for approval, because here
    // nothing else would approve it. The link is then completed with the first server offered.
    const { id, code } = await client.startPlexLink()
    await http(`${server.address}/link`, { method: 'POST', body: `code=${code}` })
    const [den] = (await client.waitForApproval(id)).servers
    await client.complete(id, { serverId: den?.id ?? '', baseUrl: den?.baseUrls[0] ?? '' })
  }
  return { server, client }
}

async function television(client: Awaited<ReturnType<typeof household>>['client']) {
  const { native, sqlite, close } = openTestDatabase()
  closing.push(async () => close())
  let writes = 0
  // Counts batches on their way to the database. The store is built over a copy of native with
  // this batch in place, while sqlite stays the plain handle for looking at the stored bytes.
  const batch: typeof native.batch = (...rows) => {
    writes += 1
    return native.batch(...rows)
  }
  const store = createCatalogStore(sqlDatabaseOver({ ...native, batch }))
  const sign = await client.signArtwork()
  return {
    sqlite,
    writes: () => writes,
    load: (previous: MediaResult | null = null, now = Date.now) =>
      loadMediaIntoStore(client, store, { sign, previous, now, withTitles: true }),
  }
}

test.each(MAKES)('a check of %s that finds nothing new leaves the database and the screen alone', async make => {
  const { server, client } = await household(make)
  const { load, writes, sqlite } = await television(client)
  const first = await load()
  expect(first.catalog.libraries.map(({ items }) => items.length)).toEqual([14, 3])
  const before = writes()
  // Clears the log of requests, so that what is counted and searched below belongs to the second
  // check alone.
  server.asked.length = 0
  // toBe asks for the very same object: an equal copy would fail.
  expect(await load(first)).toBe(first)
  expect(writes()).toBe(before)
  if (make === 'plex') expect(server.asked.length).toBeLessThanOrEqual(3 * 2)

  // latin1 gives one character per byte, so a token stored as plain text anywhere in the database
  // would be found.
  const stored = sqlite.serialize().toString('latin1')
  for (const { headers } of server.asked) {
    const token =
      headers['x-plex-token'] ?? headers['x-emby-token'] ?? /Token="(\w+)"/.exec(headers.authorization ?? '')?.[1]
    expect(stored).not.toContain(String(token))
  }
})

test.each(MAKES)('what changes on %s between two checks ends up as in a load of everything', async make => {
  const { server, client } = await household(make)
  const { load } = await television(client)
  // The first load is dated a minute back, so the check that follows with the real clock comes
  // clearly later.
  const first = await load(null, () => Date.now() - 60_000)
  const { library } = server
  library.addFilm('The Borrowed Coat', 2026)
  library.rename(library.named('Low Tide'), 'An Early Tide')
  library.remove(library.named('Salt Roads'))
  const updated = await load(first)
  // A second television starts with an empty database and no previous result, which makes its load
  // the measure for the updated one.
  const whole = await (await television(client)).load()
  const titles = (result: MediaResult) => result.catalog.libraries.map(({ items }) => items.map(({ title }) => title))
  expect(titles(updated)).toEqual(titles(whole))
  // Equal lists alone would also pass if both loads had missed the new film.
  expect(titles(updated)[0]).toContain('The Borrowed Coat')
})
