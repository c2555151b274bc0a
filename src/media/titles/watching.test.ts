/*
 * These tests run the loaders and the playback rules for media titles against small hand-made
 * clients, without a network. They follow a title from the continue-watching list through
 * resolving its address for playback and turning a position report into a mark, to loading a
 * series and setting marks by hand. The fixtures at the top are shared, while clients with
 * changing behaviour are built inside their own test.
 */
import { expect, test, vi } from 'vitest'
import { MediaServerError } from '../errors'
import type { MediaItem, WatchMarks } from '../records'
import { loadMediaContinue } from './continueWatching'
import { createMediaTitles } from './mediaTitles'
import { resolvePlayback, watchFromReport } from './playback'
import { loadMediaSeries } from './series'

const den = { id: 'plex:a', provider: 'plex', name: 'Den' }
const loft = { id: 'jellyfin:b', provider: 'jellyfin', name: 'Loft' }
const film = (connectionId: string, id: string, libraryId?: string): MediaItem => ({
  connectionId,
  id,
  kind: 'movie',
  title: id,
  ...(libraryId !== undefined && { libraryId }),
})
/**
 * The connection id `plex:a` is percent-encoded in the address, so its colon becomes `%3A`, and
 * the item id follows the slash.
 */
const URL = 'kavri-media://plex%3Aa/1'

test('only chosen libraries go on, but titles of an unknown library stay; a silent server keeps its entries', async () => {
  // Switched on between the two loads, so that the same client first answers for both servers and
  // then fails for one.
  let isSilent = false
  const client = {
    connections: async () => [den, loft],
    async continueWatching(id: string) {
      if (id === den.id) return [film(id, 'Film', 'films'), film(id, 'Cartoon', 'kids')]
      if (isSilent) throw new Error('off')
      return [film(id, 'Unplaced')]
    },
  }
  // Cartoon lies in `kids`, which isn't chosen, and drops out. Unplaced has no library id to
  // compare and stays.
  const chosen = { [den.id]: ['films'], [loft.id]: ['films'] }
  const kept = await loadMediaContinue(client, { chosen })
  expect(kept.map(({ name }) => name)).toEqual(['Film', 'Unplaced'])
  isSilent = true
  // Without `chosen` nothing is filtered, so Cartoon is back. Loft throws this time, and Unplaced
  // can only come from the `kept` list of the first load.
  expect((await loadMediaContinue(client, { kept })).map(({ name }) => name)).toEqual(['Film', 'Cartoon', 'Unplaced'])
})

const stream = { url: 'https://server/film', headers: {} }
/**
 * The id picks the answer: `seen` is watched and has no position, while other ids stopped at 5000
 * ms. Only item 1 has a trailer.
 */
const player = {
  playback: async (_: string, id: string) =>
    id === 'seen' ? { ...stream, watched: true as const } : { ...stream, positionMs: 5000 },
  trailer: async (_: string, id: string) => (id === '1' ? stream : null),
}

// An explicit `resumeMs` of 0 wins over the server's 5000. A trailer gets a key with a scheme of
// its own, which keeps it apart from the film with the same id, and an address that is no media
// title comes back as it was.
test.each([
  { when: 'the server knows where it stopped', descriptor: { url: URL }, is: { ...stream, key: URL, resumeMs: 5000 } },
  { when: 'asked from the start', descriptor: { url: URL, resumeMs: 0 }, is: { ...stream, key: URL, resumeMs: 0 } },
  {
    when: 'it was marked as watched',
    descriptor: { url: 'kavri-media://plex%3Aa/seen' },
    is: { ...stream, key: 'kavri-media://plex%3Aa/seen', resumeMs: 0 },
  },
  {
    when: 'its trailer is asked for',
    descriptor: { url: URL, trailer: true as const },
    is: { ...stream, key: 'kavri-trailer://plex%3Aa/1', resumeMs: 0 },
  },
  { when: 'it is no media title', descriptor: { url: 'http://live' }, is: { url: 'http://live' } },
])('a title plays when $when', async ({ descriptor, is }) => {
  expect(await resolvePlayback(player, descriptor)).toEqual(is)
})

