// Builds what lives as long as the app, once and in this order. Nothing here waits for storage or the network.

import { hexToBytes } from '@noble/hashes/utils.js'
import { Image } from 'react-native'
import { createCatalogDiagnostics } from '../catalog/db/diagnostics'
import { legacyCatalogFiles } from '../catalog/db/legacyFiles'
import { openCatalogStore } from '../catalog/db/open'
import { catalogStoreSession } from '../catalog/load'
import { createJsonCommercialInventoryCache } from '../channels/inventoryStore'
import { createJsonLineupStore } from '../channels/lineupStore'
import { createJsonProgrammingStore } from '../channels/programming'
import { demoChannelSource, householdChannelSource } from '../channels/sources'
import { createDeviceClient } from '../device/client'
import { createControlsStore } from '../device/controls/store'
import { createDeviceSecretStore } from '../device/secretStore'
import { createDvrEngine } from '../dvr/engine'
import { createJsonChannelSettings } from '../household/channelSettings'
import { createJsonCurrentProfile } from '../household/currentProfile'
import { createJsonLibraryChoice } from '../household/libraryChoice'
import { createJsonChosenSource, createJsonDeviceSession, createJsonPersonalSources } from '../household/sources'
import { createBlockGuideStore } from '../live/guideBlocks'
import { createJsonGuideDays } from '../live/guideDays'
import { createSourceLoader } from '../live/loader'
import { createHttpTitleMetadata } from '../media/metadata'
import { reportMediaPlayback } from '../media/reporter'
import { createHttpSeasonalTitles } from '../media/seasonalTitles'
import { createHttpTrailerResolver } from '../media/trailers'
import { CONTROL_PLANE_URL, SCOREBOARD_URL, TITLE_ARTWORK_URL } from '../platform/build'
import { createLauncherIcon } from '../platform/launcherIcon'
import { nativeModules } from '../platform/native'
import { createNativeFileStore } from '../platform/ports/fileStore'
import { deviceReadTurns } from '../platform/ports/readTurns'
import { createNativeSecretStore, nativeRandomHex } from '../platform/ports/secretStore'
import { createSourceHttp } from '../platform/ports/sourceHttp'
import { createPlaybackController } from '../playback/controller'
import { createMultiviewPlaybackAdapter } from '../playback/multiview/adapter'
import { createNativePlaybackAdapter } from '../playback/nativeAdapter'
import { createRecoveringPlaybackAdapter } from '../playback/recovering'
import { createPlaybackSplit } from '../playback/split'
import { installedApp } from '../settings/updates/installed'
import { createNativeInstaller } from '../settings/updates/installer'
import { createGamesPoll } from '../sports/gamesPoll'
import { createEspnScoreboard } from '../sports/scoreboard'
import { channelOpens } from '../telemetry/channelReports'
import { createMemoryState } from '../telemetry/memory'
import { playerErrorFacts } from '../telemetry/playbackFacts'
import { telemetry } from '../telemetry/telemetry'
import { reportingDeviceClient, reportingMediaClient, reportingSourceLoader, wakeWindow } from '../telemetry/wrappers'
import { deviceClock, deviceLife } from './device'
import { createHolders } from './holders'
import { createHouseholdMediaClient } from './mediaClient'
import { createMediaReports } from './mediaReports'
import { createObservedAdapter } from './observedAdapter'
import { createPlaybackSlots } from './slots'
import { createStoredCatalogs } from './storedCatalogs'

/**
 * Follows the returned object, so a service added there is part of the type at once.
 */
export type Services = ReturnType<typeof createServices>

/**
 * Earlier pieces are passed into later ones, so most lines cannot move freely. Two constants are
 * mentioned above their declaration, mediaClient and deviceSession. That works because only arrow
 * functions mention them there: calling one of those while this function still runs above the
 * declaration would reach a constant that has no value yet.
 */
