import { StyleSheet } from 'react-native'
import { BrandText } from '../theme/BrandText'
import { font } from '../theme/fonts'
import { u } from '../theme/layout'
import { themedStyles } from '../theme/themedStyles'
import type { GlassButtonProps } from './GlassButton'
import { GlassButton } from './GlassButton'

export type TextButtonProps = Omit<GlassButtonProps, 'children'> & {
  label: string
  /** What is shown, where that differs from what is spoken. */
  text?: string
  /** For a button inside a row of a list. */
  small?: boolean
  /** For what is off or has nothing to do. Only the words fade: the button may have the focus, which its edge shows. */
  faint?: boolean
}

/** A pill button with a word or two. */
export function TextButton(props: TextButtonProps) {
  const { label, text = label, primary = false, small = false, faint = false, style, ...button } = props
  const styles = useStyles()
  return (
    <GlassButton
      primary={primary}
      accessibilityLabel={label}
      accessibilityRole="button"
      {...button}
      style={[small && styles.smallButton, style]}
    >
      <BrandText style={[primary ? styles.primary : styles.text, small && styles.smallText, faint && styles.faint]}>
        {text}
      </BrandText>
    </GlassButton>
  )
}

const useStyles = themedStyles(color => {
  const text = { color: color.ivory, fontFamily: font.semi, fontSize: u(28) }
  return StyleSheet.create({
    text,
    primary: { ...text, color: color.ink },
    faint: { opacity: 0.5 },
    smallText: { fontSize: u(22), lineHeight: u(30) },
    smallButton: { paddingHorizontal: u(28), paddingVertical: u(10) },
  })
})
