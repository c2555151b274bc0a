import type { RefObject } from 'react'
import type { View } from 'react-native'
import type { DvrSchedule } from '../records'
import type { ManualMove, ManualState } from './steps'

/** What every step of the sheet gets. */
export type StepProps = {
  state: ManualState
  move(move: ManualMove): void
  /** For the control that takes the focus when the step opens. */
  first: RefObject<View | null>
  nowMs: number
  schedules: readonly DvrSchedule[]
  onClose(): void
}

/** The row that the viewer comes back to, else the step's own first control. */
export function firstOf(
  state: ManualState,
  rows: readonly string[],
  otherwise: string | undefined,
): string | undefined {
  const opened = state.opened[state.step]
  return opened !== undefined && rows.includes(opened) ? opened : otherwise
}