test('a trailer that the server no longer has is a title that is gone', async () => {
  // The player answers null for the trailer of item 2, which has to become an error of kind
  // `gone`.
  const asked = resolvePlayback(player, { url: 'kavri-media://plex%3Aa/2', trailer: true })
  await expect(asked).rejects.toMatchObject({ kind: 'gone', code: 'provider-not-found' })
})

// From 90 percent on a title counts as watched: 89 of 100 gives progress 0.89, 90 gives watched,
// and so does 130, past the end. Without a usable length, 0 or null, there is no share to work out
// and no mark.
test.each([
  [89, 100, { progress: 0.89 }],
  [90, 100, { watched: true }],
  [130, 100, { watched: true }],
  [90, 0, undefined],
  [90, null, undefined],
])('a report at %s of %s says %j', (positionMs, durationMs, watch) => {
  expect(watchFromReport({ connectionId: 'plex:a', itemId: '1', positionMs, durationMs })?.watch).toEqual(watch)
})

test('a series has its seasons in order, page by page, unnumbered ones last', async () => {
  const season = (id: string, seasonNumber?: number): MediaItem => ({
    ...film('plex:a', id),
    kind: 'season',
    ...(seasonNumber !== undefined && { seasonNumber }),
  })
  // The offset is an index into these pages. The empty second page must not end the loading, and
  // the stray film among the seasons must be left out.
  const pages = [[season('extras')], [], [season('two', 2), film('plex:a', 'stray')], [season('specials', 0)]]
  const client = {
    async children(_: string, id: string, offset = 0) {
      // The next offset is the one just asked for. Paging has to stop there with one episode per
      // season, or it would go on for ever.
      if (id !== '1') return { items: [{ ...film('plex:a', `${id} 1`), kind: 'episode' as const }], nextOffset: 0 }
      return { items: pages[offset] ?? [], nextOffset: offset + 1 < pages.length ? offset + 1 : null }
    },
  }
  const { seasons } = await loadMediaSeries(client, URL)
  expect(seasons.map(({ name, number, episodes }) => [name, number, episodes.map(episode => episode.name)])).toEqual([
    ['specials', 0, ['specials 1']],
    ['two', 2, ['two 1']],
    ['extras', undefined, ['extras 1']],
  ])
  // This address has no item id after the connection.
  await expect(loadMediaSeries(client, 'kavri-media://a')).rejects.toMatchObject({ code: 'invalid-id' })
})

test('a mark shows once the server took it, though continue watching fails to load', async () => {
  const setWatched = vi.fn(async () => {})
  const marked: WatchMarks[] = []
  const titles = createMediaTitles({
    client: {
      trailer: async () => Promise.reject(new Error('off')),
      setWatched,
      // Reloading the continue-watching list fails here, yet setting the mark must still succeed.
      connections: async () => Promise.reject(new Error('off')),
      continueWatching: async () => [],
    },
    chosen: async () => ({}),
    onMarks: marks => marked.push(marks),
    onContinue: () => {},
  })
  await titles.setWatched(URL, false, ['kavri-media://plex%3Aa/2'])
  // Unmarking gives an empty mark for the title and for each further address passed along.
  expect(marked).toEqual([
    new Map([
      [URL, {}],
      ['kavri-media://plex%3Aa/2', {}],
    ]),
  ])
  expect(await titles.hasTrailer(URL)).toBe(false)

  // The server refuses this one call, so the error reaches the caller and no second set of marks
  // is told.
  setWatched.mockRejectedValueOnce(new MediaServerError('reconnect', 'provider-auth-required'))
  await expect(titles.setWatched(URL, true)).rejects.toThrow()
  expect(marked).toHaveLength(1)
})
