// What follows from the state alone. Whoever needs one of these asks here, so that every screen and key agrees.

import type { MyChannelsBrowse } from '../../browse/types'
import { withoutAdultCategories, withViewFirst } from '../../catalog/layers'
import { memoryCatalogView } from '../../catalog/memoryView'
import type { CatalogView } from '../../catalog/view'
import { channelIdOf } from '../../channels/address'
import { createChannelGuides } from '../../channels/guide'
import type { Channel } from '../../channels/lineup'
import { listedChannels } from '../../channels/listed'
import { type LineupChange, type LineupSettings, withChange } from '../../channels/refresh'
import type { AppUpdate, Profile } from '../../device/client'
import { type Claim, type ClaimState, claimState, type LinkState, linkState } from '../../device/codeStates'
import type { Viewing } from '../../device/controls/record'
import { viewOf } from '../../device/controls/viewing'
import type { DvrNotice, DvrSchedule } from '../../dvr/records'
import { schedulesOf } from '../../dvr/targets'
import { type Favorite, favoriteSaved, favoriteSourceKey } from '../../household/favorites'
import { MENU_TABS, type Menu, type MenuTab, parseBrandingMenu, resolveMenu } from '../../household/menu'
import type { Recent } from '../../household/recents'
import { isMediaUrl } from '../../household/titleUrl'
import type { Guide } from '../../live/records'
import { demoMediaCatalog } from '../../media/demoServer'
import type { MediaCatalog } from '../../media/records'
import { recentlyAdded } from '../../media/titles/catalog'
import { unavailableMediaNotice } from '../../media/unavailableNotice'
import { channelStaticActive } from '../../playback/screens/channelStatic'
import { offeredUpdate } from '../../settings/updates/offer'
import type { AppState } from './appState'
import type { Checked } from './controls'

type Get<T> = (state: AppState) => T

// Device and viewer

export const isActive: Get<boolean> = state => state.bootstrap?.status === 'active'

export const branding = (state: AppState) => (state.bootstrap?.status === 'active' ? state.bootstrap.branding : null)

/** The household's viewers. */
export const profilesOf: Get<readonly Profile[]> = ({ bootstrap }) =>
  bootstrap?.status === 'active' ? bootstrap.profiles : NOBODY

export const updateOffer: Get<AppUpdate | null> = state =>
  state.updatesItself ? offeredUpdate(state.bootstrap, state.declinedUpdate) : null

/** Whether this TV's secret belongs to an account. */
export const secretLinked: Get<boolean> = ({ bootstrap }) =>
  bootstrap?.status === 'active' && bootstrap.secretLinked === true

export const claimFacts: Get<Claim> = state => {
  const { bootstrap, claimAskedFor, knownDeviceId } = state
  const asked = claimAskedFor !== null && claimAskedFor === knownDeviceId
  if (bootstrap?.status !== 'active') return { offered: false, claimed: false, asked }
  const claimed = !!bootstrap.account
  return { offered: bootstrap.owner?.kind === 'organization' && !claimed && secretLinked(state), claimed, asked }
}

/** Null before the server knows this TV. */
export const tvLink: Get<LinkState | null> = remembered(
  state => [state.knownDeviceId, secretLinked(state), state.linkCode],
  state => (state.knownDeviceId === null ? null : linkState(secretLinked(state), state.linkCode)),
)

export const tvClaim: Get<ClaimState | null> = remembered(
  state => [state.knownDeviceId, state.bootstrap, state.claimAskedFor, state.claimCode],
  state => (state.knownDeviceId === null ? null : claimState(claimFacts(state), state.claimCode)),
)

/** Somebody may be typing a code at the site: the answer should show within seconds. */
export const codePending: Get<boolean> = state => tvLink(state)?.state === 'code' || tvClaim(state)?.state === 'code'

const NOBODY: readonly Profile[] = []

/** Nobody, where the one chosen last left the household and every other has a PIN. */
export const currentProfile: Get<Profile | null> = state =>
  profilesOf(state).find(({ id }) => id === state.profileId) ?? null

export const isKids: Get<boolean> = state => currentProfile(state)?.kids === true

/** This viewer gets nothing at all that is for adults or locked. */
export const guarded: Get<boolean> = state => isKids(state) || state.hideAdult !== false

/** This viewer has shown their PIN. */
export const adultUnlocked: Get<boolean> = state => {
  const profile = currentProfile(state)
  return profile !== null && profile.id === state.unlockedProfileId
}

