/*
 * Lists the shares in the wizard's state and hands the pressed one to `chooseShare`, which goes on
 * to its folders or, if the share refuses this account, to the login. The names serve as React
 * keys, so they must be unique within the list. Another account can also be chosen without trying
 * a share first.
 */
import { DvrButton } from '../controls/DvrButton'
import { DvrListRow } from '../controls/DvrListRow'
import { SheetRows } from '../sheets/SheetFrame'
import type { WizardStepProps } from './stepProps'
import { WizardBody, WizardFooter } from './WizardFrame'

export function SharesStep({ wizard, state, first }: WizardStepProps) {
  return (
    <>
      <WizardBody status={state.status}>
        <SheetRows>
          {state.shares.map((share, index) => (
            <DvrListRow
              key={share}
              ref={index === 0 ? first : undefined}
              title={share}
              subtitle={`Shared folder on ${state.server || state.form.host}`}
              chevron
              onPress={() => void wizard.chooseShare(share)}
            />
          ))}
        </SheetRows>
      </WizardBody>
      <WizardFooter>
        <DvrButton label="Sign in as another user" onPress={() => wizard.goTo('auth')} />
        <DvrButton label="Back" onPress={wizard.back} />
        <DvrButton label="Cancel" onPress={wizard.close} />
      </WizardFooter>
    </>
  )
}
