// Chooses where recordings are written.

import { type ComponentType, useEffect, useState } from 'react'
import { useStore } from 'zustand'
import { useFirstFocus } from '../../ui/useFirstFocus'
import { type RegisterBack, useBackStep } from '../controls/useBackStep'
import { AuthStep } from './AuthStep'
import { DevicesStep } from './DevicesStep'
import { FolderStep } from './FolderStep'
import { ManualStep } from './ManualStep'
import { SharesStep } from './SharesStep'
import type { WizardStepProps } from './stepProps'
import { piecesOf } from './target'
import { WizardFrame } from './WizardFrame'
import { createStorageWizard, type WizardPorts, type WizardState, type WizardStep } from './wizard'

/** Each draws its body and its row of buttons. */
const STEPS: Record<WizardStep, ComponentType<WizardStepProps>> = {
  devices: DevicesStep,
  auth: AuthStep,
  shares: SharesStep,
  folder: FolderStep,
  manual: ManualStep,
}

/**
 * Whatever `SetupWizard` doesn't take out by name is passed on as the wizard's ports.
 */
export type SetupWizardProps = WizardPorts & { platformNote?: string | undefined; registerBack: RegisterBack }

/** Takes what it starts from when it opens and does not follow it afterwards. */
export function SetupWizard({ registerBack, platformNote, ...ports }: SetupWizardProps) {
  // The initializer function runs for the first render only, so later props don't replace a wizard
  // that is halfway through its steps.
  const [wizard] = useState(() => createStorageWizard(ports))
  const state = useStore(wizard.store)
  const { first, onFocus } = useFirstFocus(state.step)
  useBackStep(registerBack, wizard.back)
  useEffect(() => {
    // Reads the step from the store and not from `state`, so the effect depends on the wizard
    // alone; tied to the step, it would scan again on each return to the device list.
    if (wizard.store.getState().step === 'devices') void wizard.scan()
    // After `end`, a storage check still under way can pass without saving anything.
    return wizard.end
  }, [wizard])

  const Step = STEPS[state.step]
  return (
    <WizardFrame {...headingOf(state)} onFocus={onFocus} note={state.step === 'devices' ? platformNote : undefined}>
      <Step wizard={wizard} state={state} first={first} ports={ports} />
    </WizardFrame>
  )
}

/**
 * There is no default case: a new `WizardStep` without a heading fails to compile, as it does in
 * `STEPS`. With server "Office NAS", share "TV" and subpath "News/2024", the folder step names the
 * four pieces Office NAS, TV, News and 2024.
 */
function headingOf({ step, server, form }: WizardState): { title: string; subtitle: string } {
  // An empty server name gives way to the host, so that the headings still have something to call
  // the server.
  const name = server || form.host
  switch (step) {
    case 'devices':
      return {
        title: 'Pick a server or drive',
        subtitle:
          'Choose your NAS, Mac, or PC below — we’ll ask for login only if needed, then let you pick or create a folder.',
      }
    case 'auth':
      return {
        title: `Sign in to ${name}`,
        subtitle: `Enter an account on ${name} (${form.host}) with write access.`,
      }
    case 'shares':
      return {
        title: `Shared folders on ${name}`,
        subtitle: 'Select a shared folder to browse inside or save recordings to.',
      }
    case 'folder':
      return {
        title: 'Choose a folder for recordings',
        subtitle: [name, form.share, ...piecesOf(form.subpath)].join('  /  '),
      }
    case 'manual':
      return {
        title: 'Enter storage address',
        subtitle: 'Connect directly by IP address, WebDAV URL, or local folder path.',
      }
  }
}
