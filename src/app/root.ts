// Joins the root's concerns, one after the other. Everything reads the state when it is called, so no call made earlier
// acts on old values.

import type { CatalogBrowseHandle } from '../browse/types'
import { channelIdOf } from '../channels/address'
import { cachedEntryFor, type EntryCache } from '../live/entries'
import { createSourceSetup } from '../live/setup'
import { createPreviewStills } from '../media/previewStills'
import { createChannels } from './concerns/channels'
import { createChrome } from './concerns/chrome'
import { createControls } from './concerns/controls'
import { createDeviceCodes } from './concerns/deviceCodes'
import { createFormerSources } from './concerns/formerSources'
import { createGames } from './concerns/games'
import { createGuide } from './concerns/guide'
import { createKeptTitles } from './concerns/keptTitles'
import { createLoginQuestion } from './concerns/loginQuestion'
import { createMedia } from './concerns/media'
import { createMediaSetup } from './concerns/mediaSetup'
import { createMultiview } from './concerns/multiview'
import { createPairing } from './concerns/pairing'
import { createPanel } from './concerns/panel'
import { createPins } from './concerns/pins'
import { createPlayer } from './concerns/player'
import type { Wanted } from './concerns/playRequests'
import { createProfiles } from './concerns/profiles'
import { createRecorder, createRecording } from './concerns/recording'
import { createRecordingUpkeep } from './concerns/recordingUpkeep'
import { createSettings } from './concerns/settings'
import { createSourceChoice } from './concerns/sourceChoice'
import { createSources } from './concerns/sources'
import { createSurfing } from './concerns/surfing'
import { createTitles } from './concerns/titles'
import { createTunedChannel } from './concerns/tunedChannel'
import { createUpdates } from './concerns/updates'
import { createViewer } from './concerns/viewer'
import { createWatchMarks } from './concerns/watchMarks'
import { createBackPress } from './input/back'
import { createLayerBacks } from './input/layerBacks'
import type { Services } from './services'
import { createAppStore } from './state/appState'
import { NOTHING_OPEN } from './state/open'
import type { PinQuestion } from './state/pins'

/** A screen's own say over keys, while it shows. Each answers whether it took the key. */
export type KeyHandler = (key: string, long: boolean) => boolean

/**
 * Taken from what createRoot returns, so a concern added to the object at its end reaches every
 * user of this type without a second declaration.
 */
export type Root = ReturnType<typeof createRoot>

/**
 * Builds the concerns in the order they need each other: a concern handed over directly must
 * already exist, as sources must before settings. Where two need each other, the earlier one gets
 * an arrow function that looks up the later const when it is called. Such an arrow must not run
 * while createRoot is still building, since reading a const before its line has run throws a
 * ReferenceError.
 */
