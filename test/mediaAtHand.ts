// A household's media servers in this process, for tests of what is built upon their client.

import { MediaServerError } from '../src/media/errors'
import type {
  MediaClient,
  MediaConnection,
  MediaItem,
  MediaItemKind,
  MediaLibrary,
  MediaListKind,
  MediaPage,
} from '../src/media/records'

/**
 * Both lists stand on their own: a film in `items` does not turn up in `recent` unless a test puts
 * it there too.
 */
export type LibraryAtHand = MediaLibrary & {
  items: MediaItem[]
  recent: MediaItem[]
  /** null: the server lists no episodes. */
  episodes: MediaItem[] | null
  /** When an item changed last. Without it the server can't say what changed. */
  changedAt: Map<string, number> | null
}

/**
 * A test may change these fields while the client is in use. They are read at every request, so
 * the next answer already shows the change.
 */
export type ServerAtHand = MediaConnection & {
  libraries: LibraryAtHand[]
  continuing: MediaItem[]
  /** What every request to it fails with. */
  failure: Error | null
}

/**
 * Kept small so that a list of four entries already takes a second page.
 */
const PAGE_ITEMS = 3

/**
 * The title defaults to the id, so a test can recognise an item by either. `more` comes last and
 * may replace every field, even the id.
 */
export function mediaItem(
  connectionId: string,
  id: string,
  kind: MediaItemKind = 'movie',
  more: Partial<MediaItem> = {},
) {
  return { connectionId, id, kind, title: id, ...more } satisfies MediaItem
}

/**
 * The default `changedAt` is an empty map, not null: the server can say what changed, and its
 * answer is that nothing did. The lists are made anew for each call, so two libraries share none.
 */
export function libraryAtHand(id: string, more: Partial<LibraryAtHand> = {}): LibraryAtHand {
  return { id, name: id, kind: 'movie', items: [], recent: [], episodes: null, changedAt: new Map(), ...more }
}

export function serverAtHand(id: string, libraries: LibraryAtHand[], more: Partial<ServerAtHand> = {}): ServerAtHand {
  // The id "plex:s1" gives the provider "plex" and the server "s1", which is also the name.
  // Without a colon the whole id is the provider, and name and server id stay empty.
  const [provider = '', serverId = ''] = id.split(':')
  return { id, provider, name: serverId, serverId, libraries, continuing: [], failure: null, ...more }
}

/** `pageItems` is how many entries a page holds. */
export function mediaAtHand(servers: ServerAtHand[], pageItems = PAGE_ITEMS) {
  /** Every request: its name, the connection and the library or item. */
  const asked: string[] = []

  // Every request that can fail passes through here. It is noted before its outcome is known, so
  // failed requests are in `asked` as well.
  async function ask(name: string, connectionId: string, id = ''): Promise<ServerAtHand> {
    // Without an id the entry has no trailing space: "libraries plex:s1", but "items plex:s1
    // films" with one.
    asked.push([name, connectionId, id].filter(Boolean).join(' '))
    // The answer comes in a later turn of the event loop, as one from a network would. The server
    // is looked up after that, so a failure set in the meantime still counts.
    await new Promise(resolve => setImmediate(resolve))
    const server = servers.find(other => other.id === connectionId)
    if (!server) throw new MediaServerError('gone', 'not-found')
    if (server.failure) throw server.failure
    return server
  }
  // An unknown library fails with another code than an unknown connection, so callers can tell the
  // two apart.
  async function askLibrary(name: string, connectionId: string, id: string): Promise<LibraryAtHand> {
    const library = (await ask(name, connectionId, id)).libraries.find(other => other.id === id)
    if (!library) throw new MediaServerError('gone', 'provider-not-found')
    return library
  }
  // With pages of three, four entries give 0 to 2 and `nextOffset` 3, then the last one and null.
  // Exactly three give null at once, so no empty page follows.
  const pageOf = (items: readonly MediaItem[], offset: number): MediaPage => ({
    items: items.slice(offset, offset + pageItems),
    nextOffset: offset + pageItems < items.length ? offset + pageItems : null,
  })
  // A missing episode list counts as an empty one here, while `episodes` below hands on the null.
  const listOf = (library: LibraryAtHand, what: MediaListKind) =>
    what === 'items' ? library.items : (library.episodes ?? [])

  const reading = {
    // The list of connections is neither noted in `asked` nor touched by a server's `failure`. An
    // empty server id is left out altogether.
    connections: async () =>
      servers.map(({ id, provider, name, serverId }) => ({ id, provider, name, ...(serverId && { serverId }) })),
    libraries: async (connectionId: string) =>
      (await ask('libraries', connectionId)).libraries.map(({ id, name, kind, stamp }) => ({
        id,
        name,
        kind,
        ...(stamp !== undefined && { stamp }),
      })),
    items: async (connectionId: string, id: string, offset = 0) =>
      pageOf((await askLibrary('items', connectionId, id)).items, offset),
    // `size` counts the whole list, not only what changed, so a caller can also notice removals.
    // An item changed exactly at `sinceMs` is included, and one without an entry counts as changed
    // at 0.
    async changes(connectionId: string, id: string, sinceMs: number, what: MediaListKind = 'items') {
      const library = await askLibrary(`${what} changed`, connectionId, id)
      const { changedAt } = library
      if (!changedAt) return null
      const items = listOf(library, what)
      return { size: items.length, items: items.filter(item => (changedAt.get(item.id) ?? 0) >= sinceMs) }
    },
    async ids(connectionId: string, id: string, what: MediaListKind) {
      const library = await askLibrary(`ids of ${what}`, connectionId, id)
      // Null when the server can't say what changed, otherwise the ids of the whole list, without
      // pages.
      return library.changedAt && listOf(library, what).map(item => item.id)
    },
    recent: async (connectionId: string, id: string) => (await askLibrary('recent', connectionId, id)).recent,
    async episodes(connectionId: string, id: string, offset = 0) {
      const { episodes } = await askLibrary('episodes', connectionId, id)
      return episodes && pageOf(episodes, offset)
    },
    continueWatching: async (connectionId: string) => (await ask('continue', connectionId)).continuing,
    playback: async (connectionId: string, id: string) => {
      await ask('playback', connectionId, id)
      return { url: `https://${connectionId.replace(':', '.')}/${id}`, headers: {} }
    },
    async report(connectionId: string, id: string) {
      await ask('report', connectionId, id)
    },
    // Only the request is noted. The item itself keeps its state, so a test that expects a changed
    // one has to change it.
    async setWatched(connectionId: string, id: string) {
      await ask('mark', connectionId, id)
    },
    watch: () => () => {},
    signArtwork: async () => (url: string) => url,
    imageHeaders: async () => ({}),
  } satisfies Partial<MediaClient>

  // A method that is missing above throws as soon as it is read, instead of being undefined. That
  // includes `then`, so the client can't be returned from an async function or awaited; it is
  // handed over inside an object.
  const client = new Proxy(reading as Partial<MediaClient> as MediaClient, {
    get(target, name) {
      if (name in target) return Reflect.get(target, name)
      throw new Error(`No media server at hand answers ${String(name)}.`)
    },
  })
  return { servers, client, asked }
}
