import type { MultiviewState } from '../../playback/multiview/model'

/** Several channels at once. */
export type Multiview = {
  tiles: MultiviewState
  /** False while one of the tiles fills the screen: leaving it leads back to all of them. */
  open: boolean
  /** The viewer has just come from one channel, and wants a second. */
  openPicker: boolean
  /** The slot that took over the running picture. */
  adoptedSlot: string | null
}

export type MultiviewGroup = { multiview: Multiview | null }

export const NO_MULTIVIEW: MultiviewGroup = { multiview: null }
