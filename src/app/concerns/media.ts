// The libraries of the household's media servers: there at once from the last run, then kept up to date for as long as
// this viewer uses them.

import type { CatalogStore } from '../../catalog/db/store'
import { prepareGuides } from '../../channels/guide'
import type { ChannelSource } from '../../channels/sources'
import type { createJsonLibraryChoice, LibraryChoice } from '../../household/libraryChoice'
import { MediaServerError, MediaStoreError } from '../../media/errors'
import type { MediaItemRef } from '../../media/itemRef'
import type { LoadProgress } from '../../media/library/load'
import { loadMediaCatalog } from '../../media/library/memoryCatalog'
import { PROXY_ARTWORK } from '../../media/proxyArtwork'
import type { ContinueItem, MediaCatalog, MediaChange, MediaClient } from '../../media/records'
import { createMediaRefresh, type MediaRefresh } from '../../media/refresh'
import type { SignArtwork } from '../../media/stored/credentials'
import { migrateMediaCache } from '../../media/stored/legacyCache'
import {
  cachedMedia,
  loadMediaIntoStore,
  type MediaResult,
  storeContinuing,
  storedMarks,
  storeMarks,
  withCurrentMediaTitles,
} from '../../media/stored/load'
import { mediaPosters } from '../../media/stored/lookups'
import type { ReadTurns } from '../../platform/ports/readTurns'
import type { Clock, Life, Stop } from '../ports'
import { type AppState, type AppStore, markSteps } from '../state/appState'
import { isActive } from '../state/derived/device'
import { hasLibraries, mediaUse } from '../state/derived/media'
import { settingsOpen } from '../state/derived/screen'
import { isKids } from '../state/derived/viewer'
import { NO_MEDIA } from '../state/media'
import { step } from '../step'
import type { StoredCatalogs } from '../storedCatalogs'
import { whileActive } from '../whileActive'

const POLL_MS = 300_000
const RETRY_MS = 10_000

export type MediaPorts = {
  store: AppStore
  mediaClient: MediaClient
  libraryChoice: ReturnType<typeof createJsonLibraryChoice>
  catalogs: StoredCatalogs
  channelSources: { household: Pick<ChannelSource, 'lineups'> }
  clock: Clock
  turns: ReadTurns
  life: Life
}

/** From when media are wanted until they no longer are. */
type Load = { signal: AbortSignal; refresh: MediaRefresh; kept: Promise<void> }

