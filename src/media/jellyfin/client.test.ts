import { afterEach, describe, expect, test } from 'vitest'
import { createNodeMediaHttp } from '../../../control-plane/media/nodeHttp'
import { startEmby } from '../../../test/servers/emby'
import { startJellyfin } from '../../../test/servers/jellyfin'
import {
  MEDIA_LOGIN,
  type MediaBrowserStandIn,
  type MediaServerOptions,
} from '../../../test/servers/media/mediaBrowser'
import { createMemoryPort } from '../../platform/stores/ports'
import type { MediaItem } from '../records'
import { createJellyfinOnDevice } from './client'

/**
 * Servers begun by the current test. home adds to it and afterEach empties it, so a test that
 * fails halfway leaves no server open.
 */
const running: MediaBrowserStandIn[] = []
afterEach(async () => {
  // splice(0) empties the list before the first close, so no later test meets an old server. The
  // test that closes its server itself leaves it in the list, so close has to bear a second call.
  for (const server of running.splice(0)) await server.close()
})

/**
 * The literal types matter: home takes only these two words, and a plain string array would not
 * fit it.
 */
const MAKES = ['jellyfin', 'emby'] as const

async function home(make: 'jellyfin' | 'emby', options?: MediaServerOptions) {
  const server = await (make === 'emby' ? startEmby : startJellyfin)(options)
  running.push(server)
  const store = createMemoryPort()
  const http = createNodeMediaHttp()
  // Time for the client passes only in wait, which returns at once. A code that lives 600,000 ms
  // and is polled every 3,000 ms runs out after 200 polls, without ten real minutes.
  let elapsed = 0
  const client = createJellyfinOnDevice({
    store,
    http,
    elapsed: () => elapsed,
    wait: async ms => {
      elapsed += ms
    },
  })
  // The space before the address and the slash behind it are there to be tidied away by the
  // sign-in. The changes come last, so that a test can replace any one value, such as the
  // password.
  const signIn = (changes = {}) =>
    client.signIn({ provider: make, name: 'Den', baseUrl: ` ${server.address}/ `, ...MEDIA_LOGIN, ...changes })
  // Finds the first library of a kind at the first connection, so it needs a sign-in before it. A
  // missing id becomes an empty string, which keeps the pair's type simple and lets it be spread
  // into a call.
  const library = (kind: string) => async () => {
    const [connection] = await client.connections()
    const found = (await client.libraries(connection?.id ?? '')).find(one => one.kind === kind)
    return [connection?.id ?? '', found?.id ?? ''] as const
  }
  const films = library('movie')
  return { server, store, http, client, signIn, films, series: library('series'), videos: library('other') }
}

const titles = (items: MediaItem[]) => items.map(({ title }) => title)

