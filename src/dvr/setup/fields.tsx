// The fields of a typed storage address, for the wizard and for the settings.

import { Children, type ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { u } from '../../ui/theme/layout'
import { DvrField } from '../controls/DvrField'
import { FocusRow } from '../controls/FocusRow'
import type { StorageForm } from './target'

/**
 * The fields keep no text of their own here: each shows its value from `form` and reports just its
 * own key, which the caller has to merge into the rest.
 */
type Change = { form: StorageForm; onChange(fields: Partial<StorageForm>): void }

/** Two fields side by side. */
export function FieldPair({ children }: { children: ReactNode }) {
  // Each direct child gets an equal share of the width. A fragment counts as one child, so two
  // fields wrapped in one would land in the same half.
  return (
    <FocusRow style={styles.pair}>
      {Children.map(children, field => (
        <View style={styles.half}>{field}</View>
      ))}
    </FocusRow>
  )
}

/**
 * The hint comes from the caller, since a login is optional in some places. `targetOf` trims the
 * name later.
 */
export function UsernameField({ form, onChange, hint }: Change & { hint: string }) {
  return (
    <DvrField label="Username" hint={hint} value={form.username} onChangeText={username => onChange({ username })} />
  )
}

/**
 * Unlike the name, the password isn't trimmed by `targetOf`: " secret " keeps its spaces.
 */
export function PasswordField({ form, onChange, hint }: Change & { hint: string }) {
  return (
    <DvrField
      label="Password"
      hint={hint}
      secure
      value={form.password}
      onChangeText={password => onChange({ password })}
    />
  )
}

export function HostField({ form, onChange }: Change) {
  return (
    <DvrField
      label="Server IP or hostname"
      hint="e.g. 192.168.1.20 or media.local"
      value={form.host}
      onChangeText={host => onChange({ host })}
    />
  )
}

export function ShareField({ form, onChange }: Change) {
  return (
    <DvrField
      label="Shared folder name"
      hint="e.g. DVR or Media"
      value={form.share}
      onChangeText={share => onChange({ share })}
    />
  )
}

/**
 * Blank leaves `path` out of the target. A ".." between slashes or backslashes makes `formProblem`
 * refuse the form.
 */
export function SubfolderField({ form, onChange }: Change) {
  return (
    <DvrField
      label="Subfolder"
      hint="Optional, e.g. Kavri"
      value={form.subpath}
      onChangeText={subpath => onChange({ subpath })}
    />
  )
}

/**
 * The scheme has to be typed too: "nas:5005/tv" is refused.
 */
export function UrlField({ form, onChange, hint }: Change & { hint: string }) {
  return <DvrField label="WebDAV folder URL" hint={hint} value={form.url} onChangeText={url => onChange({ url })} />
}

/**
 * Here ".." is allowed: "../videos" passes `formProblem`.
 */
export function LocalPathField({ form, onChange, hint }: Change & { hint: string }) {
  return (
    <DvrField
      label="Recordings folder path"
      hint={hint}
      value={form.localPath}
      onChangeText={localPath => onChange({ localPath })}
    />
  )
}

/**
 * `nowrap` keeps the pair on one line, and `flex-start` keeps their tops level when one field is
 * taller.
 */
const styles = StyleSheet.create({
  pair: { flexWrap: 'nowrap', alignItems: 'flex-start', gap: u(16) },
  half: { flex: 1 },
})
