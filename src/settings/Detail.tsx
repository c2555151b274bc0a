/*
 * Frames one opened section: a crumb line with the way back, then the icon and label as a heading,
 * then the pane passed as children. It keeps no state and handles no key; the Menu key its crumb
 * names is handled in SourceList. The pieces come in a fragment, so the space between them is left
 * to the parent's column.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { Icon } from '../ui/Icon'
import { BrandText } from '../ui/theme/BrandText'
import { font } from '../ui/theme/fonts'
import { u } from '../ui/theme/layout'
import { themedStyles } from '../ui/theme/themedStyles'
import type { SettingsSection } from './sections'

/** A section's title and the way back, over its pane. */
export function Detail({ section: { label, icon }, children }: { section: SettingsSection; children: ReactNode }) {
  const styles = useStyles()
  return (
    <>
      <View style={styles.crumbs}>
        <BrandText style={styles.crumb}>SETTINGS</BrandText>
        <BrandText style={styles.crumb}>Menu · Back to Settings</BrandText>
      </View>
      <View style={styles.heading}>
        <View style={styles.well}>
          <Icon name={icon} size={u(26)} />
        </View>
        <BrandText style={styles.title}>{label}</BrandText>
      </View>
      {children}
    </>
  )
}

/**
 * The well is a square of fixed size, so the title starts at the same place whichever icon a
 * section has.
 */
const useStyles = themedStyles(color =>
  StyleSheet.create({
    crumbs: { flexDirection: 'row', justifyContent: 'space-between' },
    crumb: { color: color.muted, fontFamily: font.semi, fontSize: u(19), lineHeight: u(26), letterSpacing: u(1.5) },
    heading: { flexDirection: 'row', alignItems: 'center', gap: u(22) },
    well: {
      width: u(54),
      height: u(54),
      alignItems: 'center',
      justifyContent: 'center',
      borderRadius: u(15),
      backgroundColor: color.raised,
    },
    title: { color: color.ivory, fontFamily: font.display, fontSize: u(64), lineHeight: u(76) },
  }),
)