/** The account that this TV belongs to. A provider's has none. */
export const accountId: Get<string | null> = ({ bootstrap }) => {
  if (bootstrap?.status !== 'active') return null
  const { account, owner } = bootstrap
  return account?.id ?? (owner?.kind === 'account' ? owner.id : null)
}

/** The household watches its media servers alone: there are no channels of a provider. */
export const isMediaOnly: Get<boolean> = state => state.source?.kind === 'media'

/** Those that exist for this viewer, whether or not the menu shows them. */
export const menuTabs: Get<readonly MenuTab[]> = remembered(
  state => [listedMyChannels(state).length > 0, isMediaOnly(state), state.dvr.hasTab],
  state => {
    const missing: Partial<Record<MenuTab, boolean>> = {
      live: isMediaOnly(state),
      recordings: isMediaOnly(state) || !state.dvr.hasTab,
      'my-channels': listedMyChannels(state).length === 0,
    }
    return MENU_TABS.filter(tab => !missing[tab])
  },
)

export const menu: Get<Menu> = remembered(
  state => [branding(state)?.menu, state.menuChanges, menuTabs(state)],
  state => resolveMenu(parseBrandingMenu(branding(state)?.menu), state.menuChanges, menuTabs(state)),
)

// My Channels

/** The demo brings libraries of its own, for a household that has none. */
export const usesDemoChannels: Get<boolean> = state => state.source?.kind === 'demo' && state.mediaServers?.length === 0

/** The libraries that My Channels are made of. */
export const channelCatalog: Get<MediaCatalog | null> = state => {
  if (usesDemoChannels(state)) return demoMediaCatalog()
  return state.mediaCatalog?.titles === false ? null : state.mediaCatalog
}

const shownMyChannels: Get<readonly Channel[]> = remembered(
  state => [state.lineup],
  ({ lineup }) => listedChannels(lineup),
)

/** The channels that this viewer finds in the guide. */
export const listedMyChannels: Get<readonly Channel[]> = state =>
  isKids(state) ? state.kidsChannels : shownMyChannels(state)

export const myChannels: Get<MyChannelsBrowse | null> = remembered(
  state => [listedMyChannels(state), state.programming, channelCatalog(state)],
  state => {
    const [channels, catalog] = [listedMyChannels(state), channelCatalog(state)]
    if (channels.length === 0) return null
    const notice = usesDemoChannels(state) ? null : unavailableMediaNotice(catalog?.unavailable, isKids(state))
    return {
      channels,
      programmesOf: catalog ? createChannelGuides(state.programming, catalog) : () => [],
      ...(notice !== null && { notice }),
    }
  },
)

const NEW_LINEUP: LineupSettings = {
  enabled: false,
  count: 50,
  order: 'random',
  breaksInside: false,
  commercialLibraries: [],
}

/** As the viewer wants them, though a change may still be under way. */
export const lineupSettings: Get<LineupSettings> = remembered(
  state => [state.lineup, state.lineupChange],
  ({ lineup, lineupChange }) => withChange(lineup ?? NEW_LINEUP, lineupChange ?? {}),
)

export const asksForChannels = ({ enabled, count, seriesCount, movieCount }: LineupChange) =>
  enabled === true || [count, seriesCount, movieCount].some(wanted => wanted !== undefined)

/** How many channels there are; null while they are being built. */
export const builtChannels: Get<number | null> = ({ lineup, lineupChange, mediaCatalog }) => {
  if (lineupChange && asksForChannels(lineupChange)) return null
  const count = lineup?.channels.filter(({ deletedAt }) => deletedAt === undefined).length ?? 0
  return lineup?.enabled && count === 0 && !mediaCatalog ? null : count
}

/** The one of My Channels that plays, or played last. */
export const playingChannelId: Get<string | null> = ({ playingItem }) =>
  playingItem && channelIdOf(playingItem.descriptor.url)

// Media servers

/** `load`: the libraries are read and followed. `shelves`: this viewer sees them among films and series. */
export const mediaUse: Get<{ load: boolean; shelves: boolean }> = remembered(
  state => [isActive(state), isKids(state), state.mediaSettings?.enabled, state.lineup?.enabled],
  state => {
    const shelves = isActive(state) && !isKids(state) && state.mediaSettings?.enabled === true
    // My Channels are made of the libraries, for children too.
    return { load: shelves || (isActive(state) && isKids(state) && state.lineup?.enabled === true), shelves }
  },
)

