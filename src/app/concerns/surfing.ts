// Stepping through channels without leaving the picture.

import type { CatalogBrowseHandle } from '../../browse/types'
import { answered, whenAnswered } from '../../catalog/answer'
import { channelIdOf } from '../../channels/address'
import { keptItems } from '../../device/controls/keptItems'
import { favoriteSourceKey } from '../../household/favorites'
import type { Playable, Source } from '../../live/records'
import type { PlayItem } from '../../playback/playItem'
import { DRAWER_PAGE, type DrawerCategory, isPaged } from '../../playback/screens/drawerCategory'
import { drawerPlace, liveDrawerCategory, sameChannel } from '../../playback/screens/liveCategory'
import type { SurfBannerInfo } from '../../playback/screens/surfBannerInfo'
import type { Clock, Stop } from '../ports'
import type { AppStore } from '../state/appState'
import { browseHidden, drawerAllowed } from '../state/derived/screen'
import { browseView, controlledView } from '../state/derived/shown'
import { adultUnlocked, guarded, isKids } from '../state/derived/viewer'
import { NOTHING, step } from '../step'
import type { Player } from './player'
import type { TunedChannel } from './tunedChannel'

const BANNER_MS = 4_000

export type SurfingPorts = {
  store: AppStore
  player: Player
  clock: Clock
  browse(): CatalogBrowseHandle | null
  tunedChannel: Pick<TunedChannel, 'next'>
}

export function createSurfing({ store, player, clock, browse, tunedChannel }: SurfingPorts) {
  let banners = 0
  let hideBanner: Stop = () => {}
  let currentItem: PlayItem | null = null
  let previousItem: PlayItem | null = null
  let lookups = 0
  /** Where the channel stands that was tuned here last. */
  let tuned: { item: PlayItem; list: object; category: number; position: number } | null = null

  function showBanner(info: Omit<SurfBannerInfo, 'token'>): void {
    banners += 1
    hideBanner()
    store.setState({ surfBanner: { ...info, token: banners } })
    hideBanner = clock.after(BANNER_MS, () => store.setState({ surfBanner: null }))
  }

  function tune(item: PlayItem, quiet: boolean, banner: Omit<SurfBannerInfo, 'token'>): void {
    whenAnswered(player.play(item, { quiet }), plays => {
      if (plays) showBanner(banner)
    })
  }

  function tuneListed(
    source: Source,
    category: DrawerCategory,
    channel: Playable,
    position: number | undefined,
    quiet: boolean,
  ) {
    const { id, name, artworkUrl, descriptor } = channel
    const item: PlayItem = {
      name,
      kind: 'live',
      adult: category.category.adult === true,
      descriptor,
      ...(id && { channelId: id }),
      ...(artworkUrl && { artworkUrl }),
      liveOrigin: { sourceKey: favoriteSourceKey(source), category: category.index, name: category.name },
    }
    tuned = position === undefined ? null : { item, list: listOf(category), category: category.index, position }
    tune(item, quiet, {
      channelName: name,
      ...(artworkUrl && { channelLogo: artworkUrl }),
      ...(position !== undefined && { channelNumber: position + 1 }),
      categoryName: category.name,
    })
  }

  /**
   * The playing channel's place, where a step led to it. Looking it up instead would find the first of a channel that
   * the provider lists twice, so that no step ever got past the second; and a quick press comes before the lookup ends.
   */
  function placeTuned(playing: PlayItem, category: DrawerCategory): number | null {
    if (tuned?.item !== playing || tuned.list !== listOf(category) || tuned.category !== category.index) return null
    return tuned.position
  }

  /** Through My Channels, while one of them is tuned. */
  function stepTuned(direction: 1 | -1): boolean {
    const next = tunedChannel.next(direction)
    if (next) tune(next.item, true, next.banner)
    return next !== null
  }

  return {
    stepTuned,

    /** The next (+1) or previous (-1) channel of the category, around its ends. Answers whether the key was used. */
    step(direction: 1 | -1): boolean {
      if (stepTuned(direction)) return true
      const { playingItem, source, liveCategory } = store.getState()
      if (playingItem?.kind !== 'live' || !source || !liveCategory) return false
      const { category } = liveCategory
      const place = placeTuned(playingItem, liveCategory)
      if (!isPaged(category)) {
        const size = category.items.length
        if (size < 2) return false
        const at = place ?? category.items.findIndex(channel => sameChannel(playingItem, channel))
        const next = (Math.max(0, at) + direction + size) % size
        const channel = category.items[next]
        if (channel) tuneListed(source, liveCategory, channel, next, true)
        return true
      }
      if (category.size < 2) return false
      const next = ((place ?? category.playingAt) + direction + category.size) % category.size
      const held = category.first.items[next - category.first.page * DRAWER_PAGE]
      if (held) {
        tuneListed(source, liveCategory, held, next, true)
        return true
      }
      category.view.page('live', category.index, next, 1).then(
        ([channel]) => {
          // The viewer may have gone elsewhere while the page was read.
          const state = store.getState()
          if (channel && state.playingItem === playingItem && !state.inPreview)
            tuneListed(source, liveCategory, channel, next, true)
        },
        () => {},
      )
      return true
    },

    /** A channel picked in the list beside the picture. */
    choose(item: PlayItem): void {
      const { source, liveCategory } = store.getState()
      if (!source || !liveCategory) return
      const { category } = liveCategory
      const held = isPaged(category) ? category.first.items : category.items
      const at = held.findIndex(channel => sameChannel(item, channel))
      const position = at < 0 ? undefined : at + (isPaged(category) ? category.first.page * DRAWER_PAGE : 0)
      const { name, descriptor, artworkUrl, channelId } = item
      tuneListed(source, liveCategory, { name, descriptor, artworkUrl, id: channelId }, position, false)
      store.setState({ drawerOpen: false, chromeShown: false })
    },

    /** Back to the channel watched before this one; again, and the two swap. */
    previous(): boolean {
      if (!previousItem || currentItem?.kind !== 'live') return false
      // From My Channels, which are often one film after the other, Left also leads back to a film.
      if (previousItem.kind !== 'live' && channelIdOf(currentItem.descriptor.url) === null) return false
      const left = store.getState().playingItem
      const { view } = store.getState()
      const controlled = controlledView(store.getState())
      // It was watched before the household changed what it hides and locks.
      const checked = view && controlled ? keptItems(view, controlled, [previousItem]) : answered([previousItem])
      whenAnswered(checked, ([item]) => {
        if (!item || (item.adult && guarded(store.getState())) || store.getState().playingItem !== left) return
        const { name, artworkUrl, liveOrigin } = item
        tune(item, true, {
          channelName: name,
          ...(artworkUrl && { channelLogo: artworkUrl }),
          ...(liveOrigin && { categoryName: liveOrigin.name }),
          badge: 'Previous channel',
        })
      })
      return true
    },

    follow(item: PlayItem | null): void {
      if (!item || item.descriptor.url === currentItem?.descriptor.url) return
      previousItem = currentItem
      currentItem = item
    },

    /** Another viewer, or another source, must not find the last one's channels under Left. */
    forget(): void {
      currentItem = null
      previousItem = null
    },

    hideBanner(): void {
      hideBanner()
      store.setState({ surfBanner: null })
    },

    /** Finds the category that the playing channel is stepped through. Until it is found the last one serves. */
    findCategory(): void {
      const { liveBase, source, view, playingItem } = store.getState()
      const shown = browseView(store.getState())
      lookups += 1
      const lookup = lookups
      const bound = liveBase !== null && liveBase.source === source && liveBase.view === view
      if (!bound || !source || !shown || !playingItem) {
        store.setState({ liveCategory: null })
        return
      }
      whenAnswered(liveDrawerCategory(shown, source, playingItem, adultUnlocked(store.getState())), liveCategory => {
        if (lookup === lookups) store.setState({ liveCategory })
      })
    },

    /** Keeps the browse screen's selection on the channel that fills the screen, though it may have failed at once. */
    placeInLists(): Stop {
      const { source, playingItem } = store.getState()
      const view = browseView(store.getState())
      if (!view || !source || !browseHidden(store.getState()) || playingItem?.kind !== 'live') return () => {}
      let left = false
      const { url } = playingItem.descriptor
      whenAnswered(view.listings('live', url), listings => {
        if (left) return
        const categories = view.categories('live')
        const exact = listings.filter(listing => sameChannel(playingItem, listing.item))
        const held = exact.length > 0 ? exact : listings
        const candidates = held.map(({ category }) => category)
        const unlocked = adultUnlocked(store.getState())
        const { liveOrigin } = playingItem
        const origin = liveOrigin?.sourceKey === favoriteSourceKey(source) ? liveOrigin : undefined
        const index =
          drawerPlace(candidates, categories, { origin, unlocked }) ??
          drawerPlace(candidates, categories, { origin: undefined, unlocked })
        const place = held.find(({ category }) => category === index)
        if (!place) {
          store.setState({ livePosition: null })
          return
        }
        store.setState({ livePosition: { url, category: place.category, position: place.position } })
        browse()?.syncLiveChannel(place.category, place.position, false)
      })
      return () => {
        left = true
      }
    },
  }
}