describe.each(MAKES)('%s', make => {
  test('signs in once and finds its server again after a restart', async () => {
    const { client, store, signIn, http, server } = await home(make)
    await expect(signIn({ password: 'wrong' })).rejects.toMatchObject({ code: 'provider-auth-required' })
    // The origin drops the path from the server's address. Something answers there, but not as a
    // media server, which must be told apart from a wrong password.
    const elsewhere = { baseUrl: new URL(server.address).origin }
    await expect(signIn(elsewhere)).rejects.toMatchObject({ code: 'invalid-provider-response' })
    const connection = await signIn()
    // The second sign-in at the same server must replace the first, since both get the same
    // connection id. The list below therefore holds one connection.
    await signIn()
    expect(connection).toMatchObject({ provider: make, name: 'Den' })
    expect(connection.id).toBe(`${make}:${connection.serverId}`)
    expect(await client.connections()).toEqual([connection])

    // Only the store is handed on, as after a restart. What the first client held in memory, such
    // as its set of home video libraries, is not there.
    const restarted = createJellyfinOnDevice({ store, http })
    expect(await restarted.libraries(connection.id)).toMatchObject([
      { name: 'Films', kind: 'movie' },
      { name: 'Series', kind: 'series' },
      { name: 'Home videos', kind: 'other' },
    ])
    expect(await store.read()).not.toContain(MEDIA_LOGIN.password)
    // Once the server has revoked the login, the stored connection still exists but asks for a new
    // sign-in, unlike a removed one, which is gone.
    server.revoke()
    await expect(restarted.libraries(connection.id)).rejects.toMatchObject({ kind: 'reconnect' })
  })

  test('lists films, seasons, episodes and home videos with what viewers see of them', async () => {
    const { client, signIn, films, series, videos } = await home(make)
    await signIn()
    const [id, filmLibrary] = await films()
    const page = await client.items(id, filmLibrary)
    expect(page.nextOffset).toBeNull()
    expect(page.items.find(({ title }) => title === 'Harbour Lights')).toMatchObject({
      kind: 'movie',
      year: 2011,
      contentRating: 'PG',
      genres: ['Drama', 'Comedy'],
      runtimeMs: 360_000,
      chapterMs: [0, 120_000, 240_000],
    })
    // Looks at the keys because a key holding undefined would not do: a title without a picture
    // must not have the field at all.
    const bare = page.items.find(({ title }) => title === 'Nightjar')
    expect(Object.keys(bare ?? {})).not.toContain('artworkUrl')

    const [, seriesLibrary] = await series()
    const [patrol] = (await client.items(id, seriesLibrary)).items
    const seasons = (await client.children(id, patrol?.id ?? '')).items
    expect(titles(seasons)).toEqual(['Specials', 'Season 1', 'Season 2', 'Season Unknown'])
    // Specials are season 0, which a check for truth would lose. The season without a number keeps
    // undefined and stands last.
    expect(seasons.map(({ seasonNumber }) => seasonNumber)).toEqual([0, 1, 2, undefined])
    const episodes = await client.episodes(id, seriesLibrary)
    expect(episodes?.items.find(({ title }) => title === 'Harbour Patrol 1.2')).toMatchObject({
      seasonNumber: 1,
      episodeNumber: 2,
      seriesTitle: 'Harbour Patrol',
      seriesId: patrol?.id,
    })

    const [, videoLibrary] = await videos()
    // A home video is of another type at the server than a film, and is asked for only in a
    // library of the kind 'other'. It then appears as a movie.
    const [first] = (await client.items(id, videoLibrary)).items
    expect(first).toMatchObject({ kind: 'movie', title: 'First steps' })
    // No headers are needed, because the address itself carries the key.
    expect(await client.playback(id, first?.id ?? '')).toMatchObject({ headers: {} })
  })

  test('what was begun comes back at its position, in its library, newest first', async () => {
    const { client, server, signIn, films, series } = await home(make)
    await signIn()
    const [id, filmLibrary] = await films()
    const [, seriesLibrary] = await series()
    const film = (await client.items(id, filmLibrary)).items.find(({ title }) => title === 'Low Tide')
    // A finished first episode has no position to resume. It brings up the second one as the next
    // to watch, which is why 1.2 is expected below.
    server.library.watch(server.library.named('Harbour Patrol 1.1').id, { plays: 1 })
    // Set one second back, so that the film reported afterwards is surely the newer of the two.
    server.library.watch(server.library.named('Small Planets 1.1').id, {
      positionMs: 90_000,
      playedAt: Date.now() - 1000,
    })
    // The fraction of a millisecond must be gone when the position comes back as 60,000.
    await client.report(id, film?.id ?? '', { state: 'paused', positionMs: 60_000.4, durationMs: null })

    // Begun titles come first, the newest at the top, and next episodes follow without a position.
    // Each carries the library that was asked for it.
    const list = await client.continueWatching(id)
    expect(list.map(({ title, positionMs, libraryId }) => [title, positionMs, libraryId])).toEqual([
      ['Low Tide', 60_000, filmLibrary],
      ['Small Planets 1.1', 90_000, seriesLibrary],
      ['Harbour Patrol 1.2', undefined, seriesLibrary],
    ])
    // The film at the top belongs to no series, so the check starts with the second entry.
    for (const { seriesId, seriesArtworkUrl } of list.slice(1)) {
      expect(seriesArtworkUrl).toContain(`/Items/${seriesId}/Images/Primary`)
    }
    expect(await client.playback(id, film?.id ?? '')).toMatchObject({ positionMs: 60_000 })

    await client.setWatched(id, film?.id ?? '', true)
    // Marking the film as watched takes it off the list, though its position was reported just
    // before.
    expect(titles(await client.continueWatching(id))).not.toContain('Low Tide')
    expect(await client.playback(id, film?.id ?? '')).toMatchObject({ watched: true })
    expect((await client.items(id, filmLibrary)).items.find(({ title }) => title === 'Low Tide')?.watched).toBe(true)
  })

  test('tells what was added, renamed or watched since the last look, and how much there is', async () => {
    const { client, server, signIn, films } = await home(make)
    await signIn()
    const [id, library] = await films()
    const all = (await client.items(id, library)).items
    // Taken before the library is touched, so that every change below is later than it.
    const sinceMs = Date.now()
    // One film comes and one goes, so the size stays the same. Only the list of ids can show that
    // the library holds other titles now.
    server.library.addFilm('The Borrowed Coat', 2026)
    server.library.rename(server.library.named('Nightjar'), 'Nightjars')
    server.library.remove(server.library.named('Harbour Lights'))
    await client.setWatched(id, all.find(({ title }) => title === 'Low Tide')?.id ?? '', true)

    const changes = await client.changes(id, library, sinceMs)
    const now = (await client.items(id, library)).items
    expect(changes?.size).toBe(all.length)
    // Saved titles follow the played ones in the answer, so the added and the renamed film are its
    // last two.
    expect(changes?.items.slice(-2).map(({ title }) => title)).toEqual(['The Borrowed Coat', 'Nightjars'])
    // Watching doesn't count as saving, so this title comes from the second question, which puts
    // the latest played first.
    expect(changes?.items[0]).toMatchObject({ title: 'Low Tide', watched: true })
    // The ids must come in the order of the items, as both ask with the same sort.
    expect(await client.ids(id, library, 'items')).toEqual(now.map(item => item.id))
  })

  test('several new episodes stand as one series, with the day they came', async () => {
    const { client, signIn, series } = await home(make)
    await signIn()
    const recent = await client.recent(...(await series()))
    expect(titles(recent)).toEqual(['Small Planets', 'The Lighthouse Kitchen', 'Harbour Patrol'])
    // A missing date would count as 0 here and fail, so each series must have taken one over from
    // its entry.
    expect(recent.every(({ kind, addedAt }) => kind === 'series' && (addedAt ?? 0) > 0)).toBe(true)
  })

  test('a film, its trailer and its pictures open by their addresses alone', async () => {
    const { client, signIn, films } = await home(make)
    await signIn()
    const [id, library] = await films()
    const film = (await client.items(id, library)).items.find(({ title }) => title === 'Harbour Lights')
    const playback = await client.playback(id, film?.id ?? '')
    // Bytes 0 to 9 include both ends, which makes ten. The status 206 shows that a player can jump
    // within the file without sending a login header.
    const part = await fetch(playback.url, { headers: { range: 'bytes=0-9' } })
    expect([part.status, (await part.arrayBuffer()).byteLength]).toEqual([206, 10])
    expect(playback.format).toMatchObject({ videoCodec: 'h264', videoTag: 'avc1', height: 720, audioCodecs: ['aac'] })
    expect((await client.trailer(id, film?.id ?? ''))?.url).toContain('/stream')

    const sign = await client.signArtwork()
    // Takes the key out of the signed address, in either spelling. Signing what is left must give
    // exactly the same address again.
    const bare = film?.artworkUrl?.replace(/&(?:api_key|ApiKey)=\w+/g, '') ?? ''
    expect(bare).toMatch(/quality=85$/)
    expect(sign(bare)).toBe(film?.artworkUrl)
    // Signing twice must not add a second key, and an address of another host must come back
    // without one.
    expect(sign(sign(bare))).toBe(film?.artworkUrl)
    expect(sign('http://elsewhere.example/a.jpg')).toBe('http://elsewhere.example/a.jpg')
    expect((await fetch(film?.backdropUrl ?? '')).status).toBe(200)

    // The moment 65,000 ms falls to the picture at 60,000. Its x of 1920 is six widths of 320, in
    // a sheet 3200 wide that has ten side by side.
    const still = (await client.previewFrames(id, film?.id ?? ''))?.frameAt(65_000)
    // The client answers null for Emby, which the optional call turns into undefined.
    if (make === 'emby') expect(still).toBeUndefined()
    else {
      expect(still).toMatchObject({ atMs: 60_000, width: 320, sheet: { x: 1920, y: 0, width: 3200, height: 1800 } })
      expect((await fetch(still?.uri ?? '')).status).toBe(200)
    }
  })

  test('a disconnected server is signed out and gone, even when it is off', async () => {
    const { client, server, signIn } = await home(make)
    const { id } = await signIn()
    await client.disconnect(id)
    // The last request the server saw must be the sign-out, so forgetting the login locally is not
    // enough.
    expect(server.asked.at(-1)?.path).toBe('/Sessions/Logout')
    await expect(client.libraries(id)).rejects.toMatchObject({ kind: 'gone', code: 'not-found' })
    await signIn()
    // With the server closed the sign-out cannot arrive, and the connection must leave the list
    // all the same.
    await server.close()
    await client.disconnect(id)
    expect(await client.connections()).toEqual([])
  })
})

