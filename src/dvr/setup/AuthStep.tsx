/*
 * Asks for an account on the server that the form already names. Typing goes into the wizard's
 * form through `fill`, so `signIn` and `tryAsGuest` need no arguments. Their promises are dropped
 * with `void`: what comes of them reaches the screen through `state`, as a status text or another
 * step.
 */
import { DvrButton } from '../controls/DvrButton'
import { FocusRow } from '../controls/FocusRow'
import { FieldPair, PasswordField, UsernameField } from './fields'
import type { WizardStepProps } from './stepProps'
import { WizardBody, WizardFooter } from './WizardFrame'

/**
 * The focus ref sits on the sign-in button, not on a field.
 */
export function AuthStep({ wizard, state, first }: WizardStepProps) {
  return (
    <>
      <WizardBody status={state.status}>
        <FieldPair>
          <UsernameField form={state.form} hint="Account on this server" onChange={wizard.fill} />
          <PasswordField form={state.form} hint="Server password" onChange={wizard.fill} />
        </FieldPair>
        <FocusRow>
          <DvrButton
            ref={first}
            primary
            label={state.isBusy ? 'Signing in…' : 'Sign in & browse shares'}
            onPress={() => void wizard.signIn()}
          />
          <DvrButton label="Try as guest" onPress={() => void wizard.tryAsGuest()} />
        </FocusRow>
      </WizardBody>
      <WizardFooter>
        <DvrButton label="Back" onPress={wizard.back} />
        <DvrButton label="Enter share manually" onPress={() => wizard.goTo('manual')} />
        <DvrButton label="Cancel" onPress={wizard.close} />
      </WizardFooter>
    </>
  )
}
