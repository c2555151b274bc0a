/*
 * Drives the whole app root with test media servers and a clock that moves only when told, and
 * checks which libraries, marks and resume positions come out. Most tests start through
 * watchingMedia, which moves the clock five seconds for the first load. Setting a server's failure
 * turns it off and clearing it turns it on again, while a second root on the same storage plays
 * the next start. The clock steps are chosen around the 300 s poll and the 10 s retry in media.ts.
 * Loads end in promises, so results are mostly awaited with vi.waitFor.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { libraryAtHand, mediaItem, type ServerAtHand, serverAtHand } from '../../../test/mediaAtHand'
import { createStorage, rootAtHand } from '../../../test/rootAtHand'
import { newLineup } from '../../channels/automatic'
import { createJsonLineupStore } from '../../channels/lineupStore'
import { titleUrl } from '../../household/titleUrl'
import { MediaServerError } from '../../media/errors'
import { cachedMedia } from '../../media/stored/load'
import { channelCatalog } from '../state/derived/channels'
import { browseView } from '../state/derived/shown'

const HOUR_MS = 3_600_000

const den = () =>
  serverAtHand('plex:den', [
    libraryAtHand('Films', { items: ['a', 'b'].map(id => mediaItem('plex:den', id)), stamp: '1' }),
  ])

/**
 * One line for each film category, such as "Films 2". Without a browse view this is undefined,
 * while a view that has no film categories gives an empty list; the tests that switch media off
 * expect the latter.
 */
const films = (tv: ReturnType<typeof rootAtHand>) =>
  browseView(tv.store.getState())
    ?.categories('vod')
    .map(({ name, size }) => `${name} ${size}`)

test('the next start shows the libraries though the server is off', async () => {
  const storage = createStorage({ 'chosen-source': JSON.stringify({ kind: 'media' }) })
  const server = den()
  const first = rootAtHand(storage, [server])
  await first.clock.forward(5000)
  await vi.waitFor(() => expect(films(first)).toEqual(['Films 2']))
  first.stop()

  // With the server failing before the second root starts, the two films can come only from what
  // the first run stored.
  server.failure = new MediaServerError('unavailable', 'server-unavailable')
  const second = rootAtHand(storage, [server])
  await second.clock.forward(5000)
  await vi.waitFor(() => expect(films(second)).toEqual(['Films 2']))
  second.stop()
})

async function watchingMedia(
  server = den(),
  storage = createStorage({ 'chosen-source': JSON.stringify({ kind: 'media' }) }),
  others: ServerAtHand[] = [],
) {
  const tv = rootAtHand(storage, [server, ...others])
  await tv.clock.forward(5000)
  // Runs after a failed test too. Tests that stop their root themselves stop it twice, so stop has
  // to bear a second call.
  onTestFinished(tv.stop)
  return { tv, server }
}

test('a film that a server reports shows without a key pressed, and an unchanged library keeps its view', async () => {
  const { tv, server } = await watchingMedia()
  const [library] = server.libraries
  const shown = browseView(tv.store.getState())
  // One full poll period, so the libraries are checked at least once. toBe compares by identity: a
  // check that finds nothing new must not put another catalog into the store.
  await tv.clock.forward(300_000)
  expect(browseView(tv.store.getState())).toBe(shown)

  library?.items.push(mediaItem('plex:den', 'c'))
  library?.changedAt?.set('c', tv.clock.now())
  // The report names only the library, not the film. The three seconds that follow end long before
  // the next poll, so the third film shows because of this call.
  tv.root.media.changed({ connectionId: 'plex:den', libraryId: 'Films' })
  await tv.clock.forward(3000)
  await vi.waitFor(() => expect(films(tv)).toEqual(['Films 3']))
})

test('a server that doesn’t answer is asked once more, and then at the next check', async () => {
  const server = den()
  server.failure = new MediaServerError('unavailable', 'server-unavailable')
  // Without My Channels, which would ask for the episodes too.
  const storage = createStorage({ 'chosen-source': JSON.stringify({ kind: 'media' }) })
  // Has to be stored before the root starts, because each refresh loads the lineup to decide
  // whether episodes are read.
  await createJsonLineupStore(storage.files).set({ ...newLineup('seed', 0), enabled: false })
  const { tv } = await watchingMedia(server, storage)
  const asked = () => tv.media.asked.filter(request => request.startsWith('libraries')).length
  expect(asked()).toBe(1)
  // The retry comes 10 s after the failure. At 65 s the count is still 2, so a retry that fails is
  // not followed by another.
  await tv.clock.forward(60_000)
  expect(asked()).toBe(2)
  server.failure = null
  // 5 + 60 + 240 s make 305 s since the start, just past the first poll at 300 s, which finds the
  // server on again.
  await tv.clock.forward(240_000)
  await vi.waitFor(() => expect(films(tv)).toEqual(['Films 2']))
})

