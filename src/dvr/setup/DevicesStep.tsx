/*
 * Lists the servers and drives in the wizard's state and lets the viewer pick one, scan again or
 * type an address. A pressed row hands its whole device to `chooseDevice`, and the wizard decides
 * what follows, such as a login, the typed form or an immediate check. The focus ref sits on the
 * rescan button while the list is empty and on the first row once there is one.
 */
import { DvrButton } from '../controls/DvrButton'
import { DvrListRow } from '../controls/DvrListRow'
import type { FoundDevice } from '../records'
import { SheetRows } from '../sheets/SheetFrame'
import type { WizardStepProps } from './stepProps'
import { WizardBody, WizardFooter, WizardText } from './WizardFrame'

const SCANNING = 'Scanning your local network for NAS servers, Macs, and Windows PCs…'
const NOTHING_FOUND =
  'No SMB or WebDAV servers were found automatically. Make sure File Sharing (SMB) is enabled on your computer or NAS, or choose Enter address manually below.'

/** Servers and drives that recordings could go to. */
export function DevicesStep({ wizard, state, ports, first }: WizardStepProps) {
  const { devices, isScanning, isScanned, status } = state
  // Before the first scan neither text fits, so the hint is null. With rows on screen it isn't
  // drawn, and a running scan shows in the button's label alone.
  const hint = isScanning ? SCANNING : isScanned ? NOTHING_FOUND : null
  return (
    <>
      <WizardBody status={status}>
        {devices.length > 0 ? (
          <SheetRows>
            {devices.map((device, index) => (
              <DvrListRow
                key={`${device.kind}-${device.host}-${device.port ?? ''}-${device.path ?? ''}`}
                ref={index === 0 ? first : undefined}
                title={device.name}
                subtitle={placeOf(device)}
                badge={device.kind === 'local' ? 'DRIVE' : device.kind.toUpperCase()}
                chevron
                onPress={() => void wizard.chooseDevice(device)}
              />
            ))}
          </SheetRows>
        ) : (
          hint && <WizardText>{hint}</WizardText>
        )}
      </WizardBody>
      <WizardFooter>
        {ports.scanNetwork && (
          <DvrButton
            ref={devices.length === 0 ? first : undefined}
            label={isScanning ? 'Scanning…' : 'Rescan network'}
            onPress={() => void wizard.scan()}
          />
        )}
        <DvrButton label="Enter address manually" onPress={() => wizard.goTo('manual')} />
        <DvrButton label="Not now" onPress={wizard.close} />
      </WizardFooter>
    </>
  )
}

/**
 * An empty path counts as missing and becomes "Mounted drive". A server at "box.local" with port
 * 5005 reads "box.local", without the port.
 */
function placeOf({ kind, host, path }: FoundDevice): string {
  return kind === 'local' ? path || 'Mounted drive' : host
}
