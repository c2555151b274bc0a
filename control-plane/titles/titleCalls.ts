// What televisions ask about films and series: outside facts, the season's titles, and where a trailer plays.

import { identityName } from '../../src/catalog/identity'
import type { SeasonalTitle } from '../../src/catalog/seasons'
import { createFixtureTitleMetadata, type TitleMetadataLookup } from '../../src/media/metadata'
import type { SeasonalTitles } from '../../src/media/seasonalTitles'
import { callingTelevision } from '../media/callingTelevision'
import type { Televisions } from '../televisions'
import { type Call, sendJson } from '../web'
import { BROKEN_TRAILER, ENDLESS_TRAILER, knownTitles } from './knownTitles'
import { createTvdbSeasonalTitles } from './seasonalLists'
import { createSeasonalTitlesRoute } from './seasonalRoute'
import type { TvdbOptions } from './tvdbCalls'
import { createTvdbMetadata } from './tvdbMetadata'

const TRAILER_LIFE_MS = 600_000

type Ports = {
  televisions: Televisions
  now(): number
  /** Known once the server listens. */
  address(): string
  /** Asks the real service. Without it, what is known here has to do. */
  tvdb?: TvdbOptions | undefined
}

export function createTitleCalls({ televisions, now, address, tvdb }: Ports) {
  // address is handed on uncalled, because it has no answer yet when this runs.
  const metadata = tvdb ? createTvdbMetadata(tvdb) : knownHere(address)
  const answerSeason = createSeasonalTitlesRoute({
    lookup: tvdb ? createTvdbSeasonalTitles(tvdb) : seasonHere(address),
    // televisions.bootstrap throws for an unknown device. Being async turns that into a rejection,
    // which the route catches and answers with 403.
    bootstrap: async (id, secret) => televisions.bootstrap(id, secret ?? undefined),
    now,
  })

  /** Answers whether the call was about titles. */
  return async (call: Call): Promise<boolean> => {
    const { method, path, query, request, response } = call
    if (method !== 'GET') return false
    // Stands before the check of the television, since the route makes its own from the headers.
    if (path === '/api/seasonal-titles') {
      const answer = await answerSeason({
        url: request.url ?? '',
        headers: new Headers(request.headers as HeadersInit),
      })
      // The route speaks in web Responses, so status, headers and body are copied onto Node's
      // response.
      response.writeHead(answer.status, Object.fromEntries(answer.headers)).end(await answer.text())
      return true
    }
    const answer = path === '/api/title-metadata' ? metadataFor : path === '/api/trailer' ? trailerFor : null
    // Paths of others are passed on before the television is checked, so they aren't refused here.
    if (!answer) return false
    if (!callingTelevision(call, televisions)) {
      sendJson(response, 403, { error: 'inactive-device' })
      return true
    }
    const found = await answer(query)
    // For "never" the response is left open without a word, yet the call counts as handled.
    if (found !== 'never') sendJson(response, found.status, found.body)
    return true
  }

  async function metadataFor(query: URLSearchParams): Promise<Answer> {
    const name = query.get('name')?.trim() ?? ''
    const kind = query.get('kind')
    // A missing year becomes 0 and an unreadable one NaN. Both are falsy, so the lookup is then
    // asked without a year.
    const year = Number(query.get('year'))
    if (name === '' || (kind !== 'movie' && kind !== 'series')) return { status: 400, body: { error: 'invalid-title' } }
    try {
      // A title that isn't found is still a 200, with null as its metadata; 502 is for a lookup
      // that throws.
      return { status: 200, body: { metadata: await metadata.lookup({ name, kind, ...(year && { year }) }) } }
    } catch {
      return { status: 502, body: { error: 'unavailable' } }
    }
  }

  function trailerFor(query: URLSearchParams): Answer {
    const id = query.get('v') ?? ''
    // Both special ids have eleven allowed characters, so they pass this test and reach their own
    // cases.
    if (!/^[A-Za-z0-9_-]{11}$/.test(id)) return { status: 400, body: { error: 'invalid-trailer' } }
    if (id === BROKEN_TRAILER) return { status: 502, body: { error: 'unavailable' } }
    if (id === ENDLESS_TRAILER) return 'never'
    // Every id plays the same sample. What follows the # isn't sent to the server and only makes
    // the addresses differ.
    const url = `${address()}/demo/sample.mp4#trailer/${id}`
    return { status: 200, body: { url, expiresAt: now() + TRAILER_LIFE_MS, cached: true } }
  }
}

type Answer = { status: number; body: object } | 'never'

function knownHere(address: () => string): TitleMetadataLookup {
  return {
    lookup(query) {
      const { name } = identityName(query)
      // Built anew for each question, as the pictures need the address of the listening server.
      return createFixtureTitleMetadata(knownTitles(address())).lookup({ ...query, name })
    },
  }
}

function seasonHere(address: () => string): SeasonalTitles {
  return {
    async titles(season) {
      const titles = Object.entries(knownTitles(address()))
      // Only entries that name the season count, so christmas gives "Winter Station", while "The
      // Golden Christmas" is left out for want of holidays. Each is given as a film.
      return titles.flatMap(([name, { holidays }]): SeasonalTitle[] =>
        holidays.includes(season) ? [{ name, kind: 'movie' }] : [],
      )
    },
  }
}
