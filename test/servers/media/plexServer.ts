// One Plex server of the account.

import type { IncomingMessage, ServerResponse } from 'node:http'
import type { Duplex } from 'node:stream'
import { WebSocketServer } from 'ws'
import { type Mishap, send } from '../listen'
import { sendFilm } from '../streams'
import { byName, type MediaLibrary, type Title } from './library'
import { sendPicture, stillSheet, titlePicture } from './pictures'
import { type Entry, entryOf, extrasOf, LONG_FILM, TYPE_NUMBERS, titleOfPart } from './plexItems'
import { type Asked, type CallRule, callRule, unknownKeys, valuesOf } from './strict'

/**
 * Answers the HTTP calls and the notification socket of one Plex server from a media library.
 * `createPlexServer` matches a request against the table from `callsOf`, checks its token and
 * query keys, and lets the reply read or change the library. A reply refuses by throwing
 * `Refused`, which `answer` turns into an error page. Changes that the library reports go out
 * through `noticesOf` to the open sockets, until `close` ends the subscription.
 */
export type PlexMachine = {
  id: string
  name: string
  library: MediaLibrary
  /** Of those that a television may hold for this server. */
  tokens: Set<string>
  mishap?: Mishap
}

/**
 * `values` holds the decoded parts of the path, in the order of the names in the rule.
 */
type Call = { values: string[]; query: URLSearchParams; request: IncomingMessage; response: ServerResponse }

/**
 * May be thrown anywhere inside a reply. The type limits `status` to the codes that have their
 * words in `WORDS`.
 */
class Refused extends Error {
  constructor(readonly status: 400 | 401 | 404) {
    super(String(status))
  }
}

const WORDS = { 400: 'Bad Request', 401: 'Unauthorized', 404: 'Not Found' }
const PAGING = ['X-Plex-Container-Start', 'X-Plex-Container-Size']
const SORTS = { films: 'Plex Movie', series: 'Plex TV Series', videos: 'Plex Video Files Scanner' }

export function createPlexServer(machine: PlexMachine, asked: Asked[]) {
  const calls = callsOf(machine)
  const notices = noticesOf(machine)
  // The header goes before the query key. The set is read on each call, so a token added or
  // removed counts from the next request on.
  const isKnown = (request: IncomingMessage, query: URLSearchParams) =>
    machine.tokens.has(String(request.headers['x-plex-token'] ?? query.get('X-Plex-Token')))

  return {
    async answer(request: IncomingMessage, response: ServerResponse, path: string, query: URLSearchParams) {
      const { method = 'GET', headers } = request
      // Noted before any check, so refused calls are in the list too, and copied before the token
      // is taken out of the query.
      asked.push({ method, path, query: Object.fromEntries(query), headers, body: undefined })
      try {
        for (const [rule, reply] of calls) {
          const values = valuesOf(rule, method, path)
          if (!values) continue
          const isOpen = path === '/identity'
          // The token is checked only after a rule has matched. A path without a rule therefore
          // gets 400, whatever the token.
          if (!isOpen && !isKnown(request, query)) throw new Refused(401)
          // The rules don't list the token as a key, so it has to go before `unknownKeys` looks,
          // or each call that carries it in the query would be refused.
          query.delete('X-Plex-Token')
          if (unknownKeys(rule, query).length > 0) throw new Refused(400)
          const answer = reply({ values, query, request, response })
          // Pictures, films and marks write their own response. The reply is not awaited, so such
          // a reply must have sent its headers by the time it returns.
          if (response.headersSent) return
          const wantsJson = headers.accept?.includes('application/json')
          // The reply has already run here, so its effects on the library stay even though the
          // caller gets just an empty container.
          if (!wantsJson) return send(response, 'text/xml;charset=utf-8', '<?xml version="1.0"?><MediaContainer/>')
          // The mishap strikes only at the start of a paged list. A call with size 0, which gets
          // the total and no rows, is spared.
          const isPage = query.get('X-Plex-Container-Start') === '0' && query.get('X-Plex-Container-Size') !== '0'
          return send(response, 'application/json', JSON.stringify(answer), isPage ? machine.mishap : undefined)
        }
        throw new Refused(400)
      } catch (error) {
        // Errors of other kinds are left to the caller of `answer`.
        if (!(error instanceof Refused)) throw error
        const words = `${error.status} ${WORDS[error.status]}`
        const page = `<html><head><title>${WORDS[error.status]}</title></head><body><h1>${words}</h1></body></html>`
        response.writeHead(error.status, { 'content-type': 'text/html', 'x-plex-protocol': '1.0' }).end(page)
      }
    },

    upgrade(request: IncomingMessage, socket: Duplex, head: Buffer, path: string, query: URLSearchParams): void {
      const isRight = path === '/:/websockets/notifications' && isKnown(request, query)
      // There is no response object for an upgrade, so the refusal is written to the socket by
      // hand. A wrong path gets the same 401 as a wrong token.
      if (!isRight) return void socket.end('HTTP/1.1 401 Unauthorized\r\nConnection: close\r\n\r\n')
      notices.accept(request, socket, head)
    },

    close: notices.close,
  }
}

