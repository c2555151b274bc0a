// The app's root without its screens: every concern and step as on the TV, over stores in memory, a clock that the test
// moves, and a control plane and providers that answer what the test says.

import { createHolders } from '../src/app/holders'
import { createMediaReports } from '../src/app/mediaReports'
import { createRoot } from '../src/app/root'
import type { Services } from '../src/app/services'
import { createPlaybackSlots } from '../src/app/slots'
import { STEPS } from '../src/app/steps'
import { createStoredCatalogs } from '../src/app/storedCatalogs'
import { legacyCatalogFiles } from '../src/catalog/db/legacyFiles'
import { createCatalogStore } from '../src/catalog/db/store'
import { catalogStoreSession } from '../src/catalog/load'
import { createJsonCommercialInventoryCache } from '../src/channels/inventoryStore'
import { createJsonLineupStore } from '../src/channels/lineupStore'
import { createJsonProgrammingStore } from '../src/channels/programming'
import { demoChannelSource, householdChannelSource } from '../src/channels/sources'
import type { ActiveBootstrap, Bootstrap, DeviceClient } from '../src/device/client'
import { createControlsStore } from '../src/device/controls/store'
import { createDvrEngine } from '../src/dvr/engine'
import { createJsonChannelSettings } from '../src/household/channelSettings'
import { createJsonCurrentProfile } from '../src/household/currentProfile'
import { createJsonLibraryChoice } from '../src/household/libraryChoice'
import { createJsonChosenSource, createJsonDeviceSession, createJsonPersonalSources } from '../src/household/sources'
import { createInMemoryGuideStore } from '../src/live/guideBlocks'
import { createInMemoryGuideDays } from '../src/live/guideDays'
import type { SourceLoader } from '../src/live/loader'
import type { Catalog, Source } from '../src/live/records'
import { createFixtureTitleMetadata } from '../src/media/metadata'
import { createLauncherIcon } from '../src/platform/launcherIcon'
import type { PlaybackModule } from '../src/platform/native'
import { TIMER_TURNS } from '../src/platform/ports/readTurns'
import { createMemoryPort, type TextPort } from '../src/platform/stores/ports'
import type { PlaybackState } from '../src/playback/controller'
import { createInMemoryPlaybackAdapter } from '../src/playback/inMemoryAdapter'
import { createModuleMultiviewAdapter } from '../src/playback/multiview/adapter'
import { createPlaybackSplit } from '../src/playback/split'
import { createGamesPoll } from '../src/sports/gamesPoll'
import { channelOpens } from '../src/telemetry/channelReports'
import { createMemoryState } from '../src/telemetry/memory'
import { openTestDatabase } from './catalogDatabase'
import { handClock } from './handClock'
import { mediaAtHand, type ServerAtHand } from './mediaAtHand'

// Long work lets the remote through whenever a few real milliseconds are over. On a busy machine that comes earlier, and a
// test would look before the work is done.
TIMER_TURNS.now = () => 0

/**
 * Active, but without profiles or assigned sources: what a test starts from if it says nothing
 * else.
 */
export const HOUSEHOLD: ActiveBootstrap = { status: 'active', branding: {}, profiles: [], assignedSources: [] }

/**
 * The name becomes the host, so sources with different names have different addresses.
 */
export function xtream(name: string): Source {
  return { kind: 'xtream', baseUrl: `http://${name}.example`, username: 'ann', password: 'secret' }
}

/** A provider's catalogue of one channel, which carries the provider's name. */
export function catalogOf(name: string): Catalog {
  const channel = {
    id: '1',
    name,
    guideId: `${name}.tv`,
    descriptor: { url: `http://${name}.example/1`, live: true as const },
  }
  return { live: [{ name: 'All', items: [channel] }], vod: [], series: [] }
}

/** What the TV keeps while it is off. */
export function createStorage(stored: Record<string, string> = {}) {
  // Each stored text gets its port right away, so the app finds it as if written before the last
  // switch-off.
  const texts = new Map<string, TextPort>(
    Object.entries(stored).map(([key, text]) => [key, createMemoryPort(text)] as const),
  )
  const database = openTestDatabase()
  return {
    catalogs: createCatalogStore(database.db),
    files: createMemoryFiles(),
    guides: createInMemoryGuideStore(),
    // The same key gives the same port each time. What one root writes, another root over the same
    // storage therefore reads, which is how a test restarts the app.
    secret(key: string): TextPort {
      const port = texts.get(key) ?? createMemoryPort()
      texts.set(key, port)
      return port
    },
  }
}

export type Storage = ReturnType<typeof createStorage>

/**
 * Pass the storage of an earlier root to start again with what that one kept. The returned `stop`
 * ends the steps and does not clear the storage.
 */
