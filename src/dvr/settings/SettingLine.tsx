import type { Ref } from 'react'
import { StyleSheet, View } from 'react-native'
import { GlassPressable, type GlassPressableProps } from '../../ui/glass/GlassPressable'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'

export type SettingLineProps = Omit<GlassPressableProps, 'children' | 'tone' | 'style'> & {
  ref?: Ref<View>
  title: string
  meta?: string | undefined
  /** The second line asks for attention. */
  metaNotice?: boolean
  /** In a pill at the right. */
  value?: string
  /** The value is one that is on. */
  accentValue?: boolean
  chevron?: boolean
}

export function SettingLine({ title, meta, metaNotice, value, accentValue, chevron, ...row }: SettingLineProps) {
  const styles = useStyles()
  return (
    <GlassPressable accessibilityLabel={value ? `${title}, ${value}` : title} {...row} tone="wash" style={styles.row}>
      <View style={styles.words}>
        <BrandText numberOfLines={1} style={styles.title}>
          {title}
        </BrandText>
        {meta ? (
          <BrandText numberOfLines={2} style={[styles.meta, metaNotice && styles.notice]}>
            {meta}
          </BrandText>
        ) : null}
      </View>
      {value ? (
        <View style={[styles.pill, accentValue && styles.accent]}>
          <BrandText style={[styles.value, accentValue && styles.accentValue]}>{value}</BrandText>
        </View>
      ) : null}
      {chevron && <BrandText style={styles.chevron}>›</BrandText>}
    </GlassPressable>
  )
}

const useStyles = themedStyles(color =>
  StyleSheet.create({
    row: {
      flexGrow: 1,
      flexShrink: 1,
      minHeight: u(84),
      flexDirection: 'row',
      alignItems: 'center',
      gap: u(20),
      paddingHorizontal: u(22),
      paddingVertical: u(14),
      borderRadius: u(18),
    },
    words: { flex: 1 },
    title: { color: color.ivory, fontFamily: font.semi, fontSize: u(26), lineHeight: u(34) },
    meta: { color: color.muted, fontFamily: font.body, fontSize: u(20), lineHeight: u(26) },
    notice: { color: color.notice },
    pill: { paddingHorizontal: u(16), paddingVertical: u(7), borderRadius: u(12), backgroundColor: color.raised },
    accent: { backgroundColor: color.ivory },
    value: { color: color.ivory, fontFamily: font.semi, fontSize: u(20), lineHeight: u(27) },
    accentValue: { color: color.ink },
    chevron: { color: color.muted, fontFamily: font.body, fontSize: u(28) },
  }),
)