function noticesOf({ library }: PlexMachine) {
  // It opens no port of its own; sockets reach it through `accept`.
  const sockets = new WebSocketServer({ noServer: true })
  const tell = (message: Entry) => {
    for (const client of sockets.clients) client.send(JSON.stringify({ NotificationContainer: message }))
  }
  const stop = library.onChange(title => {
    // A title that the library still holds gets five notices, one for each state in this order.
    // One that is gone gets a single notice with 9.
    const states = library.titles.has(title.id) ? [0, 1, 2, 4, 5] : [9]
    // Looks `TYPE_NUMBERS` up backwards: an 'episode' is found under the key "4".
    const kinds = Object.entries(TYPE_NUMBERS).find(([, names]) => names.includes(title.kind))
    for (const state of states) {
      const entry = {
        identifier: 'com.plexapp.plugins.library',
        sectionID: String(title.library),
        itemID: String(title.id),
        type: Number(kinds?.[0]),
        title: title.name,
        state,
      }
      tell({ type: 'timeline', size: 1, TimelineEntry: [entry] })
    }
  })
  return {
    accept(request: IncomingMessage, socket: Duplex, head: Buffer): void {
      // An 'error' event that nobody listens to is thrown by Node, so each client gets a listener
      // before anything is sent. The greeting goes through `tell`, so clients already connected
      // hear it as well.
      sockets.handleUpgrade(request, socket, head, client => {
        client.on('error', () => client.terminate())
        // All sorts of news come on the same socket.
        tell({ type: 'activity', size: 1, ActivityNotification: [{ event: 'started' }] })
      })
    },
    close(): void {
      stop()
      sockets.close()
    },
  }
}

/**
 * Pairs each rule with its reply. A reply either returns the object to send as JSON or writes the
 * response itself.
 */