export const shownMedia: Get<MediaCatalog | null> = state => (mediaUse(state).shelves ? state.mediaCatalog : null)

export const hasLibraries = ({ mediaCatalog }: AppState) => (mediaCatalog?.libraries.length ?? 0) > 0

export const newestMedia: Get<ReturnType<typeof recentlyAdded> | undefined> = remembered(
  state => [shownMedia(state)?.libraries],
  state => {
    const media = shownMedia(state)
    return media ? recentlyAdded(media) : undefined
  },
)

const mediaView: Get<CatalogView | null> = remembered(
  state => [state.mediaRows, state.mediaCatalog?.vod, state.mediaCatalog?.series],
  ({ mediaRows, mediaCatalog }) => {
    if (mediaRows || !mediaCatalog) return mediaRows
    const { vod, series } = mediaCatalog
    return vod.length + series.length > 0 ? memoryCatalogView({ live: [], vod, series }) : null
  },
)

// What this viewer may see. No screen reads `view`, `recents` or `favorites` itself.

export const viewing: Get<Viewing> = remembered(
  state => [currentProfile(state)?.id, guarded(state)],
  state => ({ profileId: currentProfile(state)?.id ?? null, guarded: guarded(state) }),
)

/** Without what the viewer hid, and with an adult flag on whatever is locked. */
export const controlledView: Get<CatalogView | null> = remembered(
  state => [state.view, state.controls, viewing(state)],
  state => state.view && viewOf(state.view, state.controls, viewing(state)),
)

/** With the household's locks alone, which are the same for every viewer. */
export const lockedView: Get<CatalogView | null> = remembered(
  state => [state.view, state.controls],
  ({ view, controls }) => view && viewOf(view, controls, { profileId: null, guarded: false }),
)

export const browseView: Get<CatalogView | null> = remembered(
  state => [controlledView(state), guarded(state), mediaUse(state).shelves && mediaView(state)],
  state => {
    const controlled = controlledView(state)
    const view = controlled && guarded(state) ? withoutAdultCategories(controlled) : controlled
    const media = mediaUse(state).shelves ? mediaView(state) : null
    return view && media ? withViewFirst(view, media) : view
  },
)

export const viewerRecents: Get<readonly Recent[]> = remembered(
  state => [state.recents, state.checkedRecents, state.profileId, guarded(state), isMediaOnly(state)],
  state => {
    const played = new Set(state.recents.map(({ descriptor }) => descriptor.url))
    const isGuarded = guarded(state)
    return checkedFor(state, state.checkedRecents).filter(
      ({ adult, descriptor: { url } }) =>
        played.has(url) && !(adult && isGuarded) && (!isMediaOnly(state) || isFromLibrary(url)),
    )
  },
)

const isFromLibrary = (url: string) => isMediaUrl(url) || channelIdOf(url) !== null

export const viewerFavorites: Get<readonly Favorite[]> = remembered(
  state => [state.favorites, state.plainFavorites, state.profileId, guarded(state)],
  state => {
    if (!guarded(state)) return state.favorites
    const plain = checkedFor(state, state.plainFavorites)
    return state.favorites.filter(favorite => favoriteSaved(plain, favorite))
  },
)

/** Until a list was checked for this viewer it is empty: a glimpse would be one too many. */
function checkedFor<Entry>({ profileId }: AppState, checked: Checked<Entry> | null): readonly Entry[] {
  return checked?.profileId === profileId ? checked.list : []
}

/** What is held of the guide, when it is the current source's. */
export const currentGuide: Get<Guide | null> = ({ heldGuide, source }) =>
  heldGuide && heldGuide.source === source ? heldGuide.guide : null

// The picture

export const playsFullScreen: Get<boolean> = state => state.playback.status === 'playing' && !state.inPreview

/** A failure, or a trailer still being looked up, in the picture's place. */
export const failedFullScreen: Get<boolean> = state => state.playFailure !== null && !state.inPreview
export const trailerFullScreen: Get<boolean> = state => state.trailerLoading && !state.inPreview

/** Several channels fill the screen. */
export const multiviewOpen: Get<boolean> = state => state.multiview?.open === true

/** Somebody watches, and nothing heavy may be done meanwhile. */
export const watchesFullScreen: Get<boolean> = state => playsFullScreen(state) || multiviewOpen(state)

