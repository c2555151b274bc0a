// Several live channels at once. The player draws the pictures under this screen, which is transparent where they are.

import { useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import { favoriteSourceKey } from '../../household/favorites'
import type { EntryCache } from '../../live/entries'
import { MediaBrandProvider } from '../../ui/theme/BrandContext'
import { u } from '../../ui/theme/layout'
import { useStableCallbacks } from '../../ui/useStableCallbacks'
import type { MultiviewPlaybackAdapter } from './adapter'
import { ChannelPickerModal, type PickerInput } from './ChannelPickerModal'
import { ConnectionLimitModal } from './ConnectionLimitModal'
import {
  addMultiviewChannel,
  checkConnectionBudget,
  focusMultiviewSlot,
  heardChannel,
  type MultiviewChannel,
  type MultiviewState,
  promoteMultiviewSlot,
  removeMultiviewSlot,
  type SlotStatus,
  setMultiviewLayout,
  setMultiviewSlotStatus,
  swapMultiviewSlot,
  toggleMultiviewAudioLock,
} from './model'
import { type MultiviewOverlay, NO_OVERLAY, type OverlayEvent, overlayAfter, type Purpose } from './overlay'
import { currentProgrammeTitle } from './programme'
import { computeMultiviewRects, type TileRect } from './rects'
import { createSlotSync, type SlotSync } from './slotSync'
import { TileActionSheet } from './TileActionSheet'
import { TileOverlay } from './TileOverlay'
import { TopBar, type TopBarAction } from './TopBar'
import { useHud } from './useHud'
import { useTileFocus } from './useTileFocus'

export type MultiviewScreenProps = PickerInput & {
  state: MultiviewState
  /** A function is given the state as it is by then. */
  onChangeState(next: MultiviewState | ((state: MultiviewState) => MultiviewState)): void
  adapter: MultiviewPlaybackAdapter
  openPickerOnMount?: boolean
  /** The slot whose stream runs already. */
  adoptedSlotId?: string | null
  onExpandSlot(channel: MultiviewChannel): void
  /**
   * Gets the channel to go on with: the result of heardChannel, or the one left after a removal.
   * It is null when no tile is left.
   */
  onExit(channel: MultiviewChannel | null): void
  registerBack(handler: (() => boolean) | null): void
}

export function MultiviewScreen(props: MultiviewScreenProps) {
  const { state, onChangeState, openPickerOnMount = false, guide, source, maxConnections, onExpandSlot, onExit } = props
  const { slots, layout, activeAudioSlotId, audioLocked } = state
  const rects = useRects(state)
  // openPickerOnMount counts for the first render only; turning it on later opens nothing.
  const [overlay, setOverlay] = useState<MultiviewOverlay>(
    openPickerOnMount ? { kind: 'picker', purpose: { mode: 'add' } } : NO_OVERLAY,
  )
  const isClear = overlay.kind === 'none'
  const { opacity, wake } = useHud(!isClear)
  const sync = useSlotSync(props, rects)
  // Before any tile was focused, the first one stands in. Without slots it is undefined.
  const focusedId = state.focusedSlotId ?? slots[0]?.id
  const focus = useTileFocus(focusedId, isClear)
  // False while another overlay or none is open, and undefined when the slot has gone in the
  // meantime. Either way no action sheet is drawn.
  const chosen = overlay.kind === 'actions' && slots.find(({ id }) => id === overlay.slotId)
  // State and not a ref, because the top tiles take this view as their target for the up arrow and
  // have to render again once it exists.
  const [bar, setBar] = useState<View | null>(null)
  const [cache] = useState<EntryCache>(() => new WeakMap())

  const go = (event: OverlayEvent) => setOverlay(held => overlayAfter(held, event))
  const sourceKey = favoriteSourceKey(source)
  const programmeOf = (channel: MultiviewChannel) =>
    // Channels of other sources only have the same numbers.
    channel.sourceKey === sourceKey ? currentProgrammeTitle(cache, guide, channel.channelId, Date.now()) : null

  // The change is a function of the state held by then, so a slot status that came in since this
  // render is not overwritten.
  function put(channel: MultiviewChannel, purpose: Purpose): void {
    onChangeState(held =>
      purpose.mode === 'swap' ? swapMultiviewSlot(held, purpose.slotId, channel) : addMultiviewChannel(held, channel),
    )
    wake()
  }

  function pick(channel: MultiviewChannel): void {
    // Only the picker overlay carries a purpose, so a pick that arrives under another overlay has
    // nowhere to go.
    if (overlay.kind !== 'picker') return
    const { purpose } = overlay
    // maxConnections speaks for the current source only, so a channel of another source is checked
    // without a limit.
    const limit = channel.sourceKey === sourceKey ? maxConnections : null
    const replaced = purpose.mode === 'swap' ? purpose.slotId : undefined
    // In a swap the replaced slot is named because its stream makes room: with a limit of 2 and 2
    // open, an add would make 3, while a swap stays at 2.
    const budget = checkConnectionBudget(slots, channel.sourceKey, limit, replaced)
    // The overlay learns of the pick either way, and the budget decides what it shows next. The
    // tiles change only if the budget allows it; otherwise channel and purpose wait in the overlay
    // for an answer from the limit sheet.
    go({ kind: 'picked', channel, budget })
    if (budget.allowed) put(channel, purpose)
  }

  function act(change: (held: MultiviewState) => MultiviewState): void {
    go({ kind: 'done' })
    onChangeState(change)
  }

  // The next state is worked out first, because the number of tiles left decides where it goes.
  // From 3 to 2 it is stored and the screen stays; from 2 to 1 the screen is left with the
  // remaining channel, and from 1 to 0 with null.
  function remove(slotId: string): void {
    const next = removeMultiviewSlot(state, slotId)
    go({ kind: 'done' })
    if (next.slots.length <= 1) onExit(next.slots[0]?.channel ?? null)
    else onChangeState(next)
  }

  const calls = useStableCallbacks({
    register: focus.register,
    land(slotId: string) {
      // A landing that useTileFocus doesn't take as meant must neither wake the controls nor move
      // the focused slot.
      if (!focus.isMeant(slotId)) return
      wake()
      onChangeState(held => focusMultiviewSlot(held, slotId))
    },
    press(slotId: string) {
      wake()
      go({ kind: 'tile', slotId })
    },
    act(action: TopBarAction) {
      // Returns before the wake, which the other three actions share.
      if (action === 'exit') return onExit(heardChannel(state))
      wake()
      if (action === 'add') go({ kind: 'add' })
      if (action === 'audio') onChangeState(held => toggleMultiviewAudioLock(held))
      if (action === 'layout') onChangeState(held => setMultiviewLayout(held, held.layout === 'grid' ? 'hero' : 'grid'))
    },
    back() {
      // Back in the picker normally leads back to the tiles. With one tile or none there is no
      // multiview to return to, so the whole screen is left.
      const leaves = isClear || (overlay.kind === 'picker' && slots.length <= 1)
      if (leaves) onExit(heardChannel(state))
      else go({ kind: 'back' })
      return true
    },
  })
  const { registerBack } = props
  // The cleanup registers null, so that no back press reaches a screen that has gone.
  useEffect(() => {
    registerBack(calls.back)
    return () => registerBack(null)
  }, [registerBack, calls])

  return (
    <MediaBrandProvider>
      <View style={styles.screen}>
        {slots.map(({ id, channel, status }, place) => {
          // Slots and rects belong together by place. A slot that has no rect is not drawn.
          const rect = rects[place]
          return (
            rect && (
              <TileOverlay
                key={id}
                slotId={id}
                place={place}
                rect={rect}
                status={status}
                audioLocked={audioLocked}
                name={channel.name}
                programme={programmeOf(channel)}
                isHeard={id === activeAudioSlotId}
                focusable={isClear}
                up={isTop(rect, rects) ? (bar ?? undefined) : undefined}
                left={layout === 'hero' && place > 0 ? focus.tile(slots[0]?.id) : undefined}
                hud={opacity}
                register={calls.register}
                land={calls.land}
                press={calls.press}
              />
            )
          )
        })}
        <TopBar
          state={state}
          hud={opacity}
          focusable={isClear}
          firstRef={setBar}
          down={focus.tile(focusedId)}
          onFocus={wake}
          onAct={calls.act}
        />
        {overlay.kind === 'picker' && (
          <ChannelPickerModal
            {...props}
            title={pickerTitle(overlay.purpose, state)}
            activeSlots={slots}
            onPick={pick}
          />
        )}
        {overlay.kind === 'limit' && (
          <ConnectionLimitModal
            {...overlay}
            onSwapActive={() => {
              // The tile that gives way is the focused one, else the heard one, else the first.
              // The purpose kept in the overlay is passed over: an add turns into a swap here.
              const slotId = state.focusedSlotId ?? activeAudioSlotId ?? slots[0]?.id
              go({ kind: 'done' })
              if (slotId) put(overlay.channel, { mode: 'swap', slotId })
            }}
            onTryAnyway={() => {
              // Closing first does no harm to the next line: overlay is the value of this render
              // and still holds the channel and its purpose.
              go({ kind: 'done' })
              put(overlay.channel, overlay.purpose)
            }}
            onCancel={() => go({ kind: 'back' })}
          />
        )}
        {chosen && (
          <TileActionSheet
            slot={chosen}
            slotIndex={slots.indexOf(chosen)}
            slotCount={slots.length}
            isAudioActive={chosen.id === activeAudioSlotId}
            audioLocked={audioLocked}
            programme={programmeOf(chosen.channel)}
            onExpand={() => onExpandSlot(chosen.channel)}
            onPromote={() => act(held => promoteMultiviewSlot(held, chosen.id))}
            onSwap={() => go({ kind: 'swap' })}
            onToggleAudioLock={() => act(held => toggleMultiviewAudioLock(held, chosen.id))}
            onRetry={() => {
              // A retry goes to the player through the sync and leaves the choice of channels as
              // it is.
              go({ kind: 'done' })
              sync.current?.reload(chosen.id)
            }}
            onRemove={() => remove(chosen.id)}
          />
        )}
      </View>
    </MediaBrandProvider>
  )
}

/**
 * Screens are counted from 1 for the viewer: the slot at index 1 gives "Swap Screen 2".
 */
function pickerTitle(purpose: Purpose, { slots }: MultiviewState): string {
  if (purpose.mode === 'add') return 'Add screen'
  return `Swap Screen ${slots.findIndex(({ id }) => id === purpose.slotId) + 1}`
}

function useRects({ slots, layout }: MultiviewState): TileRect[] {
  const { width, height } = useWindowDimensions()
  const count = slots.length
  // Depends on the number of slots and not on the slots themselves, so a new status or a swapped
  // channel keeps the same array. A window size of 0 falls back to 1920 by 1080.
  return useMemo(
    () => computeMultiviewRects(count, layout, width || 1920, height || 1080, u(12), u(20)),
    [count, layout, width, height],
  )
}

/** Only the buttons are above it. */
function isTop(tile: TileRect, tiles: readonly TileRect[]): boolean {
  // A tile is not at the top if another one starts higher and overlaps it sideways. Take a tile at
  // x 0, y 500, width 900: one at x 0, y 0 covers it, but one at x 900, y 0 only touches its edge,
  // since 900 < 900 is false.
  return !tiles.some(({ x, y, width }) => y < tile.y && x < tile.x + tile.width && tile.x < x + width)
}

type SlotSyncInput = Pick<MultiviewScreenProps, 'state' | 'adapter' | 'adoptedSlotId' | 'onChangeState'>

function useSlotSync({ state, adapter, adoptedSlotId, onChangeState }: SlotSyncInput, rects: readonly TileRect[]) {
  const sync = useRef<SlotSync | null>(null)
  const { slots, activeAudioSlotId } = state
  const calls = useStableCallbacks({
    // Asked once, when a sync is made. Going through the stable callbacks keeps slots out of that
    // effect's dependencies, where each new status would end the sync and start another.
    adopted: () => slots.find(({ id }) => id === adoptedSlotId),
    changeState: onChangeState,
  })
  // Has to stand before the effect that calls show: effects run in the order they are written, and
  // on mount the sync must exist by then. It lasts as long as the adapter does, and its end is the
  // cleanup.
  useLayoutEffect(() => {
    const onStatus = (slotId: string, status: SlotStatus) =>
      calls.changeState(held => setMultiviewSlotStatus(held, slotId, status))
    const current = createSlotSync({ adapter, after, onStatus }, calls.adopted())
    sync.current = current
    return current.end
  }, [adapter, calls])
  // Before the next frame, so that a picture never lies beside its frame.
  useLayoutEffect(() => sync.current?.show({ slots, activeAudioSlotId }, rects), [slots, activeAudioSlotId, rects])
  return sync
}

/**
 * The timer that the sync is given. It returns its own cancel, which does nothing once the timer
 * has run.
 */
function after(ms: number, run: () => void): () => void {
  const timer = setTimeout(run, ms)
  return () => clearTimeout(timer)
}

const styles = StyleSheet.create({ screen: { position: 'absolute', top: 0, right: 0, bottom: 0, left: 0 } })
