// The player's slots beside its main stream, one for each tile. Without them nothing here does anything.

import { NativeEventEmitter, type NativeModule } from 'react-native'
import type { PlaybackDescriptor } from '../../live/descriptor'
import { nativeModules, type PlaybackModule } from '../../platform/native'
import { isOneOf, isRecord, isText } from '../../platform/stores/shapes'
import { playbackPlan, thisTv } from '../plan'
import { MAX_MULTIVIEW_SLOTS } from './model'
import type { TileRect } from './rects'

export const MULTIVIEW_STATE_EVENT = 'onMultiviewState'

export type SlotReport = { slotId: string; state: 'buffering' | 'playing' | 'error' }

export type MultiviewPlaybackAdapter = {
  maxSlots: number
  supported: boolean
  /** Moves the stream that fills the screen into a slot, as it runs. Answers whether the device can. */
  adoptPrimary(slotId: string, descriptor: PlaybackDescriptor, muted: boolean, rect: TileRect): boolean
  play(slotId: string, descriptor: PlaybackDescriptor, muted: boolean, rect: TileRect): void
  present(slotId: string, rect: TileRect): void
  setMuted(slotId: string, muted: boolean): void
  stop(slotId: string): void
  stopAll(): void
  /** Answers how to stop listening. */
  onSlotState(callback: (report: SlotReport) => void): () => void
}

type Listen = (event: string, handler: (payload: unknown) => void) => () => void

export function createMultiviewPlaybackAdapter(): MultiviewPlaybackAdapter {
  const { PlaybackModule: player } = nativeModules
  return createModuleMultiviewAdapter(player, (event, handler) => {
    const subscription = new NativeEventEmitter(player as unknown as NativeModule).addListener(event, handler)
    return () => subscription.remove()
  })
}

export function createModuleMultiviewAdapter(
  player: PlaybackModule | undefined,
  listen: Listen,
): MultiviewPlaybackAdapter {
  const supported = typeof player?.multiPlay === 'function'
  return {
    maxSlots: slotsOf(player?.maxMultiviewSlots),
    supported,
    adoptPrimary(slotId, descriptor, muted, rect) {
      if (!supported || !player.multiAdoptPrimary) return false
      player.multiAdoptPrimary(slotId, ...streamOf(descriptor), muted, ...placeOf(rect))
      return true
    },
    play(slotId, descriptor, muted, rect) {
      player?.multiPlay?.(slotId, ...streamOf(descriptor), muted, ...placeOf(rect))
    },
    present: (slotId, rect) => player?.multiPresent?.(slotId, ...placeOf(rect)),
    setMuted: (slotId, muted) => player?.multiSetMuted?.(slotId, muted),
    stop: slotId => player?.multiStop?.(slotId),
    stopAll: () => player?.multiStopAll?.(),
    onSlotState(callback) {
      if (!supported) return () => {}
      return listen(MULTIVIEW_STATE_EVENT, payload => {
        const report = reportOf(payload)
        if (report) callback(report)
      })
    },
  }
}

function slotsOf(most: unknown): number {
  const isUsable = typeof most === 'number' && Number.isFinite(most) && most >= 2
  return isUsable ? Math.min(MAX_MULTIVIEW_SLOTS, Math.floor(most)) : MAX_MULTIVIEW_SLOTS
}

function streamOf(descriptor: PlaybackDescriptor) {
  const { url, headers, format } = descriptor
  const isNative = playbackPlan(format, thisTv(), descriptor).kind === 'native'
  return [url, isNative ? 'native' : 'stream', headers ?? null] as const
}

const placeOf = ({ x, y, width, height }: TileRect) => [x, y, width, height] as const

function reportOf(payload: unknown): SlotReport | undefined {
  if (!isRecord(payload)) return undefined
  const { slotId, state } = payload
  return isText(slotId) && isOneOf(['buffering', 'playing', 'error'], state) ? { slotId, state } : undefined
}