describe('Quick Connect', () => {
  // Stands for the viewer, who enters the code at the server's own page.
  const approve = (server: MediaBrowserStandIn, code: string) =>
    fetch(`${server.address}/web/quickconnect`, { method: 'POST', body: new URLSearchParams({ code }) })

  test.each(['household', 'older'] as const)('a confirmed code signs in (%s)', async scenario => {
    const { client, server } = await home('jellyfin', { scenario })
    const { id, code } = await client.startQuickConnect({ baseUrl: server.address, name: 'Den' })
    // Completing too early is refused but must not use up the code, as the same id is completed
    // below.
    await expect(client.complete(id)).rejects.toMatchObject({ code: 'authorization-expired' })
    // Not awaited yet, so that polling is under way when the approval comes. The pauses take no
    // real time, so the approval has to arrive within the 200 polls of the code's lifetime.
    const approval = client.waitForApproval(id)
    await approve(server, code)
    expect(await approval).toEqual({ servers: [] })
    expect(await client.complete(id)).toMatchObject({ provider: 'jellyfin', name: 'Den' })
  })

  test('a code that nobody confirms runs out, and an abandoned wait stops', async () => {
    const { client, server } = await home('jellyfin')
    const start = () => client.startQuickConnect({ baseUrl: server.address, name: 'Den' })
    await expect(client.waitForApproval((await start()).id)).rejects.toMatchObject({ code: 'authorization-expired' })
    // The signal is looked at after a pause, so even a wait that was abandoned beforehand asks the
    // server once.
    await expect(client.waitForApproval((await start()).id, AbortSignal.abort())).rejects.toMatchObject({
      code: 'stopped',
    })
  })

  test('a code that the server has forgotten has run out, and an address without the service is to be checked', async () => {
    // This is the server's clock, apart from the client's. Moving it makes the server forget the
    // code while the client still thinks it valid, so the error must come from the server's
    // answer.
    let now = 0
    const { client, server } = await home('jellyfin', { now: () => now })
    const { id } = await client.startQuickConnect({ baseUrl: server.address, name: 'Den' })
    now += 600_000
    await expect(client.waitForApproval(id)).rejects.toMatchObject({ code: 'authorization-expired' })
    const elsewhere = client.startQuickConnect({ baseUrl: new URL(server.address).origin, name: 'Den' })
    await expect(elsewhere).rejects.toMatchObject({ code: 'invalid-provider-response' })
  })

  test('a server without it says so as a refused sign-in', async () => {
    const { client, server } = await home('jellyfin', { scenario: 'no-quick-connect' })
    const start = client.startQuickConnect({ baseUrl: server.address, name: 'Den' })
    // Differs from the code for an address without the service: here a media server did answer,
    // but it doesn't offer this way in.
    await expect(start).rejects.toMatchObject({ code: 'provider-auth-required' })
  })
})

// Three failures at different depths: something answers that is no media server, the address lacks
// its scheme and is refused before a request, and nothing listens at the port.
test.each([
  { scenario: 'router', code: 'invalid-provider-response' },
  { baseUrl: '192.168.1.20:8096', code: 'invalid-server-url' },
  { baseUrl: 'http://127.0.0.1:9', code: 'server-unavailable' },
] as const)('an address with no media server behind it: $code', async ({ code, ...where }) => {
  // Each case changes either the server or the address, so the other side gets an empty object and
  // keeps its defaults.
  const { signIn } = await home('emby', 'scenario' in where ? where : {})
  await expect(signIn('baseUrl' in where ? where : {})).rejects.toMatchObject({ code })
})

test('20,000 titles arrive page by page, each once', async () => {
  const { client, signIn, films } = await home('jellyfin', { scenario: 'huge' })
  await signIn()
  const [id, library] = await films()
  // A full page of 50 from 19,950 ends at 20,000, and that end is where the next page begins.
  const page = await client.items(id, library, 19_950)
  expect([page.items.length, page.nextOffset]).toEqual([50, 20_000])
})