export const browseHidden: Get<boolean> = state =>
  watchesFullScreen(state) || failedFullScreen(state) || trailerFullScreen(state)

export const drawerAllowed: Get<boolean> = state =>
  state.liveCategory !== null &&
  playsFullScreen(state) &&
  state.playFailure === null &&
  !state.tracksOpen &&
  !settingsOpen(state) &&
  !questionOpen(state)

/** Whether static shows; null where it never does. */
export const channelStatic: Get<boolean | null> = state => {
  const { inPreview, playback, playFailure, tunedChannelId, channelSettings } = state
  if (inPreview || playingChannelId(state) === null || channelSettings?.channelChangeStatic === false) return null
  const playing = playback.status === 'playing'
  return channelStaticActive({
    tuned: tunedChannelId !== null,
    upNext: playFailure?.card !== undefined,
    playing,
    buffering: playing && playback.buffering,
  })
}

// What lies over it

/** The viewer is setting something: a preview stops, and no question comes up. */
export const settingsOpen: Get<boolean> = state =>
  state.panel !== null || state.lineupEditor !== null || state.addingServer !== null

/** Something lies over the settings or profiles: they stay as they are, and take no focus. */
export const settingsCovered: Get<boolean> = state =>
  state.lineupEditor !== null ||
  state.channelBuild !== null ||
  questionOpen(state) ||
  recordingOpen(state) ||
  sheetOpen(state) ||
  state.addingServer !== null

/** Without what this viewer gets nothing of. */
export const viewerTimers: Get<readonly DvrSchedule[]> = remembered(
  state => [state.dvr.schedules, guarded(state)],
  state => state.dvr.schedules.filter(({ adult }) => !(adult && guarded(state))),
)

/** The recorder tells everybody what it does, but a child not the names of what is for adults. */
export const viewerNotice: Get<DvrNotice | null> = state =>
  state.dvr.notice?.adult && guarded(state) ? null : state.dvr.notice

/** The timers of the current source; the others' channels only have the same numbers. */
export const sourceTimers: Get<readonly DvrSchedule[]> = remembered(
  state => [state.source, state.dvr.schedules],
  ({ source, dvr }) => (source ? schedulesOf(dvr.schedules, favoriteSourceKey(source)) : []),
)

/** The viewer is setting up a recording. What plays goes on under it. */
export const recordingOpen: Get<boolean> = state => state.recordingSheet !== null || state.storageSetup !== null

/** A question that has to be answered before anything else goes on. */
export const questionOpen: Get<boolean> = state => state.resumeOffer !== null || state.pinQuestion !== null

/** A sheet of the browse screen's own, or the way to another viewer. */
export const sheetOpen: Get<boolean> = state =>
  state.categorySheet !== null || state.gameChoice !== null || state.profileSwitch !== null

const somethingOpen: Get<boolean> = state =>
  settingsOpen(state) || questionOpen(state) || recordingOpen(state) || sheetOpen(state)

/** Nothing is open or playing that a question of the app's own would disturb. */
export const promptRoom: Get<boolean> = state => state.view !== null && !somethingOpen(state) && !browseHidden(state)

/** The app's own question that shows. A source that may not play matters more than a new version. */
export const prompt: Get<'login' | 'update' | null> = state => {
  if (!promptRoom(state)) return null
  if (state.loginRejected && !state.loginPromptDismissed) return 'login'
  return updateOffer(state) ? 'update' : null
}

/** Something over the picture has the keys, so that none of them steps to another channel. */
export const overlayOpen: Get<boolean> = state =>
  state.tracksOpen ||
  state.drawerOpen ||
  multiviewOpen(state) ||
  settingsOpen(state) ||
  questionOpen(state) ||
  recordingOpen(state) ||
  state.gameChoice !== null ||
  prompt(state) !== null

/** Something is drawn over the browse screen: it takes no focus. */
export const covered: Get<boolean> = state => browseHidden(state) || somethingOpen(state) || prompt(state) !== null

/** Keeps the value, and its identity, until one of its inputs is another object. */
export function remembered<Value>(inputs: Get<readonly unknown[]>, make: Get<Value>): Get<Value> {
  let last: { inputs: readonly unknown[]; value: Value } | undefined
  return state => {
    const now = inputs(state)
    if (!last?.inputs.every((input, index) => input === now[index])) last = { inputs: now, value: make(state) }
    return last.value
  }
}
