import type { Ref } from 'react'
import { StyleSheet, type View } from 'react-native'
import { BrandText } from '../theme/BrandText'
import { font } from '../theme/fonts'
import { u } from '../theme/layout'
import { themedStyles } from '../theme/themedStyles'
import { ActionRow } from './ActionRow'

export type SwitchRowProps = {
  ref?: Ref<View>
  label: string
  hint?: string
  on: boolean
  /** Unavailable for now: the remote passes over it. */
  off?: boolean
  /** Shown and focused like any other, but OK changes nothing. */
  locked?: boolean
  accessibilityLabel?: string
  onPress?(): void
}

/** One setting that is on or off. Its tag is the only sign of the state. */
export function SwitchRow({ ref, label, hint, on, off = false, locked = false, ...row }: SwitchRowProps) {
  const styles = useStyles()
  return (
    <ActionRow
      ref={ref}
      title={label}
      line={hint}
      focusable={!off}
      disabled={off}
      accessibilityRole="switch"
      accessibilityLabel={row.accessibilityLabel ?? label}
      accessibilityState={{ checked: on, disabled: off || locked }}
      style={off && styles.off}
      onPress={off || locked ? undefined : row.onPress}
    >
      <BrandText style={styles.tag}>{on ? 'On' : 'Off'}</BrandText>
    </ActionRow>
  )
}

const useStyles = themedStyles(color =>
  StyleSheet.create({
    off: { opacity: 0.4 },
    tag: { color: color.muted, fontFamily: font.semi, fontSize: u(22) },
  }),
)
