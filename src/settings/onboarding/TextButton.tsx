import type { GlassButtonProps } from '../../ui/glass/GlassButton'
import { GlassButton } from '../../ui/glass/GlassButton'
import { useTheme } from '../../ui/theme/BrandContext'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'

export type TextButtonProps = Omit<GlassButtonProps, 'children'> & {
  label: string
  /** What is shown, where that differs from what is spoken. */
  text?: string
}

/** A pill button with a word or two. */
export function TextButton({ label, text = label, primary = false, ...button }: TextButtonProps) {
  const { ink, ivory } = useTheme()
  return (
    <GlassButton primary={primary} accessibilityLabel={label} accessibilityRole="button" {...button}>
      <BrandText style={{ color: primary ? ink : ivory, fontFamily: font.semi, fontSize: u(28) }}>{text}</BrandText>
    </GlassButton>
  )
}
