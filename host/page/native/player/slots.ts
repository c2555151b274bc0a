// The streams of several tiles at once. Nothing watches over a tile's stream but what stands here: whatever keeps it from
// playing is told as "error", once, and the app decides whether to open it again.

import type { MultiviewSlots, SlotStream } from '../../../../src/platform/native'
import type { MainPlayer } from './mainPlayer'
import { type Picture, showPicture } from './picture'

/** A line that fell silent is given up after this time. */
const PATIENCE_MS = 10_000
/** The app frames its tiles with corners of this radius on a screen of this width. */
const SCREEN_WIDTH = 1920
const TILE_RADIUS = 12
const MOST = 4

type SlotState = 'buffering' | 'playing' | 'error'
type Slot = {
  stream: SlotStream
  picture?: Picture
  patience?: ReturnType<typeof setTimeout>
  /** Taken over from the main player. Nobody listens yet, so its state is told as soon as the app places it. */
  isFresh?: boolean
}

export type SlotEmit = (event: 'onMultiviewState', payload: { slotId: string; state: SlotState }) => void

export function createSlots(layer: HTMLElement, main: Pick<MainPlayer, 'handOver'>, emit: SlotEmit) {
  const slots = new Map<string, Slot>()
  let isAway = false

  function tell(slotId: string, slot: Slot, state: SlotState): void {
    clearTimeout(slot.patience)
    if (state === 'buffering') slot.patience = setTimeout(() => tell(slotId, slot, 'error'), PATIENCE_MS)
    if (state === 'error') end(slot)
    emit('onMultiviewState', { slotId, state })
  }

  function end(slot: Slot): void {
    clearTimeout(slot.patience)
    slot.picture?.end()
    slot.picture = undefined
  }

  function show(slotId: string, slot: Slot, picture: Picture): void {
    const [, , , muted] = slot.stream
    slot.picture = picture
    picture.load.mute(muted)
    picture.follow((event, payload) => {
      if (event === 'onPlaybackStopped') tell(slotId, slot, 'error')
      else if (event === 'onPlaybackBuffering') {
        tell(slotId, slot, (payload as { buffering: boolean }).buffering ? 'buffering' : 'playing')
      }
    })
  }

  function open(slotId: string, slot: Slot): void {
    const [url, , headers] = slot.stream
    show(slotId, slot, showPicture(layer, url, 0, headers, placementOf(slot.stream)))
  }

  function placementOf([, , , , x, y, width, height]: SlotStream): string {
    const radius = Math.round((layer.clientWidth * TILE_RADIUS) / SCREEN_WIDTH)
    return `z-index:auto;pointer-events:auto;left:${x}px;top:${y}px;width:${width}px;height:${height}px;border-radius:${radius}px`
  }

  function forget(slotId: string): void {
    const slot = slots.get(slotId)
    if (slot) end(slot)
    slots.delete(slotId)
  }

  const calls: MultiviewSlots = {
    maxMultiviewSlots: MOST,
    multiPlay(slotId, ...stream) {
      forget(slotId)
      const slot: Slot = { stream }
      slots.set(slotId, slot)
      if (!isAway) open(slotId, slot)
    },
    multiAdoptPrimary(slotId, ...stream) {
      const picture = main.handOver(stream[0])
      if (!picture) return calls.multiPlay(slotId, ...stream)
      forget(slotId)
      const slot: Slot = { stream, isFresh: true }
      slots.set(slotId, slot)
      show(slotId, slot, picture)
      picture.place(placementOf(stream))
    },
    multiPresent(slotId, ...place) {
      const slot = slots.get(slotId)
      if (!slot) return
      const [url, mode, headers, muted] = slot.stream
      slot.stream = [url, mode, headers, muted, ...place]
      slot.picture?.place(placementOf(slot.stream))
      if (!slot.isFresh) return
      slot.isFresh = false
      // The app's listeners expect no event inside their own call.
      queueMicrotask(() => {
        if (slot.picture) tell(slotId, slot, slot.picture.load.isWaiting() ? 'buffering' : 'playing')
      })
    },
    multiSetMuted(slotId, muted) {
      const slot = slots.get(slotId)
      if (!slot) return
      slot.stream[3] = muted
      slot.picture?.load.mute(muted)
    },
    multiStop: forget,
    multiStopAll() {
      for (const slotId of [...slots.keys()]) forget(slotId)
    },
  }
  return {
    calls,
    /** Under another app nothing may sound on. Back in front, all tiles open again as they were. */
    leave() {
      isAway = true
      for (const slot of slots.values()) end(slot)
    },
    comeBack() {
      isAway = false
      for (const [slotId, slot] of slots) {
        end(slot)
        open(slotId, slot)
      }
    },
  }
}
