// Whose television this is just now, and what belongs to them: resume positions, languages, menu and recents.
// Favourites and personal sources belong to the TV.

import { createJsonHideAdult } from '../../device/controls/hideAdult'
import { defaultViewer } from '../../device/defaultViewer'
import { createJsonFavorites, type Favorite, type Favorites, favoriteSourceKey } from '../../household/favorites'
import { createInMemoryMediaSettings, createJsonMediaSettings, type MediaSettings } from '../../household/mediaSettings'
import { createInMemoryMenuSettings, createJsonMenuSettings, type MenuSettings } from '../../household/menu'
import {
  createInMemoryRecents,
  createJsonRecents,
  followRecents,
  type Recents,
  type RecordingLocks,
} from '../../household/recents'
import { renumberedFavorites, viewFavorites, viewMediaFavorites } from '../../household/viewFavorites'
import { isStreamOf } from '../../live/address'
import type { Source } from '../../live/records'
import { createMemoryPort, type TextPort } from '../../platform/stores/ports'
import type { PlaybackController } from '../../playback/controller'
import {
  createInMemoryAudioPreference,
  createInMemorySubtitlePreference,
  createJsonAudioPreference,
  createJsonSubtitlePreference,
} from '../../playback/languages'
import { knownSourceKey, type PlayItem } from '../../playback/playItem'
import { createInMemoryResumePositions, createJsonResumePositions } from '../../playback/resumePositions'
import { createInMemorySportsSettings, createJsonSportsSettings, type SportsSettings } from '../../sports/settings'
import type { Holders } from '../holders'
import type { Stop } from '../ports'
import type { AppStore } from '../state/appState'
import { profilesOf } from '../state/derived/device'
import { mediaView } from '../state/derived/media'
import { lockedView } from '../state/derived/shown'
import { NOTHING, step } from '../step'

export type ViewerPorts = {
  store: AppStore
  holders: Holders
  /** One small text under a key of the secure store. */
  secret(key: string): TextPort
  currentProfile: { get(): Promise<string | null>; set(id: string): Promise<void> }
  controller: Pick<PlaybackController, 'keepPosition'>
}