export function createMedia(ports: MediaPorts) {
  const { store, mediaClient: client, libraryChoice, catalogs, channelSources, clock, turns, life } = ports
  let load: Load | null = null
  let stopLoad: Stop = () => {}
  /** The last result that lies in the database. */
  let stored: MediaResult | null = null
  let isInMemory = false
  /** Whether the last refresh read the episodes too, which only My Channels need. */
  let withEpisodes = false
  /** Signed in, and not read since. */
  let anew: string[] = []
  let signer: SignArtwork = url => url
  // Views last longer than logins, so they ask for the newest one.
  const sign: SignArtwork = url => signer(url)

  const current = () => store.getState()

  function show(catalog: MediaCatalog, result: MediaResult | null): void {
    stored = result
    store.setState({ mediaCatalog: catalog, mediaRows: result?.rows ?? null })
  }

  /** What the last run left. Never fails: the servers have it all. */
  async function showKept(signal: AbortSignal): Promise<void> {
    try {
      const database = await catalogs.mediaStore()
      if (!database) return await catalogs.removeOldMedia()
      signer = await client.signArtwork()
      const read = () => cachedMedia(database, { sign, now: clock.now })
      const kept = (await read()) ?? ((await migrateMediaCache(database, catalogs.files)) ? await read() : null)
      const marked = await storedMarks(database)
      if (signal.aborted || !kept || current().mediaCatalog) return
      if (marked && current().watchMarks.size === 0) {
        store.setState({ watchMarks: marked.marks, watchMarkedAtMs: marked.markedAtMs })
      }
      show(kept.catalog, kept)
    } catch {
      // Nothing kept, then.
    } finally {
      if (!signal.aborted) markSteps(store, 'media')
    }
  }

  async function refresh({ signal, kept }: Load, changed: MediaChange[]): Promise<'retry' | undefined> {
    await kept
    const signedIn = anew
    const lineup = await channelSources.household.lineups.load().catch(() => null)
    withEpisodes = lineup?.enabled === true
    let hasFailedToContinue = false
    const options = {
      chosen: await libraryChoice.load(),
      changed,
      anew: signedIn,
      withEpisodes,
      onProgress: tellBuild,
      signal,
      now: clock.now,
      onContinueFailed(kind: string) {
        if (kind === 'unavailable') hasFailedToContinue = true
      },
    }
    readArtworkHeaders(signal)
    const catalog = (await loadStored(options)) ?? (await loadIntoMemory(options))
    // One that has not answered still has its pictures under the old address.
    const failed = catalog.servers.filter(server => catalog.unavailable.some(({ name }) => name === server.name))
    anew = anew.filter(id => !signedIn.includes(id) || failed.some(server => server.id === id))
    if (!signal.aborted) store.setState({ mediaServers: catalog.servers })
    const mayPass = hasFailedToContinue || catalog.unavailable.some(({ kind }) => kind === 'unavailable')
    return mayPass ? 'retry' : undefined
  }

  type LoadOptions = {
    chosen: LibraryChoice
    changed: MediaChange[]
    anew: string[]
    withEpisodes: boolean
    onProgress(progress: LoadProgress): void
    signal: AbortSignal
    now(): number
    onContinueFailed(kind: string): void
  }

  /** null when there is no database to rely on. */
  async function loadStored(options: LoadOptions): Promise<MediaCatalog | null> {
    const { signal } = options
    const database = await catalogs.mediaStore()
    if (!database) return null
    signer = await client.signArtwork()
    const previous = stored
    const continuing = current().mediaCatalog?.continue
    try {
      const result = await loadMediaIntoStore(client, database, {
        ...options,
        sign,
        previous,
        // Reading them would hold up the first screen.
        withTitles: () => options.withEpisodes && current().startupDone,
        onRows: mediaRows => !signal.aborted && !hasLibraries(current()) && store.setState({ mediaRows }),
      })
      if (result.withTitles) await prepareGuides(result.catalog, turns)
      if (signal.aborted || result === previous) return result.catalog
      // A film that ended meanwhile knows better what goes on.
      const newest = current().mediaCatalog?.continue
      const catalog = newest && newest !== continuing ? { ...result.catalog, continue: newest } : result.catalog
      show(catalog, { ...result, catalog })
      return catalog
    } catch (error) {
      // Lists that were dropped under an ended load say nothing about the database.
      if (signal.aborted || !(error instanceof MediaStoreError)) throw error
      catalogs.mediaFailed(error)
      return null
    }
  }

  async function loadIntoMemory(options: LoadOptions): Promise<MediaCatalog> {
    const previous = isInMemory ? current().mediaCatalog : null
    const catalog = await loadMediaCatalog(client, { ...options, previous })
    if (options.signal.aborted) return catalog
    isInMemory = true
    if (catalog !== current().mediaCatalog) show(catalog, null)
    return catalog
  }

  /** Whoever waits for new channels sees the libraries being read. */
  function tellBuild(progress: LoadProgress): void {
    const { channelBuild } = current()
    if (channelBuild?.phase === 'libraries') store.setState({ channelBuild: { ...channelBuild, ...progress } })
  }

  /** Servers, or the choice among their libraries, have changed. */
  function reload(): void {
    store.setState(({ mediaReload }) => ({ mediaReload: mediaReload + 1 }))
  }

  function readArtworkHeaders(signal: AbortSignal): void {
    client.imageHeaders().then(
      headers => !signal.aborted && store.setState({ artworkHeaders: { prefix: PROXY_ARTWORK, headers } }),
      () => {},
    )
  }

  return {
    /** Shows and refreshes the libraries until the answered function is called. */
    start(): Stop {
      const stop = new AbortController()
      const { signal } = stop
      store.setState({ mediaLoading: true })
      const begun: Load = {
        signal,
        kept: showKept(signal),
        refresh: createMediaRefresh({
          refresh(changed) {
            if (anew.length > 0) store.setState({ mediaLoading: true })
            return refresh(begun, changed).finally(() => !signal.aborted && store.setState({ mediaLoading: false }))
          },
          retryMs: RETRY_MS,
          // A request without an answer fails as a type error.
          retries: error =>
            error instanceof TypeError || (error instanceof MediaServerError && error.kind === 'unavailable'),
          held: () => life.state() !== 'active',
          later: (run, ms) => clock.after(ms, run),
        }),
      }
      load = begun
      begun.refresh.check()
      stopLoad = () => {
        stop.abort()
        begun.refresh.stop()
        if (load !== begun) return
        load = null
        stored = null
        isInMemory = false
        store.setState(NO_MEDIA)
      }
      return stopLoad
    },

    /** The household left. Its libraries are dropped after this, and a load under way would store them again. */
    forget(): void {
      stopLoad()
      anew = []
      store.setState({ mediaServers: null, artworkHeaders: null, addingServer: null })
    },

    check: () => load?.refresh.check(),
    changed: (change: MediaChange) => load?.refresh.changed(change),

    /** My Channels were switched on or off. */
    followLineup(isOn: boolean): void {
      if (isOn !== withEpisodes) load?.refresh.check()
    },

    /** Reads the titles that My Channels are made of. */
    async readTitles(): Promise<void> {
      const database = await catalogs.mediaStore()
      const result = stored
      if (!database || !result || result.withTitles) return
      const complete = await withCurrentMediaTitles(database, result, sign).catch(() => result)
      if (complete.withTitles) await prepareGuides(complete.catalog, turns)
      if (stored === result && complete !== result) show(complete.catalog, complete)
    },

    /** By `titleKey`; null when they are not in the database. */
    async posters(refs: readonly MediaItemRef[]) {
      const database = await catalogs.mediaStore()
      return database && stored && mediaPosters(database, stored, refs, sign)
    },

    /** A server was signed in to, perhaps not for the first time. */
    connected(connectionId: string): void {
      anew = [...anew, connectionId]
      store.setState({ mediaLoading: true })
      reload()
    },

    reload,

    /** Fails when the server is still there. */
    async disconnect(connectionId: string): Promise<void> {
      await client.disconnect(connectionId)
      await libraryChoice.set(connectionId, null).catch(() => {})
      store.setState(({ mediaServers }) => ({
        mediaServers: mediaServers?.filter(({ id }) => id !== connectionId) ?? null,
      }))
      reload()
    },

    async readServers(): Promise<void> {
      const mediaServers = await client.connections().catch(() => null)
      // The demo brings channels of its own where there are no servers, or none can be found.
      if (mediaServers) store.setState({ mediaServers })
      else if (current().source?.kind === 'demo' && !current().mediaServers) store.setState({ mediaServers: [] })
    },

    setContinuing(continuing: ContinueItem[]): void {
      const { mediaCatalog } = current()
      if (!mediaCatalog) return
      const catalog = { ...mediaCatalog, continue: continuing }
      if (stored) {
        stored = { ...stored, catalog }
        keep(database => storeContinuing(database, continuing))
      }
      store.setState({ mediaCatalog: catalog })
    },

    keepMarks(): void {
      const { watchMarks: marks, watchMarkedAtMs: markedAtMs } = current()
      keep(database => storeMarks(database, { marks, markedAtMs }))
    },
  }

  /** For the next start, which may find the servers off. */
  async function keep(write: (database: CatalogStore) => Promise<void>): Promise<void> {
    const database = await catalogs.mediaStore()
    if (database) await write(database).catch(() => {})
  }
}

