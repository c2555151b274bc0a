// A storage address typed by hand.

import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import { nextIn } from '../controls/choices'
import { DvrButton } from '../controls/DvrButton'
import type { DvrStorageKind } from '../records'
import {
  HostField,
  LocalPathField,
  PasswordField,
  ShareField,
  SubfolderField,
  UrlField,
  UsernameField,
} from '../setup/fields'
import { formOf, formProblem, kindLabel, NOT_SAVED, type StorageForm, targetOf } from '../setup/target'
import { SettingLine } from './SettingLine'
import { type DvrSection, savedLine } from './section'

const SAVE_LABELS: Record<DvrStorageKind, string> = {
  local: 'Save & test',
  smb: 'Save & test SMB',
  webdav: 'Save & test WebDAV',
}

type Props = DvrSection & { message: string | null; onMessage(message: string | null): void }

export function StorageFields(props: Props) {
  const { settings, supportedStorageKinds, testingStorage, message, onMessage, ...actions } = props
  const styles = useStyles()
  const [form, setForm] = useState(() => formOf(settings.storage, supportedStorageKinds[0] ?? 'local'))
  const storedPath = settings.storage?.kind === 'local' ? settings.storage.path : ''
  const shown = { ...form, localPath: form.localPath || storedPath }
  const change = (fields: Partial<StorageForm>) => setForm(held => ({ ...held, ...fields }))

  async function save(): Promise<void> {
    const target = targetOf(shown)
    const problem = formProblem(shown)
    // An empty form would take away the folder that is in use, with its login.
    if (problem && (target || settings.storage)) return onMessage(problem)
    try {
      await actions.onSaveSettings({ ...settings, enabled: true, storage: target })
      onMessage(savedLine(await actions.onTestStorage(target)))
    } catch {
      onMessage(NOT_SAVED)
    }
  }

  const fields = { form: shown, onChange: change }
  return (
    <View style={styles.form}>
      <SettingLine
        title="Storage type"
        meta="Press OK to switch storage protocol"
        value={kindLabel(form.kind)}
        onPress={() => {
          const [first = 'local', ...others] = supportedStorageKinds
          change({ kind: nextIn([first, ...others], form.kind) })
          onMessage(null)
        }}
      />
      {form.kind === 'smb' && actions.onListShares && (
        <>
          <View style={styles.fields}>
            <HostField {...fields} />
          </View>
          <Shares form={shown} onListShares={actions.onListShares} onChoose={share => change({ share })} />
        </>
      )}
      <View style={styles.fields}>
        {form.kind === 'local' && <LocalPathField {...fields} hint="Local, USB, or mounted NAS folder" />}
        {form.kind === 'smb' && (
          <>
            {!actions.onListShares && <HostField {...fields} />}
            <ShareField {...fields} />
            <SubfolderField {...fields} />
          </>
        )}
        {form.kind === 'webdav' && <UrlField {...fields} hint="e.g. http://nas:5005/dvr" />}
        {form.kind !== 'local' && (
          <>
            <UsernameField {...fields} hint={form.kind === 'smb' ? 'Leave blank for guest' : 'Optional'} />
            <PasswordField {...fields} hint="Optional" />
          </>
        )}
        <View style={styles.save}>
          <DvrButton primary label={testingStorage ? 'Testing…' : SAVE_LABELS[form.kind]} onPress={() => void save()} />
          {/* The line about the storage is out of sight from here. */}
          {message !== null && <BrandText style={styles.message}>{message}</BrandText>}
        </View>
      </View>
    </View>
  )
}

type SharesProps = {
  form: StorageForm
  onListShares: NonNullable<DvrSection['onListShares']>
  onChoose(share: string): void
}

/** What the typed server shares. */
function Shares({ form, onListShares, onChoose }: SharesProps) {
  const [shares, setShares] = useState<readonly string[]>([])
  const [note, setNote] = useState<string | null>(null)
  const [isBusy, setBusy] = useState(false)

  async function browse(): Promise<void> {
    const host = form.host.trim()
    if (host === '') return
    setBusy(true)
    setNote(null)
    const answer = await onListShares(host, form.username.trim(), form.password)
    setShares(answer.shares)
    setNote(sharesNote(answer.shares.length, answer.message))
    setBusy(false)
  }

  return (
    <>
      <SettingLine
        title="Browse shared folders"
        meta={note ?? 'List shared folders on this server'}
        value={isBusy ? 'Loading…' : 'Browse'}
        onPress={() => void browse()}
      />
      {shares.map(share => (
        <SettingLine
          key={share}
          title={share}
          value={share === form.share ? 'Selected' : 'Use'}
          accentValue={share === form.share}
          onPress={() => onChoose(share)}
        />
      ))}
    </>
  )
}

function sharesNote(count: number, message: string | undefined): string {
  if (count > 0) return `Found ${count} shared folder${count === 1 ? '' : 's'} — pick one below.`
  return message || 'No guest shares listed — enter your computer/NAS username & password below, then try again.'
}

const useStyles = themedStyles(color =>
  StyleSheet.create({
    form: { gap: u(12), paddingTop: u(12), borderTopWidth: 1, borderTopColor: color.hairline },
    fields: { gap: u(12), paddingHorizontal: u(8) },
    save: { flexDirection: 'row', alignItems: 'center', gap: u(20) },
    message: { flex: 1, color: color.text, fontFamily: font.medium, fontSize: u(20), lineHeight: u(28) },
  }),
)
