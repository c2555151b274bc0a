import type { Ref } from 'react'
import { StyleSheet, View } from 'react-native'
import { GlassField } from '../../ui/glass/GlassField'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'

export type DvrFieldProps = {
  ref?: Ref<View | null>
  label: string
  hint?: string
  value: string
  onChangeText(text: string): void
  secure?: boolean
}

export function DvrField({ ref, label, hint, value, onChangeText, secure = false }: DvrFieldProps) {
  const styles = useStyles()
  return (
    <View style={styles.field}>
      <View style={styles.header}>
        <BrandText style={styles.label}>{label}</BrandText>
        {hint ? (
          <BrandText numberOfLines={1} style={styles.hint}>
            {hint}
          </BrandText>
        ) : null}
      </View>
      <GlassField ref={ref} label={label} value={value} secure={secure} onChangeText={onChangeText} />
    </View>
  )
}

const useStyles = themedStyles(color =>
  StyleSheet.create({
    field: { width: '100%', gap: u(6) },
    header: { flexDirection: 'row', alignItems: 'baseline', justifyContent: 'space-between', gap: u(16) },
    label: { color: color.text, fontFamily: font.semi, fontSize: u(19), lineHeight: u(26) },
    hint: { flexShrink: 1, color: color.muted, fontFamily: font.body, fontSize: u(17), lineHeight: u(24) },
  }),
)
