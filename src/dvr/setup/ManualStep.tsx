/*
 * Takes a storage target typed by hand. The buttons at the top are the kinds that the device
 * supports, `form.kind` decides which fields are drawn under them, and the fields write into the
 * one form that `saveTyped` then tests and saves. No field checks its own text here; a problem
 * comes back as the status.
 */
import { DvrButton } from '../controls/DvrButton'
import { FocusRow } from '../controls/FocusRow'
import type { DvrStorageKind } from '../records'
import {
  FieldPair,
  HostField,
  LocalPathField,
  PasswordField,
  ShareField,
  SubfolderField,
  UrlField,
  UsernameField,
} from './fields'
import type { WizardStepProps } from './stepProps'
import { kindLabel } from './target'
import { WizardBody, WizardFooter } from './WizardFrame'

/** For servers that no scan finds. */
export function ManualStep(props: WizardStepProps) {
  const { wizard, state, ports, first } = props
  const { form, isBusy, status } = state
  return (
    <>
      <WizardBody status={status}>
        <FocusRow>
          {ports.supportedStorageKinds.map((kind, index) => (
            <DvrButton
              key={kind}
              ref={index === 0 ? first : undefined}
              label={kindLabel(kind)}
              primary={kind === form.kind}
              onPress={() => wizard.chooseKind(kind)}
            />
          ))}
        </FocusRow>
        <Fields {...props} kind={form.kind} />
      </WizardBody>
      <WizardFooter>
        <DvrButton
          primary
          label={isBusy ? 'Testing & saving…' : 'Save & test'}
          onPress={() => void wizard.saveTyped()}
        />
        {ports.scanNetwork && <DvrButton label="Back to network scan" onPress={() => wizard.goTo('devices')} />}
        <DvrButton label="Cancel" onPress={wizard.close} />
      </WizardFooter>
    </>
  )
}

/**
 * Draws the inputs that `targetOf` reads for this kind, so the two have to change together.
 */
function Fields({ kind, wizard, state: { form, isBusy }, ports }: WizardStepProps & { kind: DvrStorageKind }) {
  // Spread into each field: the form to read from, and `fill`, which gets just the changed key,
  // such as `{ host: 'nas' }`.
  const fields = { form, onChange: wizard.fill }
  if (kind === 'local') return <LocalPathField {...fields} hint="Local, USB, or mounted NAS path" />
  if (kind === 'webdav') {
    return (
      <>
        <UrlField {...fields} hint="e.g. http://192.168.1.20:5005/dvr" />
        <FieldPair>
          <UsernameField {...fields} hint="Optional" />
          <PasswordField {...fields} hint="Optional" />
        </FieldPair>
      </>
    )
  }
  // What remains is SMB. Host and share are required, as `targetOf` gives null without them; the
  // rest may stay blank. Browsing needs just a host, so its button appears once that field holds
  // more than spaces and the device can list shares.
  return (
    <>
      <HostField {...fields} />
      <FieldPair>
        <ShareField {...fields} />
        <SubfolderField {...fields} />
      </FieldPair>
      <FieldPair>
        <UsernameField {...fields} hint="Leave blank for guest" />
        <PasswordField {...fields} hint="Optional" />
      </FieldPair>
      {ports.listShares && form.host.trim() !== '' && (
        <FocusRow>
          <DvrButton
            label={isBusy ? 'Connecting…' : 'Browse shares on this server'}
            onPress={() => void wizard.browseTypedHost()}
          />
        </FocusRow>
      )}
    </>
  )
}
