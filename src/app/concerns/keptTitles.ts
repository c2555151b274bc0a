// What was watched lately, by each viewer, and what the household marked with the heart. Both follow the catalogue, the
// libraries and the recordings, which change after it was kept.

import type { DvrEngine } from '../../dvr/engine'
import { createJsonFavorites, type Favorite, favoriteSourceKey } from '../../household/favorites'
import { createJsonRecents, followRecents, type Recents, type RecordingLocks } from '../../household/recents'
import { renumberedFavorites, viewFavorites, viewMediaFavorites } from '../../household/viewFavorites'
import { isStreamOf } from '../../live/address'
import type { Source } from '../../live/records'
import type { TextPort } from '../../platform/stores/ports'
import { knownSourceKey, type PlayItem } from '../../playback/playItem'
import type { AppStore } from '../state/appState'
import { profilesOf } from '../state/derived/device'
import { mediaView } from '../state/derived/media'
import { lockedView } from '../state/derived/shown'
import { NOTHING, step } from '../step'

type Ports = {
  store: AppStore
  recorder: Pick<DvrEngine, 'recordingsAmong'>
  /** One small text under a key of the secure store. */
  secret(key: string): TextPort
}

export function createKeptTitles({ store, recorder, secret }: Ports) {
  const favorites = createJsonFavorites(secret('favorites'))
  /** One store for each viewer: two that change the same text at a time would undo one another. */
  const histories = new Map<string, Recents>()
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

  /** A playlist may have a film of the same name, which must not get a recording's heart. */
  async function withoutRecordings(list: readonly Favorite[]): Promise<Favorite[]> {
    const urls = list.flatMap(({ descriptor }) => descriptor?.url ?? [])
    const recorded = new Set(await recorder.recordingsAmong?.(urls).catch(() => []))
    return list.filter(({ descriptor }) => !descriptor || !recorded.has(descriptor.url))
  }

  async function showRecents(of: Recents): Promise<void> {
    const list = await of.list()
    if (of === ownRecents()) store.setState({ recents: list })
  }

  function historyOf(owner: string): Recents {
    const history = histories.get(owner) ?? createJsonRecents(secret(`recents:${owner}`))
    histories.set(owner, history)
    return history
  }

  const ownRecents = () => historyOf(store.getState().profileId ?? 'none')

  const allRecents = () => [...new Set([ownRecents(), ...profilesOf(store.getState()).map(({ id }) => historyOf(id))])]

  /** Names, artwork and addresses follow the catalogue, and so does whether the PIN is asked. */
  async function refreshFavorites(): Promise<void> {
    const { source } = store.getState()
    const view = lockedView(store.getState())
    if (!source || !view) return
    // What an older catalogue says of a number may be another channel's name by now.
    const isOver = () => lockedView(store.getState()) !== view
    const renumbered = await renumberedFavorites(view, source, await withoutRecordings(await favorites.list()))
    if (isOver()) return
    const stored = await favorites.renumber(renumbered)
    const { snapshots } = await viewFavorites(view, source, stored)
    const libraries = mediaView(store.getState())
    const ofServers = libraries ? await viewMediaFavorites(libraries, stored) : []
    if (isOver()) return
    // Asked for last, so that a heart pressed meanwhile doesn't keep the answer from the screen.
    await showFavorites(() => favorites.refresh([...snapshots, ...ofServers]))
  }

  /** What was watched stays the same when the provider numbers its channels anew, or a playlist has new addresses. */
  async function followHistory(): Promise<void> {
    const of = ownRecents()
    const { source, view } = store.getState()
    if (!source || !view) return
    const followed = await followRecents(view, source, await of.list())
    if (followed.length === 0 || store.getState().view !== view) return
    await of.follow(followed)
    await showRecents(of)
  }

  return {
    /** Shows what this viewer has watched, and nothing of the last one's. */
    openRecents(): void {
      store.setState({ recents: [] })
      showRecents(ownRecents()).catch(ignored)
    },

    remember(item: PlayItem): Promise<void> {
      const of = ownRecents()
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

    followHistory,

    /** The addresses of all that any viewer has watched lately or marked with the heart. */
    async keptAddresses(): Promise<string[]> {
      const lists = await Promise.all([favorites, ...allRecents()].map(each => each.list().catch(() => [])))
      return [...new Set(lists.flat().flatMap(({ descriptor }) => descriptor?.url ?? []))]
    },

    /** They are gone for good, for every viewer, and would only fail. */
    async forget(urls: readonly string[]): Promise<void> {
      await Promise.all(allRecents().map(each => each.remove(urls).catch(ignored)))
      await showRecents(ownRecents()).catch(ignored)
      await showFavorites(() => favorites.remove(urls))
    },

    /** What was watched of recordings keeps their locks, whether or not the recorder goes on listing them. */
    async lockRecordings(locks: RecordingLocks): Promise<void> {
      await Promise.all(allRecents().map(each => each.lock(locks).catch(ignored)))
      await showRecents(ownRecents()).catch(ignored)
    },

    async clearRecents(): Promise<void> {
      const of = ownRecents()
      // Gone from the screen at once; what could not be cleared is shown again.
      store.setState({ recents: [] })
      await of.clear().catch(ignored)
      await showRecents(of).catch(ignored)
    },

    readFavorites: () => showFavorites(() => favorites.list()),

    refreshFavorites,

    toggleFavorite: (favorite: Favorite) => showFavorites(() => favorites.toggle(favorite)),

    /** A provider came back under another address. */
    async moveSource(former: Source, source: Source): Promise<void> {
      await Promise.all([
        showFavorites(() => favorites.moveSource(favoriteSourceKey(former), favoriteSourceKey(source))),
        ...allRecents().map(each => each.moveSource(former, source).catch(ignored)),
      ])
      await showRecents(ownRecents())
      // Both still have addresses of the former one.
      await Promise.all([refreshFavorites(), followHistory()])
    },
  }
}

export type KeptTitles = ReturnType<typeof createKeptTitles>

export const OPEN_RECENTS = step(
  'show what whoever watches has watched',
  state => [state.profileId],
  ({ keptTitles }) => keptTitles.openRecents(),
)

export const READ_FAVORITES = step('read the favourites', NOTHING, ({ keptTitles }) => void keptTitles.readFavorites())

export const REFRESH_FAVORITES = step(
  'bring the favourites up to date',
  // A server that was signed in anew may list the same titles.
  state => [state.source, lockedView(state), mediaView(state), state.mediaServers],
  ({ keptTitles }) => void keptTitles.refreshFavorites().catch(ignored),
)

export const FOLLOW_RECENTS = step(
  'find again what was watched last',
  state => [state.source, state.view, state.profileId],
  ({ keptTitles }) => void keptTitles.followHistory().catch(ignored),
)

function ignored(): void {}