test('an unpaired television keeps nothing of the libraries, though a load was under way', async () => {
  const { tv, server } = await watchingMedia()
  server.libraries[0]?.items.push(mediaItem('plex:den', 'c'))
  // Puts the server among those signed in anew and asks for a reload, so that a load is under way
  // when the household leaves.
  tv.root.media.connected('plex:den')
  tv.world.bootstrap = () => ({ status: 'unpaired' })
  await tv.root.pairing.unlink()
  // Time for the ended load to write its result, if it still did; only then does an empty database
  // prove anything.
  await tv.clock.forward(1000)
  expect(await cachedMedia(tv.storage.catalogs, { sign: url => url })).toBeNull()
  expect(tv.store.getState()).toMatchObject({ mediaCatalog: null, mediaServers: null })
})

test('what was marked by hand is marked after a power cut too, until the title’s own server says so', async () => {
  const loft = serverAtHand('plex:loft', [libraryAtHand('Films', { items: [mediaItem('plex:loft', 'c')] })])
  const { tv, server } = await watchingMedia(den(), undefined, [loft])
  const seen = titleUrl('plex:den', 'a')
  const seenInLoft = titleUrl('plex:loft', 'c')
  const marks = (of: typeof tv) => [...of.store.getState().watchMarks.keys()]
  // Two entries are two categories here, one from each server, not two films. Both servers have
  // been read before anything is marked.
  await vi.waitFor(() => expect(films(tv)).toHaveLength(2))
  for (const url of [seen, seenInLoft]) await tv.root.watchMarks.titles.setWatched(url, true)
  // The clock does not move between marking and stopping, so the marks must be stored as they are
  // made and not at some later moment.
  tv.stop()

  loft.failure = new MediaServerError('unavailable', 'server-unavailable')
  const { tv: next } = await watchingMedia(server, tv.storage, [loft])
  await vi.waitFor(() => expect(marks(next)).toEqual([seen, seenInLoft]))
  // An hour holds twelve polls. The den answers and its own word replaces the mark on its film,
  // while the loft stays silent and its mark is kept.
  await next.clock.forward(HOUR_MS)
  await vi.waitFor(() => expect(marks(next)).toEqual([seenInLoft]))
  next.stop()

  loft.failure = null
  const { tv: last } = await watchingMedia(server, tv.storage, [loft])
  // The den's mark must not return from storage, and the loft's still stands right after the
  // start; it goes within the hour, once the loft has answered.
  await vi.waitFor(() => expect(marks(last)).toEqual([seenInLoft]))
  await last.clock.forward(HOUR_MS)
  await vi.waitFor(() => expect(marks(last)).toEqual([]))
})

// The duration is 100 ms, so a position in milliseconds is also the percentage: 50 of 100 gives a
// progress of 0.5, and 95 counts as watched.
test.each([
  { positionMs: 95, watch: { watched: true } },
  { positionMs: 50, watch: { progress: 0.5 } },
])('a film that stops at $positionMs % is marked, and goes on at the next start', async ({ positionMs, watch }) => {
  const { tv, server } = await watchingMedia()
  const url = titleUrl('plex:den', 'a')
  tv.root.player.play({ name: 'a', kind: 'vod', adult: false, descriptor: { url } })
  await tv.clock.forward(0)
  await tv.services.mediaReports.send({
    connectionId: 'plex:den',
    itemId: 'a',
    state: 'stopped',
    positionMs,
    durationMs: 100,
  })
  // Set before the player stops, so that a reading of the list after the film finds it there.
  server.continuing = [mediaItem('plex:den', 'a')]
  tv.root.player.stop()
  await vi.waitFor(() => expect(tv.store.getState().watchMarks.get(url)).toEqual(watch))
  await vi.waitFor(async () => {
    // Reads the database and not the store, since the next start has only the database. The film
    // is expected in both cases, even when it counts as watched.
    const stored = await cachedMedia(tv.storage.catalogs, { sign: address => address })
    expect(stored?.catalog.continue).toMatchObject([{ name: 'a' }])
  })
})