export const HIDE_BANNER_AT_THE_END = step(
  'hide the surf banner at the end',
  NOTHING,
  ({ surfing }) => surfing.hideBanner,
)

export const FORGET_CHANNELS = step(
  'forget the channels of another viewer or source',
  state => [state.profileId, isKids(state), state.source],
  ({ surfing }) => surfing.forget(),
)

export const FOLLOW_CHANNEL = step(
  'remember the channel before this one',
  state => [state.playingItem],
  ({ surfing, store }) => surfing.follow(store.getState().playingItem),
)

export const FIND_LIVE_CATEGORY = step(
  'find the live category',
  state => [state.liveBase, state.source, browseView(state), state.playingItem, adultUnlocked(state)],
  ({ surfing }) => surfing.findCategory(),
)

export const CLOSE_DRAWER = step(
  'close the channels beside the picture',
  state => [drawerAllowed(state)],
  ({ store }) => {
    if (!drawerAllowed(store.getState())) store.setState({ drawerOpen: false })
  },
)

export const PLACE_PLAYING_CHANNEL = step(
  'place the playing channel in the lists',
  state => [state.source, browseView(state), browseHidden(state), state.playingItem, adultUnlocked(state)],
  ({ surfing }) => surfing.placeInLists(),
)

/** What positions count in: it is another object once a refreshed catalogue may list its channels elsewhere. */
function listOf({ category }: DrawerCategory): object {
  return isPaged(category) ? category.view : category
}
