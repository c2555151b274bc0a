// Jellyfin and Emby, which answer the same paths and refuse different things.

import type { IncomingMessage, ServerResponse } from 'node:http'
import type {
  AuthenticationResult,
  BaseItemDto,
  BaseItemDtoQueryResult,
  PlaybackInfoResponse,
  QuickConnectResult,
} from '@jellyfin/sdk/lib/generated-client/models'
import { listen, type StandIn, send } from '../listen'
import { sendFilm } from '../streams'
import { sendCodePage } from './codePage'
import { diskOf, keepDisk } from './disk'
import { byName, createMediaLibrary, type MediaLibrary, type Title } from './library'
import { hex, itemId, itemOf, type Make, numberOf, STILL, serverId, sourceOf, userDataOf } from './mediaBrowserItems'
import { sendPicture, stillSheet, titlePicture } from './pictures'
import { type Asked, bodyOf, type CallRule, callRule, unknownKeys, valuesOf } from './strict'

export const MEDIA_LOGIN = { username: 'Zoë', password: 'lantern & key' }

const CODE_LIFETIME_MS = 600_000
const SHORT_FILM_MS = 5 * 60_000

type Habits = {
  films?: number
  /** Before version 10.9 a Quick Connect began with a GET. */
  older?: true
  /** Quick Connect is switched off. */
  closed?: true
  /** What stands at the address is no media server. */
  page?: string
  /** The connection breaks in the middle of a page of titles. */
  cutOff?: true
}

/**
 * The name is both the first part of the address and part of the disk's key, so each scenario has
 * a library of its own.
 */
export const MEDIA_SCENARIOS = {
  household: {},
  huge: { films: 20_000 },
  older: { older: true },
  'no-quick-connect': { closed: true },
  router: { page: '<!doctype html><title>Router</title><h1>Sign in to your router</h1>' },
  'cut-off': { cutOff: true },
} satisfies Record<string, Habits>

export type MediaScenario = keyof typeof MEDIA_SCENARIOS

/**
 * Everything that outlives a restart at the same port, sign-ins and pending codes included.
 */
type Disk = {
  library: MediaLibrary
  tokens: Set<string>
  signIns: number
  /**
   * The key is the code a person types; the secret is what the television asks with.
   */
  codes: Map<string, { secret: string; isApproved: boolean; until: number }>
}

export type MediaBrowserStandIn = StandIn & {
  library: MediaLibrary
  asked: Asked[]
  /** Ends every television's sign-in, as the owner can. */
  revoke(): void
}

export type MediaServerOptions = { scenario?: MediaScenario; port?: number; now?: () => number }

type Call = {
  /** What the path's names stand for. */
  values: string[]
  query: URLSearchParams
  body: Record<string, unknown>
  request: IncomingMessage
  response: ServerResponse
}

/** Answers JSON, or nothing when it has answered by itself. */
type Reply = (call: Call) => unknown

/**
 * Thrown from anywhere in a reply to end the call with this status and plain text. Any other error
 * passes through the handler.
 */
class Refused extends Error {
  constructor(
    readonly status: number,
    readonly text = '',
  ) {
    super(text)
  }
}