export function rootAtHand(storage: Storage = createStorage(), servers: ServerAtHand[] = []) {
  const clock = handClock()
  const { secret, files } = storage
  // A test replaces these functions to change the answers. The services look them up at each call,
  // so a replacement holds from the next request on.
  const world = {
    bootstrap: (): Bootstrap | Promise<Bootstrap> => HOUSEHOLD,
    catalog: (source: Source): Catalog | Promise<Catalog> => catalogOf(source.kind),
    appState: 'active',
    /** What the player's slots were asked for. */
    slots: [] as string[],
  }
  const listeners = new Set<(state: string) => void>()
  // The state is set before anybody is told, so a listener that asks for it gets the new one. The
  // listeners are copied, as one may leave or join while it is called.
  const become = (state: string) => {
    world.appState = state
    for (const listener of [...listeners]) listener(state)
  }
  const telemetry = { init() {}, wrap: <T>(component: T) => component, failure() {}, note() {}, state() {} }
  // Shared by the controller's `play`, `stop` and `getState`, and held outside the store.
  let playback: PlaybackState = { status: 'idle' }
  const nothing = () => {}
  const media = mediaAtHand(servers)

  const services: Services = {
    telemetry,
    clock,
    turns: TIMER_TURNS,
    channelSources: {
      household: householdChannelSource({
        client: media.client,
        lineups: createJsonLineupStore(files),
        programmings: createJsonProgrammingStore(files, TIMER_TURNS),
        commercialCache: createJsonCommercialInventoryCache(files),
      }),
      demo: demoChannelSource({ client: media.client, today: () => new Date(clock.now()) }),
    },
    channelOpens: channelOpens(),
    channelSettings: createJsonChannelSettings(secret('my-channels')),
    recorder: { ...createDvrEngine(undefined) },
    life: {
      state: () => world.appState,
      onChange(listener) {
        listeners.add(listener)
        return () => listeners.delete(listener)
      },
    },
    slots: createPlaybackSlots(),
    split: createPlaybackSplit(),
    holders: createHolders(),
    controller: {
      // Playing starts at once, without loading or buffering, and stays at position 0 whatever the
      // clock does. The key is left out of the descriptor when none was given.
      play({ url, live, key }) {
        const tracks = { audioTracks: [], subtitleTracks: [], audioTrackId: null, subtitleTrackId: null }
        const progress = { positionMs: 0, durationMs: null, stream: null, recentStalls: 0 }
        playback = {
          status: 'playing',
          descriptor: { url, live, ...(key !== undefined && { key }) },
          paused: false,
          buffering: false,
          ...tracks,
          ...progress,
        }
      },
      stop() {
        playback = { status: 'idle' }
      },
      // Hands out the state as it is now. The commands below it do nothing, so pausing or seeking
      // leaves it unchanged.
      getState: () => playback,
      pause: nothing,
      resume: nothing,
      seekBy: nothing,
      seekTo: nothing,
      present: nothing,
      keepPosition: nothing,
      selectAudio: nothing,
      selectSubtitle: nothing,
    },
    multiviewAdapter: slotsAtHand(world.slots),
    deviceClient: {
      // All codes are fixed, and each runs out ten minutes after the request by the test's clock,
      // so a test can let it expire by moving that clock.
      createSession: async () => ({ deviceId: 'tv', code: 'ABC234', expiresAt: clock.now() + 600_000 }),
      // Being async, this turns an error thrown by a test's `bootstrap` into a rejected promise,
      // as a failed request would give.
      bootstrap: async () => world.bootstrap(),
      redeemSetupCode: async () => {},
      requestSecretCode: async () => ({ code: 'LINK23', expiresAt: clock.now() + 600_000 }),
      requestClaimCode: async () => ({ code: 'MOVE45', expiresAt: clock.now() + 600_000 }),
      unlink: async () => {},
    } satisfies Partial<DeviceClient> as unknown as DeviceClient,
    mediaClient: media.client,
    mediaReports: createMediaReports(() => media.client),
    mediaReporter: { ...createInMemoryPlaybackAdapter().adapter, settled: async () => {} },
    libraryChoice: createJsonLibraryChoice(secret('media-libraries')),
    personalSources: createJsonPersonalSources(secret('list')),
    currentProfile: createJsonCurrentProfile(secret('current-profile')),
    deviceSession: createJsonDeviceSession(secret('device-id')),
    chosenSource: createJsonChosenSource(secret('chosen-source')),
    guideDays: createInMemoryGuideDays(),
    guideBlocks: storage.guides,
    catalogs: createStoredCatalogs({
      session: catalogStoreSession(async () => storage.catalogs),
      legacy: legacyCatalogFiles(files),
      files,
      telemetry,
    }),
    scoreboard: null,
    gamesPoll: createGamesPoll({ clock, life: { state: () => 'active', onChange: () => () => {} } }),
    loader: {
      // Async for the same reason as `bootstrap` above: a test's function may return, throw or
      // give a promise.
      loadCatalog: async (source: Source) => world.catalog(source),
      // The guide is fetched now and covers the asked window, but has no channels in it. A test
      // thus gets an answered guide without programmes, not a failed one.
      loadGuide: async (_source, _channels, window) => ({ fetchedAtMs: clock.now(), window, channels: new Map() }),
      loadNowNext: async () => ({}),
      loadCatchUp: async () => [],
      maxConnections: () => undefined,
      validate: async () => {},
    } satisfies Partial<SourceLoader> as unknown as SourceLoader,
    titleMetadata: createFixtureTitleMetadata({}),
    seasonalTitles: { titles: async () => [] },
    trailers: { resolve: async id => ({ url: `http://trailers.example/${id}`, expiresAt: clock.now() + 600_000 }) },
    categoryControls: createControlsStore(files),
    // Twelve fresh random bytes for each call, so sealed texts differ between runs and a test
    // can't compare them literally.
    sealNonce: async () => crypto.getRandomValues(new Uint8Array(12)),
    secret,
    installed: undefined,
    installer: null,
    launcherIcon: createLauncherIcon(undefined),
    memory: createMemoryState(telemetry),
    prefetch: async () => true,
  }

  // The steps have their first rounds while the result below is put together, before the caller
  // holds `world`. What they ask for at once is answered with the defaults.
  const root = createRoot(services)
  return {
    root,
    store: root.store,
    world,
    clock,
    storage,
    services,
    media,
    stop: runSteps(root),
    // The app leaves the foreground before the time passes and returns after it, so listeners see
    // both changes and, on the return, a clock that has moved on.
    sleep(ms: number): void {
      become('background')
      clock.sleep(ms)
      become('active')
    },
    // The names on the first page of live channels, of ten at most, or undefined as long as the
    // store has no view.
    channels: () =>
      root.store
        .getState()
        .view?.page('live', 0, 0, 10)
        .then((items: readonly { name: string }[]) => items.map(({ name }) => name)),
  }
}

