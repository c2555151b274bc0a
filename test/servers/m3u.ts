// A provider that hands out a playlist link. As with the panel, the address names what is wrong with it.

import { listen, type Mishap, type StandIn, send } from './listen'
import { HOUSEHOLD, HUGE, playlist } from './providerData'
import { sendStream } from './streams'

/**
 * Whatever a scenario leaves out falls back to the ordinary case: status 200, the generated
 * playlist as body, and no mishap.
 */
type Link = { status?: number; body?(address: string): string | Iterable<string>; mishap?: Mishap }

/**
 * The key is the first part of the address, so one running server offers all of these side by
 * side. They change only the playlist's own answer.
 */
export const M3U_SCENARIOS = {
  household: {},
  huge: { body: address => playlist(HUGE.channels, address) },
  /** What people's own lists look like after years of editing by hand. */
  sloppy: { body: sloppyPlaylist },
  empty: { body: () => '#EXTM3U\n' },
  'no-playlist': { body: () => '<html>\n<body><h1>Your subscription has ended</h1></body>\n</html>' },
  missing: { status: 404, body: () => 'Not found' },
  maintenance: { status: 503, body: () => 'upstream: connection refused' },
  'cut-off': { mishap: 'cut-off' },
  stalled: { mishap: 'stalled' },
} satisfies Record<string, Link>

export type M3uScenario = keyof typeof M3U_SCENARIOS

export async function startM3u({
  scenario = 'household',
  port,
  channels = HOUSEHOLD.channels,
}: {
  scenario?: M3uScenario
  port?: number
  channels?: number
} = {}): Promise<StandIn & { source: { kind: 'm3u'; playlist: string } }> {
  const server = await listen(async (request, response, url) => {
    // "/huge/playlist.m3u" gives the name "huge" and the path "/playlist.m3u". An address without
    // a second slash doesn't match, leaves both empty and ends in the 404 below.
    const [, name = '', path = ''] = /^\/([^/]+)(\/.*)$/.exec(url.pathname) ?? []
    // A plain lookup would also find inherited names such as "toString"; hasOwn lets only the
    // scenarios through.
    const link: Link | undefined = Object.hasOwn(M3U_SCENARIOS, name) ? M3U_SCENARIOS[name as M3uScenario] : undefined
    if (link && path === '/playlist.m3u') {
      // Streams are listed below the scenario's own name, so a player that follows one comes back
      // to this handler with a name it knows.
      const address = `${server.address}/${name}`
      response.statusCode = link.status ?? 200
      return send(response, 'audio/x-mpegurl', link.body?.(address) ?? playlist(channels, address), link.mishap)
    }
    // The 404 is only for an unknown scenario or a path that sendStream leaves unanswered.
    if (!link || !(await sendStream(request, response, path))) response.writeHead(404).end()
  }, port)
  const address = `${server.address}/${scenario}/playlist.m3u`
  return { ...server, address, source: { kind: 'm3u', playlist: address } }
}

/** Seven channels are to be found in it: Harbour One to Eight without Six, in the groups "Live", "news" and "News". */
export function sloppyPlaylist(address: string): string {
  // These addresses have the form that the handler above splits: the scenario first, then the path
  // for sendStream.
  const stream = (id: number) => `${address}/live/viewer/viewer/${id}.ts`
  // Lines are joined with CRLF, so a reader that splits at the line feed alone keeps a carriage
  // return at the end of each address.
  return [
    '\uFEFF#EXTM3U',
    '#EXTINF:-1,Harbour One',
    stream(1),
    '',
    '#EXTINF:-1 tvg-id="two.example.tv" group-title="news" tvg-name="Two, with a comma",Harbour Two',
    '#EXTVLCOPT:http-user-agent=Player',
    '#EXTGRP:ignored',
    `   ${stream(2)}  `,
    '#EXTINF:0 tvg-shift=-1 group-title="News" tvg-logo=\'a,b.png\' , Harbour Three',
    stream(3),
    '#EXTINF:-1 broken-attribute group-title="News",Harbour Four',
    stream(4),
    '#EXTINF:-1 group-title="",Harbour Five',
    '#EXTINF:-1 group-title="News",A second line for the same channel',
    stream(5),
    '#EXTINF:-1 group-title="News" Harbour Six without a comma',
    '# a note to myself',
    `#EXTINF:-1 tvg-logo="data:image/png;base64,${'A'.repeat(70_000)}",Its picture is longer than any line may be`,
    stream(6),
    '#EXTINF:12.5,Harbour Seven',
    stream(7),
    'http://an-address-without-a-name.example/',
    '#EXTINF:-1 tvg-id=" eight.example.tv " ,Harbour Eight',
    stream(8),
    '#EXTINF:-1,The end is missing',
  ].join('\r\n')
}