export async function startMediaBrowser(
  make: Make,
  { scenario = 'household', port, now = Date.now }: MediaServerOptions = {},
): Promise<MediaBrowserStandIn> {
  // The wider type lets habits be read that this scenario doesn't mention.
  const habits: Habits = MEDIA_SCENARIOS[scenario]
  // Without a port this is a new disk each time; with one, it is what an earlier start of the same
  // make and scenario left there.
  const disk = diskOf<Disk>(`${make}/${scenario}`, port, () => ({
    library: createMediaLibrary({ now, films: habits.films }),
    tokens: new Set(),
    signIns: 0,
    codes: new Map(),
  }))
  // Not part of the disk: the record of calls begins empty with each start.
  const asked: Asked[] = []
  const calls = callsOf(make, disk, habits, now)

  const server = await listen(async (request, response, url) => {
    const { method = 'GET' } = request
    const path = url.pathname.slice(`/${scenario}`.length)
    // The slash after the name matters: without it, a longer name that merely begins with this
    // scenario's would pass.
    if (!url.pathname.startsWith(`/${scenario}/`)) return void response.writeHead(404).end()
    // This scenario gives the same page for every path and records no calls.
    if (habits.page) return send(response, 'text/html', habits.page)
    // This has to come before bodyOf, because the page reads the posted form from the request by
    // itself and a request's body can be read only once.
    if (path === '/web/quickconnect' && make === 'jellyfin') return answerCodePage(request, response, disk)
    const body = await bodyOf(request)
    // Recorded before anything is checked, so refused and unknown calls are in the list as well.
    asked.push({ method, path, query: Object.fromEntries(url.searchParams), headers: request.headers, body })
    // The first rule that fits decides, so the order of the table counts: "Items/Latest" and
    // "Items/Resume" stand before "Items/:id".
    for (const [rule, access, reply] of calls) {
      const values = valuesOf(rule, method, path)
      if (!values) continue
      try {
        // A query key that the rule doesn't name is refused with 400 even before the token is
        // looked at, so a misspelt key can't go unnoticed.
        const unknown = unknownKeys(rule, url.searchParams)
        if (unknown.length > 0) throw new Refused(400, `Unknown: ${unknown.join(', ')}`)
        checkAccess(make, disk, access, request, url.searchParams)
        const answer = reply({
          values,
          query: url.searchParams,
          body: (body ?? {}) as Record<string, unknown>,
          request,
          response,
        })
        // Pictures and films write to the response themselves; anything sent after them would fail
        // on headers already out.
        if (response.headersSent) return
        // Replies without a value, such as a progress report or a sign-out, end here with 204.
        if (answer === undefined) return void response.writeHead(204).end()
        // Only an answer to StartIndex=0 breaks off. Later pages, and calls without that key,
        // arrive whole.
        const isTitles = habits.cutOff && url.searchParams.get('StartIndex') === '0'
        return send(
          response,
          'application/json; charset=utf-8',
          JSON.stringify(answer),
          isTitles ? 'cut-off' : undefined,
        )
      } catch (error) {
        if (!(error instanceof Refused)) throw error
        return void response.writeHead(error.status, { 'content-type': 'text/plain' }).end(error.text)
      }
    }
    response.writeHead(400, { 'content-type': 'text/plain' }).end(`No such call: ${method} ${path}`)
  }, port)
  // Kept only now, because the real port is known once the server listens. Starting again with
  // that port finds this same disk.
  keepDisk(`${make}/${scenario}`, Number(new URL(server.address).port), disk)

  // The address has to follow the spread to replace the bare one with that of the scenario.
  return {
    ...server,
    address: `${server.address}/${scenario}`,
    library: disk.library,
    asked,
    // Empties the set that the handler looks into, so the very next call with an old token gets
    // 401. The library and pending codes stay.
    revoke: () => disk.tokens.clear(),
  }
}

/** "open" needs a description of the television only, "file" nothing at Jellyfin. */
type Access = 'open' | 'token' | 'file'

/**
 * Refuses by throwing and returns nothing when the call may go on. Headers meant for the other
 * make are checked first, whatever the access.
 */
function checkAccess(make: Make, disk: Disk, access: Access, request: IncomingMessage, query: URLSearchParams): void {
  const { headers } = request
  const own = headers[make === 'emby' ? 'x-emby-authorization' : 'authorization']
  // At Emby an Authorization header alone is enough for a refusal, at Jellyfin either of the
  // X-Emby ones, even beside a valid token.
  const foreign = make === 'emby' ? headers.authorization : (headers['x-emby-authorization'] ?? headers['x-emby-token'])
  if (foreign) throw new Refused(401)
  if (access === 'open') {
    // The equals sign and quote keep "Device" from being found in "DeviceId". A missing header
    // becomes the text "undefined", which holds none of the four, and so gives 400.
    const isWhole = ['Client', 'Device', 'DeviceId', 'Version'].every(part => String(own).includes(`${part}="`))
    if (!isWhole) throw new Refused(400)
    return
  }
  // A Jellyfin file needs no token, but the check for foreign headers above has already been
  // applied to it.
  if (access === 'file' && make === 'jellyfin') return
  // The header goes before the query. A header holding Token="beef01" yields beef01; with neither
  // present, the text "null" is looked up and not found.
  const token =
    make === 'emby'
      ? (headers['x-emby-token'] ?? query.get('api_key'))
      : (/Token="(\w+)"/.exec(String(own))?.[1] ?? query.get('ApiKey'))
  if (!disk.tokens.has(String(token))) {
    throw new Refused(401, make === 'emby' ? 'Access token is invalid or expired.' : '')
  }
}

