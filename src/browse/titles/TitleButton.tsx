/*
 * Provides the common look of the buttons on the title pages and the row that holds them. A button
 * registers itself under its itemKey, so that the focus code can find it, and leaves focus, blur
 * and press to its caller. The primary variant differs in label color, font and size, and in its
 * icon.
 */
import { StyleSheet, View } from 'react-native'
import { GlassButton } from '../../ui/glass/GlassButton'
import { Icon, type IconName } from '../../ui/Icon'
import { useTheme } from '../../ui/theme/BrandContext'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import { useRegistered } from '../focus/context'
import { type ContentKey, contentKey } from '../keys'

type Props = {
  itemKey: ContentKey
  icon: IconName
  label: string
  /** Said after the label, more quietly. */
  detail?: string | undefined
  primary?: boolean
  onFocus(): void
  onBlur?(): void
  onPress(): void
}

/** One of the actions under a title or an episode. */
export function TitleButton({ itemKey, icon, label, detail, primary = false, onFocus, onBlur, onPress }: Props) {
  const styles = useStyles()
  // The icon takes its color as a prop and not from a style sheet, so the primary one needs the
  // ink from the theme directly.
  const { ink } = useTheme()
  return (
    <GlassButton
      ref={useRegistered(contentKey(itemKey))}
      primary={primary}
      accessibilityLabel={label}
      style={styles.button}
      onFocus={onFocus}
      onBlur={onBlur}
      onPress={onPress}
    >
      <Icon name={icon} size={u(primary ? 24 : 20)} {...(primary && { color: ink, filled: true })} />
      <BrandText numberOfLines={1} style={primary ? styles.primaryLabel : styles.label}>
        {label}
      </BrandText>
      {detail && <BrandText style={styles.primaryDetail}>{detail}</BrandText>}
    </GlassButton>
  )
}

/**
 * Wraps onto a further line when the buttons don't fit, with the same gap between lines as between
 * buttons.
 */
export function ButtonRow({ children }: { children: React.ReactNode }) {
  return <View style={buttonRow.row}>{children}</View>
}

const buttonRow = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: u(20) },
})

/**
 * Exported because the labelled heart uses the same button and label styles; a change here alters
 * both.
 */
export const useStyles = themedStyles(palette =>
  StyleSheet.create({
    button: {
      flexDirection: 'row',
      gap: u(10),
      minHeight: u(66),
      paddingHorizontal: u(28),
      paddingVertical: u(14),
      borderRadius: 999,
    },
    primaryLabel: { color: palette.ink, fontFamily: font.semi, fontSize: u(23) },
    primaryDetail: { color: palette.ink, fontFamily: font.medium, fontSize: u(20), opacity: 0.62 },
    label: { color: palette.ivory, fontFamily: font.medium, fontSize: u(22) },
  }),
)
