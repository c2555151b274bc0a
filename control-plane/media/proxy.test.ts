import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { createMediaServerClient } from '../../src/media/proxy'
import { pairedDevice } from '../../test/pairedDevice'
import { startJellyfin } from '../../test/servers/jellyfin'
import { MEDIA_LOGIN, type MediaBrowserStandIn } from '../../test/servers/media/mediaBrowser'
import { type ControlPlane, startControlPlane } from '../main'

let dataFolder: string
let plane: ControlPlane
let server: MediaBrowserStandIn

beforeEach(async () => {
  dataFolder = mkdtempSync(join(tmpdir(), 'kavri-proxy-'))
  plane = await startControlPlane({ dataFolder })
  server = await startJellyfin()
})
afterEach(async () => {
  await plane.close()
  await server.close()
  // Removed last, once the control plane that keeps its files there has closed.
  rmSync(dataFolder, { recursive: true })
})

test('a television sees and plays a server’s films through the control plane', async () => {
  const client = createMediaServerClient({
    apiUrl: `${plane.address}/`,
    ...(await pairedDevice(plane.address)),
  })
  expect(await client.connections()).toEqual([])
  const login = { provider: 'jellyfin', name: 'Den', baseUrl: server.address, ...MEDIA_LOGIN } as const
  // A refused password must arrive as a typed error: the control plane sends status 424 with the
  // code, and the client turns that back into `reconnect`.
  await expect(client.signIn({ ...login, password: 'wrong' })).rejects.toMatchObject({
    kind: 'reconnect',
    code: 'provider-auth-required',
  })
  const den = await client.signIn(login)
  expect(await client.connections()).toEqual([den])

  const [films, series] = await client.libraries(den.id)
  const { items, nextOffset } = await client.items(den.id, films?.id ?? '')
  const film = items.find(({ title }) => title === 'Harbour Lights')
  // A null `nextOffset` means that one page held the whole library. The film must carry the id
  // that the television knows, not the one used inside the control plane.
  expect([nextOffset, film?.connectionId, film?.year]).toEqual([null, den.id, 2011])
  const [show] = (await client.items(den.id, series?.id ?? '')).items
  expect((await client.children(den.id, show?.id ?? '')).items).toHaveLength(4)
  expect(await client.recent(den.id, series?.id ?? '')).toHaveLength(3)
  const { url, headers } = await client.playback(den.id, film?.id ?? '')
  expect((await fetch(url, { headers })).status).toBe(200)
  // A series has no stream of its own, so it is refused while the film above plays.
  await expect(client.playback(den.id, show?.id ?? '')).rejects.toMatchObject({ kind: 'unplayable' })

  const poster = film?.artworkUrl ?? ''
  expect(poster.startsWith(`${plane.address}/api/media/`)).toBe(true)
  const token = /Token="(\w+)"/.exec(server.asked.at(-1)?.headers.authorization ?? '')?.[1] ?? 'none'
  expect(poster).not.toContain(token)
  // The picture's address alone opens nothing; the device headers must come with it.
  expect((await fetch(poster)).status).toBe(401)
  expect((await fetch(poster, { headers: await client.imageHeaders() })).status).toBe(200)
  // Same picture path, but on a host that is no connected server: the control plane must not fetch
  // it.
  const elsewhere = poster.replace(encodeURIComponent(server.address), encodeURIComponent(plane.address))
  expect((await fetch(elsewhere, { headers: await client.imageHeaders() })).status).toBe(404)

  // Read as latin1, each byte becomes one character, so a plain token would be found even within
  // binary files.
  for (const name of readdirSync(dataFolder)) {
    expect(readFileSync(join(dataFolder, name), 'latin1')).not.toContain(token)
  }
  await client.disconnect(den.id)
  await expect(client.libraries(den.id)).rejects.toMatchObject({ kind: 'gone' })
})

test('a code confirmed at the server signs in', async () => {
  const client = createMediaServerClient({
    apiUrl: plane.address,
    ...(await pairedDevice(plane.address)),
    // Waits of 10 ms keep the test short.
    wait: () => new Promise(resolve => setTimeout(resolve, 10)),
  })
  const { id, code } = await client.startQuickConnect({ baseUrl: server.address, name: 'Den' })
  // Plays the person who confirms the code on the server's own page; without it the approval would
  // stay pending.
  await fetch(`${server.address}/web/quickconnect`, { method: 'POST', body: new URLSearchParams({ code }) })
  await client.waitForApproval(id)
  expect(await client.complete(id)).toMatchObject({ provider: 'jellyfin', name: 'Den' })
})

test('a provider’s television gets nothing of the household’s servers', async () => {
  const own = createMediaServerClient({ apiUrl: plane.address, ...(await pairedDevice(plane.address)) })
  const den = await own.signIn({ provider: 'jellyfin', name: 'Den', baseUrl: server.address, ...MEDIA_LOGIN })
  // Pairing with the setup code makes this a provider's television, which gets `rejected` even for
  // a connection id that exists.
  const device = await pairedDevice(plane.address, 'b'.repeat(64), plane.setupCode)
  const provided = createMediaServerClient({ apiUrl: plane.address, ...device })
  await expect(provided.connections()).rejects.toMatchObject({ code: 'rejected' })
  await expect(provided.libraries(den.id)).rejects.toMatchObject({ code: 'rejected' })
})
