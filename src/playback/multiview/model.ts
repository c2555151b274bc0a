// Which channels are on the screen at once, how they lie and which of them is heard. Each change answers a new state, or
// the same object when nothing changes.

import type { PlaybackDescriptor } from '../../live/descriptor'
import type { LiveOrigin, PlayItem } from '../playItem'
import type { MultiviewLayout } from './rects'

export const MAX_MULTIVIEW_SLOTS = 4
/** For devices with little memory. */
export const LOW_RAM_MULTIVIEW_SLOTS = 2

export type MultiviewChannel = {
  /** The channel's id, or its address where it has none. */
  id: string
  name: string
  descriptor: PlaybackDescriptor
  /** It comes from a category for adults: recents remember it so, and ask for the PIN later. */
  adult: boolean
  channelId?: string
  artworkUrl?: string
  /** The source it comes from, by the key that favourites use. */
  sourceKey?: string
  liveOrigin?: LiveOrigin
}

export type SlotStatus = 'loading' | 'playing' | 'error'
export type MultiviewSlot = { id: string; channel: MultiviewChannel; status: SlotStatus }

export type MultiviewState = {
  /** As they are shown. The first is the big one of the hero layout. */
  slots: readonly MultiviewSlot[]
  layout: MultiviewLayout
  /** The slot that is heard. */
  activeAudioSlotId: string | null
  /** The sound stays where it is while the focus moves. */
  audioLocked: boolean
  focusedSlotId: string | null
  maxSlots: number
  /** Ids are never used twice: a late event of a removed slot must not reach another. */
  nextSlotNumber: number
}

export function createMultiviewState(channel: MultiviewChannel, maxSlots = MAX_MULTIVIEW_SLOTS): MultiviewState {
  return {
    slots: [{ id: 'slot-1', channel, status: 'loading' }],
    layout: 'grid',
    activeAudioSlotId: 'slot-1',
    audioLocked: false,
    focusedSlotId: 'slot-1',
    maxSlots: Math.min(MAX_MULTIVIEW_SLOTS, Math.max(LOW_RAM_MULTIVIEW_SLOTS, Math.floor(maxSlots))),
    nextSlotNumber: 2,
  }
}

export function addMultiviewChannel(state: MultiviewState, channel: MultiviewChannel): MultiviewState {
  if (state.slots.length >= state.maxSlots) return state
  const id = `slot-${state.nextSlotNumber}`
  const slots = [...state.slots, { id, channel, status: 'loading' as const }]
  const layout = slots.length === 3 ? 'hero' : slots.length === 4 ? 'grid' : state.layout
  return focused({ ...state, slots, layout, nextSlotNumber: state.nextSlotNumber + 1 }, id)
}

export function removeMultiviewSlot(state: MultiviewState, slotId: string): MultiviewState {
  const at = state.slots.findIndex(({ id }) => id === slotId)
  if (at < 0) return state
  const slots = state.slots.filter(({ id }) => id !== slotId)
  const successor = (slots[at] ?? slots.at(-1))?.id ?? null
  const wasHeard = state.activeAudioSlotId === slotId
  return {
    ...state,
    slots,
    layout: slots.length === 3 ? 'hero' : slots.length <= 2 ? 'grid' : state.layout,
    ...(wasHeard && { activeAudioSlotId: successor, audioLocked: false }),
    ...(state.focusedSlotId === slotId && { focusedSlotId: successor }),
  }
}

export function swapMultiviewSlot(state: MultiviewState, slotId: string, channel: MultiviewChannel): MultiviewState {
  // A record of its own even for the channel that the slot shows already: the viewer wants its stream opened anew.
  return withSlot(state, slotId, ({ id }) => ({ id, channel: { ...channel }, status: 'loading' }))
}

export function promoteMultiviewSlot(state: MultiviewState, slotId: string): MultiviewState {
  const slot = state.slots.find(({ id }) => id === slotId)
  if (!slot) return state
  const slots = [slot, ...state.slots.filter(other => other !== slot)]
  return focused({ ...state, slots, layout: slots.length >= 2 ? 'hero' : state.layout }, slotId)
}

