// The first load of a Plex library, from the servers' texts to rows ready for the database. It runs while the viewer
// uses the remote: the longest turn is what counts.

import { createCatalogStore } from '../src/catalog/db/store'
import { loadShelves } from '../src/media/library/load'
import { createPlexOnDevice } from '../src/media/plex/client'
import type { MediaClient } from '../src/media/records'
import { storeLists } from '../src/media/stored/lists'
import { createMemoryPort } from '../src/platform/stores/ports'
import { createMediaLibrary } from '../test/servers/media/library'
import { entryOf } from '../test/servers/media/plexItems'
import type { Comparison, Meter } from './compare'

/**
 * Runs the Plex client, the shelf loader and the catalogue store together over ready-made page
 * texts, with a database that only counts inserts. The comparison parses the same pages and writes
 * each title back as JSON, with no client or store. Both make the page texts inside aside and
 * await a turn before each page.
 */
const FILMS = 20_000
/**
 * Must match the step in which the client asks, because linkedClient turns a start offset into a
 * page by dividing by it.
 */
const PAGE = 50
const NOW = Date.UTC(2026, 0, 1)

/**
 * 20,000 films make 400 texts. Page 3 holds films 150 to 199, and each page states the full total
 * beside its own size.
 */
function pageTexts(): string[] {
  const library = createMediaLibrary({ now: () => NOW, films: FILMS })
  const films = library.all().filter(({ name }) => name.startsWith('Film '))
  return Array.from({ length: FILMS / PAGE }, (_, page) => {
    const Metadata = films.slice(page * PAGE, (page + 1) * PAGE).map(film => entryOf(library, film))
    return JSON.stringify({ MediaContainer: { size: PAGE, totalSize: FILMS, librarySectionID: 1, Metadata } })
  })
}

const SECTIONS = '{"MediaContainer":{"Directory":[{"key":"1","type":"movie","title":"Films","updatedAt":1}]}}'
const NOTHING = '{"MediaContainer":{"size":0}}'

/** A server whose every answer comes in a turn of its own, as on a television. */
async function linkedClient(pages: readonly string[], turns: Meter['turns']) {
  const server = { id: 'den', name: 'Den', baseUrl: 'https://den', token: 't' }
  const client = createPlexOnDevice({
    store: createMemoryPort(JSON.stringify({ clientId: 'tv', servers: [server] })),
    accountUrl: 'https://account',
    socket: () => ({ onmessage: null, onclose: null, close() {} }),
    async http(url) {
      await turns.nextTurn()
      // The match is a string, so the first page's "0" still counts as a start.
      const start = /\/all\?.*Container-Start=(\d+)/.exec(url)?.[1]
      // Start 150 picks page 3. An offset that is no multiple of 50, or lies past the end, finds
      // no page and gives an empty text, which fails to parse.
      const text = url.endsWith('/library/sections') ? SECTIONS : start ? (pages[Number(start) / PAGE] ?? '') : NOTHING
      // The text is parsed when json is called, so that cost belongs to the run.
      return { status: 200, ok: true, text: async () => text, json: async () => JSON.parse(text) }
    },
  })
  return client as unknown as MediaClient
}
// The TV's toolkit has it; its bare engine has not.
;(globalThis as { AbortController?: unknown }).AbortController ??= class {
  /**
   * Never changes, as abort does nothing here: work that checks this signal is not cut short.
   */
  signal = { aborted: false }
  abort() {}
}

export const comparisons: Comparison[] = [
  {
    title: `first load of ${FILMS} titles`,
    contenders: [
      {
        name: 'client and lists',
        async run({ turns, aside }) {
          const pages = aside(pageTexts)
          let rows = 0
          const store = createCatalogStore(
            {
              exec: async () => {},
              // Every query comes back empty, so the store finds nothing saved from an earlier
              // load.
              all: async () => [],
              batch: async statements => {
                // Counts the statements that insert into media_items; those for other tables pass
                // uncounted.
                rows += statements.filter(({ sql }) => sql.startsWith('INSERT INTO media_items')).length
              },
            },
            turns,
          )
          await loadShelves(await linkedClient(pages, turns), storeLists(store.media, turns))
          return rows
        },
      },
      {
        name: 'reading and writing its JSON alone',
        async run({ turns, aside }) {
          let rows = 0
          for (const page of aside(pageTexts)) {
            await turns.nextTurn()
            // The condition puts the text to use: a title that parsed to an object always gives a
            // non-empty one, so each title counts.
            for (const title of JSON.parse(page).MediaContainer.Metadata) if (JSON.stringify(title)) rows += 1
          }
          return rows
        },
      },
    ],
  },
]
