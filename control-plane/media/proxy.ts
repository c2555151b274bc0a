// Reaches media servers for televisions that can't: the app's own clients, run here, with the household's logins.

import { MediaServerError, type MediaServerErrorKind } from '../../src/media/errors'
import { createJellyfinOnDevice, JELLYFIN_PREFIXES } from '../../src/media/jellyfin/client'
import { createPlexOnDevice } from '../../src/media/plex/client'
import type { ApprovedServer, MediaItem, MediaPage, ServerChoice, ServerLogin } from '../../src/media/records'
import { PLEX_ACCOUNT_URL } from '../../src/platform/build'
import type { TextPort } from '../../src/platform/stores/ports'
import { createSealedFile } from '../sealedFile'
import type { Televisions } from '../televisions'
import { type Call, pathValues, readText, sendJson } from '../web'
import { callingTelevision } from './callingTelevision'
import { createNodeMediaHttp } from './nodeHttp'

/**
 * `answer` leaves paths that don't start with this and a slash to its caller.
 */
const PATH = '/api/media'
/** Televisions take ids without it for servers that they reach by themselves. */
const PREFIX = 'proxy-'
const MAX_BODY_BYTES = 16 * 1024

/**
 * Typed as a full record, so a new error kind doesn't compile until it has a status. The finer
 * `code` travels in the body.
 */
const STATUS: Record<MediaServerErrorKind, number> = { reconnect: 424, gone: 404, unplayable: 422, unavailable: 503 }

/**
 * `values` holds the path's variable parts in the order in which the pattern names them.
 */
type Asked = { values: string[]; query: URLSearchParams; body: Record<string, unknown> }

/**
 * A failure is told apart by the presence of its key, so it counts whatever value was thrown.
 */
type Approval = { status: 'pending' } | { status: 'authorized'; servers: ApprovedServer[] } | { failure: unknown }

/**
 * Both clients are made once and shared by all the household's televisions, which therefore see
 * the same connections. The returned `answer` checks the television, then finds the matching entry
 * in `calls`.
 */