test('a film that was stopped while its server was off goes on from there', async () => {
  const { tv, server } = await watchingMedia()
  const url = titleUrl('plex:den', 'a')
  const resumesAt = async () => (await tv.root.titles.resolveTitle({ url })).resumeMs
  // Turns the server off just for the report, so the position never reaches it and has to be
  // remembered here. The rejected send is expected and ignored.
  async function stopAt(positionMs: number): Promise<void> {
    server.failure = new MediaServerError('unavailable', 'server-unavailable')
    const progress = { state: 'stopped', positionMs, durationMs: 6_000_000 } as const
    await tv.services.mediaReports.send({ connectionId: 'plex:den', itemId: 'a', ...progress }).catch(() => {})
    server.failure = null
  }
  await tv.root.watchMarks.titles.setWatched(url, true)
  // Half of 6,000,000 ms. The later stop outweighs the mark made just before, so the film resumes
  // there although it was set as watched.
  await stopAt(3_000_000)
  expect(await resumesAt()).toBe(3_000_000)
  // Stopped at the very end, the film starts over: the answer is 0, not the full length.
  await stopAt(6_000_000)
  expect(await resumesAt()).toBe(0)

  // From here on the server knows better.
  await stopAt(3_000_000)
  await tv.root.watchMarks.titles.setWatched(url, true)
  // Undefined differs from the 0 above: no position is given here any more, not even the
  // beginning.
  expect(await resumesAt()).toBeUndefined()
})

test('a server that was signed in anew is read whole, if not at once', async () => {
  const { tv, server } = await watchingMedia()
  // All that a start looks for has come.
  await tv.clock.forward(60_000)
  server.failure = new MediaServerError('unavailable', 'server-unavailable')
  tv.root.media.connected('plex:den')
  await vi.waitFor(() =>
    expect(tv.store.getState()).toMatchObject({ mediaCatalog: { unavailable: [{ name: 'den' }] } }),
  )
  server.failure = null
  // At most 125 s have passed since the start, so it is the retry and not the poll that reaches
  // the server again.
  await tv.clock.forward(60_000)
  await vi.waitFor(() => expect(tv.store.getState()).toMatchObject({ mediaCatalog: { unavailable: [] } }))
  // One request is from the start, the other from after the sign-in. A server that failed stays in
  // the list of those signed in anew; dropped from it, its unchanged library might not be read
  // again.
  expect(tv.media.asked.filter(request => request === 'items plex:den Films')).toHaveLength(2)
})

test('a film that its server refuses has the settings say why', async () => {
  const { tv, server } = await watchingMedia()
  // All that a start looks for has come.
  await tv.clock.forward(60_000)
  server.failure = new MediaServerError('reconnect', 'provider-auth-required')
  tv.root.player.play({ name: 'a', kind: 'vod', adult: false, descriptor: { url: titleUrl('plex:den', 'a') } })
  // The clock stands still from here, so no poll can bring this about; it has to follow from
  // playing the film.
  await vi.waitFor(() =>
    expect(tv.store.getState().mediaCatalog?.unavailable).toEqual([{ name: 'den', kind: 'reconnect' }]),
  )
})

test('whoever adds a server sees its libraries, also after switching media off', async () => {
  const { tv } = await watchingMedia()
  tv.root.viewer.changeMedia({ enabled: false })
  // Empty and not undefined: the browse view stays, only its film categories go.
  expect(films(tv)).toEqual([])
  tv.root.mediaSetup.connected({ id: 'plex:den', provider: 'plex', name: 'den' })
  await vi.waitFor(() => expect(films(tv)).toEqual(['Films 2']))
})

test('once My Channels are on, they get every title with its episodes, also without media servers among films', async () => {
  const server = den()
  server.libraries.push(
    libraryAtHand('Shows', {
      kind: 'series',
      items: [mediaItem('plex:den', 's', 'series')],
      episodes: ['e1', 'e2'].map(id => mediaItem('plex:den', id, 'episode', { seriesId: 's' })),
    }),
  )
  const { tv } = await watchingMedia(server)
  // Titles are held back until the startup is done, so without this the load would leave them
  // unread.
  tv.store.setState({ startupDone: true })
  // Throws until both libraries are complete, so it serves waitFor as well as a plain check. The
  // films have no episode list at all, the one series has two episodes.
  const hasAll = () => {
    const catalog = channelCatalog(tv.store.getState())
    expect(catalog?.libraries.map(({ items, episodes }) => [items.length, episodes?.length])).toEqual([
      [2, undefined],
      [1, 2],
    ])
  }
  await vi.waitFor(hasAll)
  tv.root.viewer.changeMedia({ enabled: false })
  expect(films(tv)).toEqual([])
  // Checked at once, without waiting: media switched off leave the browse view but must stay
  // loaded for the channels.
  hasAll()
})