function callsOf({ id: machineIdentifier, library }: PlexMachine): [CallRule, (call: Call) => unknown][] {
  const container = (content: Entry) => ({ MediaContainer: content })

  // Because it throws 404 for an unknown id, the replies can use the title without checking it.
  function titleAt(id = ''): Title {
    const title = library.titles.get(Number(id))
    if (!title) throw new Refused(404)
    return title
  }

  function sectionAt(id = '') {
    const section = library.libraries.find(one => one.id === Number(id))
    if (!section) throw new Refused(404)
    return section
  }

  /** `folders` have their places before the titles, and a list of their own in the answer. */
  function page(
    titles: Title[],
    query: URLSearchParams,
    { folders = [], ...about }: Entry & { folders?: Entry[] } = {},
  ) {
    const isPaged = query.has('X-Plex-Container-Size')
    const start = Number(query.get('X-Plex-Container-Start'))
    // Without a size there is no end, and the list runs to its last title. A missing start counts
    // as 0.
    const end = isPaged ? start + Number(query.get('X-Plex-Container-Size')) : Number.POSITIVE_INFINITY
    // Turns a row of the combined list into a place among the titles. With one folder, start 0 and
    // size 5 give the folder and titles 0 to 3; start 5 goes on with titles 4 to 8.
    const among = (row: number) => Math.max(0, row - folders.length)
    const Directory = folders.slice(start, end)
    const left = query.get('excludeElements')?.split(',') ?? []
    const Metadata = titles.slice(among(start), among(end)).map(title => {
      const entry = entryOf(library, title)
      // Lists show two genres at most, a single title shows all. The entry is new for each call,
      // so shortening it or deleting from it leaves the library's title as it was.
      if (Array.isArray(entry.Genre)) entry.Genre = entry.Genre.slice(0, 2)
      for (const name of left) delete entry[name]
      return entry
    })
    return container({
      size: Directory.length + Metadata.length,
      ...(isPaged && { offset: start, totalSize: folders.length + titles.length }),
      ...about,
      ...(Directory.length > 0 && { Directory }),
      ...(Metadata.length > 0 && { Metadata }),
    })
  }

  // `updatedAt` stays the same for good; a change in the library shows only in `contentChangedAt`.
  const section = ({ id, name, kind, revision }: MediaLibrary['libraries'][number]): Entry => ({
    key: String(id),
    type: kind === 'series' ? 'show' : 'movie',
    title: name,
    agent: kind === 'videos' ? 'tv.plex.agents.none' : `tv.plex.agents.${kind === 'series' ? 'series' : 'movie'}`,
    scanner: SORTS[kind],
    updatedAt: 1_764_000_000,
    contentChangedAt: revision,
  })

  function heard({ query, request }: Call): Entry {
    if (!request.headers['x-plex-client-identifier']) throw new Refused(400)
    const title = titleAt(query.get('ratingKey') ?? '')
    const positionMs = Number(query.get('time'))
    // A report of buffering changes nothing. In any other state the position decides: of 100,000
    // ms, 89,999 is stored as the place to resume, while 90,000 counts as a play and sets the
    // position back to 0.
    if (query.get('state') !== 'buffering') {
      const isWatched = positionMs >= 0.9 * (title.durationMs ?? 0)
      if (isWatched) library.watch(title.id, { positionMs: 0, plays: library.watchOf(title.id).plays + 1 })
      else library.watch(title.id, { positionMs })
    }
    return container({ size: 0 })
  }

  // Answers with an empty 200 of its own, so `answer` sends no JSON after it. Both the missing
  // identifier and an unknown title are refused before that.
  function mark({ query, response }: Call, watched: boolean): void {
    if (!query.has('identifier')) throw new Refused(400)
    library.mark(titleAt(query.get('key') ?? ''), watched)
    response.writeHead(200).end()
  }

  return [
    [callRule('GET /identity'), () => container({ size: 0, claimed: true, machineIdentifier, version: '1.43.2' })],
    [
      callRule('GET /library/sections'),
      () => {
        // This section does not come from the library; it is in the list only, and counts in its
        // size.
        const songs = { key: '9', type: 'artist', title: 'Music', agent: 'tv.plex.agents.music' }
        const Directory = [...library.libraries.map(section), songs]
        return container({ size: Directory.length, title1: 'Plex Library', Directory })
      },
    ],
    [
      callRule(
        'GET /library/sections/:id/all',
        'sort',
        'type',
        'updatedAt>>',
        'includeFields',
        'excludeElements',
        ...PAGING,
      ),
      ({ values: [id], query }) => {
        const { kind, name } = sectionAt(id)
        // Without a type, a series library lists its series and the others their films and videos.
        // A number that `TYPE_NUMBERS` lacks gives an empty list, not an error.
        const kinds = TYPE_NUMBERS[query.get('type') ?? (kind === 'series' ? 2 : 1)] ?? []
        // The comparison is in whole seconds and leaves out the second itself: after 1000, a title
        // changed at 1,000,999 ms stays out and one at 1,001,000 ms comes in. The default of -1
        // lets any title from 1970 on through.
        const since = Number(query.get('updatedAt>>') ?? -1)
        const titles = library
          .inLibrary(Number(id))
          .filter(title => kinds.includes(title.kind) && Math.floor(title.updatedAt / 1000) > since)
        if (query.get('sort') === 'titleSort:asc') titles.sort(byName)
        return page(titles, query, { librarySectionID: Number(id), librarySectionTitle: name })
      },
    ],
    [
      callRule('GET /library/sections/:id/recentlyAdded', ...PAGING),
      ({ values: [id], query }) => {
        // Series and seasons without a running time of their own drop out here, which leaves what
        // can be played, newest first.
        const files = library.inLibrary(sectionAt(id).id).filter(title => title.durationMs)
        return page(
          files.sort((a, b) => b.addedAt - a.addedAt),
          query,
        )
      },
    ],
    [
      callRule('GET /library/onDeck'),
      () => {
        const begun = library.begun()
        // A series with an episode already begun is not offered a second time with its next one.
        const next = library.next().filter(title => !begun.some(({ series }) => series === title.series))
        const Metadata = [...begun, ...next].map(title => ({
          ...entryOf(library, title),
          librarySectionID: title.library,
        }))
        return container({ size: Metadata.length, mixedParents: true, Metadata })
      },
    ],
    [
      callRule('GET /library/metadata/:id'),
      ({ values: [id] }) => container({ size: 1, Metadata: [entryOf(library, titleAt(id), { whole: true })] }),
    ],
    [
      callRule('GET /library/metadata/:id/children', 'sort', ...PAGING),
      ({ values: [id], query }) => {
        const parent = titleAt(id)
        const children = library.childrenOf(parent.id)
        // The extra folder takes row 0 and counts in the total: a series with three seasons has
        // four rows.
        const folders = parent.kind === 'series' && children.length > 1 ? [{ title: 'All episodes' }] : []
        return page(children, query, { folders, parentTitle: parent.name })
      },
    ],
    [
      callRule('GET /library/metadata/:id/extras'),
      ({ values: [id] }) => {
        const Metadata = extrasOf(titleAt(id))
        return container({ size: Metadata.length, Metadata })
      },
    ],
    [callRule('GET /:/timeline', 'ratingKey', 'key', 'state', 'time', 'duration'), heard],
    [callRule('GET /:/scrobble', 'key', 'identifier'), call => mark(call, true)],
    [callRule('GET /:/unscrobble', 'key', 'identifier'), call => mark(call, false)],
    [
      callRule('GET /library/parts/:part/indexes/sd/:ms'),
      ({ values: [part = '', ms], response }) => {
        // The part's number leads back to the title. A title without stills gets the same 404 as
        // an unknown one.
        if (!titleAt(String(titleOfPart(part))).hasStills) throw new Refused(404)
        sendPicture(response, stillSheet([Number(ms)], 1, { width: 320, height: 180 }))
      },
    ],
    [
      callRule('GET /library/parts/:part/:stamp/:file', 'X-Plex-Client-Identifier', 'X-Plex-Product'),
      ({ values: [part = '', , name], request, response }) => {
        // Called only for its 404; the stamp in the path is not looked at.
        titleAt(String(titleOfPart(part)))
        sendFilm(request, response, name === LONG_FILM ? { name } : {})
      },
    ],
    [
      callRule('GET /photo/:/transcode', 'width', 'height', 'minSize', 'upscale', 'url'),
      ({ query, response }) => {
        // Takes the id from an address such as "/library/metadata/7/thumb/1764000000", the form
        // that `plexItems.ts` writes. Any other address leaves `id` undefined.
        const [, id] = /^\/library\/metadata\/(\d+)\/(?:thumb|art)\/\d+$/.exec(query.get('url') ?? '') ?? []
        const { name, kind } = titleAt(id)
        // For an episode the width that was asked for is not used: height 180 gives 180 * 16 / 9 =
        // 320.
        const height = Number(query.get('height'))
        // The whole picture, so large that it covers what was asked for. An episode's is a still.
        const width = kind === 'episode' ? (height * 16) / 9 : Number(query.get('width'))
        sendPicture(response, titlePicture(name, width, height))
      },
    ],
  ]
}
