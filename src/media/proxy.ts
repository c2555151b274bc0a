// Media servers that the control plane reaches for the television.

import { filledList, isPresent, numberOf, recordOf, recordsOf, textOf, trimmedOf, withoutGaps } from '../platform/read'
import { createDeviceCall, type DeviceCallOptions } from './deviceCall'
import { MediaServerError, type MediaServerErrorKind } from './errors'
import type { ApprovedServer, MediaClient, MediaConnection, MediaItem, MediaItemKind, MediaLibrary } from './records'
import { type Wait, waitByTimer } from './request'

/**
 * Sent as the limit, but not used to find the next page: that offset comes from the answer.
 */
const PAGE_SIZE = 50
const RECENT_SIZE = 20
const POLL_PAUSE_MS = 3000

type Answer = Record<string, unknown>

/**
 * Every request goes through `ask`, which turns failures into MediaServerError. The functions at
 * the end of the module then check each record, and drop those that lack what they need. `wait`
 * can be replaced, so that polling need not take real time.
 */
export function createMediaServerClient(settings: DeviceCallOptions & { wait?: Wait }): MediaClient {
  const { apiUrl, deviceId, wait = waitByTimer } = settings
  const device = createDeviceCall(settings)
  // Artwork paths begin with a slash of their own, so the one at the end of the address has to go.
  const root = apiUrl.replace(/\/$/, '')

  async function ask(path: string, call?: { method: 'POST' | 'DELETE'; body?: object }): Promise<Answer> {
    const { status, body } = await device.call(`/api/media${path}`, call)
    if (status >= 200 && status < 300) {
      // A good status without a readable body is still a failure; otherwise it would pass for an
      // empty list.
      if (body === undefined) throw new MediaServerError('unavailable', 'invalid-response')
      return recordOf(body)
    }
    // The body of a failed answer may be missing or malformed too, and then the code is "unknown".
    const code = textOf(recordOf(body).error) ?? 'unknown'
    throw new MediaServerError(kindOf(status, code), code)
  }

  const post = (path: string, body: object) => ask(path, { method: 'POST', body })

  /** Asks until the answer has the wanted status. */
  async function poll(path: string, wanted: string, signal: AbortSignal | undefined): Promise<Answer> {
    // Has no limit of its own. It ends with the wanted status, with a failed question or with the
    // signal.
    for (;;) {
      const answer = await ask(path)
      if (answer.status === wanted) return answer
      await wait(POLL_PAUSE_MS)
      // Looked at after the pause, so a stop is noticed up to three seconds late, but before
      // another question goes out.
      if (signal?.aborted) throw new MediaServerError('unavailable', 'stopped')
    }
  }

  const itemsOf = (connectionId: string, answer: Answer) =>
    recordsOf(answer.items)
      .map(item => itemOf(connectionId, item, root))
      .filter(isPresent)

  // An offset that is missing or no number becomes null, which ends the paging.
  const pageOf = (connectionId: string, answer: Answer) => ({
    items: itemsOf(connectionId, answer),
    nextOffset: numberOf(answer.nextOffset) ?? null,
  })

  return {
    async connections() {
      // A television that isn't paired simply has no servers; asking would fail instead.
      if ((await deviceId()) === null) return []
      return recordsOf((await ask('/connections')).connections)
        .map(connectionOf)
        .filter(isPresent)
    },

    async libraries(connectionId) {
      const answer = await ask(`${connectionPath(connectionId)}/libraries`)
      return recordsOf(answer.libraries).map(libraryOf).filter(isPresent)
    },

    async items(connectionId, libraryId, offset = 0) {
      const path = `${libraryPath(connectionId, libraryId)}/items?offset=${offset}&limit=${PAGE_SIZE}`
      return pageOf(connectionId, await ask(path))
    },

    // Null sends the caller to the whole list, as this client can't tell single changes.
    changes: async () => null,
    // Nothing is listened to, but callers still get a function to stop with.
    watch: () => () => {},

    async recent(connectionId, libraryId) {
      const path = `${libraryPath(connectionId, libraryId)}/recent?limit=${RECENT_SIZE}`
      return itemsOf(connectionId, await ask(path))
    },

    async children(connectionId, itemId, offset = 0) {
      const path = `${itemPath(connectionId, itemId)}/children?offset=${offset}&limit=${PAGE_SIZE}`
      return pageOf(connectionId, await ask(path))
    },

    episodes: async () => null,

    async playback(connectionId, itemId) {
      const playback = recordOf((await ask(`${itemPath(connectionId, itemId)}/playback`)).playback)
      const url = textOf(playback.url)
      // An answer without an address can't be played, whatever else it holds.
      if (!url) throw new MediaServerError('unplayable', 'invalid-response')
      // Headers whose value isn't text are dropped one by one, and the rest are kept.
      const headers = Object.entries(recordOf(playback.headers)).filter(
        (header): header is [string, string] => typeof header[1] === 'string',
      )
      return { url, headers: Object.fromEntries(headers) }
    },

    async imageHeaders() {
      // Without headers to send, the answer is an empty record and not null.
      return (await device.headers()) ?? {}
    },

    // Addresses stay as they are; what identifies the television travels in `imageHeaders`.
    signArtwork: async () => url => url,
    continueWatching: async () => [],
    report: async () => {},

    async setWatched() {
      // Progress reports are dropped quietly, but this one fails, so the caller can't take the
      // mark for saved.
      throw new MediaServerError('unavailable', 'media-unavailable')
    },

    trailer: async () => null,

    async startPlexLink() {
      const { id, code, expiresAt } = await post('/authorizations/plex', {})
      return { id: textOf(id) ?? '', code: textOf(code) ?? '', expiresAt: numberOf(expiresAt) ?? 0 }
    },

    async waitForApproval(id, signal) {
      const answer = await poll(`/authorizations/${encodeURIComponent(id)}`, 'authorized', signal)
      return { servers: recordsOf(answer.servers).map(approvedOf).filter(isPresent) }
    },

    async complete(id, choice) {
      // The choice is optional, yet the request always has a body, if need be an empty object.
      return connected(await post(`/authorizations/${encodeURIComponent(id)}/complete`, choice ?? {}))
    },

    async startQuickConnect(server) {
      const { id, code } = await post('/authorizations/jellyfin', server)
      return { id: textOf(id) ?? '', code: textOf(code) ?? '' }
    },

    async signIn(login) {
      return connected(await post('/connections', login))
    },

    async disconnect(connectionId) {
      await ask(connectionPath(connectionId), { method: 'DELETE' })
    },

    async startHandoff() {
      const { id, url, expiresAt } = await post('/handoffs', {})
      return { id: textOf(id) ?? '', url: textOf(url) ?? '', expiresAt: numberOf(expiresAt) ?? 0 }
    },

    async waitForHandoff(id, signal) {
      // The answer that says "done" carries the new connection as well, so no further question is
      // needed.
      return connected(await poll(`/handoffs/${encodeURIComponent(id)}`, 'done', signal))
    },

    // Sends nothing. The polling is ended by the signal given to `waitForHandoff`.
    cancelHandoff() {},
  }
}

