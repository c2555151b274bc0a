// A provider's Xtream panel. Its address names what is wrong with it, so that a test, the driver and a person at a
// workstation meet the same provider by typing the same thing.

import type { ServerResponse } from 'node:http'
import { listen, type Mishap, type StandIn, send, sendJson } from './listen'
import {
  broadcasts,
  channelRow,
  filmCategories,
  filmRow,
  HOUSEHOLD,
  HUGE,
  jsonList,
  liveCategories,
  manyLiveCategories,
  ODD_SERIES,
  type ProviderSize,
  seriesCategories,
  seriesInfo,
  seriesRow,
  xmltv,
} from './providerData'
import { sendStream } from './streams'

/**
 * Serves every scenario from one server, with the first part of the path choosing which.
 * startXtream reads that name, joins the scenario's Panel with sizes and the shared Past, and
 * hands the request to the API, the guide, the artwork or the streams. Rows are generated by index
 * from the requested sizes. Past outlives single requests and is common to all scenarios of one
 * server, so a changed password or a rearrangement shows in each of them.
 */
export const XTREAM_LOGIN = { username: 'viewer', password: 'viewer' }

type Panel = {
  size?: ProviderSize
  formats?: string[]
  /** How many live streams an account may have open at once. Otherwise it is told, and never checked. */
  most?: number
  /** Actions, or "login" and "guide", whose answer is replaced. */
  answers?: Record<string, { status: number; body: string }>
  /**
   * Keyed by action, or "guide", and handed to send along with the real rows. An entry in answers
   * replaces the content instead.
   */
  mishaps?: Record<string, Mishap>
}

const page = (text: string) => `<html>\n<head><title>${text}</title></head>\n<body><h1>${text}</h1></body>\n</html>`

/**
 * With satisfies, each entry is checked against Panel while the keys stay literal, which
 * XtreamScenario is made from.
 */
export const XTREAM_SCENARIOS = {
  /** Everything works, catch-up on every second channel included. */
  household: {},
  /** 100,000 channels and 75,000 titles. */
  huge: { size: HUGE },
  /** 10,000 channels in 300 categories, with a week of guide. */
  wide: { size: { channels: 10_000, films: 600, series: 120, days: 7, categories: 300 } },
  /** Plays live channels as HLS only. */
  'hls-only': { formats: ['m3u8', 'rtmp'] },
  /** Refuses the third channel at once. */
  limited: { most: 2 },
  'wrong-login': { answers: { login: { status: 200, body: '{"user_info":{"auth":0}}' } } },
  'refused-login': { answers: { login: { status: 403, body: page('403 Forbidden') } } },
  maintenance: { answers: { login: { status: 503, body: 'upstream request timed out' } } },
  'no-panel': { answers: { login: { status: 200, body: page('Welcome') } } },
  /** The film list alone is down, which must not empty a stored library. */
  'films-down': { answers: { get_vod_streams: { status: 503, body: page('503 Service Unavailable') } } },
  'odd-categories': { answers: { get_live_categories: { status: 200, body: '{"message":"none"}' } } },
  'odd-films': { answers: { get_vod_categories: { status: 200, body: 'false' } } },
  'cut-off-categories': { mishaps: { get_live_categories: 'cut-off' } },
  'cut-off-channels': { mishaps: { get_live_streams: 'cut-off' } },
  'cut-off-guide': { mishaps: { guide: 'cut-off' } },
  /** Falls silent in the middle of the channel list. */
  stalled: { mishaps: { get_live_streams: 'stalled' } },
  /** Its guide takes longer than the idle limit, yet never stops. */
  slow: { mishaps: { get_vod_streams: 'slow', guide: 'slow' } },
} satisfies Record<string, Panel>

export type XtreamScenario = keyof typeof XTREAM_SCENARIOS

