export type LensFrame = { x: number; y: number; width: number; height: number }

/** What a lens remembers between two changes of its row. */
export type LensState = { placed: boolean; at?: string; sliding: boolean; shown: boolean }

export const UNPLACED_LENS: LensState = { placed: false, sliding: false, shown: false }

export type LensTarget = { at?: string; frame?: LensFrame; focused: boolean }

/** Whether the lens slides to its new frame or is there at once: only a step along a focused row slides. */
export function lensMove(
  lens: LensState,
  { at, frame, focused }: LensTarget,
): LensState & { move: 'none' | 'jump' | 'slide' } {
  if (!frame) return { ...lens, shown: false, move: 'none' }
  const next = { placed: true, at, sliding: false, shown: focused }
  const sameChoice = at !== undefined && at === lens.at
  // A choice that grows under its lens takes the lens along; sliding there would look like a step.
  const settled = sameChoice && !lens.sliding
  if (!lens.placed || settled || !focused || !lens.shown) return { ...next, move: 'jump' }
  return { ...next, sliding: true, move: 'slide' }
}
