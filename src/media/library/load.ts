// Brings the chosen libraries of every connected server up to date.

import type { LibraryChoice } from '../../household/libraryChoice'
import { aborted } from '../../platform/aborted'
import { failureKindOf, type MediaServerErrorKind, MediaStoreError } from '../errors'
import type {
  ContinueItem,
  MediaCatalog,
  MediaChange,
  MediaClient,
  MediaConnection,
  MediaLibrary,
  MediaShelf,
} from '../records'
import { continueFor } from '../titles/continueWatching'
import type { MediaLists } from './lists'
import { type LoadedShelf, loadShelf } from './shelf'
import type { LibraryClient, LibraryWork } from './work'

const TITLES_PER_LIBRARY = 20_000
const EPISODES_PER_LIBRARY = 60_000

export type LoadProgress = {
  /** Libraries. */
  loaded: number
  total: number
  titles: number
}

/** Where a library stands among all of them. */
export type ShelfPlace = { connectionId: string; libraryId: string }

export type LoadOptions<List> = {
  perLibrary?: number
  chosen?: LibraryChoice
  /** The shelves of the load before. */
  previous?: readonly MediaShelf<List>[] | null
  /** What went on at the load before. A server that is off keeps its entries. */
  continuing?: readonly ContinueItem[]
  /** Connections whose libraries are loaded whole: a new address or login shows in none of their stamps. */
  anew?: readonly string[]
  /** What servers have reported since. */
  changed?: readonly MediaChange[]
  withEpisodes?: boolean
  episodesPerLibrary?: number
  now?(): number
  onProgress?(progress: LoadProgress): void
  onContinueFailed?(kind: MediaServerErrorKind): void
  /** Takes a shelf with a new list as soon as that is whole. */
  onShelf?(shelf: MediaShelf<List>): Promise<void>
  /** Called once every library's titles are whole. Episodes may still be on their way. */
  onTitles?(connections: MediaConnection[], order: ShelfPlace[]): void
  /** Ends the load at its next step. It then fails as aborted. */
  signal?: AbortSignal
}

export type ShelfLoad<List> = {
  servers: MediaConnection[]
  libraries: MediaShelf<List>[]
  unavailable: MediaCatalog['unavailable']
  continuing: ContinueItem[]
  /** The shelves of the load before of which nothing has changed. */
  kept: ReadonlySet<MediaShelf<List>>
  /** The ids of the connections that are unavailable. */
  failed: string[]
}

/** Answers, or fails, only when all its work has ended: the next load may change the same lists. */
export async function loadShelves<List>(
  client: MediaClient,
  lists: MediaLists<List>,
  options: LoadOptions<List> = {},
): Promise<ShelfLoad<List>> {
  const { chosen = {}, now = () => Date.now(), onContinueFailed, signal } = options
  const startedMs = now()
  const goOn = () => {
    if (signal?.aborted) throw aborted()
  }
  const progress = countProgress(options.onProgress)
  const servers = await client.connections()
  goOn()
  const continuing = servers.map(({ id }) =>
    continueFor(client, id, { chosen: chosen[id], kept: options.continuing, onFailed: onContinueFailed }),
  )
  const titles = awaitTitles(servers, (...whole) => !signal?.aborted && options.onTitles?.(...whole))
  const loads = await Promise.all(
    servers.map(server => loadConnection({ client, lists, options, server, startedMs, goOn, progress, titles })),
  )
  const continued = (await Promise.all(continuing)).flat()

  const storeFailure = loads.find(({ failure }) => failure?.cause instanceof MediaStoreError)?.failure
  if (storeFailure || signal?.aborted) {
    for (const { dropLists } of loads) await dropLists()
    throw storeFailure ? storeFailure.cause : aborted()
  }
  const shelves = loads.flatMap(load => load.shelves)
  const failed = loads.flatMap(({ server, failure }) =>
    failure ? [{ server, kind: failureKindOf(failure.cause) }] : [],
  )
  return {
    servers,
    libraries: shelves.map(({ shelf }) => shelf),
    unavailable: failed.map(({ server, kind }) => ({ name: server.name, kind })),
    continuing: continued,
    kept: new Set(shelves.flatMap(({ kept }) => kept ?? [])),
    failed: failed.map(({ server }) => server.id),
  }
}

type ConnectionLoad<List> = {
  client: MediaClient
  lists: MediaLists<List>
  options: LoadOptions<List>
  server: MediaConnection
  startedMs: number
  goOn(): void
  progress: ReturnType<typeof countProgress>
  titles: ReturnType<typeof awaitTitles>
}

