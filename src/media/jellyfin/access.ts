// The signed-in Jellyfin and Emby servers and the way to them. Emby grew out of the same program: paths and records are
// alike, headers and some habits are not.

import type { MediaHttp } from '../../platform/ports/mediaHttp'
import { randomId } from '../../platform/randomId'
import { isPresent, recordOf, recordsOf, wordsOf } from '../../platform/read'
import type { TextPort } from '../../platform/stores/ports'
import { MediaServerError } from '../errors'
import { formQuery, type QueryValues } from '../formQuery'
import { createLogins } from '../logins'
import { createMediaRequests, type MediaCall, type Wait } from '../request'

export type JellyfinProvider = 'jellyfin' | 'emby'

export type JellyfinServer = {
  provider: JellyfinProvider
  id: string
  name: string
  baseUrl: string
  userId: string
  token: string
}

type JellyfinLogins = { deviceId: string; servers: JellyfinServer[] }

export type JellyfinAccess = ReturnType<typeof createJellyfinAccess>

export function createJellyfinAccess({ store, http, wait }: { store: TextPort; http: MediaHttp; wait: Wait }) {
  const requests = createMediaRequests(http, wait)
  let madeId: string | undefined
  const logins = createLogins(store, readLogins, state => {
    if (state.deviceId) return state
    madeId ??= randomId('kavri')
    return { deviceId: madeId, servers: state.servers }
  })

  async function headers(provider: JellyfinProvider, token?: string): Promise<Record<string, string>> {
    return { Accept: 'application/json', ...authorization(provider, (await logins.get()).deviceId, token) }
  }

  return {
    requests,
    headers,
    logins,

    async server(connectionId: string): Promise<JellyfinServer> {
      const found = (await logins.get()).servers.find(server => connectionIdOf(server) === connectionId)
      if (!found) throw new MediaServerError('gone', 'not-found')
      return found
    },

    async ask(
      server: JellyfinServer,
      path: string,
      query: QueryValues = {},
      options: Pick<MediaCall, 'limitMs'> = {},
    ): Promise<unknown> {
      const asked = formQuery(query)
      const url = server.baseUrl + path + (asked && `?${asked}`)
      return requests.read(url, { ...options, headers: await headers(server.provider, server.token) })
    },

    async post(server: JellyfinServer, path: string, body: object): Promise<unknown> {
      const call = { method: 'POST' as const, headers: await headers(server.provider, server.token), body }
      return requests.read(server.baseUrl + path, call)
    },

    async tell(server: JellyfinServer, path: string, body?: object, method: 'POST' | 'DELETE' = 'POST'): Promise<void> {
      await requests.send(server.baseUrl + path, {
        method,
        headers: await headers(server.provider, server.token),
        body,
      })
    },
  }
}

export const connectionIdOf = ({ provider, id }: { provider: string; id: string }) => `${provider}:${id}`

/**
 * Opens an address for players and pictures, which send no headers. Jellyfin from 12 on knows only the second key, and
 * earlier versions take both.
 */
export const addressKeys = ({ provider, token }: JellyfinServer): QueryValues =>
  provider === 'jellyfin' ? { api_key: token, ApiKey: token } : { api_key: token }

export const userPath = (server: JellyfinServer) => `/Users/${encodeURIComponent(server.userId)}`

/** Each make refuses the other's form. */
function authorization(provider: JellyfinProvider, deviceId: string, token?: string): Record<string, string> {
  const description = `MediaBrowser Client="Kavri", Device="Kavri TV", DeviceId="${deviceId}", Version="1.0.0"`
  if (provider === 'emby') return { 'X-Emby-Authorization': description, ...(token && { 'X-Emby-Token': token }) }
  return { Authorization: token ? `${description}, Token="${token}"` : description }
}

function readLogins(stored: unknown): JellyfinLogins {
  const { deviceId, servers } = recordOf(stored)
  return { deviceId: wordsOf(deviceId) ?? '', servers: recordsOf(servers).map(readServer).filter(isPresent) }
}

function readServer({ provider, ...stored }: Record<string, unknown>): JellyfinServer | undefined {
  const id = wordsOf(stored.id)
  const baseUrl = wordsOf(stored.baseUrl)
  const userId = wordsOf(stored.userId)
  const token = wordsOf(stored.token)
  const isKnown = provider === 'jellyfin' || provider === 'emby'
  if (!isKnown || !id || !baseUrl || !userId || !token) return undefined
  return { provider, id, name: wordsOf(stored.name) ?? id, baseUrl, userId, token }
}