export async function startXtream({
  scenario = 'household',
  port,
  size,
  now = Date.now,
}: {
  scenario?: XtreamScenario
  port?: number
  size?: Partial<ProviderSize>
  now?: () => number
} = {}): Promise<StandIn & { source: { kind: 'xtream'; baseUrl: string; username: string; password: string } }> {
  const past: Past = {
    failed: new Set(),
    arrangements: 0,
    seenArrangements: 0,
    password: XTREAM_LOGIN.password,
  }
  const server = await listen(async (request, response, url) => {
    // "/huge/player_api.php" gives "huge" and "/player_api.php". A path without a second slash
    // matches nothing and ends as a 404.
    const [, name = '', path = ''] = /^\/([^/]+)(\/.*)$/.exec(url.pathname) ?? []
    const panel: Panel | undefined = Object.hasOwn(XTREAM_SCENARIOS, name)
      ? XTREAM_SCENARIOS[name as XtreamScenario]
      : undefined
    if (!panel) return notFound(response)
    // Sizes passed to startXtream win over those of the scenario, field by field, whichever
    // scenario is asked for.
    const provider = {
      panel,
      size: { ...(panel.size ?? HOUSEHOLD), ...size },
      address: `${server.address}/${name}`,
      past,
    }
    if (path === '/player_api.php') return answerCall(response, url.searchParams, provider, now())
    if (path === '/xmltv.php') return answerGuide(response, url.searchParams, provider, now())
    // Artwork is answered before the login check, since its addresses carry no username or
    // password.
    const drawing = /^\/artwork\/(\w+)\/([\w-]+)\.svg$/.exec(path)
    const [, sort = '', id = ''] = drawing ?? []
    if (sort === 'gone') return notFound(response)
    // Only delays: the picture is still drawn afterwards.
    if (sort === 'slow') await new Promise(resolve => setTimeout(resolve, SLOW_ARTWORK_MS))
    if (drawing) return send(response, 'image/svg+xml', artwork(sort, id))
    // "/live/viewer/viewer/1.ts" splits into an empty part, "live", the username, the password and
    // the file.
    const [, , username, password] = path.split('/')
    if (!isLogin(past, username, password)) return notFound(response, 403)
    const live = server.open.filter(stream => stream.startsWith('live/'))
    // With most at 2, two open live streams pass and three are refused. Without a limit the count
    // is compared with itself and never exceeds it.
    if (path.startsWith('/live/') && live.length > (panel.most ?? live.length)) return notFound(response, 403)
    if (!(await sendStream(request, response, path))) notFound(response)
  }, port)
  const address = `${server.address}/${scenario}`
  // The returned function tells whether the film categories were fetched since the latest
  // rearrangement. Another call to rearrange makes earlier functions false again until the next
  // fetch.
  const rearrange = () => {
    past.arrangements += 1
    return () => past.seenArrangements === past.arrangements
  }
  // Takes effect from the next request. The returned source keeps the password it started with.
  const renewPassword = (password: string) => {
    past.password = password
  }
  // The address must follow the spread, or the server's bare address without the scenario would
  // replace it.
  return { ...server, address, rearrange, renewPassword, source: { kind: 'xtream', baseUrl: address, ...XTREAM_LOGIN } }
}

/** What happened to the provider since it was started. */
type Past = {
  /** The series whose details failed already. */
  failed: Set<number>
  /** How often its films' categories were turned around, and how often a television had seen. */
  arrangements: number
  /**
   * Equal to arrangements once the latest order has been fetched.
   */
  seenArrangements: number
  /** The only one that it takes now. */
  password: string
}
/**
 * Built anew for each request, except past, which is the same object every time.
 */
type Provider = { panel: Panel; size: ProviderSize; address: string; past: Past }

const isLogin = (past: Past, username?: string | null, password?: string | null) =>
  username === XTREAM_LOGIN.username && password === past.password

function notFound(response: ServerResponse, status = 404): void {
  response.writeHead(status, { 'content-type': 'text/plain' }).end()
}

