// Stand-in servers by name, for the driver and for people: `npx tsx test/servers/start.ts xtream/huge m3u/sloppy`.

import { fileURLToPath } from 'node:url'
import { startEmby } from './emby'
import { startJellyfin } from './jellyfin'
import type { StandIn } from './listen'
import { M3U_SCENARIOS, type M3uScenario, startM3u } from './m3u'
import { MEDIA_LOGIN, MEDIA_SCENARIOS, type MediaScenario } from './media/mediaBrowser'
import { NAS_LOGIN, startSamba, startWebdav } from './nas'
import { PLEX_SCENARIOS, type PlexScenario, startPlex } from './plex'
import { SCOREBOARD_SCENARIOS, type ScoreboardScenario, startScoreboard } from './scoreboard'
import { startXtream, XTREAM_LOGIN, XTREAM_SCENARIOS, type XtreamScenario } from './xtream'

type Named = { scenarios: string[]; start(scenario: string, port?: number): Promise<StandIn>; hint?: string }

const NAS_HINT = `username ${NAS_LOGIN.username}, password ${NAS_LOGIN.password}`

export const SERVERS: Record<string, Named> = {
  xtream: {
    scenarios: Object.keys(XTREAM_SCENARIOS),
    // The cast holds because startServer lets through only names from this entry's own scenarios.
    start: (scenario, port) => startXtream({ scenario: scenario as XtreamScenario, port }),
    hint: `username ${XTREAM_LOGIN.username}, password ${XTREAM_LOGIN.password}`,
  },
  m3u: {
    scenarios: Object.keys(M3U_SCENARIOS),
    start: (scenario, port) => startM3u({ scenario: scenario as M3uScenario, port }),
  },
  scoreboard: {
    scenarios: Object.keys(SCOREBOARD_SCENARIOS),
    start: (scenario, port) => startScoreboard({ scenario: scenario as ScoreboardScenario, port }),
  },
  plex: {
    scenarios: Object.keys(PLEX_SCENARIOS),
    start: (scenario, port) => startPlex({ scenario: scenario as PlexScenario, port }),
    hint: 'codes at /link',
  },
  jellyfin: {
    scenarios: Object.keys(MEDIA_SCENARIOS),
    start: (scenario, port) => startJellyfin({ scenario: scenario as MediaScenario, port }),
    hint: `username ${MEDIA_LOGIN.username}, password ${MEDIA_LOGIN.password}, codes at /web/quickconnect`,
  },
  emby: {
    scenarios: Object.keys(MEDIA_SCENARIOS),
    start: (scenario, port) => startEmby({ scenario: scenario as MediaScenario, port }),
    hint: `username ${MEDIA_LOGIN.username}, password ${MEDIA_LOGIN.password}`,
  },
  smb: { scenarios: ['household'], start: (_scenario, port) => startSamba({ port }), hint: NAS_HINT },
  webdav: { scenarios: ['household'], start: (_scenario, port) => startWebdav({ port }), hint: NAS_HINT },
}

/** `name` is a server with one of its scenarios, such as "xtream/huge"; "xtream" alone is one where everything works. */
export async function startServer(name: string, port?: number): Promise<StandIn> {
  // "xtream" alone gives the scenario "household", but "xtream/" gives an empty one, which is
  // refused.
  const [sort = '', scenario = 'household'] = name.split('/')
  // Only the table's own keys count, so a name like "constructor" finds nothing instead of
  // something inherited.
  const server = Object.hasOwn(SERVERS, sort) ? SERVERS[sort] : undefined
  // An unknown server and an unknown scenario both end here, as the optional call yields undefined
  // for the first.
  if (!server?.scenarios.includes(scenario))
    throw new Error(`No stand-in server "${name}". There are:\n${serverNames()}`)
  return server.start(scenario, port)
}

const serverNames = () =>
  Object.entries(SERVERS)
    .flatMap(([sort, { scenarios }]) => scenarios.map(scenario => `  ${sort}/${scenario}`))
    .join('\n')

// Holds only when this module is the script being run, so importing it starts nothing.
if (process.argv[1] === fileURLToPath(import.meta.url)) {
  const names = process.argv.slice(2)
  if (names.length === 0) console.log(`Name one or more servers to start:\n${serverNames()}`)
  // One after the other, so the addresses print in the order given. A wrong name throws and ends
  // the run there.
  for (const name of names) {
    const { address } = await startServer(name)
    const hint = SERVERS[name.split('/')[0] ?? '']?.hint
    console.log(`${name}: ${address}${hint ? ` (${hint})` : ''}`)
  }
}
