/*
 * Wraps the glass button around a single text. The label is what a screen reader speaks and,
 * unless another text is given, also what is shown. The remaining props are spread last, so a role
 * passed by the caller replaces the default one.
 */
import { StyleSheet } from 'react-native'
import type { GlassButtonProps } from '../../ui/glass/GlassButton'
import { GlassButton } from '../../ui/glass/GlassButton'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'

export type TextButtonProps = Omit<GlassButtonProps, 'children'> & {
  label: string
  /** What is shown, where that differs from what is spoken. */
  text?: string
}

/** A pill button with a word or two. */
export function TextButton({ label, text = label, primary = false, ...button }: TextButtonProps) {
  const styles = useStyles()
  return (
    <GlassButton primary={primary} accessibilityLabel={label} accessibilityRole="button" {...button}>
      <BrandText style={primary ? styles.primary : styles.text}>{text}</BrandText>
    </GlassButton>
  )
}

const useStyles = themedStyles(color => {
  // Both styles start from this object, so the primary one differs in its text colour alone.
  const text = { color: color.ivory, fontFamily: font.semi, fontSize: u(28) }
  return StyleSheet.create({ text, primary: { ...text, color: color.ink } })
})
