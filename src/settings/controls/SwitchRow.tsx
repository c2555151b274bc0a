/*
 * Draws one setting as a pressable row with its words on the left and On or Off on the right. The
 * row keeps no state: a press only calls onPress, and the tag changes once the parent passes a new
 * value for on. An unavailable row and a locked one both drop the press and are both announced as
 * disabled, but only the unavailable one gives up the focus and is dimmed.
 */
import type { Ref } from 'react'
import { StyleSheet, View } from 'react-native'
import { GlassPressable } from '../../ui/glass/GlassPressable'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'

export type SwitchRowProps = {
  /**
   * Reaches the pressable itself, so a parent can move the focus to this row.
   */
  ref?: Ref<View>
  label: string
  hint?: string
  on: boolean
  /** Unavailable for now: the remote passes over it. */
  off?: boolean
  /** Shown and focused like any other, but OK changes nothing. */
  locked?: boolean
  /**
   * Announced instead of label, which serves when this is left out.
   */
  accessibilityLabel?: string
  onPress?(): void
}

/** One setting that is on or off. Its tag is the only sign of the state. */
export function SwitchRow({ ref, label, hint, on, off = false, locked = false, ...row }: SwitchRowProps) {
  const styles = useStyles()
  return (
    <GlassPressable
      ref={ref}
      tone="wash"
      focusable={!off}
      disabled={off}
      accessibilityRole="switch"
      accessibilityLabel={row.accessibilityLabel ?? label}
      accessibilityState={{ checked: on, disabled: off || locked }}
      style={[styles.row, off && styles.off]}
      onPress={off || locked ? undefined : row.onPress}
    >
      <View style={styles.words}>
        <BrandText style={styles.label}>{label}</BrandText>
        {hint !== undefined && <BrandText style={styles.hint}>{hint}</BrandText>}
      </View>
      <BrandText style={styles.tag}>{on ? 'On' : 'Off'}</BrandText>
    </GlassPressable>
  )
}

const useStyles = themedStyles(color =>
  StyleSheet.create({
    row: {
      minHeight: u(88),
      paddingHorizontal: u(28),
      paddingVertical: u(16),
      flexDirection: 'row',
      alignItems: 'center',
      gap: u(28),
      borderRadius: u(18),
    },
    off: { opacity: 0.4 },
    words: { flex: 1, gap: u(4) },
    label: { color: color.ivory, fontFamily: font.semi, fontSize: u(26), lineHeight: u(34) },
    hint: { color: color.text, fontFamily: font.body, fontSize: u(21), lineHeight: u(29) },
    tag: { color: color.muted, fontFamily: font.semi, fontSize: u(22) },
  }),
)