/**
 * Ids are escaped in all three paths: "a/b" becomes a%2Fb and stays one segment.
 */
const connectionPath = (id: string) => `/connections/${encodeURIComponent(id)}`
const libraryPath = (id: string, libraryId: string) =>
  `${connectionPath(id)}/libraries/${encodeURIComponent(libraryId)}`
const itemPath = (id: string, itemId: string) => `${connectionPath(id)}/items/${encodeURIComponent(itemId)}`

/**
 * The status decides before the code does. With "item-not-playable", 401 still means reconnect and
 * 404 gone, while 500 becomes unplayable.
 */
function kindOf(status: number, code: string): MediaServerErrorKind {
  if (status === 424 || status === 401) return 'reconnect'
  if (status === 404) return 'gone'
  return status === 422 || code === 'item-not-playable' ? 'unplayable' : 'unavailable'
}

/**
 * The last step of `complete`, `signIn` and `waitForHandoff`. In a list a broken connection is
 * dropped, but here it is the whole answer, so it is an error.
 */
function connected(answer: Answer): MediaConnection {
  const connection = connectionOf(recordOf(answer.connection))
  if (!connection) throw new MediaServerError('unavailable', 'invalid-response')
  return connection
}

function connectionOf(stored: Answer): MediaConnection | undefined {
  const id = textOf(stored.id)
  const provider = textOf(stored.provider)
  // Id and provider are required; a missing name falls back to the provider's.
  return id && provider ? { id, provider, name: textOf(stored.name) ?? provider } : undefined
}

function libraryOf({ kind, ...stored }: Answer): MediaLibrary | undefined {
  const id = textOf(stored.id)
  // Libraries of another kind are left out, also the "other" that MediaLibrary allows.
  const isKnown = kind === 'movie' || kind === 'series'
  return id && isKnown ? { id, name: textOf(stored.name) ?? id, kind } : undefined
}

function approvedOf(stored: Answer): ApprovedServer | undefined {
  const id = textOf(stored.id)
  const addresses = Array.isArray(stored.baseUrls) ? stored.baseUrls : []
  const baseUrls = addresses.filter(url => typeof url === 'string')
  // A server without a usable address is kept, with an empty list.
  return id ? { id, name: textOf(stored.name) ?? id, baseUrls } : undefined
}

/**
 * `satisfies` checks the spelling of the kinds, while the wider type lets `includes` take an
 * unchecked value.
 */
const ITEM_KINDS: readonly unknown[] = ['movie', 'series', 'season', 'episode'] satisfies MediaItemKind[]

function itemOf(connectionId: string, stored: Answer, root: string): MediaItem | undefined {
  const id = textOf(stored.id)
  const title = textOf(stored.title)
  // The check of the kind is what makes the cast below hold.
  if (!id || !title || !ITEM_KINDS.includes(stored.kind)) return undefined
  const absolute = (value: unknown) => {
    const url = textOf(value)
    // "/a.jpg" gets the control plane's address in front; a full address stays as it is, and a
    // missing one stays undefined.
    return url?.startsWith('/') ? root + url : url
  }
  const genres = Array.isArray(stored.genres) ? stored.genres.map(textOf).filter(isPresent) : []
  return withoutGaps({
    connectionId,
    id,
    kind: stored.kind as MediaItemKind,
    title,
    year: numberOf(stored.year),
    overview: textOf(stored.overview),
    genres: filledList(genres),
    contentRating: trimmedOf(stored.contentRating),
    runtimeMs: numberOf(stored.runtimeMs),
    seasonNumber: numberOf(stored.seasonNumber),
    episodeNumber: numberOf(stored.episodeNumber),
    seriesTitle: textOf(stored.seriesTitle),
    artworkUrl: absolute(stored.artworkUrl),
    seriesArtworkUrl: absolute(stored.seriesArtworkUrl),
    backdropUrl: absolute(stored.backdropUrl),
  })
}