export function createMediaProxy({ dataFolder, televisions }: { dataFolder: string; televisions: Televisions }) {
  const http = createNodeMediaHttp()
  const jellyfin = createJellyfinOnDevice({ store: sealedText(dataFolder, 'media-jellyfin'), http })
  const plex = createPlexOnDevice({
    store: sealedText(dataFolder, 'media-plex'),
    http,
    accountUrl: PLEX_ACCOUNT_URL,
    socket: () => {
      throw new Error('Televisions that ask here are told of no changes.')
    },
  })
  // Kept in memory only: after a restart, a code that was still open is answered as expired.
  const approvals = new Map<string, Approval>()

  // Whatever has no Jellyfin prefix goes to Plex, so a further provider needs its own case here.
  const clientOf = (id: string) => (JELLYFIN_PREFIXES.some(prefix => id.startsWith(prefix)) ? jellyfin : plex)
  // `proxy-abc` becomes `abc`, while `abc` becomes an empty string: an id that wasn't given out
  // here is not passed on as it stands.
  const ownId = (id = '') => (id.startsWith(PREFIX) ? id.slice(PREFIX.length) : '')
  const outside = <Connection extends { id: string }>(connection: Connection) => ({
    ...connection,
    id: PREFIX + connection.id,
  })

  /** A television asks every few seconds; the code is watched here meanwhile. */
  function watchCode(id: string): void {
    // Set before the wait begins, so that a television asking at once hears `pending` and not that
    // the code is gone. Both outcomes are stored, which also keeps a failure from becoming an
    // unhandled rejection.
    approvals.set(id, { status: 'pending' })
    clientOf(id)
      .waitForApproval(id)
      .then(
        ({ servers }) => approvals.set(id, { status: 'authorized', servers }),
        failure => approvals.set(id, { failure }),
      )
  }

  function approvalOf(id: string): Approval {
    const approval = approvals.get(id)
    if (!approval) throw new MediaServerError('gone', 'authorization-expired')
    // The failure stays in the map, so asking again gives the same error.
    if ('failure' in approval) throw approval.failure
    return approval
  }

  // Each line is a method and a path pattern below `PATH`, tried from the top. Connection ids
  // arrive with the prefix and must go through `ownId`; authorization ids are handed out without
  // it and are used as they are.
  const calls: [line: string, answer: (asked: Asked) => Promise<object>][] = [
    [
      'GET /connections',
      async () => {
        // If either client fails, the whole list fails.
        const all = await Promise.all([plex.connections(), jellyfin.connections()])
        return { connections: all.flat().map(outside) }
      },
    ],
    ['POST /connections', async ({ body }) => ({ connection: outside(await jellyfin.signIn(body as ServerLogin)) })],
    [
      'DELETE /connections/:id',
      async ({ values: [id] }) => {
        await clientOf(ownId(id)).disconnect(ownId(id))
        return {}
      },
    ],
    [
      'GET /connections/:id/libraries',
      async ({ values: [id] }) => ({ libraries: await clientOf(ownId(id)).libraries(ownId(id)) }),
    ],
    [
      'GET /connections/:id/libraries/:library/items',
      async ({ values: [id, library = ''], query }) =>
        pageOf(id, await clientOf(ownId(id)).items(ownId(id), library, offsetIn(query))),
    ],
    [
      'GET /connections/:id/libraries/:library/recent',
      async ({ values: [id, library = ''] }) => ({
        items: itemsOf(id, await clientOf(ownId(id)).recent(ownId(id), library)),
      }),
    ],
    [
      'GET /connections/:id/items/:item/children',
      async ({ values: [id, item = ''], query }) =>
        pageOf(id, await clientOf(ownId(id)).children(ownId(id), item, offsetIn(query))),
    ],
    [
      'GET /connections/:id/items/:item/playback',
      async ({ values: [id, item = ''] }) => ({ playback: await clientOf(ownId(id)).playback(ownId(id), item) }),
    ],
    [
      'POST /authorizations/plex',
      async () => {
        const code = await plex.startPlexLink()
        watchCode(code.id)
        return code
      },
    ],
    [
      'POST /authorizations/jellyfin',
      async ({ body }) => {
        const code = await jellyfin.startQuickConnect({ baseUrl: String(body.baseUrl), name: String(body.name) })
        watchCode(code.id)
        return code
      },
    ],
    ['GET /authorizations/:id', async ({ values: [id = ''] }) => approvalOf(id)],
    [
      'POST /authorizations/:id/complete',
      async ({ values: [id = ''], body }) => {
        // Called only for its errors: an unknown or failed code stops here, a pending one goes on
        // to the client.
        approvalOf(id)
        const connection = await clientOf(id).complete(id, body as ServerChoice)
        // Forgotten only after success, so that a failed attempt can be repeated with the same
        // code.
        approvals.delete(id)
        return { connection: outside(connection) }
      },
    ],
  ]

  /** A picture of a connected server, whose credential stays here. */
  async function sendArtwork({ query, response }: Call): Promise<void> {
    const url = query.get('url') ?? ''
    const isPicture = URL.canParse(url) && new URL(url).href === url && PICTURE.test(url)
    const signed = isPicture ? [await plex.signArtwork(), await jellyfin.signArtwork()].map(sign => sign(url)) : []
    // An address that a signer returns unchanged counts as not belonging to a connected server.
    // Only a changed one is fetched, which keeps this from fetching any address a television
    // names.
    const address = signed.find(one => one !== url)
    if (!address) return sendJson(response, 404, { error: 'provider-not-found' })
    const picture = await fetch(address).catch(() => undefined)
    if (!picture?.ok) return sendJson(response, 404, { error: 'provider-not-found' })
    const type = picture.headers.get('content-type') ?? 'application/octet-stream'
    // Televisions may keep a picture for a day (86400 seconds); shared caches may not, as it is
    // meant only for callers with device headers.
    response.writeHead(200, { 'content-type': type, 'cache-control': 'private, max-age=86400' })
    response.end(Buffer.from(await picture.arrayBuffer()))
  }

  /** Answers whether the call was for a media server. */
  return async function answer(call: Call): Promise<boolean> {
    const { method, path, query, request, response } = call
    if (!path.startsWith(`${PATH}/`)) return false
    const television = callingTelevision(call, televisions)
    if (!television) {
      sendJson(response, 401, { error: 'unauthenticated' })
      return true
    }
    // The logins are the household's, and what plays carries a server's token.
    if (television.owner === 'provider') {
      sendJson(response, 403, { error: 'rejected' })
      return true
    }
    // Handled apart from `calls`, whose answers are all sent as JSON.
    if (method === 'GET' && path === ARTWORK) {
      await sendArtwork(call)
      return true
    }
    for (const [line, reply] of calls) {
      const [wanted = '', pattern = ''] = line.split(' ')
      const values = wanted === method ? pathValues(PATH + pattern, path) : undefined
      if (!values) continue
      try {
        sendJson(response, 200, await reply({ values, query, body: bodyOf(await readText(request, MAX_BODY_BYTES)) }))
      } catch (error) {
        // Only errors of the media clients have a status here; others reject the promise and are
        // left to the caller.
        if (!(error instanceof MediaServerError)) throw error
        sendJson(response, STATUS[error.kind], { error: error.code })
      }
      return true
    }
    sendJson(response, 404, { error: 'not-found' })
    return true
  }
}

