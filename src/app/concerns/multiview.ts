// Leads from one channel to several at once, and back.

import { whenAnswered } from '../../catalog/answer'
import { favoriteSourceKey } from '../../household/favorites'
import type { MultiviewPlaybackAdapter } from '../../playback/multiview/adapter'
import {
  createMultiviewState,
  heardChannel,
  type MultiviewChannel,
  type MultiviewSlot,
  type MultiviewState,
  multiviewChannel,
  playItemOf,
  removeMultiviewSlot,
  setMultiviewSlotStatus,
  swapMultiviewSlot,
} from '../../playback/multiview/model'
import { computeMultiviewRects } from '../../playback/multiview/rects'
import { knownSourceKey, type PlayItem } from '../../playback/playItem'
import type { AppStore } from '../state/appState'
import { isFromLibrary } from '../state/derived/shown'
import { descriptorOfNow, renewedSource } from '../state/derived/source'
import { currentProfile, isKids, mayAdult } from '../state/derived/viewer'
import type { Multiview } from '../state/multiview'
import { step } from '../step'
import { withLockOfNow } from './lockOfNow'
import type { Player } from './player'
import { stillAllowed } from './stillAllowed'

export type MultiviewPorts = {
  store: AppStore
  multiviewAdapter: MultiviewPlaybackAdapter
  player: Pick<Player, 'play' | 'giveWay'>
}

export type MultiviewChange = MultiviewState | ((tiles: MultiviewState) => MultiviewState)

export function createMultiview({ store, multiviewAdapter: adapter, player }: MultiviewPorts) {
  const held = () => store.getState().multiview

  /** The tiles that a full screen was opened from, all started again. */
  function reopen(): boolean {
    const multiview = held()
    if (!multiview || multiview.tiles.slots.length < 2) return false
    const slots = multiview.tiles.slots.map(slot => ({ ...slot, status: 'loading' as const }))
    player.giveWay({ tiles: { ...multiview.tiles, slots }, open: true, openPicker: false, adoptedSlot: null })
    return true
  }

  /** One channel in the place of the tiles. `kept` is what Back leads to from there. */
  function playFull(channel: MultiviewChannel, kept: Multiview | null): void {
    // First, since the provider may not allow one more stream beside them.
    adapter.stopAll()
    whenAnswered(player.play(playItemOf(channel)), plays => {
      if (plays) store.setState({ multiview: kept })
      else player.giveWay(null)
    })
  }

  function changeTiles(next: MultiviewChange): void {
    const multiview = held()
    const tiles = multiview && (typeof next === 'function' ? next(multiview.tiles) : next)
    if (tiles && tiles !== multiview.tiles) store.setState({ multiview: { ...multiview, tiles } })
  }

  function exit(channel: MultiviewChannel | null): void {
    if (channel) playFull(channel, null)
    else player.giveWay(null)
  }

  /** Whoever returns to the tiles, or loads one anew, starts them again: by the locks of now, as anything else. */
  const play: MultiviewPlaybackAdapter['play'] = (slotId, descriptor, muted, rect) => {
    const isHeld = ({ id, channel }: MultiviewSlot) => id === slotId && channel.descriptor === descriptor
    const channel = held()?.tiles.slots.find(isHeld)?.channel
    if (!channel) return
    whenAnswered(withLockOfNow(store.getState(), playItemOf(channel)), ({ adult }) => {
      if (!held()?.tiles.slots.some(isHeld)) return
      if (!adult || mayAdult(store.getState())) {
        adapter.play(slotId, descriptorOfNow(store.getState(), descriptor), muted, rect)
        return
      }
      changeTiles(tiles => removeMultiviewSlot(tiles, slotId))
      const left = held()?.tiles.slots ?? []
      // The PIN is asked where the channel would be alone on the screen.
      if (left.length <= 1) exit(left[0]?.channel ?? channel)
    })
  }

  return {
    /** What the tiles play through. */
    adapter: { ...adapter, play },
    reopen,
    changeTiles,
    exit,

    /** `screen` is the size of the window, where the picture is now. */
    open(screen: { width: number; height: number }): void {
      const { playingItem, playback, source } = store.getState()
      if (reopen() || !playingItem || !joinsMultiview(playingItem)) return
      // Recents may come from another source, whose streams don't count for this one.
      const sourceKey = knownSourceKey(playingItem) ?? (source ? favoriteSourceKey(source) : undefined)
      const channel = multiviewChannel(playingItem, sourceKey)
      const tiles = createMultiviewState(channel, adapter.maxSlots)
      const [slot] = tiles.slots
      const [rect] = computeMultiviewRects(1, 'grid', screen.width, screen.height)
      // What was caught up on is not the channel, and a paused picture would stand still for ever: a tile has no pause.
      const runs =
        playback.status === 'playing' && !playback.paused && playback.descriptor.url === channel.descriptor.url
      const isAdopted = !!slot && !!rect && runs && adapter.adoptPrimary(slot.id, channel.descriptor, false, rect)
      player.giveWay({
        tiles: isAdopted ? setMultiviewSlotStatus(tiles, slot.id, 'playing') : tiles,
        open: true,
        openPicker: true,
        adoptedSlot: isAdopted ? slot.id : null,
      })
    },

    /** One tile fills the screen, and the others wait for the viewer to come back. */
    expand(channel: MultiviewChannel): void {
      const multiview = held()
      playFull(channel, multiview && { ...multiview, open: false })
    },

    /** Tiles give up after a few tries, and the provider may have refused them for their old password. */
    askWithNewPassword(): void {
      const failed = held()?.tiles.slots.filter(({ status }) => status === 'error') ?? []
      changeTiles(tiles => failed.reduce((asked, { id, channel }) => swapMultiviewSlot(asked, id, channel), tiles))
    },

    /** What another viewer had chosen. A channel that still plays full screen is not the tiles' business. */
    endForFormer(): void {
      if (held()?.open) player.giveWay(null)
      else if (held()) store.setState({ multiview: null })
    },

    /** Takes out the tiles that the viewer could not open any more. */
    async endForbidden(): Promise<void> {
      const slots = held()?.tiles.slots ?? []
      if (slots.length === 0) return
      const allowed = await stillAllowed(
        store.getState(),
        slots.map(({ channel }) => playItemOf(channel)),
      )
      const urls = new Set(allowed.map(({ descriptor }) => descriptor.url))
      const forbidden = slots.filter(({ channel }) => !urls.has(channel.descriptor.url))
      changeTiles(tiles => forbidden.reduce((left, { id }) => removeMultiviewSlot(left, id), tiles))
      const multiview = held()
      // As when the viewer removes the last but one.
      if (forbidden.length > 0 && multiview?.open && multiview.tiles.slots.length <= 1)
        exit(heardChannel(multiview.tiles))
    },
  }
}

/** No slot of the player opens the addresses of media servers or of the household's own channels. */
export function joinsMultiview({ kind, descriptor: { url } }: PlayItem): boolean {
  return kind === 'live' && !isFromLibrary(url)
}

export const END_MULTIVIEW_OF_FORMER_VIEWER = step(
  'end the tiles of another viewer',
  state => [currentProfile(state)?.id, isKids(state)],
  ({ multiview }) => multiview.endForFormer(),
)

export const ASK_FOR_TILES_WITH_NEW_PASSWORD = step(
  'ask for tiles that failed with the new password',
  state => [renewedSource(state)],
  ({ store, multiview }) => {
    if (renewedSource(store.getState())) multiview.askWithNewPassword()
  },
)
