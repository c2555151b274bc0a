import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, type TextStyle, View } from 'react-native'
import { GlassPressable, type GlassPressableProps } from '../glass/GlassPressable'
import { BrandText } from '../theme/BrandText'
import { font } from '../theme/fonts'
import { u } from '../theme/layout'
import { themedStyles } from '../theme/themedStyles'

export type ActionRowProps = Omit<GlassPressableProps, 'children' | 'tone'> & {
  title: string
  titleStyle?: StyleProp<TextStyle>
  /** Smaller, under the title. */
  line?: string
  /** It is cut where it would need a second one. */
  oneLine?: boolean
  /** Before the title. */
  mark?: ReactNode
  /** At the right end: a tag or chips. */
  children?: ReactNode
}

/** A row of a panel that takes the focus as a whole. Spoken as its title unless it says otherwise. */
export function ActionRow({ title, titleStyle, line, oneLine = false, mark, style, children, ...row }: ActionRowProps) {
  const styles = useStyles()
  return (
    <GlassPressable accessibilityLabel={title} {...row} tone="wash" style={[styles.row, style]}>
      {mark}
      <View style={styles.words}>
        <BrandText style={[styles.title, titleStyle]}>{title}</BrandText>
        {line !== undefined && (
          <BrandText style={styles.line} numberOfLines={oneLine ? 1 : 0}>
            {line}
          </BrandText>
        )}
      </View>
      {children}
    </GlassPressable>
  )
}

/** A short word in a frame. */
export function Chip({ label }: { label: string }) {
  return <BrandText style={useStyles().chip}>{label}</BrandText>
}

const useStyles = themedStyles(color =>
  StyleSheet.create({
    row: {
      minHeight: u(88),
      paddingHorizontal: u(28),
      paddingVertical: u(14),
      flexDirection: 'row',
      alignItems: 'center',
      gap: u(28),
      borderRadius: u(18),
    },
    words: { flex: 1, gap: u(2) },
    title: { color: color.ivory, fontFamily: font.semi, fontSize: u(26), lineHeight: u(34) },
    line: { color: color.text, fontFamily: font.body, fontSize: u(21), lineHeight: u(29) },
    chip: {
      paddingHorizontal: u(18),
      paddingVertical: u(6),
      color: color.text,
      fontFamily: font.medium,
      fontSize: u(20),
      lineHeight: u(26),
      borderWidth: 1,
      borderColor: color.outline,
      borderRadius: u(20),
    },
  }),
)
