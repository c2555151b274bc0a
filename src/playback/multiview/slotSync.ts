// Keeps the player's slots in step with what the screen shows, and opens again what fails. The screen hands over its
// state and rectangles after each change; a stream is started only where a tile got another channel.

import type { MultiviewPlaybackAdapter, SlotReport } from './adapter'
import type { MultiviewChannel, MultiviewSlot, MultiviewState, SlotStatus } from './model'
import type { TileRect } from './rects'

/** Before the first and the second try. There is no third: the viewer is told. */
export const SLOT_RETRY_DELAYS_MS = [800, 2000]

export type SlotSyncPorts = {
  adapter: MultiviewPlaybackAdapter
  after(ms: number, run: () => void): () => void
  onStatus(slotId: string, status: SlotStatus): void
}

export type SlotSync = ReturnType<typeof createSlotSync>

/** `adopted` plays already: it is placed, and never started. */
export function createSlotSync({ adapter, after, onStatus }: SlotSyncPorts, adopted?: MultiviewSlot) {
  const started = new Map<string, MultiviewChannel>(adopted && [[adopted.id, adopted.channel]])
  /** How often a slot was opened again since it last played. */
  const tries = new Map<string, number>()
  const retries = new Map<string, () => void>()
  let state: Pick<MultiviewState, 'slots' | 'activeAudioSlotId'> = { slots: [], activeAudioSlotId: null }
  let rects: readonly TileRect[] = []

  function cancelRetry(slotId: string): void {
    retries.get(slotId)?.()
    retries.delete(slotId)
  }

  function startOver(slotId: string): void {
    cancelRetry(slotId)
    tries.delete(slotId)
  }

  function open(slotId: string): void {
    const at = state.slots.findIndex(({ id }) => id === slotId)
    const [slot, rect] = [state.slots[at], rects[at]]
    if (slot && rect) adapter.play(slotId, slot.channel.descriptor, slotId !== state.activeAudioSlotId, rect)
  }

  function hear({ slotId, state: report }: SlotReport): void {
    // One that was removed a moment ago may still have something to tell.
    if (!started.has(slotId)) return
    if (report === 'playing') startOver(slotId)
    const tried = tries.get(slotId) ?? 0
    const delayMs = SLOT_RETRY_DELAYS_MS[tried]
    if (report !== 'error') {
      onStatus(slotId, report === 'playing' ? 'playing' : 'loading')
    } else if (delayMs === undefined) {
      onStatus(slotId, 'error')
    } else {
      tries.set(slotId, tried + 1)
      cancelRetry(slotId)
      onStatus(slotId, 'loading')
      retries.set(
        slotId,
        after(delayMs, () => {
          retries.delete(slotId)
          open(slotId)
        }),
      )
    }
  }

  const stopListening = adapter.onSlotState(hear)

  return {
    show(next: typeof state, places: readonly TileRect[]): void {
      state = next
      rects = places
      for (const slotId of [...started.keys()]) {
        if (state.slots.some(({ id }) => id === slotId)) continue
        startOver(slotId)
        adapter.stop(slotId)
        started.delete(slotId)
      }
      state.slots.forEach(({ id, channel }, at) => {
        const rect = rects[at]
        if (!rect) return
        if (started.get(id) === channel) {
          adapter.present(id, rect)
          adapter.setMuted(id, id !== state.activeAudioSlotId)
          return
        }
        startOver(id)
        started.set(id, channel)
        open(id)
      })
    },

    /** The viewer asks for the stream anew. */
    reload(slotId: string): void {
      startOver(slotId)
      onStatus(slotId, 'loading')
      open(slotId)
    },

    end(): void {
      for (const slotId of [...retries.keys()]) cancelRetry(slotId)
      stopListening()
      adapter.stopAll()
    },
  }
}
