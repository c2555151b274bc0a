/*
 * Draws the icon set as a wrapping grid, each icon with its name beneath, followed by the solid
 * variants and one pressable heart. The names come from the ICONS table itself, so an icon added
 * there turns up here without a change. The heart's state is local and drives both its fill and
 * its wording.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { GlassPressable } from '../../../../src/ui/glass/GlassPressable'
import { HeartMark } from '../../../../src/ui/HeartMark'
import type { IconName } from '../../../../src/ui/Icon'
import { Icon } from '../../../../src/ui/Icon'
import { ICONS } from '../../../../src/ui/iconShapes'
import { useTheme } from '../../../../src/ui/theme/BrandContext'
import { BrandText } from '../../../../src/ui/theme/BrandText'
import { font } from '../../../../src/ui/theme/fonts'
import { u } from '../../../../src/ui/theme/layout'

/**
 * Object.keys is typed as plain strings, so the cast gives back the names that Icon accepts.
 */
const NAMES = Object.keys(ICONS) as IconName[]
/**
 * Kept by hand: an icon that gains a solid form has to be added here to be seen in it.
 */
const FILLED: IconName[] = ['play', 'pause', 'record', 'heart']

/** Every icon, those that are also drawn solid, and the favourite heart, which OK turns. */
export function Symbols() {
  const { muted, ivory } = useTheme()
  const [isFavourite, setFavourite] = useState(false)
  return (
    <View style={styles.icons}>
      {NAMES.map(name => (
        <View key={name} style={styles.icon}>
          <Icon name={name} size={u(48)} />
          <BrandText style={[styles.name, { color: muted }]}>{name}</BrandText>
        </View>
      ))}
      {FILLED.map(name => (
        <View key={name} style={styles.icon}>
          <Icon name={name} size={u(48)} filled />
          <BrandText style={[styles.name, { color: muted }]}>{name}, solid</BrandText>
        </View>
      ))}
      <GlassPressable pane style={styles.favourite} onPress={() => setFavourite(old => !old)}>
        <HeartMark filled={isFavourite} />
        <BrandText style={[styles.label, { color: ivory }]}>{isFavourite ? 'Favorite' : 'Add to favorites'}</BrandText>
      </GlassPressable>
    </View>
  )
}

/**
 * The favourite button's transparent border still takes up its width in the layout, so giving it a
 * colour would not move the content.
 */
const styles = StyleSheet.create({
  icons: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: u(20) },
  icon: { width: u(150), alignItems: 'center', gap: u(10), paddingVertical: u(8) },
  name: { fontFamily: font.body, fontSize: u(20) },
  favourite: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: u(16),
    paddingHorizontal: u(32),
    paddingVertical: u(20),
    borderRadius: u(20),
    borderWidth: u(3),
    borderColor: 'transparent',
  },
  label: { fontFamily: font.semi, fontSize: u(26) },
})
