import type { Ref } from 'react'
import type { StyleProp, View, ViewStyle } from 'react-native'
import { StyleSheet } from 'react-native'
import { GlassButton } from '../../ui/glass/GlassButton'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'

export type DvrButtonProps = {
  ref?: Ref<View>
  label: string
  primary?: boolean
  style?: StyleProp<ViewStyle>
  onPress(): void
  onFocus?(): void
  onBlur?(): void
}

export function DvrButton({ ref, label, primary = false, style, onPress, onFocus, onBlur }: DvrButtonProps) {
  const styles = useStyles()
  return (
    <GlassButton
      ref={ref}
      primary={primary}
      accessibilityLabel={label}
      accessibilityRole="button"
      style={[styles.button, style]}
      onPress={onPress}
      onFocus={onFocus}
      onBlur={onBlur}
    >
      <BrandText numberOfLines={1} style={primary ? styles.primaryLabel : styles.label}>
        {label}
      </BrandText>
    </GlassButton>
  )
}

const useStyles = themedStyles(color => {
  const label = { color: color.ivory, fontFamily: font.semi, fontSize: u(21), lineHeight: u(28) }
  return StyleSheet.create({
    button: { paddingHorizontal: u(24), paddingVertical: u(14), borderRadius: u(14) },
    label,
    primaryLabel: { ...label, color: color.ink },
  })
})
