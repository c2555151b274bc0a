// A stand-in for TheTVDB with a few invented titles.

import { readText, sendJson } from '../../control-plane/web'
import { listen, type StandIn } from './listen'

/**
 * Answers login, search, list and record requests over HTTP from fixed data in memory. A caller
 * posts TVDB_KEY to /login and gets a token, which every other path demands as a bearer. Paths
 * that pass this check are noted in asked, which the caller can read while the server runs.
 * Calling revoke makes the current token worthless, so that the next request is refused until a
 * new login.
 */
export const TVDB_KEY = 'key'

const ARTWORK = 'https://artworks.thetvdb.com'

/**
 * Search looks at type and year alone and ignores the words searched for: movies of 2001 give both
 * Twin Tides, movies without a year all three films.
 */
const HITS = [
  {
    tvdb_id: '11',
    id: 'movie-11',
    name: 'Тихая гавань',
    type: 'movie',
    year: '1995',
    slug: 'quiet-harbor',
    translations: { eng: 'Quiet Harbor', rus: 'Тихая гавань' },
    aliases: ['Still Harbor'],
  },
  // Two films of one name and year: nobody can tell which is meant.
  { tvdb_id: '12', id: 'movie-12', name: 'Twin Tides', type: 'movie', year: '2001' },
  { tvdb_id: '13', id: 'movie-13', name: 'Twin Tides', type: 'movie', year: '2001' },
  { tvdb_id: '21', id: 'series-21', name: 'Snow Street', type: 'series', year: '2010', slug: 'snow-street' },
]

/**
 * The address is built from type, language and score, so two pictures that share all three would
 * share an address. No language gives "15-null-900.jpg".
 */
const picture = (type: number, language: string | null, score: number, width: number, height: number) => ({
  type,
  language,
  score,
  width,
  height,
  image: `${ARTWORK}/${type}-${language}-${score}.jpg`,
})
const tag = { id: 1, tag: 7, tagName: 'Holidays', name: 'Holiday - Christmas', helpText: null }

/**
 * Keys are request paths without the leading slash and "/extended". In the film, the cast is out
 * of its sort order, Ann appears twice, and the type 14 picture with the higher score is wider
 * than it is tall.
 */
const RECORDS: Record<string, object> = {
  'movies/11': {
    id: 11,
    name: 'Тихая гавань',
    year: '1995',
    runtime: 102,
    slug: 'quiet-harbor',
    translations: {
      nameTranslations: [
        { language: 'eng', name: 'Still Harbor', isAlias: true },
        { language: 'eng', name: 'Quiet Harbor' },
      ],
      overviewTranslations: [{ language: 'eng', overview: 'A keeper and a light.' }],
    },
    artworks: [
      picture(15, null, 900, 1920, 1080),
      picture(15, 'eng', 100, 1920, 1080),
      picture(14, 'eng', 50, 680, 1000),
      picture(14, 'eng', 99, 1000, 680),
    ],
    characters: [
      { personName: 'Bo', peopleType: 'Actor', sort: 2, name: 'Sailor', personImgURL: `${ARTWORK}/bo.jpg` },
      { personName: 'Ann', peopleType: 'Actor', sort: 1, name: 'Keeper', image: 'https://elsewhere.example/a.jpg' },
      { personName: 'Ann', peopleType: 'Actor', sort: 3, name: 'Keeper, old' },
      { personName: 'Cy', peopleType: 'Director', sort: 0 },
    ],
    genres: [{ id: 1, name: 'Drama', slug: 'drama' }],
    trailers: [
      { name: 'Clip', url: 'https://youtu.be/aaaaaaaaaaa', language: 'eng' },
      { name: 'Official Trailer', url: 'https://www.youtube.com/watch?v=bbbbbbbbbbb', language: 'eng' },
    ],
    tagOptions: [tag],
  },
  'series/21': {
    id: 21,
    name: 'Snow Street',
    year: '2010',
    averageRuntime: 45,
    slug: 'snow-street',
    overview: 'It snows.',
    tags: [tag],
    seasons: [
      { number: 1, image: `${ARTWORK}/s1.jpg`, type: { id: 1, type: 'official' } },
      { number: 1, image: `${ARTWORK}/dvd.jpg`, type: { id: 2, type: 'dvd' } },
    ],
  },
}

/**
 * Holds film 11 twice, a film without a record, whose lookup answers 404, and an entry with no id
 * at all.
 */
const LIST = [{ movieId: 11 }, { seriesId: 21 }, { movieId: 11 }, { movieId: 404 }, {}]

export type Tvdb = StandIn & {
  /** Every path that was asked with a token. */
  asked: string[]
  /** The tokens given out so far count no more. */
  revoke(): void
}

export async function startTvdb(): Promise<Tvdb> {
  const asked: string[] = []
  let logins = 0
  let valid = ''
  const server = await listen(async (request, response, url) => {
    const send = (data: unknown) => sendJson(response, 200, { status: 'success', data })
    if (url.pathname === '/login') {
      const { apikey } = JSON.parse(await readText(request, 10_000))
      if (apikey !== TVDB_KEY) return sendJson(response, 401, { status: 'failure' })
      logins += 1
      // Each login replaces the token before it. The count goes on after revoke, so token-1 is
      // followed by token-2 and a revoked token never becomes valid again.
      valid = `token-${logins}`
      return send({ token: valid })
    }
    if (valid === '' || request.headers.authorization !== `Bearer ${valid}`) {
      return sendJson(response, 401, { status: 'failure' })
    }
    // Noted after the token check and before the lookup: refused requests and logins are missing
    // here, unknown records are not.
    asked.push(url.pathname)
    if (url.pathname === '/search') {
      const { type, year } = Object.fromEntries(url.searchParams)
      return send(HITS.filter(hit => hit.type === type && (!year || hit.year === year)))
    }
    if (url.pathname.startsWith('/lists/')) return send({ id: 1, entities: LIST })
    // "/movies/11/extended" and "/movies/11" both become "movies/11".
    const record = RECORDS[url.pathname.slice(1).replace('/extended', '')]
    if (record) send(record)
    else sendJson(response, 404, { status: 'failure' })
  })
  return {
    ...server,
    asked,
    revoke() {
      valid = ''
    },
  }
}
