/*
 * Draws one row of the settings list: an icon, the label with an optional summary under it, and a
 * chevron. Focus and press are reported separately with the section's id, so the parent can react
 * to a row being passed over without opening it. The row keeps no state of its own; the focused
 * look comes from GlassPressable.
 */
import { memo, type Ref } from 'react'
import { StyleSheet, View } from 'react-native'
import { GlassPressable } from '../ui/glass/GlassPressable'
import { Icon } from '../ui/Icon'
import { useTheme } from '../ui/theme/BrandContext'
import { BrandText } from '../ui/theme/BrandText'
import { font } from '../ui/theme/fonts'
import { u } from '../ui/theme/layout'
import { themedStyles } from '../ui/theme/themedStyles'
import type { SectionId, SettingsSection } from './sections'

/**
 * The row is memoized, so the parent should pass the same `onFocus` and `onOpen` functions each
 * time; new ones would redraw every row.
 */
type Props = SettingsSection & { ref?: Ref<View>; onFocus(id: SectionId): void; onOpen(id: SectionId): void }

/** One section in the list, with how things stand there. */
export const CategoryRow = memo(function CategoryRow({ ref, id, label, icon, summary, onFocus, onOpen }: Props) {
  const styles = useStyles()
  const { ivory, text, muted } = useTheme()
  return (
    <GlassPressable
      ref={ref}
      tone="wash"
      accessibilityRole="tab"
      accessibilityLabel={label}
      style={styles.row}
      onFocus={() => onFocus(id)}
      onPress={() => onOpen(id)}
    >
      {({ focused }) => (
        <>
          <View style={styles.well}>
            <Icon name={icon} size={u(24)} color={focused ? ivory : text} />
          </View>
          <View style={styles.words}>
            <BrandText style={styles.label}>{label}</BrandText>
            {summary !== '' && (
              <BrandText numberOfLines={1} style={styles.summary}>
                {summary}
              </BrandText>
            )}
          </View>
          <Icon name="chevron-right" size={u(26)} color={focused ? ivory : muted} />
        </>
      )}
    </GlassPressable>
  )
})

/**
 * The minimum height keeps rows even with or without a summary: 34 for the label, 2 for the gap,
 * 28 for the summary and 24 of padding make 88, below 92. `flex: 1` on the words pushes the
 * chevron to the right edge.
 */
const useStyles = themedStyles(color =>
  StyleSheet.create({
    row: {
      minHeight: u(92),
      paddingHorizontal: u(24),
      paddingVertical: u(12),
      flexDirection: 'row',
      alignItems: 'center',
      gap: u(24),
      borderRadius: u(18),
    },
    well: {
      width: u(52),
      height: u(52),
      alignItems: 'center',
      justifyContent: 'center',
      borderRadius: u(14),
      backgroundColor: color.raised,
    },
    words: { flex: 1, gap: u(2) },
    label: { color: color.ivory, fontFamily: font.semi, fontSize: u(26), lineHeight: u(34) },
    summary: { color: color.muted, fontFamily: font.body, fontSize: u(21), lineHeight: u(28) },
  }),
)
