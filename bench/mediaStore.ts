// The first load of a large Plex library into the database, against the same requests and inserts in a bare loop, and
// the checks that follow every few minutes.

import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createNodeMediaHttp } from '../control-plane/media/nodeHttp'
import { sqlDatabaseOver } from '../src/catalog/db/database'
import { createCatalogStore } from '../src/catalog/db/store'
import { createJellyfinOnDevice } from '../src/media/jellyfin/client'
import { createPlexOnDevice } from '../src/media/plex/client'
import { createMediaServerClient } from '../src/media/proxy'
import { routeMediaClients } from '../src/media/router'
import { loadMediaIntoStore } from '../src/media/stored/load'
import type { CatalogDatabaseModule } from '../src/platform/native'
import type { MediaHttp } from '../src/platform/ports/mediaHttp'
import { createMemoryPort } from '../src/platform/stores/ports'
import { openTestDatabase } from '../test/catalogDatabase'
import { startPlex } from '../test/servers/plex'

/**
 * Links a Plex client to a local test server, loads its films into a SQLite store and then loads
 * again with the first result as the previous one. On the way it records each request and each
 * batch of statements. The first load's records are replayed in a plain loop against a second
 * database, which gives the time that the load is compared with. The records are emptied before
 * each of the two loads, so what they hold belongs to that load alone.
 */
type Batch = Parameters<CatalogDatabaseModule['batch']>

export async function run(): Promise<string[]> {
  const folder = mkdtempSync(join(tmpdir(), 'kavri-bench-'))
  const server = await startPlex({ scenario: 'huge' })
  try {
    const asked: [url: string, headers: Record<string, string> | undefined][] = []
    const plain = createNodeMediaHttp({ trusted: server.certificate })
    // Notes the request before passing it on. Calls made directly through plain leave no trace in
    // the records.
    const http: MediaHttp = (url, options) => {
      asked.push([url, options?.headers])
      return plain(url, options)
    }
    const plex = createPlexOnDevice({
      store: createMemoryPort(),
      http,
      accountUrl: server.address,
      socket: () => ({ onmessage: null, onclose: null, close() {} }),
    })
    const client = routeMediaClients(
      createMediaServerClient({ apiUrl: '', deviceId: async () => null }),
      plex,
      createJellyfinOnDevice({ store: createMemoryPort(), http }),
    )
    const { id, code } = await client.startPlexLink()
    // Plays the viewer who types the code on the link page. It has to come between startPlexLink,
    // which gives the code, and waitForApproval, which waits for it to be accepted.
    await plain(`${server.address}/link`, { method: 'POST', body: `code=${code}` })
    const [den] = (await client.waitForApproval(id)).servers
    await client.complete(id, { serverId: den?.id ?? '', baseUrl: den?.baseUrls[0] ?? '' })

    const { native, close } = openTestDatabase(join(folder, 'ours.db'))
    const batches: Batch[] = []
    const store = createCatalogStore(
      sqlDatabaseOver({
        ...native,
        // Comes after the spread, so it takes the place of the native batch. Only batches are
        // recorded; other calls go straight to the database.
        batch(...batch) {
          batches.push(batch)
          return native.batch(...batch)
        },
      }),
    )
    // Fetched ahead of the reset below, so that its requests count for neither load.
    const sign = await client.signArtwork()
    // Emptied in place, since the http function above keeps adding to this same array.
    asked.length = 0
    const startedMs = performance.now()
    let result = await loadMediaIntoStore(client, store, { sign })
    const loadedMs = performance.now() - startedMs

    // Runs before the records are cleared for the check, and goes through plain so that the replay
    // isn't recorded itself.
    const bareMs = await bare(join(folder, 'bare.db'), { asked: [...asked], batches: [...batches], http: plain })
    asked.length = 0
    batches.length = 0
    const checkedFrom = performance.now()
    const again = await loadMediaIntoStore(client, store, { sign, previous: result })
    const checkedMs = performance.now() - checkedFrom
    // Compares identity, not content: a newly built result counts as another one even if all its
    // values are equal.
    const isSame = again === result
    result = again
    close()
    return [
      `first load of 20,000 films from a server here: ${seconds(loadedMs)}, ${(loadedMs / bareMs).toFixed(2)}x the bare requests and inserts (${seconds(bareMs)})`,
      `a check without news: ${Math.round(checkedMs)} ms, ${asked.length} requests for ${result.shelves.length} libraries, ${batches.length} writes, ${isSame ? 'the same' : 'ANOTHER'} result`,
    ]
  } finally {
    await server.close()
    rmSync(folder, { recursive: true })
  }
}

/**
 * 1,530 ms becomes "1.53 s".
 */
const seconds = (ms: number) => `${(ms / 1000).toFixed(2)} s`

type Recorded = {
  asked: [url: string, headers: Record<string, string> | undefined][]
  batches: Batch[]
  http: MediaHttp
}

/** The same questions one after another, and the same rows, with nothing in between but reading the JSON. */
async function bare(file: string, { asked, batches, http }: Recorded): Promise<number> {
  const { native, db, close } = openTestDatabase(file)
  // The tables.
  await createCatalogStore(db).media.setState('bare', '')
  // The clock starts once the tables exist, so the replay is charged for requests and inserts
  // only.
  const startedMs = performance.now()
  // One at a time, each body read to its end before the next request goes out.
  for (const [url, headers] of asked) await (await http(url, { headers })).json()
  // The batches follow in the order they were recorded, after all the requests, so fetching and
  // writing never overlap here.
  for (const batch of batches) await native.batch(...batch)
  const tookMs = performance.now() - startedMs
  close()
  return tookMs
}