export function focusMultiviewSlot(state: MultiviewState, slotId: string): MultiviewState {
  return state.slots.some(({ id }) => id === slotId) ? focused(state, slotId) : state
}

export function setMultiviewSlotStatus(state: MultiviewState, slotId: string, status: SlotStatus): MultiviewState {
  return withSlot(state, slotId, slot => (slot.status === status ? slot : { ...slot, status }))
}

export function setMultiviewLayout(state: MultiviewState, layout: MultiviewLayout): MultiviewState {
  return state.layout === layout ? state : { ...state, layout }
}

/** Without a slot it is about the focused one. */
export function toggleMultiviewAudioLock(state: MultiviewState, slotId?: string): MultiviewState {
  const id = slotId ?? state.focusedSlotId ?? state.activeAudioSlotId
  if (id === null || !state.slots.some(slot => slot.id === id)) return state
  if (state.audioLocked && state.activeAudioSlotId === id) {
    return { ...state, audioLocked: false, activeAudioSlotId: state.focusedSlotId ?? id }
  }
  return { ...state, audioLocked: true, activeAudioSlotId: id }
}

/** The channel that the viewer hears, which goes on when the tiles close. */
export function heardChannel({ slots, activeAudioSlotId }: MultiviewState): MultiviewChannel | null {
  return (slots.find(({ id }) => id === activeAudioSlotId) ?? slots[0])?.channel ?? null
}

export type ConnectionBudget = { allowed: boolean; used: number; limit: number | null }

/** Whether one more stream of the source fits. `exceptSlotId` is the slot that it would take the place of. */
export function checkConnectionBudget(
  slots: readonly MultiviewSlot[],
  sourceKey: string | undefined,
  maxConnections: number | null | undefined,
  exceptSlotId?: string,
): ConnectionBudget {
  if (!sourceKey) return { allowed: true, used: 0, limit: null }
  const used = slots.filter(({ id, channel }) => id !== exceptSlotId && channel.sourceKey === sourceKey).length
  if (!Number.isFinite(maxConnections) || !maxConnections || maxConnections <= 0) {
    return { allowed: true, used, limit: null }
  }
  const limit = Math.floor(maxConnections)
  return { allowed: used < limit, used, limit }
}

/** What a tile needs of a channel. */
export function multiviewChannel(
  {
    name,
    adult,
    descriptor,
    channelId,
    artworkUrl,
    liveOrigin,
  }: Pick<PlayItem, 'name' | 'adult' | 'descriptor' | 'channelId' | 'artworkUrl' | 'liveOrigin'>,
  sourceKey: string | undefined,
): MultiviewChannel {
  return {
    id: channelId || descriptor.url,
    name,
    adult,
    descriptor,
    ...(channelId && { channelId }),
    ...(artworkUrl && { artworkUrl }),
    ...(sourceKey && { sourceKey }),
    ...(liveOrigin && { liveOrigin }),
  }
}

export function playItemOf({ id: _, ...channel }: MultiviewChannel): PlayItem {
  return { ...channel, kind: 'live' }
}

function focused(state: MultiviewState, slotId: string): MultiviewState {
  const heard = state.audioLocked ? (state.activeAudioSlotId ?? slotId) : slotId
  if (state.focusedSlotId === slotId && state.activeAudioSlotId === heard) return state
  return { ...state, focusedSlotId: slotId, activeAudioSlotId: heard }
}

function withSlot(
  state: MultiviewState,
  slotId: string,
  change: (slot: MultiviewSlot) => MultiviewSlot,
): MultiviewState {
  const slot = state.slots.find(({ id }) => id === slotId)
  const changed = slot && change(slot)
  if (!changed || changed === slot) return state
  return { ...state, slots: state.slots.map(each => (each === slot ? changed : each)) }
}