const ARTWORK = `${PATH}/artwork`
/**
 * Accepts the two forms of picture path, such as `/Items/7/Images/Primary?tag=1`. The question
 * mark is required.
 */
const PICTURE = /\/(?:photo\/:\/transcode|Items\/[^/]+\/Images\/[\w/]+)\?/

/**
 * `offset=50` gives 50; a missing or unreadable offset gives 0, the first page.
 */
const offsetIn = (query: URLSearchParams) => Number(query.get('offset')) || 0

function pageOf(id: string | undefined, { items, nextOffset }: MediaPage) {
  return { items: itemsOf(id, items), nextOffset }
}

/**
 * Takes the id as the television sent it, prefix included, and puts it over the client's own, so
 * that later calls about an item find their way back here.
 */
function itemsOf(connectionId = '', items: MediaItem[]) {
  return items.map(item => ({
    ...item,
    connectionId,
    artworkUrl: artworkOf(item.artworkUrl),
    seriesArtworkUrl: artworkOf(item.seriesArtworkUrl),
    backdropUrl: artworkOf(item.backdropUrl),
  }))
}

/**
 * Takes the credentials out before the address leaves; `sendArtwork` has it signed again.
 * `bare.href` is also the normal form that it insists on.
 */
function artworkOf(url: string | undefined): string | undefined {
  if (!url) return undefined
  const bare = new URL(url)
  for (const key of ['X-Plex-Token', 'api_key', 'ApiKey']) bare.searchParams.delete(key)
  return `${ARTWORK}?url=${encodeURIComponent(bare.href)}`
}

/**
 * Never throws: empty text, broken JSON, `null` and `5` all give an empty object, so calls without
 * a body need no case of their own.
 */
function bodyOf(text: string): Record<string, unknown> {
  try {
    const value: unknown = JSON.parse(text)
    return typeof value === 'object' && value !== null ? (value as Record<string, unknown>) : {}
  } catch {
    return {}
  }
}

function sealedText(folder: string, name: string): TextPort {
  const file = createSealedFile(folder, name)
  return {
    read: async () => {
      const text = file.read()
      // Turns the `undefined` of a file that is absent or unreadable into the `null` used for no
      // text.
      return typeof text === 'string' ? text : null
    },
    write: async text => file.write(text),
  }
}