export type Media = ReturnType<typeof createMedia>

export const LOAD_MEDIA = step(
  'load the media libraries',
  state => [mediaUse(state).load],
  ({ store, media }) => (mediaUse(store.getState()).load ? media.start() : undefined),
)

export const FOLLOW_MEDIA_SERVERS = step(
  'follow the media servers',
  state => [mediaUse(state).load, state.mediaReload],
  ({ store, services, media }) => {
    if (!mediaUse(store.getState()).load) return
    const { life, clock, mediaClient } = services
    const follow = () => {
      const stopWatching = mediaClient.watch(media.changed)
      const stopPolling = clock.every(POLL_MS, media.check)
      return () => {
        stopWatching()
        stopPolling()
      }
    }
    return whileActive(life, follow, media.check)
  },
)

export const CHECK_MEDIA_AFTER_CHANGES = step(
  'check the media libraries when a server came or went',
  state => [state.mediaReload],
  ({ media }) => media.check(),
)

export const CHECK_MEDIA_FOR_CHANNELS = step(
  'read the episodes that My Channels need',
  state => [state.lineupRead, state.lineup?.enabled],
  ({ store, media }) => {
    const { lineupRead, lineup } = store.getState()
    if (lineupRead) media.followLineup(lineup?.enabled === true)
  },
)

export const READ_TITLES_FOR_CHANNELS = step(
  'read the titles that My Channels need',
  state => [state.startupDone, state.mediaCatalog, state.lineup?.enabled],
  ({ store, media }) => {
    const { startupDone, mediaCatalog, lineup } = store.getState()
    if (startupDone && lineup?.enabled && mediaCatalog?.titles === false) void media.readTitles()
  },
)

export const CHECK_MEDIA_AFTER_SETTINGS = step(
  'check the media libraries when the settings close',
  state => [settingsOpen(state)],
  ({ store, media }) => (settingsOpen(store.getState()) ? media.check : undefined),
)

/** The settings list them, and the demo gives way to them. */
const asksForServers = (state: AppState) =>
  isActive(state) && !isKids(state) && (state.panel === 'settings' || state.source?.kind === 'demo')

export const READ_MEDIA_SERVERS = step(
  'read which media servers there are',
  state => [asksForServers(state), state.mediaReload],
  ({ store, media }) => {
    if (asksForServers(store.getState())) void media.readServers()
  },
)

export const MEDIA_IS_READY = step(
  'no media libraries to open',
  state => [mediaUse(state).load, isKids(state) || state.mediaSettings !== null],
  ({ store }) => {
    const state = store.getState()
    if (!mediaUse(state).load && (isKids(state) || state.mediaSettings)) markSteps(store, 'media')
  },
)

export const REMOVE_OLD_MEDIA = step(
  'remove old media files that nobody will read',
  state => [isActive(state), state.mediaSettings !== null, state.lineupRead, mediaUse(state).load],
  ({ store, services }) => {
    const state = store.getState()
    const isKnown = isActive(state) && state.mediaSettings !== null && state.lineupRead
    if (isKnown && !mediaUse(state).load) void services.catalogs.removeOldMedia()
  },
)

export const SAMPLE_MEDIA = step(
  'sample the memory of new media libraries',
  state => [state.mediaCatalog],
  ({ store, services }) => services.memory.media(store.getState().mediaCatalog),
)
