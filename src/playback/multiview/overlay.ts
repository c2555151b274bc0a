// Which sheet lies over the tiles, and where each answer leads.

import type { ConnectionBudget, MultiviewChannel } from './model'

/** What a picked channel is for: a new tile, or the place of another one. */
export type Purpose = { mode: 'add' } | { mode: 'swap'; slotId: string }

export type MultiviewOverlay =
  | { kind: 'none' }
  | { kind: 'picker'; purpose: Purpose }
  | { kind: 'actions'; slotId: string }
  | { kind: 'limit'; purpose: Purpose; channel: MultiviewChannel; used: number; limit: number }

export type OverlayEvent =
  | { kind: 'add' }
  | { kind: 'tile'; slotId: string }
  | { kind: 'swap' }
  | { kind: 'picked'; channel: MultiviewChannel; budget: ConnectionBudget }
  | { kind: 'back' }
  /** What the sheet was for is done. */
  | { kind: 'done' }

export const NO_OVERLAY: MultiviewOverlay = { kind: 'none' }

export function overlayAfter(overlay: MultiviewOverlay, event: OverlayEvent): MultiviewOverlay {
  switch (event.kind) {
    case 'add':
      return { kind: 'picker', purpose: { mode: 'add' } }
    case 'tile':
      return { kind: 'actions', slotId: event.slotId }
    case 'swap':
      return overlay.kind === 'actions'
        ? { kind: 'picker', purpose: { mode: 'swap', slotId: overlay.slotId } }
        : overlay
    case 'picked': {
      if (overlay.kind !== 'picker') return overlay
      const { channel, budget } = event
      if (budget.allowed || budget.limit === null) return NO_OVERLAY
      return { kind: 'limit', purpose: overlay.purpose, channel, used: budget.used, limit: budget.limit }
    }
    case 'back':
      return overlay.kind === 'limit' ? { kind: 'picker', purpose: overlay.purpose } : NO_OVERLAY
    case 'done':
      return NO_OVERLAY
  }
}
