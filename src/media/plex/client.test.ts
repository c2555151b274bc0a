/*
 * Runs the device's Plex client against a local test server, over real HTTPS and WebSocket
 * connections. A test that needs a server calls account(), which starts one and builds a client
 * with an in-memory store and a clock that moves only when the client waits. The helpers linked()
 * and filmNamed() walk through the whole link flow first, because the library and playing calls
 * need the connection id it yields. Failures are brought about by wrapping one port, such as http,
 * store or socket, and building a second client from the same settings. Servers are collected in
 * one list and closed after each test.
 */
import { afterEach, describe, expect, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import { createNodeMediaHttp } from '../../../control-plane/media/nodeHttp'
import { type PlexScenario, type PlexStandIn, startPlex } from '../../../test/servers/plex'
import { titleUrl } from '../../household/titleUrl'
import type { MediaHttp } from '../../platform/ports/mediaHttp'
import { createMemoryPort } from '../../platform/stores/ports'
import type { MediaChange, MediaItem } from '../records'
import { loadMediaSeries } from '../titles/series'
import { createPlexOnDevice } from './client'
import { rankedAddresses } from './linking'
import { changedLibraries, type ServerSocket } from './notices'

const running: PlexStandIn[] = []
afterEach(async () => {
  // splice(0) empties the list while handing over its servers, so the next test starts with none
  // and closes no server twice.
  for (const server of running.splice(0)) await server.close()
})

/**
 * Everything a client needs is in the returned settings, store included. A second client made from
 * them therefore finds the logins that the first one saved.
 */
async function account(scenario: PlexScenario = 'one-server') {
  const server = await startPlex({ scenario })
  running.push(server)
  const trusted = server.certificate
  const store = createMemoryPort()
  const http = createNodeMediaHttp({ trusted })
  let elapsed = 0
  const settings = {
    store,
    http,
    accountUrl: server.address,
    // A function and not the number itself, so the client reads the moved clock at every check.
    elapsed: () => elapsed,
    // Moves the clock instead of sleeping. A code's whole lifetime passes in moments, and without
    // this step the polling loop would never reach its end.
    wait: async (ms: number) => {
      elapsed += ms
    },
    socket(url: string) {
      const socket = new WebSocket(url, { ca: trusted })
      // Televisions' sockets may be closed while they still open; this one complains.
      socket.on('error', () => {})
      return socket as ServerSocket
    },
  }
  const client = createPlexOnDevice(settings)
  // Plays the viewer who types the code at Plex; until then, polling finds no account token.
  const type = (code: string) =>
    http(`${server.address}/link`, { method: 'POST', body: new URLSearchParams({ code }).toString() })

  // The code has to be typed before the wait begins. Waits here take no real time, so a code typed
  // later would race against a clock that runs out almost at once.
  async function approved() {
    const { id, code } = await client.startPlexLink()
    await type(code)
    return { id, ...(await client.waitForApproval(id)) }
  }

  // Takes the first server and its first address. Were none offered, the empty strings would match
  // nothing and complete() would reject with invalid-server-selection.
  async function linked() {
    const { id, servers } = await approved()
    const [den] = servers
    return (await client.complete(id, { serverId: den?.id ?? '', baseUrl: den?.baseUrls[0] ?? '' })).id
  }

  // Looks through the first page of library 1 only, so a film sought here must be among its first
  // 50 by title.
  async function filmNamed(name: string) {
    const id = await linked()
    const found = (await client.items(id, '1')).items.find(({ title }) => title === name)
    if (!found) throw new Error(`No film “${name}”.`)
    return { id, film: found }
  }

  return { server, store, settings, client, type, approved, linked, filmNamed, get: (url = '') => http(url) }
}

const titles = (items: MediaItem[]) => items.map(({ title }) => title)

describe('linking', () => {
  test('a typed code names the servers with their best address, and one is kept', async () => {
    const { client, approved, settings, server } = await account('household')
    const { id, servers } = await approved()
    // toEqual allows no further fields, so this also checks that the servers' tokens are not
    // handed to the caller.
    expect(servers).toEqual([
      { id: 'den-machine', name: 'Den', baseUrls: [`${server.address}/den`] },
      { id: 'attic-machine', name: 'Attic', baseUrls: [`${server.address}/attic`] },
    ])
    // The address is a real one but belongs to the other server. Id and address must match within
    // one server, or the token of one would go to the other.
    const elsewhere = { serverId: 'den-machine', baseUrl: `${server.address}/attic` }
    await expect(client.complete(id, elsewhere)).rejects.toMatchObject({ code: 'invalid-server-selection' })
    const den = await client.complete(id, { serverId: 'den-machine', baseUrl: `${server.address}/den` })
    expect(den).toEqual({ id: 'plex:den-machine', provider: 'plex', name: 'Den', serverId: 'den-machine' })

    // A new client on the same store plays a restart of the app: what it knows can only come from
    // the saved logins.
    const restarted = createPlexOnDevice(settings)
    expect(await restarted.connections()).toEqual([den])
    await restarted.disconnect(den.id)
    await expect(restarted.libraries(den.id)).rejects.toMatchObject({ kind: 'gone', code: 'not-found' })
  })

  test('a code runs out after its time, and an abandoned wait stops', async () => {
    const { client } = await account()
    const { id } = await client.startPlexLink()
    // The same id is awaited twice. Stopping must leave the link pending, or the second wait would
    // not get to poll until the code's time is up.
    await expect(client.waitForApproval(id, AbortSignal.abort())).rejects.toMatchObject({ code: 'stopped' })
    await expect(client.waitForApproval(id)).rejects.toMatchObject({ code: 'authorization-expired' })
  })

  test('a code that Plex no longer knows has run out', async () => {
    const { settings } = await account()
    // Only the polling address carries a code, so starting the link still works and every poll
    // asks for a code the server never gave out.
    const forgetful: MediaHttp = (url, options) => settings.http(url.replace(/code=\w+/, 'code=OLD'), options)
    const client = createPlexOnDevice({ ...settings, http: forgetful })
    const { id } = await client.startPlexLink()
    await expect(client.waitForApproval(id)).rejects.toMatchObject({ code: 'authorization-expired' })
  })

  test('a server that no address reaches is offered with all of them', async () => {
    const { settings, type } = await account()
    // Fails just the probes of the servers' addresses. The account service stays within reach, so
    // approval succeeds and the full ranked list is offered.
    const deaf: MediaHttp = (url, options) =>
      url.endsWith('/identity') ? Promise.reject() : settings.http(url, options)
    const client = createPlexOnDevice({ ...settings, http: deaf })
    const { id, code } = await client.startPlexLink()
    await type(code)
    const { servers } = await client.waitForApproval(id)
    expect(servers[0]?.baseUrls).toEqual([`${settings.accountUrl}/den`, 'https://127.0.0.1:9'])
  })

  test('addresses at home come first, relays last, and plain http never', () => {
    // The first entry is flagged both local and relay, and must still come last. The plain http
    // one is dropped, and the last one loses its slashes and falls together with the one before
    // it.
    const connections = [
      { uri: 'https://relay', local: true, relay: true },
      { uri: 'https://out' },
      { uri: 'http://home', local: true },
      { uri: 'https://home', local: true },
      { uri: 'https://home//', local: true },
    ]
    expect(rankedAddresses(connections)).toEqual(['https://home', 'https://out', 'https://relay'])
  })
})

test('logins that cannot be read are no empty household, and are read again at the next use', async () => {
  const { settings, linked } = await account()
  await linked()
  const { store } = settings
  // Only the first read fails; later ones go to the real store, which already holds the linked
  // server.
  const read = vi.fn(store.read).mockRejectedValueOnce(new Error('locked'))
  const write = vi.fn(store.write)
  const client = createPlexOnDevice({ ...settings, store: { read, write } })
  await expect(client.connections()).rejects.toMatchObject({ name: 'MediaServerError', kind: 'unavailable' })
  // Taking a failed read for empty logins would store a fresh client id with no servers, and the
  // household would lose its link.
  expect(write).not.toHaveBeenCalled()
  expect(await client.connections()).toHaveLength(1)
})

test('first uses at the same time make one name for this TV', async () => {
  const { settings, store, server } = await account()
  const client = createPlexOnDevice(settings)
  // The store is still empty, so all three calls find no client id. Only the link request reaches
  // the server, and its header must carry the very id that ended up in the store.
  await Promise.all([client.connections(), client.startPlexLink(), client.signArtwork()])
  const { clientId } = JSON.parse((await store.read()) ?? '')
  expect(server.asked.every(({ headers }) => headers['x-plex-client-identifier'] === clientId)).toBe(true)
})

test('libraries, films and episodes come with what viewers see of them', async () => {
  const { client, linked } = await account()
  const id = await linked()
  expect(await client.libraries(id)).toEqual([
    { id: '1', name: 'Films', kind: 'movie', stamp: '1:1764000000' },
    { id: '2', name: 'Series', kind: 'series', stamp: '1:1764000000' },
    { id: '3', name: 'Home videos', kind: 'other', stamp: '1:1764000000' },
  ])
  const films = await client.items(id, '1')
  // All films fit on the first page of 50, so there is no next offset.
  expect(films.nextOffset).toBeNull()
  const film = films.items.find(({ title }) => title === 'Harbour Lights')
  expect(film).toMatchObject({
    kind: 'movie',
    year: 2011,
    contentRating: 'PG',
    genres: ['Drama', 'Comedy'],
    runtimeMs: 360_000,
  })
  expect(Object.keys(films.items.find(({ title }) => title === 'Nightjar') ?? {})).not.toContain('artworkUrl')

  const [patrol] = (await client.items(id, '2')).items
  const { seasons } = await loadMediaSeries(client, titleUrl(id, patrol?.id ?? ''))
  // Specials stand before the numbered seasons, and episodes without a known season come at the
  // end.
  expect(seasons.map(({ name }) => name)).toEqual(['Specials', 'Season 1', 'Season 2', 'Season Unknown'])
  const episodes = await client.episodes(id, '2')
  expect(episodes?.items.find(({ title }) => title === 'Harbour Patrol 1.2')).toMatchObject({
    seasonNumber: 1,
    episodeNumber: 2,
    seriesTitle: 'Harbour Patrol',
    seriesId: patrol?.id,
    seriesArtworkUrl: patrol?.artworkUrl,
  })
  // New episodes show up as their series, once, and not as titles of their own.
  expect(titles(await client.recent(id, '2'))).toEqual(['Small Planets', 'The Lighthouse Kitchen', 'Harbour Patrol'])
})

test('a changed library names just what changed', async () => {
  const { client, linked, server } = await account()
  const id = await linked()
  const [before] = await client.libraries(id)
  const since = Date.now() - 60_000
  // Size counts the whole library, while items holds just the changes since the given time: 14
  // films, none of them touched in the last minute.
  expect(await client.changes(id, '1', since)).toEqual({ size: 14, items: [] })
  server.library.addFilm('New Film', 2026)
  const [after] = await client.libraries(id)
  expect(after?.stamp).not.toBe(before?.stamp)
  const changes = await client.changes(id, '1', since)
  expect([changes?.size, titles(changes?.items ?? [])]).toEqual([15, ['New Film']])
  // Since the year 1970 every film has changed, but 15 are still below the limit of 500, so the
  // answer is a list and not null.
  expect(await client.changes(id, '1', 0)).toMatchObject({ size: 15 })
  expect(await client.ids(id, '1', 'items')).toHaveLength(15)
  expect(await client.ids(id, '2', 'episodes')).toHaveLength(14)
})

test('a whole new library is too much for a list of changes, and its ids come in few requests', async () => {
  const { client, linked, server } = await account('huge')
  const id = await linked()
  // From time 0 all 20,014 films count as changed, far more than the 500 that are still listed.
  expect(await client.changes(id, '1', 0)).toBeNull()
  // Forgets the requests for linking and changes, so that the count below covers ids() alone.
  server.asked.length = 0
  // The set would be smaller if pages overlapped. With 5000 ids a page, four full pages and one of
  // 14 make the five requests expected below.
  expect(new Set(await client.ids(id, '1', 'items')).size).toBe(20_014)
  expect(server.asked).toHaveLength(5)
})

test('the server tells of a changed library once, and the socket opens again after it closed', async () => {
  const { linked, server, settings } = await account()
  await linked()
  const heard: MediaChange[] = []
  const opened: ServerSocket[] = []
  const socket = (url: string) => {
    const one = settings.socket(url)
    opened.push(one)
    return one
  }
  const stop = createPlexOnDevice({ ...settings, socket }).watch(change => heard.push(change))
  // A film added before the socket is open would send its notice to nobody, and the test would
  // wait in vain.
  await vi.waitFor(() => expect((opened[0] as WebSocket | undefined)?.readyState).toBe(WebSocket.OPEN))
  server.library.addFilm('New Film', 2026)
  await vi.waitFor(() => expect(heard).toEqual([{ connectionId: 'plex:den-machine', libraryId: '1' }]))
  // Closed from outside and not through stop(), so the client must take it for a lost connection
  // and open another.
  opened[0]?.close()
  await vi.waitFor(() => expect(opened).toHaveLength(2))
  // After stop() the second socket closes too, but this time no third one may follow.
  stop()
  await vi.waitFor(() => expect((opened[1] as WebSocket).readyState).toBe(WebSocket.CLOSED))
  expect(opened).toHaveLength(2)
})

// Each entry is laid over a complete, valid one, so an empty object stands for a plain change. An
// undefined value overrides the valid one and then vanishes in JSON.stringify, which gives a
// notice without that field.
test.each([
  { what: 'three titles of one library', entries: [{}, {}, {}], changed: ['1'] },
  { what: 'no library in particular', entries: [{ sectionID: -1 }, { sectionID: undefined }], changed: [undefined] },
  { what: 'a number from an old server', entries: [{ sectionID: 7, type: undefined }], changed: ['7'] },
  { what: 'a title still being read in', entries: [{ state: 0 }], changed: [] },
  { what: 'another plug-in', entries: [{ identifier: 'com.plexapp.plugins.trailers' }], changed: [] },
  { what: 'a playlist', entries: [{ type: 15 }], changed: [] },
])('a notice of $what', ({ entries, changed }) => {
  const entry = { identifier: 'com.plexapp.plugins.library', sectionID: '1', type: 1, state: 5 }
  const TimelineEntry = entries.map(more => ({ ...entry, ...more }))
  const message = (type: string) => JSON.stringify({ NotificationContainer: { type, TimelineEntry } })
  expect(changedLibraries(message('timeline'))).toEqual(changed)
  // The same entries under another kind of notice must yield nothing, even where the timeline
  // names a library.
  expect(changedLibraries(message('playing'))).toEqual([])
})

describe('playing', () => {
  test('a film plays from its file and is taken up again where it stopped', async () => {
    const { client, filmNamed, get } = await account()
    const { id, film } = await filmNamed('Harbour Lights')
    // The duration is reported as 120,000 ms whatever the film's own length, which makes the
    // watched mark checked below fall on a round number.
    const report = (state: 'playing' | 'stopped', positionMs: number) =>
      client.report(id, film.id, { state, positionMs, durationMs: 120_000 })
    await report('playing', 30_000)
    // Comes between the report and the playback on purpose: keeping the session alive must not
    // disturb the stored position.
    await client.keepAlive(id, film.id)
    const playback = await client.playback(id, film.id)
    expect(playback).toMatchObject({ headers: {}, positionMs: 30_000 })
    expect(playback.format).toEqual({
      container: 'mp4',
      videoCodec: 'h264',
      profile: 'high',
      bitDepth: 8,
      height: 720,
      audioCodecs: ['aac'],
    })
    // Playback asks for no headers, so the address by itself must open the film.
    expect((await get(playback.url)).status).toBe(200)
    expect(await client.continueWatching(id)).toMatchObject([{ id: film.id, positionMs: 30_000, libraryId: '1' }])

    // One millisecond short of nine tenths: 0.9 × 120,000 is 108,000. At 107,999 the film stays in
    // the list, and at 108,000 it counts as watched and leaves it.
    await report('stopped', 107_999)
    expect((await client.continueWatching(id)).length).toBe(1)
    await report('stopped', 108_000)
    expect(await client.continueWatching(id)).toEqual([])
    expect(await client.playback(id, film.id)).toMatchObject({ watched: true })
    await client.setWatched(id, film.id, false)
    expect((await client.items(id, '1')).items.some(({ watched }) => watched)).toBe(false)
  })

  test('only a trailer that lies in a file plays', async () => {
    const { client, filmNamed } = await account()
    const { id, film } = await filmNamed('Harbour Lights')
    // The address must lead to a file on the server and carry a query. A trailer of another sort
    // gives null below, not an error.
    expect((await client.trailer(id, film.id))?.url).toMatch(/\/library\/parts\/\d+\/\d+\/film\.mp4\?/)
    const other = (await client.items(id, '1')).items.find(({ title }) => title === 'Low Tide')
    expect(await client.trailer(id, other?.id ?? '')).toBeNull()
  })

  test('a film in two files and a whole series do not', async () => {
    const { client, filmNamed } = await account()
    const { id, film } = await filmNamed('The Long Way Down')
    await expect(client.playback(id, film.id)).rejects.toMatchObject({ code: 'direct-play-unavailable' })
    const [series] = (await client.items(id, '2')).items
    await expect(client.playback(id, series?.id ?? '')).rejects.toMatchObject({ code: 'item-not-playable' })
    await expect(client.playback(id, '9999')).rejects.toMatchObject({ kind: 'gone' })
  })

  test('stills and posters load by their addresses, signed again when the token was taken out', async () => {
    const { client, filmNamed, get, server } = await account()
    const { id, film } = await filmNamed('Harbour Lights')
    const frames = await client.previewFrames(id, film.id)
    // Times snap to the nearest frame, here 2000 ms apart: 2999 goes down to 2000, the midpoint
    // 3000 goes up to 4000, and a time before the start gives the first frame.
    expect([-5, 2999, 3000].map(ms => frames?.frameAt(ms).atMs)).toEqual([0, 2000, 4000])
    expect((await get(frames?.frameAt(4000).uri)).status).toBe(200)

    const sign = await client.signArtwork()
    // Cuts from the token to the end of the address, which works because the token is its last
    // parameter.
    const bare = film.artworkUrl?.replace(/&X-Plex-Token=.*/, '') ?? ''
    expect((await get(bare)).status).toBe(401)
    expect(sign(bare)).toBe(film.artworkUrl)
    // An address that already has a token comes back unchanged, so callers may sign twice without
    // harm.
    expect(sign(sign(bare))).toBe(film.artworkUrl)
    expect((await get(film.artworkUrl)).status).toBe(200)
    // A refused token must be told apart from a server out of reach, since only linking again
    // helps.
    server.revoke()
    await expect(client.items(id, '1')).rejects.toMatchObject({ kind: 'reconnect' })
  })
})

test('a page that breaks off is no shorter page', async () => {
  const { client, linked } = await account('cut-off')
  const id = await linked()
  // The broken page must fail as a whole. Passed on as a short one, it would look as if the
  // remaining films had left the library.
  await expect(client.items(id, '1')).rejects.toMatchObject({ kind: 'unavailable', network: 'dropped' })
})
