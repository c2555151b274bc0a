// The linked Plex servers and the way to them: who this TV is, which token opens what.

import type { MediaHttp } from '../../platform/ports/mediaHttp'
import { randomId } from '../../platform/randomId'
import { isPresent, recordOf, recordsOf, textOf } from '../../platform/read'
import type { TextPort } from '../../platform/stores/ports'
import { MediaServerError } from '../errors'
import { formQuery, type QueryValues } from '../formQuery'
import { createLogins } from '../logins'
import { createMediaRequests, type MediaCall, type Wait } from '../request'

export const PLEX_PREFIX = 'plex:'
export const PLEX_LINK_PREFIX = 'plex-link:'
export const PRODUCT = 'Kavri'

export type PlexServer = {
  /** The server's machine identifier. */
  id: string
  name: string
  baseUrl: string
  token: string
}

type PlexLogins = { clientId: string; servers: PlexServer[] }

export type PlexAccess = ReturnType<typeof createPlexAccess>

export function createPlexAccess({ store, http, wait }: { store: TextPort; http: MediaHttp; wait: Wait }) {
  const requests = createMediaRequests(http, wait)
  // Lives outside the callback below, so if that runs more than once before an id is stored, each
  // run gives the same id and Plex sees one device.
  let madeId: string | undefined
  const logins = createLogins(store, readLogins, state => {
    if (state.clientId) return state
    // Made only when the stored state has none; readLogins turns a missing id into an empty
    // string, which lands here too.
    madeId ??= randomId('kavri')
    return { ...state, clientId: madeId }
  })

  // Without a token the token header is left out altogether, as when a link is started and no
  // account is known yet.
  async function headers(token?: string): Promise<Record<string, string>> {
    return {
      'X-Plex-Client-Identifier': (await logins.get()).clientId,
      'X-Plex-Product': PRODUCT,
      'X-Plex-Device-Name': 'Kavri TV',
      Accept: 'application/json',
      ...(token && { 'X-Plex-Token': token }),
    }
  }

  // The question mark comes only with a query that has text. Path must begin with a slash, since
  // base addresses are kept without one at the end.
  const address = (server: PlexServer, path: string, query: QueryValues) => {
    const asked = formQuery(query)
    return server.baseUrl + path + (asked && `?${asked}`)
  }

  return {
    requests,
    headers,
    logins,

    // Looks the server up anew at each call, so a connection that was disconnected fails here as
    // gone before any request is sent.
    async server(connectionId: string): Promise<PlexServer> {
      const found = (await logins.get()).servers.find(server => connectionIdOf(server) === connectionId)
      if (!found) throw new MediaServerError('gone', 'not-found')
      return found
    },

    /** Answers the server's container, in which Plex wraps everything. */
    async ask(
      server: PlexServer,
      path: string,
      query: QueryValues = {},
      options: Pick<MediaCall, 'limitMs' | 'again'> = {},
    ) {
      const call = { ...options, headers: await headers(server.token) }
      return recordOf(recordOf(await requests.read(address(server, path, query), call)).MediaContainer)
    },

    async tell(server: PlexServer, path: string, query: QueryValues): Promise<void> {
      await requests.send(address(server, path, query), { headers: await headers(server.token) })
    },
  }
}

/**
 * The connection id is worked out from the machine id and not stored: den-machine becomes
 * plex:den-machine. Linking, lookup and disconnecting must all use this one form.
 */
export const connectionIdOf = (server: { id: string }) => PLEX_PREFIX + server.id

function readLogins(stored: unknown): PlexLogins {
  const { clientId, servers } = recordOf(stored)
  return { clientId: textOf(clientId) ?? '', servers: recordsOf(servers).map(readServer).filter(isPresent) }
}

/**
 * An entry without id, address or token could not be asked anything, so it is dropped alone and
 * the other servers stay. A missing name falls back to the id.
 */
function readServer(stored: Record<string, unknown>): PlexServer | undefined {
  const id = textOf(stored.id)
  const baseUrl = textOf(stored.baseUrl)
  const token = textOf(stored.token)
  return id && baseUrl && token ? { id, name: textOf(stored.name) ?? id, baseUrl, token } : undefined
}