function slotsAtHand(asked: string[]) {
  // Only the second argument is noted, as the address; a call without one leaves just its name.
  const note =
    (call: string) =>
    (...[, url]: unknown[]) =>
      void asked.push(url === undefined ? call : `${call} ${url}`)
  // Only these three calls exist on the player, so the cast below hides from the type checker that
  // others would fail.
  const player = { multiPlay: note('play'), multiAdoptPrimary: note('adopt'), multiStopAll: note('stop all') }
  return createModuleMultiviewAdapter(player as unknown as PlaybackModule, () => () => {})
}

/** As the screen's toolkit does it: the clean-ups of all steps that run again come before the first of them runs. */
function runSteps(root: ReturnType<typeof createRoot>): () => void {
  // What each step last saw and how to end it. `seen` is undefined until the first run, which
  // makes every step due once, whatever it watches.
  const running = STEPS.map(step => ({
    step,
    seen: undefined as readonly unknown[] | undefined,
    stop: undefined as (() => void) | undefined,
  }))
  // Steps change the store, and the store calls `run` again from within. This flag makes that
  // inner call return, and the loop picks the change up.
  let isRunning = false
  function run(): void {
    // A step that changes the state is followed by another round, not interrupted.
    if (isRunning) return
    isRunning = true
    // Goes round until no step is due. Each round reads the state afresh, so changes made by steps
    // or clean-ups of the round before are seen.
    for (;;) {
      const state = root.store.getState()
      // All due steps are picked from one state before any of them is stopped or run, so the order
      // of the steps doesn't change who is chosen.
      const due = running.flatMap(one => {
        const watched = one.step.watch(state)
        // Values are compared by identity: a new array with the same contents makes the step run
        // again. If a step watches nothing, it runs only once.
        return one.seen && watched.every((value, at) => Object.is(value, one.seen?.[at])) ? [] : [{ one, watched }]
      })
      if (due.length === 0) break
      // All clean-ups first, as one step's clean-up could otherwise undo what another has just set
      // up.
      for (const { one } of due) one.stop?.()
      for (const { one, watched } of due) {
        // Noted before the step runs, and from the state it was chosen by. If the step changes a
        // value that it watches itself, it is due again in the next round, so such a change has to
        // settle or the loop never ends.
        one.seen = watched
        one.stop = one.step.run(root)
      }
    }
    // Cleared only when nothing is due, so the next change of the store starts a new series of
    // rounds.
    isRunning = false
  }
  // The first rounds need no subscription, since the loop itself notices what the steps change.
  run()
  const unsubscribe = root.store.subscribe(run)
  return () => {
    // The subscription goes first. A clean-up that changes the store would otherwise start steps
    // again while they are being ended.
    unsubscribe()
    // Steps that returned no clean-up are passed over.
    for (const { stop } of running) stop?.()
  }
}

/**
 * Files live as long as this object, so they outlast a root but not its storage. They start empty:
 * the texts given to `createStorage` go to the secrets alone.
 */
function createMemoryFiles() {
  const texts = new Map<string, string>()
  return {
    // A key that was never written reads as null, while a file written as empty text reads as that
    // text.
    read: async (key: string) => texts.get(key) ?? null,
    async write(key: string, text: string) {
      texts.set(key, text)
    },
  }
}