/**
 * A GET shows the empty form, a POST looks the typed code up and shows the form again with the
 * outcome.
 */
async function answerCodePage(request: IncomingMessage, response: ServerResponse, { codes }: Disk): Promise<void> {
  if (request.method !== 'POST') return sendCodePage(response, 'Quick Connect')
  const chunks: Buffer[] = []
  for await (const chunk of request) chunks.push(chunk)
  const typed = new URLSearchParams(Buffer.concat(chunks).toString()).get('code') ?? ''
  const found = codes.get(typed)
  // This changes the entry in the map itself, so the television learns of it the next time it asks
  // with its secret.
  if (found) found.isApproved = true
  sendCodePage(response, 'Quick Connect', found ? 'Connected.' : 'Unknown code.')
}

/**
 * The query keys that the list calls share. They are spread into the rules below, and a key left
 * out there makes the call fail with 400.
 */
const LIST = ['ParentId', 'Limit', 'Fields']
const PAGING = ['SortBy', 'SortOrder', 'StartIndex', 'EnableTotalRecordCount']

/**
 * Builds the table that the handler walks through: which call, what it takes to be let in, and how
 * it is answered. The replies share the disk, so a sign-in in one of them opens the others.
 */
function callsOf(make: Make, disk: Disk, habits: Habits, now: () => number): [CallRule, Access, Reply][] {
  const { library, codes } = disk
  const userId = hex(0x0a11ce)
  // Jellyfin's rules accept both names, but checkAccess reads a Jellyfin token from "ApiKey"
  // alone.
  const keys = make === 'emby' ? ['api_key'] : ['api_key', 'ApiKey']

  const item = (title: Title, fields: string | null) => itemOf(make, library, title, fields)
  const items = (titles: Title[], query: URLSearchParams) => titles.map(title => item(title, query.get('Fields')))

  /** A large library is looked through for each of its pages. */
  const typeNames = new Map<Title['kind'], string>()
  // Builds a full item only for the first title of each kind and remembers its type. This holds as
  // long as the type depends on nothing but the kind.
  function typeOf(title: Title): string {
    const type = typeNames.get(title.kind) ?? item(title, null).Type ?? ''
    typeNames.set(title.kind, type)
    return type
  }

  // Turns an id from a path or query into its title. An id that stands for no title ends the call
  // with 404, so callers needn't check.
  function titleAt(id = ''): Title {
    const title = library.titles.get(numberOf(make, id))
    if (!title) throw new Refused(404)
    return title
  }

  function signedIn(): AuthenticationResult {
    // Emby gives the same token again; Jellyfin takes the old one back.
    if (make === 'jellyfin') {
      // A new sign-in at Jellyfin ends all earlier ones. The counter lies on the disk, so tokens
      // don't repeat after a restart either.
      disk.tokens.clear()
      disk.signIns += 1
    }
    // Jellyfin's first number is 0xbeef01, then 0xbeef02. Emby never counts up and stays at
    // 0xceef00, so signing in after a revoke makes the old token valid again.
    const token = hex(0xbeef00 + disk.signIns + (make === 'emby' ? 0x100000 : 0))
    disk.tokens.add(token)
    const ServerId = serverId(make)
    return { User: { Name: MEDIA_LOGIN.username, ServerId, Id: userId }, AccessToken: token, ServerId }
  }

  function wanted(query: URLSearchParams): Title[] {
    const parent = query.get('ParentId') ?? ''
    const types = query.get('IncludeItemTypes')?.split(',')
    // Without Recursive the parent is a series or season, and its direct children come back in
    // their own order, unfiltered. With it, the parent is a library.
    if (query.get('Recursive') !== 'true') return library.childrenOf(titleAt(parent).id)
    // A missing or unreadable date parses to NaN and becomes 0, which lets every title through.
    const savedSince = Date.parse(query.get('MinDateLastSaved') ?? '') || 0
    const inside = library
      .inLibrary(libraryAt(parent))
      .filter(title => types?.includes(typeOf(title)) && title.updatedAt >= savedSince)
      .sort(byName)
    const playedAt = ({ id }: Title) => library.watchOf(id).playedAt
    // The sort is stable, so titles with the same date, such as all those never played, keep their
    // order by name.
    return query.get('SortBy') === 'DatePlayed' ? inside.sort((a, b) => playedAt(b) - playedAt(a)) : inside
  }

  // Libraries take the numbers from 101 on and titles those from 401, so the two can't be confused
  // in an id.
  const libraryAt = (id: string) => numberOf(make, id) - 100

  // Narrows to the parent library if one is named. Limit is needed here: without it Number(null)
  // is 0 and the list is empty.
  const inParent = (titles: Title[], query: URLSearchParams) => {
    const parent = query.get('ParentId')
    return titles.filter(title => !parent || title.library === libraryAt(parent)).slice(0, Number(query.get('Limit')))
  }

  function latest(query: URLSearchParams): BaseItemDto[] {
    const found = new Map<number, Title[]>()
    // Only titles with a length are files; series and seasons drop out here and return below as
    // the heads of groups.
    const files = library.inLibrary(libraryAt(query.get('ParentId') ?? '')).filter(title => title.durationMs)
    for (const title of files.sort((a, b) => b.addedAt - a.addedAt)) {
      if (library.isWatched(title)) continue
      // Episodes gather under their series, anything else stands alone. The Map keeps the order of
      // first arrival, so groups are sorted by their newest file.
      const group = title.series ?? title.id
      found.set(group, [...(found.get(group) ?? []), title])
    }
    const rows = [...found].map(([group, titles]) => {
      const [first] = titles
      // Two unwatched episodes of "Small Planets" become one row for the series with a ChildCount
      // of 2. With only one left, the row is that episode itself.
      const whole = titles.length > 1 ? library.titles.get(group) : first
      if (!whole) throw new Error('A group without a title.')
      const ChildCount = titles.length
      return { ...item(whole, query.get('Fields')), ...(ChildCount > 1 && { ChildCount }) }
    })
    return rows.slice(0, Number(query.get('Limit')))
  }

  // Takes progress and stop reports alike and decides whether a title is begun, watched or hardly
  // touched.
  function heard({ body }: Call): void {
    const title = titleAt(String(body.ItemId))
    // A tick is 100 nanoseconds, so 10,000 of them make a millisecond.
    const positionMs = Number(body.PositionTicks) / 10_000
    const durationMs = title.durationMs ?? 0
    const share = positionMs / durationMs
    // For a film of 360,000 ms, a position of 330,000 is a share of 0.92 and counts as watched,
    // while 108,000 is 0.3 and is kept. Under 18,000, or five percent, the position falls back to
    // 0. Below five minutes in length, those five percent are already enough for watched.
    const isWatched = share > 0.9 || (durationMs < SHORT_FILM_MS && share >= 0.05)
    if (isWatched) library.watch(title.id, { positionMs: 0, plays: library.watchOf(title.id).plays + 1 })
    else library.watch(title.id, { positionMs: share < 0.05 ? 0 : positionMs })
  }

  // Answers with the state after the change. For a series or season it reaches all episodes.
  function mark({ values: [, id] }: Call, watched: boolean) {
    const title = titleAt(id)
    library.mark(title, watched)
    return userDataOf(make, library, title, 'all')
  }

  // For lists that are sent in one piece, where the total is simply their length.
  const whole = (Items: BaseItemDto[]): BaseItemDtoQueryResult => ({ Items, TotalRecordCount: Items.length })

  // The television begins and gets a code and a secret, asks with the secret until a person has
  // typed the code on the page, and then trades the secret for a token.
  const quickConnect: [CallRule, Access, Reply][] = [
    [
      callRule(`${habits.older ? 'GET' : 'POST'} /QuickConnect/Initiate`),
      'open',
      (): QuickConnectResult => {
        if (habits.closed) throw new Refused(401, '"Quick connect is disabled"')
        // Entries are never taken out of the map, so its size gives each request a new code:
        // 482913, then 482914.
        const Code = String(482_913 + codes.size)
        const Secret = hex(codes.size + 1).repeat(2)
        codes.set(Code, { secret: Secret, isApproved: false, until: now() + CODE_LIFETIME_MS })
        return { Authenticated: false, Secret, Code }
      },
    ],
    [
      callRule('GET /QuickConnect/Connect', 'secret'),
      'open',
      ({ query }): QuickConnectResult => {
        // An expired secret is answered like an unknown one, with 404. While it waits for
        // approval, the answer is a 200 with Authenticated false.
        const found = [...codes].find(([, { secret, until }]) => secret === query.get('secret') && now() < until)
        if (!found) throw new Refused(404)
        return { Authenticated: found[1].isApproved, Secret: found[1].secret, Code: found[0] }
      },
    ],
    [
      callRule('POST /Users/AuthenticateWithQuickConnect'),
      'open',
      ({ body }) => {
        // A secret that is known but not yet approved gets the same 404 as a wrong one.
        if (![...codes.values()].some(({ secret, isApproved }) => isApproved && secret === body.Secret))
          throw new Refused(404)
        return signedIn()
      },
    ],
    [
      callRule(`${habits.older ? 'POST' : 'GET'} /QuickConnect/Initiate`),
      'open',
      () => {
        // The method that this version doesn't use is told apart from an unknown path, which would
        // get 400.
        throw new Refused(405)
      },
    ],
  ]

  return [
    ...(make === 'jellyfin' ? quickConnect : []),
    [
      callRule('POST /Users/AuthenticateByName'),
      'open',
      ({ body }) => {
        // Both name and password have to match exactly, upper and lower case included.
        const isRight = body.Username === MEDIA_LOGIN.username && body.Pw === MEDIA_LOGIN.password
        if (!isRight) throw new Refused(401, 'Invalid username or password entered.')
        return signedIn()
      },
    ],
    [callRule('POST /Sessions/Logout'), 'token', () => disk.tokens.clear()],
    [
      callRule('GET /Users/:user/Views'),
      'token',
      () => {
        const sorts = { films: 'movies', series: 'tvshows', videos: 'homevideos' } as const
        const views = library.libraries.map(
          ({ id, name, kind }): BaseItemDto => ({
            Name: name,
            ServerId: serverId(make),
            Id: itemId(make, 100 + id),
            Type: 'CollectionFolder',
            CollectionType: sorts[kind],
            IsFolder: true,
          }),
        )
        // A music view that no library stands behind, so that callers meet a kind they have to
        // pass over.
        return whole([
          ...views,
          { Name: 'Songs', Id: itemId(make, 199), Type: 'CollectionFolder', CollectionType: 'music' },
        ])
      },
    ],
    [
      callRule(
        'GET /Users/:user/Items',
        ...LIST,
        ...PAGING,
        'Recursive',
        'IncludeItemTypes',
        'EnableImages',
        'EnableUserData',
        'MinDateLastSaved',
        'CollapseBoxSetItems',
      ),
      'token',
      ({ query }): BaseItemDtoQueryResult => {
        const titles = wanted(query)
        const start = Number(query.get('StartIndex'))
        // Only the titles of the asked page are turned into items; the total below still counts
        // all that matched.
        const rows = items(titles.slice(start, start + Number(query.get('Limit'))), query)
        if (query.get('EnableImages') === 'false') for (const row of rows) delete row.ImageTags
        if (query.get('EnableUserData') === 'false') for (const row of rows) delete row.UserData
        return { Items: rows, TotalRecordCount: titles.length, ...(make === 'jellyfin' && { StartIndex: start }) }
      },
    ],
    [callRule('GET /Users/:user/Items/Latest', ...LIST, 'GroupItems'), 'token', ({ query }) => latest(query)],
    [
      callRule('GET /Users/:user/Items/Resume', ...LIST, 'MediaTypes'),
      'token',
      ({ query }) => whole(items(inParent(library.begun(), query), query)),
    ],
    [
      callRule('GET /Shows/NextUp', ...LIST, 'UserId', ...(make === 'emby' ? ['LegacyNextUp'] : [])),
      'token',
      ({ query }) => {
        // Emby gives an empty list, not an error, unless LegacyNextUp=true is asked for.
        const isAnswered = make === 'jellyfin' || query.get('LegacyNextUp') === 'true'
        return whole(isAnswered ? items(inParent(library.next(), query), query) : [])
      },
    ],
    [callRule('GET /Users/:user/Items/:id', 'Fields'), 'token', ({ values: [, id] }) => item(titleAt(id), 'all')],
    [
      callRule('GET /Users/:user/Items/:id/LocalTrailers'),
      'token',
      ({ values: [, id] }): BaseItemDto[] => {
        const title = titleAt(id)
        // The trailer is the film's own item with another name and type, so it carries the film's
        // id.
        return title.hasTrailer ? [{ ...item(title, null), Name: `${title.name} - Trailer`, Type: 'Trailer' }] : []
      },
    ],
    [
      callRule('POST /Items/:id/PlaybackInfo'),
      'token',
      ({ values: [id] }): PlaybackInfoResponse => ({
        MediaSources: [sourceOf(make, titleAt(id))],
        PlaySessionId: hex(77),
      }),
    ],
    [callRule('POST /Users/:user/PlayedItems/:id'), 'token', call => mark(call, true)],
    [callRule('DELETE /Users/:user/PlayedItems/:id'), 'token', call => mark(call, false)],
    [callRule('POST /Sessions/Playing/Progress'), 'token', heard],
    [callRule('POST /Sessions/Playing/Stopped'), 'token', heard],
    [
      callRule('GET /Items/:id/Images/Primary', 'maxWidth', 'quality', ...keys),
      'file',
      ({ values: [id], response }) => {
        const { name, kind, withoutPicture } = titleAt(id)
        if (withoutPicture) throw new Refused(404)
        // Episodes get a wide picture of 480 by 270, everything else an upright one of 480 by 720.
        sendPicture(response, titlePicture(name, 480, kind === 'episode' ? 270 : 720))
      },
    ],
    [
      callRule('GET /Items/:id/Images/Backdrop/0', 'maxWidth', 'quality', ...keys),
      'file',
      ({ values: [id], response }) => sendPicture(response, titlePicture(titleAt(id).name, 1920, 1080)),
    ],
    [
      callRule('GET /Videos/:id/:file', 'Static', 'MediaSourceId', 'PlaySessionId', ...keys),
      'file',
      ({ values: [id, file = ''], request, response }) => {
        // Called only for its 404 on an unknown id. The film that follows doesn't depend on the
        // title.
        titleAt(id)
        sendFilm(request, response, { type: file.endsWith('.mov') ? 'video/quicktime' : 'video/mp4' })
      },
    ],
    [
      callRule('GET /Videos/:id/Trickplay/320/:sheet', 'MediaSourceId', ...keys),
      'token',
      ({ values: [id, sheet = ''], response }) => {
        const { hasStills, durationMs = 0 } = titleAt(id)
        const { across, everyMs } = STILL
        // A sheet holds `across` rows of `across` stills, so sheet 0 begins with still 0 and sheet
        // 1 with still across * across. parseInt ignores a file ending after the number.
        const first = Number.parseInt(sheet, 10) * across * across
        // A sheet that would begin at or after the end of the film doesn't exist. The last one is
        // still filled up, with times that may lie beyond the end.
        if (!hasStills || first * everyMs >= durationMs) throw new Refused(404)
        const times = Array.from({ length: across * across }, (_, index) => (first + index) * everyMs)
        sendPicture(response, stillSheet(times, across, STILL))
      },
    ],
  ]
}