/** Never fails: what went wrong is a part of the answer. */
async function loadConnection<List>(load: ConnectionLoad<List>) {
  const { client, options, server, progress, titles } = load
  const { chosen = {}, changed = [], anew = [] } = options
  const previous = anew.includes(server.id) ? null : options.previous
  let failure: { cause: unknown } | undefined
  // One library that fails costs its connection the others too, so they need not go on.
  function goOn(): void {
    load.goOn()
    if (failure) throw failure.cause
  }
  function fail(cause: unknown): null {
    // A database that fails is the one failure that must not hide behind another.
    if (!failure || cause instanceof MediaStoreError) failure = { cause }
    return null
  }
  const made = rememberLists(load.lists, goOn)

  async function shelfOf(library: MediaLibrary): Promise<LoadedShelf<List> | null> {
    const work: LibraryWork<List> = {
      client: askingWhile(goOn, client),
      lists: made.lists,
      connectionId: server.id,
      library,
      previous: previous?.find(shelf => shelf.connectionId === server.id && shelf.library.id === library.id) ?? null,
      isNamed: changed.some(
        ({ connectionId, libraryId }) =>
          connectionId === server.id && (libraryId === undefined || libraryId === library.id),
      ),
      startedMs: load.startedMs,
      perLibrary: options.perLibrary ?? TITLES_PER_LIBRARY,
      withEpisodes: options.withEpisodes ?? false,
      episodesPerLibrary: options.episodesPerLibrary ?? EPISODES_PER_LIBRARY,
      goOn,
      onEntries: progress.entries,
      onTitlesWhole: () => titles.whole(server),
      async onShelf(shelf) {
        goOn()
        await options.onShelf?.(shelf)
        if (options.onShelf) made.handedOver(shelf)
      },
    }
    const loaded = await loadShelf(work).catch(fail)
    if (loaded) progress.libraryLoaded()
    return loaded
  }

  let shelves: (LoadedShelf<List> | null)[] = []
  try {
    const listed = await client.libraries(server.id)
    const wanted = listed.filter(({ id, kind }) => kind !== 'other' && (chosen[server.id]?.includes(id) ?? true))
    progress.librariesListed(wanted.length)
    titles.listed(server, wanted)
    shelves = await Promise.all(wanted.map(shelfOf))
  } catch (cause) {
    fail(cause)
  }
  if (failure) {
    titles.failed(server)
    await made.drop()
  }
  return {
    server,
    failure,
    shelves: failure ? [] : shelves.flatMap(shelf => shelf ?? []),
    dropLists: made.drop,
  }
}

/** Knows the lists that were made and not handed on, for the case that no shelf will keep them. */
function rememberLists<List>(lists: MediaLists<List>, goOn: () => void) {
  const made = new Set<List>()
  const remembering: MediaLists<List> = {
    ...lists,
    async collect(...args) {
      goOn()
      const list = await lists.collect(...args)
      made.add(list)
      return list
    },
    async merge(connectionId, libraryId, list, request) {
      goOn()
      const merged = await lists.merge(connectionId, libraryId, list, request)
      if (merged.list !== list) made.add(merged.list)
      return merged
    },
    async discard(list) {
      made.delete(list)
      await lists.discard(list)
    },
  }
  return {
    lists: remembering,
    handedOver({ items, episodes }: MediaShelf<List>): void {
      made.delete(items)
      if (episodes !== undefined) made.delete(episodes)
    },
    async drop(): Promise<void> {
      for (const list of made) await lists.discard(list).catch(() => {})
      made.clear()
    },
  }
}

function askingWhile(goOn: () => void, client: MediaClient): LibraryClient {
  const asking =
    <Args extends unknown[], Answer>(ask: (...args: Args) => Promise<Answer>) =>
    async (...args: Args) => {
      goOn()
      return ask(...args)
    }
  return {
    items: asking(client.items),
    changes: asking(client.changes),
    recent: asking(client.recent),
    episodes: asking(client.episodes),
    ...(client.ids && { ids: asking(client.ids) }),
  }
}

function countProgress(onProgress: (progress: LoadProgress) => void = () => {}) {
  const progress: LoadProgress = { loaded: 0, total: 0, titles: 0 }
  const add = (counts: Partial<LoadProgress>) => {
    progress.loaded += counts.loaded ?? 0
    progress.total += counts.total ?? 0
    progress.titles += counts.titles ?? 0
    onProgress({ ...progress })
  }
  add({})
  return {
    librariesListed: (total: number) => add({ total }),
    libraryLoaded: () => add({ loaded: 1 }),
    entries: (titles: number) => add({ titles }),
  }
}

/** Tells once when the titles of every library that still loads are whole. */
function awaitTitles(
  servers: MediaConnection[],
  onWhole: (connections: MediaConnection[], order: ShelfPlace[]) => void,
) {
  const unlisted = new Set(servers.map(({ id }) => id))
  const order = new Map<string, ShelfPlace[]>()
  const left = new Map<string, number>()
  let isTold = false

  function look(): void {
    const places = servers.flatMap(({ id }) => order.get(id) ?? [])
    if (isTold || unlisted.size > 0 || places.length === 0 || [...left.values()].some(count => count > 0)) return
    isTold = true
    onWhole(servers, places)
  }

  return {
    listed({ id }: MediaConnection, libraries: readonly MediaLibrary[]): void {
      unlisted.delete(id)
      order.set(
        id,
        libraries.map(library => ({ connectionId: id, libraryId: library.id })),
      )
      left.set(id, libraries.length)
      look()
    },
    whole({ id }: MediaConnection): void {
      left.set(id, (left.get(id) ?? 0) - 1)
      look()
    },
    failed({ id }: MediaConnection): void {
      unlisted.delete(id)
      left.set(id, 0)
      look()
    },
  }
}
