/*
 * Checks how names become keys, how an answer is cleaned into metadata, and how long lookups and
 * trailer addresses are used again. No network is needed, because `device` answers requests from a
 * function that each test supplies. The two tests about time hold the clock in a variable and move
 * it by hand, so their steps depend on the order in which they run.
 */
import { expect, test } from 'vitest'
import {
  cachedLookup,
  createHttpTitleMetadata,
  foreignScript,
  metadataFrom,
  type TitleMetadata,
  titleIdentity,
} from './metadata'
import { createHttpTrailerResolver, youtubeTrailerIdOf, youtubeTrailerUrl } from './trailers'

const film = (name: string) => ({ name, kind: 'movie' as const })
const ARTWORK = 'https://artworks.example'

test('names that differ only in what providers add have one key', () => {
  expect(titleIdentity(film('UK: Quiet Harbor (1995) 4K')).key).toBe('movie:quietharbor:1995')
  // The accent is split from its letter and dropped, and a missing year leaves the last part of
  // the key empty.
  expect(titleIdentity({ name: 'Quiet Hárbor S02', kind: 'series' }).key).toBe('series:quietharbor:')
})

test('a name in a script that the viewer’s own name is not in is not shown', () => {
  const answer = { title: 'Тихая гавань' }
  expect(metadataFrom(answer, film('Quiet Harbor 4K'), ARTWORK)?.title).toBe('Quiet Harbor')
  // Nothing is left of this name once its year is taken off, so the answer's title is shown
  // despite its script.
  expect(metadataFrom(answer, film('(1999)'), ARTWORK)?.title).toBe('Тихая гавань')
  // Digits are not letters, so they don't make a text foreign.
  expect([foreignScript('Été'), foreignScript('Über 9000'), foreignScript('東京')]).toEqual([false, false, true])
})

test('damaged parts of an answer are left out one by one', () => {
  const answer = {
    title: ' Harbor ',
    cast: [{ name: ' ' }, null, { name: 'Ann', role: '', imageUrl: `${ARTWORK}/a.jpg` }, { name: 'Bo', imageUrl: 1 }],
    seasons: [{ number: '1' }, { number: 2, posterUrl: 'https://artworks.example.evil/p.jpg' }, { number: 1.5 }],
    posterUrl: 'http://artworks.example/p.jpg',
    genres: ['Drama', 7],
    year: '1999',
    runtimeMinutes: 95,
    trailerId: 'https://youtu.be/abcdefghijk',
    holidays: ['christmas', 'tuesday'],
  }
  // Numbers sent as text are dropped, not converted, so `year` is missing. Season 2 stays but
  // loses its poster: the origin must be followed by a slash, which a longer host name fails. The
  // main poster fails by its http scheme.
  expect(metadataFrom(answer, film('Harbor'), ARTWORK)).toEqual({
    title: 'Harbor',
    cast: [{ name: 'Ann', imageUrl: `${ARTWORK}/a.jpg` }, { name: 'Bo' }],
    seasons: [{ number: 2 }],
    attributionUrl: 'https://thetvdb.com',
    genres: ['Drama'],
    runtimeMinutes: 95,
    trailerId: 'abcdefghijk',
    holidays: ['christmas'],
  })
  expect(metadataFrom({ title: ' ' }, film('Harbor'), ARTWORK)).toBeNull()
})

test('a title is asked for once, a failure again, and an unknown one the next day', async () => {
  let now = 0
  const asked: string[] = []
  const answers: (() => TitleMetadata | null)[] = []
  const { lookup } = cachedLookup(
    async ({ name }) => {
      // Once `answers` is empty, each further request finds nothing, which is an answer that gets
      // kept.
      asked.push(name)
      return answers.shift()?.() ?? null
    },
    () => now,
  )
  answers.push(() => {
    throw new Error('down')
  })
  // Both names have the key `movie:harbor:`, so the second lookup joins the first request and
  // fails with it.
  const both = [lookup(film('UK: Harbor')), lookup(film('Harbor'))]
  expect((await Promise.allSettled(both)).map(({ status }) => status)).toEqual(['rejected', 'rejected'])
  expect(asked).toEqual(['UK: Harbor'])
  await lookup(film('Harbor'))
  // The unknown title was kept at 0 for 86,400,000 ms: one millisecond earlier it still holds, and
  // at exactly that time it is asked for again.
  now = 86_399_999
  await lookup(film('Harbor'))
  expect(asked).toHaveLength(2)
  now = 86_400_000
  await lookup(film('Harbor'))
  expect(asked).toHaveLength(3)
})

const device = (http: (address: string) => { status: number; body?: unknown }) => ({
  baseUrl: 'https://plane/',
  // The base address ends in a slash, yet the address expected below has only one before its path.
  deviceId: async () => 'tv',
  http: async (address: string) => {
    const { status, body } = http(address)
    return { status, json: async () => body }
  },
})

test('the control plane is asked by the name as shown', async () => {
  let asked = ''
  const metadata = createHttpTitleMetadata({
    ...device(address => {
      asked = address
      return { status: 200, body: { metadata: null } }
    }),
    artworkOrigin: ARTWORK,
  })
  expect(await metadata.lookup({ name: 'UK: Tom & Co', kind: 'series', year: 2001 })).toBeNull()
  expect(asked).toBe('https://plane/api/title-metadata?name=UK%3A%20Tom%20%26%20Co&kind=series&year=2001')
})

test('a trailer’s address is used again until it is about to run out', async () => {
  let now = 0
  let asks = 0
  const trailers = createHttpTrailerResolver({
    ...device(() => {
      // The count goes into the address, so a repeated address proves that no second request was
      // made.
      asks += 1
      return { status: 200, body: { url: `https://video/${asks}` } }
    }),
    now: () => now,
  })
  const play = async () => (await trailers.resolve('abcdefghijk')).url
  expect([await play(), await play()]).toEqual(['https://video/1', 'https://video/1'])
  now = 540_000
  expect(await play()).toBe('https://video/2')
})

test.each([
  { answer: { status: 502 }, message: 'Trailer lookup failed (502)' },
  { answer: { status: 200, body: { url: 'file:///etc' } }, message: 'Trailer response missing playable URL' },
])('a trailer that can’t play says so: $message', async ({ answer, message }) => {
  await expect(createHttpTrailerResolver(device(() => answer)).resolve('abcdefghijk')).rejects.toThrow(message)
})

test('a trailer’s own address leads back to its id', () => {
  expect(youtubeTrailerIdOf(youtubeTrailerUrl('https://www.youtube.com/watch?v=abcdefghijk'))).toBe('abcdefghijk')
  // The short form is refused here, though metadata accepts it as a `trailerId`: only the
  // resolver's own form leads back.
  expect(youtubeTrailerIdOf('https://youtu.be/abcdefghijk')).toBeNull()
  expect(() => youtubeTrailerUrl('nothing')).toThrow('Invalid YouTube trailer id')
})