export function createViewer({ store, holders, secret, currentProfile, controller }: ViewerPorts) {
  let recents: Recents = createInMemoryRecents()
  /** One store for each viewer: two that change the same text at a time would undo one another. */
  const histories = new Map<string, Recents>()
  let menuSettings = createInMemoryMenuSettings()
  let sportsSettings = createInMemorySportsSettings()
  let hidesAdult = createJsonHideAdult(createMemoryPort())
  let mediaSettings = createInMemoryMediaSettings()
  const favorites: Favorites = createJsonFavorites(secret('favorites'))
  let favoriteRequests = 0
  let shownRequest = 0
  let remembering = Promise.resolve()

  /** An answer never takes the place of a newer one, so that two quick presses of the heart end as the second says. */
  async function showFavorites(request: () => Promise<readonly Favorite[]>): Promise<void> {
    favoriteRequests += 1
    const number = favoriteRequests
    const list = await request().catch(() => null)
    if (!list || number < shownRequest) return
    shownRequest = number
    store.setState({ favorites: list })
  }

  /** The provider that an item was played from; undefined for recordings and titles of media servers. */
  async function sourceKeyOf(item: PlayItem): Promise<string | undefined> {
    const { source, view } = store.getState()
    const { kind, descriptor } = item
    const known = knownSourceKey(item)
    if (known !== undefined || !source || !view) return known
    const isOwn = isStreamOf(source, descriptor.url) || (await view.listings(kind, descriptor.url)).length > 0
    return isOwn ? favoriteSourceKey(source) : undefined
  }

  async function showRecents(of: Recents): Promise<void> {
    const list = await of.list()
    if (of === recents) store.setState({ recents: list })
  }

  function historyOf(owner: string): Recents {
    const history = histories.get(owner) ?? createJsonRecents(secret(`recents:${owner}`))
    histories.set(owner, history)
    return history
  }

  /** One history for each viewer of the household. */
  const allRecents = () => [...new Set([recents, ...profilesOf(store.getState()).map(({ id }) => historyOf(id))])]

  return {
    async readProfile(): Promise<void> {
      const profileId = await currentProfile.get().catch(() => null)
      store.setState({ ...(profileId && { profileId }), profileRead: true })
    },

    /** A profile that left the household gives way to one that needs no PIN. */
    chooseDefault(): void {
      const { bootstrap, profileId, profileRead } = store.getState()
      if (!profileRead || bootstrap?.status !== 'active') return
      const id = defaultViewer(bootstrap.profiles, profileId)
      if (id === null || id === profileId) return
      store.setState({ profileId: id })
      currentProfile.set(id).catch(ignored)
    },

    /** Moves every per-profile store to the profile's own keys. Answers what ends the move when the profile changes. */
    openStores(profileId: string | null): Stop {
      const owner = profileId ?? 'none'
      let left = false
      async function fill<T>(value: Promise<T>, use: (value: T) => void): Promise<void> {
        try {
          const ready = await value
          if (!left) use(ready)
        } catch {
          // The viewer goes on with fresh values; the stored ones are not touched.
        }
      }

      fill(
        // Positions that can't be read start anew: the last viewer's would be written down as this one's.
        createJsonResumePositions(secret(`resume:${owner}`)).catch(() => createInMemoryResumePositions()),
        positions => {
          // A film may play on in the small window. Whoever began it goes on from here another day.
          controller.keepPosition()
          holders.resume.current = positions
        },
      )
      holders.subtitles.current = createInMemorySubtitlePreference()
      fill(createJsonSubtitlePreference(secret(`subtitles:${owner}`)), preference => {
        holders.subtitles.current = preference
      })
      holders.audio.current = createInMemoryAudioPreference()
      fill(createJsonAudioPreference(secret(`audio:${owner}`)), preference => {
        holders.audio.current = preference
        store.setState({ audio: preference.read() })
      })
      recents = historyOf(owner)
      store.setState({ menuChanges: {}, audio: null, sports: null, hideAdult: null, mediaSettings: null, recents: [] })
      menuSettings = createJsonMenuSettings(secret(`menu:${owner}`))
      sportsSettings = createJsonSportsSettings(secret(`sports:${owner}`))
      mediaSettings = createJsonMediaSettings(secret(`media:${owner}`))
      fill(mediaSettings.get(), media => store.setState({ mediaSettings: media }))
      fill(menuSettings.get(), menuChanges => store.setState({ menuChanges }))
      fill(sportsSettings.get(), sports => store.setState({ sports }))
      hidesAdult = createJsonHideAdult(secret(`adult:${owner}`))
      fill(hidesAdult.get(), hideAdult => store.setState({ hideAdult }))
      fill(recents.list(), list => store.setState({ recents: list }))
      return () => {
        left = true
      }
    },

    hideAdult(hideAdult: boolean): void {
      store.setState({ hideAdult })
      hidesAdult.set(hideAdult).catch(ignored)
    },

    remember(item: PlayItem): Promise<void> {
      const of = recents
      const origin = sourceKeyOf(item)
      // In the order in which they played, however long the catalogue takes to answer.
      remembering = remembering.then(async () => {
        try {
          const sourceKey = await origin
          await of.record(sourceKey === undefined ? item : { ...item, sourceKey })
          await showRecents(of)
        } catch {
          // What was watched last is a convenience: playing goes on without it.
        }
      })
      return remembering
    },

    /** What was watched stays the same when the provider numbers its channels anew, or a playlist has new addresses. */
    async followRecents(): Promise<void> {
      const of = recents
      const { source, view } = store.getState()
      if (!source || !view) return
      const followed = await followRecents(view, source, await of.list())
      if (followed.length === 0 || store.getState().view !== view) return
      await of.follow(followed)
      await showRecents(of)
    },

    /** The addresses of all that any viewer has watched lately or marked with the heart. */
    async keptAddresses(): Promise<string[]> {
      const lists = await Promise.all([favorites, ...allRecents()].map(each => each.list().catch(() => [])))
      return [...new Set(lists.flat().flatMap(({ descriptor }) => descriptor?.url ?? []))]
    },

    /** They are gone for good, for every viewer, and would only fail. */
    async forget(urls: readonly string[]): Promise<void> {
      await Promise.all(allRecents().map(each => each.remove(urls).catch(ignored)))
      await showRecents(recents).catch(ignored)
      await showFavorites(() => favorites.remove(urls))
    },

    /** What was watched of recordings keeps their locks, whether or not the recorder goes on listing them. */
    async lockRecordings(locks: RecordingLocks): Promise<void> {
      await Promise.all(allRecents().map(each => each.lock(locks).catch(ignored)))
      await showRecents(recents).catch(ignored)
    },

    /** The language may have been chosen over the picture since. */
    readAudio(): void {
      if (store.getState().audio) store.setState({ audio: holders.audio.current.read() })
    },

    // What the viewer sets holds at once, and for this run whether or not it can be kept.

    chooseAudio(language: string | null): void {
      holders.audio.current.write({ language })
      store.setState({ audio: { language } })
    },

    changeMenu(menuChanges: MenuSettings): void {
      store.setState({ menuChanges })
      menuSettings.set(menuChanges).catch(ignored)
    },

    changeSports(sports: SportsSettings): void {
      store.setState({ sports })
      sportsSettings.set(sports).catch(ignored)
    },

    async clearRecents(): Promise<void> {
      const of = recents
      // Gone from the screen at once; what could not be cleared is shown again.
      store.setState({ recents: [] })
      await of.clear().catch(ignored)
      await showRecents(of).catch(ignored)
    },

    changeMedia(media: MediaSettings): void {
      store.setState({ mediaSettings: media })
      mediaSettings.set(media).catch(ignored)
    },

    /** Whoever adds a server wants to see it. Stored only where it says otherwise. */
    turnMediaOn(): void {
      const wasOff = store.getState().mediaSettings?.enabled === false
      store.setState({ mediaSettings: { enabled: true } })
      if (wasOff) mediaSettings.set({ enabled: true }).catch(ignored)
    },

    readFavorites: () => showFavorites(() => favorites.list()),

    /** Names, artwork and addresses follow the catalogue, and so does whether the PIN is asked. */
    async refreshFavorites(): Promise<void> {
      const { source } = store.getState()
      const view = lockedView(store.getState())
      if (!source || !view) return
      // What an older catalogue says of a number may be another channel's name by now.
      const isOver = () => lockedView(store.getState()) !== view
      const renumbered = await renumberedFavorites(view, source, await favorites.list())
      if (isOver()) return
      const stored = await favorites.renumber(renumbered)
      const { snapshots } = await viewFavorites(view, source, stored)
      const libraries = mediaView(store.getState())
      const ofServers = libraries ? await viewMediaFavorites(libraries, stored) : []
      if (isOver()) return
      // Asked for last, so that a heart pressed meanwhile doesn't keep the answer from the screen.
      await showFavorites(() => favorites.refresh([...snapshots, ...ofServers]))
    },

    toggleFavorite: (favorite: Favorite) => showFavorites(() => favorites.toggle(favorite)),

    /** A provider came back under another address. */
    moveFavorites: (former: Source, source: Source) =>
      showFavorites(() => favorites.moveSource(favoriteSourceKey(former), favoriteSourceKey(source))),
  }
}

export type Viewer = ReturnType<typeof createViewer>

export const READ_VIEWER = step('read who watched last', NOTHING, ({ viewer }) => void viewer.readProfile())

export const CHOOSE_VIEWER = step(
  'choose a viewer',
  state => [state.profileRead, state.bootstrap, state.profileId],
  ({ viewer }) => viewer.chooseDefault(),
)

export const OPEN_VIEWER_STORES = step(
  'open the stores of whoever watches',
  state => [state.profileId],
  ({ viewer, store }) => viewer.openStores(store.getState().profileId),
)

export const READ_FAVORITES = step('read the favourites', NOTHING, ({ viewer }) => void viewer.readFavorites())

export const REFRESH_FAVORITES = step(
  'bring the favourites up to date',
  // A server that was signed in anew may list the same titles.
  state => [state.source, lockedView(state), mediaView(state), state.mediaServers],
  ({ viewer }) => void viewer.refreshFavorites().catch(ignored),
)

export const FOLLOW_RECENTS = step(
  'find again what was watched last',
  state => [state.source, state.view, state.profileId],
  ({ viewer }) => void viewer.followRecents().catch(ignored),
)

function ignored(): void {}
