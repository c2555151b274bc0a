/*
 * Shows a dialog with the actions for one category: hide it, lock or unlock it, or go on to
 * editing them all. It keeps no state and changes nothing itself; a press calls one of the
 * callbacks, and the caller has to act on it and close the dialog.
 */
import { StyleSheet } from 'react-native'
import { Dialog } from '../../ui/glass/Dialog'
import { GlassPressable } from '../../ui/glass/GlassPressable'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'

export type CategoryMenuProps = {
  name: string
  locked: boolean
  /**
   * When false, neither Lock nor Unlock appears, whatever `locked` says.
   */
  canLock: boolean
  onHide(): void
  /**
   * Receives the state wanted, not the present one: true from Lock, false from Unlock. The PIN is
   * not asked for here, so that is left to the caller.
   */
  onLock(locked: boolean): void
  onEdit(): void
}

/** What a viewer can do about one category. */
export function CategoryMenu({ name, locked, canLock, onHide, onLock, onEdit }: CategoryMenuProps) {
  const styles = useStyles()
  return (
    <Dialog trapsFocus style={styles.panel}>
      <BrandText style={styles.caption}>Category</BrandText>
      <BrandText numberOfLines={1} style={styles.title}>
        {name}
      </BrandText>
      <Choice first label="Hide" detail="Only for this profile" onPress={onHide} />
      {canLock && !locked && (
        <Choice label="Lock" detail="Every profile needs the PIN to open it" onPress={() => onLock(true)} />
      )}
      {canLock && locked && <Choice label="Unlock" detail="Asks for the PIN" onPress={() => onLock(false)} />}
      <Choice label="Edit categories…" detail="Show, hide or lock every category" onPress={onEdit} />
    </Dialog>
  )
}

type ChoiceProps = { label: string; detail: string; first?: boolean; onPress(): void }

/**
 * `first` marks the choice that asks for the remote's focus when the dialog opens, so only one
 * should set it. The accessibility label holds the label alone, without the detail.
 */
function Choice({ label, detail, first = false, onPress }: ChoiceProps) {
  const styles = useStyles()
  return (
    <GlassPressable
      tone="wash"
      restWash
      hasTVPreferredFocus={first}
      accessibilityLabel={label}
      accessibilityRole="button"
      style={styles.choice}
      onPress={onPress}
    >
      <BrandText style={styles.label}>{label}</BrandText>
      <BrandText numberOfLines={1} style={styles.detail}>
        {detail}
      </BrandText>
    </GlassPressable>
  )
}

/**
 * Declared below the components that use it, which works because they call it only while
 * rendering, after the module has loaded.
 */
const useStyles = themedStyles(color =>
  StyleSheet.create({
    panel: { width: u(760), padding: u(40), gap: u(10) },
    caption: {
      color: color.muted,
      fontFamily: font.semi,
      fontSize: u(20),
      lineHeight: u(28),
      letterSpacing: u(3),
      textTransform: 'uppercase',
    },
    title: {
      marginBottom: u(18),
      color: color.ivory,
      fontFamily: font.display,
      fontSize: u(52),
      lineHeight: u(64),
    },
    choice: { paddingHorizontal: u(28), paddingVertical: u(16), borderRadius: u(16) },
    label: { color: color.ivory, fontFamily: font.medium, fontSize: u(28), lineHeight: u(38) },
    detail: { color: color.muted, fontFamily: font.body, fontSize: u(22), lineHeight: u(30) },
  }),
)
