import type { RefObject } from 'react'
import type { View } from 'react-native'
import type { AddServerSession } from './session'
import type { AddServerState, AddServerStep, StepKind } from './steps'

export type StepProps<Kind extends StepKind = StepKind> = {
  session: AddServerSession
  state: AddServerState
  step: Extract<AddServerStep, { kind: Kind }>
  /** For the control that gets the focus when the step appears. */
  landing: RefObject<View | null>
}