async function answerCall(
  response: ServerResponse,
  query: URLSearchParams,
  { panel, size, address, past }: Provider,
  nowMs: number,
): Promise<void> {
  // A call without an action is the login.
  const action = query.get('action') ?? 'login'
  const answer = panel.answers?.[action]
  // Replaced answers come before the login check, so they are sent whatever username and password
  // were given.
  if (answer) {
    response.statusCode = answer.status
    return send(response, 'text/html', answer.body)
  }
  if (!isLogin(past, query.get('username'), query.get('password')))
    return sendJson(response, { user_info: { auth: 0 } })
  const drawings = `${address}/artwork`
  // Two rearrangements cancel each other out: an odd count means turned around, an even one the
  // usual order.
  const isRearranged = past.arrangements % 2 === 1
  // Undoes the numbering of get_live_streams. With 100 channels, index 0 is stream 1, or stream
  // 100 when rearranged, and both lead back to 0. Change the two together, or the guide shows
  // another channel's programmes.
  const channelAsked = () => {
    const id = Number(query.get('stream_id'))
    return isRearranged ? size.channels - id : id - 1
  }
  // Mishaps reach only the actions answered through here. The login, series details and programme
  // listings never suffer one.
  const list = (rows: string | Iterable<string>) => send(response, 'application/json', rows, panel.mishaps?.[action])
  switch (action) {
    case 'login':
      return sendJson(response, {
        user_info: {
          ...XTREAM_LOGIN,
          auth: 1,
          status: 'Active',
          max_connections: String(panel.most ?? 3),
          active_cons: '0',
          allowed_output_formats: panel.formats ?? ['m3u8', 'ts', 'rtmp'],
        },
        server_info: { timezone: 'UTC', timestamp_now: Math.floor(nowMs / 1000) },
      })
    case 'get_live_categories':
      return list(JSON.stringify(size.categories ? manyLiveCategories(size.categories) : liveCategories))
    case 'get_vod_categories':
      // Fetching the film categories is what counts as having seen a rearrangement; the other
      // lists leave this alone.
      past.seenArrangements = past.arrangements
      // Reversed as a copy, because reverse works in place and would turn the shared list around
      // for later requests.
      return list(JSON.stringify(isRearranged ? [...filmCategories].reverse() : filmCategories))
    case 'get_series_categories':
      return list(JSON.stringify(seriesCategories))
    case 'get_live_streams':
      return list(
        jsonList(size.channels, index => ({
          ...channelRow(index, drawings, size.categories),
          stream_id: isRearranged ? size.channels - index : index + 1,
        })),
      )
    case 'get_vod_streams':
      return list(jsonList(size.films, index => filmRow(index, drawings)))
    case 'get_series':
      return list(jsonList(size.series, index => seriesRow(index, drawings)))
    case 'get_series_info': {
      // Series ids start at 2,000,000, so 2,000,005 is index 5. An id outside the range gets an
      // empty list.
      const index = Number(query.get('series_id')) - 2_000_000
      // Fails on the first request only. The index is remembered in past, so a retry succeeds,
      // even under another scenario.
      if (index === ODD_SERIES.failsOnce && !past.failed.has(index)) {
        past.failed.add(index)
        return notFound(response, 503)
      }
      return sendJson(response, index >= 0 && index < size.series ? seriesInfo(index, drawings) : [])
    }
    case 'get_short_epg': {
      // Drops programmes that have ended but keeps the one now running. Without a limit in the
      // query, four are sent.
      const coming = listings(channelAsked(), nowMs, 2).filter(({ endMs }) => endMs > nowMs)
      return sendJson(response, {
        epg_listings: coming.slice(0, Number(query.get('limit') ?? 4)).map(asListing(nowMs)),
      })
    }
    case 'get_simple_data_table': {
      // Four days starting two days ago, so the table reaches about as far back as ahead.
      const table = listings(channelAsked(), nowMs - 2 * DAY_MS, 4)
      return sendJson(response, { epg_listings: table.map(asListing(nowMs)) })
    }
    default:
      return sendJson(response, [])
  }
}

const DAY_MS = 86_400_000

/**
 * The channel is an index from 0, so catch-up belongs to 0, 2, 4 and so on, which are streams 1, 3
 * and 5 in the usual order.
 */
function listings(channel: number, fromMs: number, days: number) {
  return broadcasts(channel, fromMs, days).map(programme => ({ ...programme, hasArchive: channel % 2 === 0 }))
}

/**
 * Titles and descriptions travel as base64, and the timestamps as seconds in strings. A programme
 * has an archive only once it has ended, and at the very moment it ends it is no longer playing.
 */
const asListing =
  (nowMs: number) =>
  ({ title, description, startMs, endMs, hasArchive }: ReturnType<typeof listings>[number]) => ({
    title: Buffer.from(title).toString('base64'),
    description: Buffer.from(description).toString('base64'),
    start: panelTime(startMs),
    end: panelTime(endMs),
    start_timestamp: String(startMs / 1000),
    stop_timestamp: String(endMs / 1000),
    now_playing: startMs <= nowMs && nowMs < endMs ? 1 : 0,
    has_archive: hasArchive && endMs <= nowMs ? 1 : 0,
  })

/**
 * Cuts "2024-01-02T03:04:05.000Z" to "2024-01-02 03:04:05". This is UTC, the timezone that the
 * login reports.
 */
const panelTime = (ms: number) => new Date(ms).toISOString().slice(0, 19).replace('T', ' ')

async function answerGuide(
  response: ServerResponse,
  query: URLSearchParams,
  { panel, size, past }: Provider,
  nowMs: number,
): Promise<void> {
  // A wrong login gets a 401 here, a 403 on streams, and a body with auth 0 from the API.
  if (!isLogin(past, query.get('username'), query.get('password'))) return notFound(response, 401)
  return send(response, 'text/xml; charset=utf-8', xmltv(size, nowMs), panel.mishaps?.guide)
}

const SLOW_ARTWORK_MS = 3000
const SHAPES: Record<string, [number, number]> = {
  logo: [240, 160],
  poster: [400, 600],
  slow: [400, 600],
  backdrop: [1280, 720],
}

/** A plain picture with its id on it, enough to see which title got which artwork. */
function artwork(sort: string, id: string): string {
  // A sort without a shape of its own is drawn at 640 by 360.
  const [width, height] = SHAPES[sort] ?? [640, 360]
  // The same id always gets the same colour, from 0 to 359: for "1" it is (7 * 31 + 49) % 360 =
  // 266.
  const hue = [...id].reduce((sum, character) => (sum * 31 + character.charCodeAt(0)) % 360, 7)
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}"><rect width="100%" height="100%" fill="hsl(${hue} 45% 35%)"/><text x="50%" y="52%" fill="#fff" font-family="sans-serif" font-size="${width / 8}" text-anchor="middle">${id}</text></svg>`
}
