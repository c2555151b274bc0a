import type { RefObject } from 'react'
import type { View } from 'react-native'
import type { StorageWizard, WizardPorts, WizardState } from './wizard'

export type WizardStepProps = {
  wizard: StorageWizard
  state: WizardState
  /** What the device can do. */
  ports: WizardPorts
  /** For the control that takes the focus when the step opens. */
  first: RefObject<View | null>
}