export function createRoot(services: Services) {
  const { clock, slots } = services
  // Self-updating is settled here, once, by whether the services bring an installer; null means it
  // doesn't.
  const store = createAppStore({ updatesItself: services.installer !== null })
  // Filled by the screens as they mount, by plain assignment and outside the store, so that
  // registering a handler renders nothing. Null stands for no such screen at the moment.
  const handlers: {
    browse: CatalogBrowseHandle | null
    scrubber: KeyHandler | null
    seekPeek: KeyHandler | null
  } = { browse: null, scrubber: null, seekPeek: null }
  // What nearly every concern receives. The spread copies the fields of services as they are now,
  // and the three functions below them reach things that come or change later.
  const ports = {
    ...services,
    store,
    // A function and not the handle itself: handlers.browse is null at this point, and a copied
    // value would stay null for good.
    browse: () => handlers.browse,
    askPin: (question: PinQuestion): void => pins.ask(question),
    checkServers: (): void => media.check(),
  }
  // One cache for the life of the root. Being a WeakMap, it doesn't keep its keys in memory, so
  // what is cached for an object can go when that object goes.
  const entries: EntryCache = new WeakMap()

  const viewer = createViewer(ports)
  const keptTitles = createKeptTitles(ports)
  const guide = createGuide(ports)
  // Setup and sources need each other. Setup comes first and reaches sources only through these
  // two arrows, while sources takes the finished setup. Of what a load yields, setup gets the view
  // alone.
  const setup = createSourceSetup({
    ...services,
    loader: { loadCatalog: source => sources.load(source).then(({ view }) => view) },
    chosenSource: { set: source => sources.choose(source) },
  })
  const channels = createChannels(ports)
  // The player below takes tune, leave and takeEnd from here, so the player itself can only be
  // handed over as a function.
  const tunedChannel = createTunedChannel({ ...ports, channelSource: channels.source, streams: () => player })
  const titles = createTitles({ ...ports, channelSource: channels.source })
  const controls = createControls(ports)
  const formerSources = createFormerSources({
    ...ports,
    guide,
    controls,
    keptTitles,
    viewer,
    // The upkeep is made much further down, since it needs the recorder; by the time a source is
    // replaced it exists.
    moveTimers: (former, source) => recordingUpkeep.moveTimers(former, source),
  })
  const sources = createSources({ ...ports, guide, setup, controls, formerSources })
  const player = createPlayer({
    ...ports,
    tune: tunedChannel.tune,
    leaveTuned: tunedChannel.leave,
    takeTunedEnd: tunedChannel.takeEnd,
    // Guide and clock are both read at each call, so the answer follows the time and a guide
    // loaded since.
    onAir: channelId => cachedEntryFor(entries, guide.currentGuide(), channelId, clock.now()),
    // What was on one of My Channels is over when the viewer comes back to it.
    remember: item => void (channelIdOf(item.descriptor.url) === null && keptTitles.remember(item)),
    ...titles,
    // Pins takes the player, and multiview does too, hence the arrows here and on the next line.
    mayPlay: (wanted: Wanted): boolean => pins.mayPlay(wanted),
    reopenTiles: (): boolean => multiview.reopen(),
  })
  const multiview = createMultiview({ ...ports, player })
  // The slots belong to services, which exist before the player does, so they are filled only now.
  slots.onEnded = player.onEnded
  // The tuned channel follows the timeline first, so the player's refresh comes after whatever
  // that changed.
  slots.onTimeline = () => {
    tunedChannel.followTimeline()
    player.refresh()
  }
  slots.onBuffering = player.refresh
  const media = createMedia(ports)
  const watchMarks = createWatchMarks({ ...ports, media })
  const mediaSetup = createMediaSetup({ ...ports, media, sources, viewer })
  const chrome = createChrome({ ...ports, player })
  const games = createGames({ ...ports, player })
  const surfing = createSurfing({ ...ports, player, tunedChannel })
  const panel = createPanel(ports)
  const settings = createSettings({ ...ports, panel, sources, formerSources, viewer })
  const loginQuestion = createLoginQuestion({ ...ports, panel })
  const deviceCodes = createDeviceCodes(ports)
  const updates = createUpdates(ports)
  const dvr = createRecorder({ ...ports, keptTitles })
  // Tells whether an address is that of a recording still being written. It asks the recorder's
  // state at each call: the same address answers true while its status is 'recording' and false
  // once the status is anything else.
  services.holders.growing.current = url =>
    dvr.recordings.getState().some(({ playbackUrl, status }) => playbackUrl === url && status === 'recording')
  // Recorder, upkeep and recording form a chain: the upkeep needs the recorder, and recording
  // needs both.
  const recordingUpkeep = createRecordingUpkeep({ ...ports, dvr, guide, keptTitles })
  const recording = createRecording({ ...ports, dvr, player, upkeep: recordingUpkeep })
  const pairing = createPairing({
    ...ports,
    player,
    async forgetHousehold() {
      // The icon is a side matter: a failure is swallowed, and nothing waits for it, so it can't
      // hold up the forgetting.
      services.launcherIcon.select(undefined).catch(() => {})
      store.setState(NOTHING_OPEN)
      // Media first: a load under way would store again what the sources drop.
      const concerns = [media, watchMarks, player, surfing, sourceChoice, panel]
      // The map calls forget in list order, each running up to its first await before the next is
      // called; after that they overlap. The order therefore settles who starts first, not who
      // finishes first. Should one reject, this rejects at once while the others carry on.
      await Promise.all([...concerns, sources, channels, recording].map(concern => concern.forget()))
    },
  })
  const profiles = createProfiles({ ...ports, pairing, player })
  const pins = createPins({ ...ports, player, viewer, profiles })
  const sourceChoice = createSourceChoice({ ...ports, sources, formerSources, guide, setup, pairing })

  const pressBack = createBackPress(clock)
  const root = {
    services,
    store,
    handlers,
    layerBacks: createLayerBacks(),
    viewer,
    keptTitles,
    guide,
    sources,
    formerSources,
    sourceChoice,
    loginQuestion,
    media,
    mediaSetup,
    watchMarks,
    previewStills: createPreviewStills(services.mediaClient),
    titles,
    player,
    multiview,
    chrome,
    surfing,
    channels,
    tunedChannel,
    panel,
    games,
    settings,
    deviceCodes,
    updates,
    dvr,
    recording,
    recordingUpkeep,
    pairing,
    profiles,
    pins,
    controls,
    /** Answers false when the press should leave the app. */
    back(): boolean {
      // Hands over the const and not "this", so back also works when it is passed around as a bare
      // function.
      return pressBack(root)
    },
  }
  return root
}
