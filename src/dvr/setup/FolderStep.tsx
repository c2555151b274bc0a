/*
 * Shows one folder of the chosen share at a time. `form.subpath` is the place where the viewer
 * stands and `folders` holds the names below it; opening a row, climbing up or creating a folder
 * goes through the wizard, which moves that place. `keepFolder` takes no path because it works on
 * the same form. The new-folder box keeps its open flag and its text in the wizard too, which lets
 * Back close it.
 */
import { StyleSheet, View } from 'react-native'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import { DvrButton } from '../controls/DvrButton'
import { DvrField } from '../controls/DvrField'
import { DvrListRow } from '../controls/DvrListRow'
import { FocusRow } from '../controls/FocusRow'
import { SheetRows } from '../sheets/SheetFrame'
import type { WizardStepProps } from './stepProps'
import { joinSubpath } from './target'
import { WizardBody, WizardFooter, WizardText } from './WizardFrame'
import { USE_FOLDER } from './wizard'

/** Climbs up and down the folders of a share. */
export function FolderStep({ wizard, state, ports, first }: WizardStepProps) {
  const styles = useStyles()
  // One `isBusy` serves the whole step, so "Checking…", "Creating…" and "Loading folders…" don't
  // tell which call is running. An empty `subpath` is the top of the share: the Up button is left
  // out there, and `filter(Boolean)` keeps the hint at "Inside TV" instead of "Inside TV/".
  const { form, folders, newFolder, isBusy, status } = state
  return (
    <>
      <WizardBody status={status}>
        <FocusRow>
          <DvrButton
            ref={first}
            primary
            label={isBusy ? 'Checking…' : USE_FOLDER}
            onPress={() => void wizard.keepFolder()}
          />
          {ports.createFolder && (
            <DvrButton
              label={newFolder.isOpen ? 'Cancel new folder' : '+ New folder'}
              onPress={wizard.toggleNewFolder}
            />
          )}
          {form.subpath !== '' && <DvrButton label="↑ Up a folder" onPress={() => void wizard.upAFolder()} />}
        </FocusRow>
        {newFolder.isOpen && (
          <View style={styles.box}>
            <DvrField
              label="New folder name"
              hint={`Inside ${[form.share, form.subpath].filter(Boolean).join('/')}`}
              value={newFolder.name}
              onChangeText={wizard.nameNewFolder}
            />
            <FocusRow>
              <DvrButton
                primary
                label={isBusy ? 'Creating…' : 'Create & open folder'}
                onPress={() => void wizard.createFolder()}
              />
            </FocusRow>
          </View>
        )}
        {folders.length > 0 ? (
          <SheetRows label="SUBFOLDERS">
            {folders.map(name => (
              <DvrListRow
                key={name}
                title={name}
                subtitle={joinSubpath(form.subpath, name)}
                chevron
                onPress={() => void wizard.openFolder(name)}
              />
            ))}
          </SheetRows>
        ) : (
          <WizardText>
            {isBusy
              ? 'Loading folders…'
              : `No subfolders here yet — press ${USE_FOLDER} to save recordings directly here, or tap + New folder to create one.`}
          </WizardText>
        )}
      </WizardBody>
      <WizardFooter>
        <DvrButton label="Change share" onPress={wizard.changeShare} />
        <DvrButton label="Cancel" onPress={wizard.close} />
      </WizardFooter>
    </>
  )
}

/**
 * A hook and not a constant, since the box takes its background from the theme's colors.
 */
const useStyles = themedStyles(color =>
  StyleSheet.create({
    box: { gap: u(16), padding: u(20), borderRadius: u(16), backgroundColor: color.raised },
  }),
)