export function createServices() {
  // Comes before the rest because the player adapter, the catalogue diagnostics and the memory
  // state below are all handed this telemetry.
  telemetry.init()
  const clock = deviceClock()
  const life = deviceLife()

  // The same object goes into the observed adapter and out to the caller. It has to be filled in
  // place, since the adapter would not learn of a replacement.
  const slots = createPlaybackSlots()
  const split = createPlaybackSplit()
  const holders = createHolders()
  // Takes a function because the media client is built further down.
  const mediaReports = createMediaReports(() => mediaClient)
  // The player is wrapped from the inside out: the native adapter, recovery around it, the
  // observer that gets the slots and telemetry, and media reporting outermost. The controller
  // below is given the outermost layer, so its calls enter there. Changing the nesting changes
  // what each layer gets to see.
  const mediaReporter = reportMediaPlayback(
    createObservedAdapter(
      createRecoveringPlaybackAdapter(
        createNativePlaybackAdapter(error => telemetry.note('Player reconnecting', playerErrorFacts(error))),
        {
          // Only a change to 'active' calls wake; the other states are ignored.
          onWake: wake => life.onChange(state => state === 'active' && wake()),
        },
      ),
      slots,
      telemetry,
    ),
    mediaReports.send,
    {
      elapsed: clock.elapsed,
      unsent: createNativeSecretStore('media-unsent-report'),
      keepAlive: mediaReports.keepAlive,
    },
  )
  // Resume, subtitles and audio are handed over as the holders' forwarders, because the controller
  // needs them now, before the caller has the holders in hand.
  const controller = createPlaybackController(
    mediaReporter,
    holders.forwarders.resume,
    clock.elapsed,
    holders.forwarders.subtitles,
    holders.forwarders.audio,
  )

  // One instance serves the device client, the media client and the three HTTP services that use
  // asDevice, so they all draw on the same secret.
  const deviceSecrets = createDeviceSecretStore({
    store: createNativeSecretStore('device-secret'),
    random: nativeRandomHex,
  })
  // Fed by the life changes on the next line and read by the device client through justBack.
  // Without that subscription it would hear of no change.
  const wakes = wakeWindow()
  life.onChange(wakes.change)
  const deviceClient = reportingDeviceClient(createDeviceClient(CONTROL_PLANE_URL, { secrets: deviceSecrets }), {
    justBack: wakes.justBack,
  })
  // Shared by title metadata, trailers and seasonal titles. Id and secret are functions, so they
  // are looked up when needed and not fixed at the start.
  const asDevice = {
    baseUrl: CONTROL_PLANE_URL,
    // Has to be an arrow: writing deviceSession.get here would read the constant before its
    // declaration. The media client below can take the method itself because it is built later.
    deviceId: () => deviceSession.get(),
    // A failed read of the secret becomes null, so these services see a missing secret and not a
    // rejected promise.
    deviceSecret: () => deviceSecrets.secret().catch(() => null),
  }
  const personalSources = createJsonPersonalSources(createNativeSecretStore('list'))
  const currentProfile = createJsonCurrentProfile(createNativeSecretStore('current-profile'))
  const deviceSession = createJsonDeviceSession(createNativeSecretStore('device-id'))
  const opens = channelOpens()
  // Must stay below deviceSession and deviceSecrets, whose methods are read right here. The claims
  // come from the same opens object that is returned as channelOpens.
  const mediaClient = reportingMediaClient(
    createHouseholdMediaClient({
      secret: createNativeSecretStore,
      deviceId: deviceSession.get,
      deviceSecret: deviceSecrets.secret,
    }),
    { callerReports: opens.claims },
  )
  const chosenSource = createJsonChosenSource(createNativeSecretStore('chosen-source'))
  const guideDays = createJsonGuideDays(createNativeSecretStore('guide-days'))
  // One instance is passed to the guide blocks, the source loader and the programming store, and
  // also returned. Giving one of them its own would take it out of the shared turns.
  const turns = deviceReadTurns()
  const guideBlocks = createBlockGuideStore(createNativeFileStore(), { turns })
  // The catalogue store is passed as a function that opens it, which leaves the moment of opening
  // to the session.
  const catalogs = createStoredCatalogs({
    session: catalogStoreSession(() => openCatalogStore(createCatalogDiagnostics(telemetry))),
    legacy: legacyCatalogFiles(createNativeFileStore()),
    files: createNativeFileStore(),
    telemetry,
  })
  const loader = reportingSourceLoader(createSourceLoader(createSourceHttp(), turns))

  // Shared by the lineup, programming and commercial stores of the household channels.
  const files = createNativeFileStore()

  // Some helpers stay inside: deviceSecrets, wakes, asDevice and files are reachable only through
  // the services built with them.
  return {
    telemetry,
    clock,
    turns,
    channelSources: {
      household: householdChannelSource({
        client: mediaClient,
        lineups: createJsonLineupStore(files),
        programmings: createJsonProgrammingStore(files, turns),
        commercialCache: createJsonCommercialInventoryCache(files),
      }),
      demo: demoChannelSource({ client: mediaClient }),
    },
    channelOpens: opens,
    channelSettings: createJsonChannelSettings(createNativeSecretStore('my-channels')),
    life,
    slots,
    split,
    holders,
    controller,
    multiviewAdapter: createMultiviewPlaybackAdapter(),
    deviceClient,
    mediaClient,
    mediaReports,
    mediaReporter,
    libraryChoice: createJsonLibraryChoice(createNativeSecretStore('media-libraries')),
    personalSources,
    currentProfile,
    deviceSession,
    chosenSource,
    guideDays,
    guideBlocks,
    catalogs,
    loader,
    titleMetadata: createHttpTitleMetadata({ ...asDevice, artworkOrigin: TITLE_ARTWORK_URL }),
    trailers: createHttpTrailerResolver(asDevice),
    seasonalTitles: createHttpSeasonalTitles(asDevice),
    categoryControls: createControlsStore(createNativeFileStore()),
    // Two hex digits make one byte, so the first 24 digits give 12 bytes. Each call draws fresh
    // random digits, so no value is kept for reuse.
    sealNonce: async () => hexToBytes((await nativeRandomHex()).slice(0, 24)),
    secret: createNativeSecretStore,
    scoreboard: SCOREBOARD_URL
      ? createEspnScoreboard(SCOREBOARD_URL, { get: (url, signal) => fetch(url, { signal }), after: clock.after })
      : null,
    gamesPoll: createGamesPoll({ clock, life }),
    recorder: createDvrEngine(nativeModules.NativeDvrModule),
    installed: installedApp(),
    installer: createNativeInstaller(),
    launcherIcon: createLauncherIcon(nativeModules.LauncherIconModule),
    memory: createMemoryState(telemetry),
    // Calls prefetch on Image itself and passes the address alone, so extra arguments from a
    // caller, such as the index in a map, are dropped.
    prefetch: (url: string) => Image.prefetch(url),
  }
}
