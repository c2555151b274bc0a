/*
 * Prints the theme so that its parts can be checked by eye: a swatch for each palette entry, a
 * line of text for each font role, tinted tiles with initials, and three shadowed cards. Palette
 * and look are read from context, so the panel redraws with the brand around it. Entries and roles
 * are listed from the objects themselves, so a new one appears without a change here.
 */
import { StyleSheet, Text, View } from 'react-native'
import { useBrand, useTheme } from '../../../../src/ui/theme/BrandContext'
import { BrandText } from '../../../../src/ui/theme/BrandText'
import { type FontSet, font } from '../../../../src/ui/theme/fonts'
import { initials } from '../../../../src/ui/theme/initials'
import { u } from '../../../../src/ui/theme/layout'
import { accentTint, tintFor } from '../../../../src/ui/theme/palette'
import { focusShadow, restShadow, shadowFor } from '../../../../src/ui/theme/tokens'

/**
 * Sample names for `initials` and `tintFor`, with prefixes, brackets, digits, an apostrophe and a
 * leading article among them. Each is also a React key.
 */
const NAMES = ['UK: BBC One', 'Sky Sports (HD)', '24/7 Movies', 'CNN', "Mother's Day", 'The Late Show', 'Arte', 'Kids']

/** The palette in force, the look's fonts by role, tints and shadows. */
export function Colours() {
  // Every entry of the palette is used below as a background colour, so the swatches rely on it
  // holding nothing but colours.
  const palette = useTheme()
  // The imported `font` supplies the role names alone; the families drawn come from `look.font`,
  // so the samples follow the look in force.
  const look = useBrand()
  return (
    <View style={styles.section}>
      <View style={styles.row}>
        {Object.entries(palette).map(([token, paint]) => (
          <View key={token} style={styles.token}>
            <View style={[styles.swatch, { backgroundColor: paint, borderColor: palette.hairline }]} />
            <BrandText style={[styles.note, { color: palette.muted }]}>{token}</BrandText>
          </View>
        ))}
      </View>
      <View style={styles.row}>
        {(Object.keys(font) as (keyof FontSet)[]).map(role => (
          <View key={role} style={styles.role}>
            <Text style={{ fontFamily: look.font[role], fontSize: u(44), color: palette.ivory }}>Tonight at 9</Text>
            <BrandText style={[styles.note, { color: palette.muted }]}>{role}</BrandText>
          </View>
        ))}
      </View>
      <View style={styles.row}>
        {NAMES.map(name => (
          <View key={name} style={[styles.tint, { backgroundColor: tintFor(name) }]}>
            <BrandText style={styles.initials}>{initials(name)}</BrandText>
          </View>
        ))}
      </View>
      <View style={styles.row}>
        <View style={[styles.card, { backgroundColor: accentTint(look.accent, palette) }, focusShadow]} />
        <View style={[styles.card, { backgroundColor: palette.surface }, restShadow]} />
        <View style={[styles.card, { backgroundColor: palette.surface, boxShadow: shadowFor(palette) }]} />
      </View>
    </View>
  )
}

/**
 * The initials have a fixed colour because their tile's tint is worked out from the name alone,
 * not from the palette. A card's right margin adds to the row's gap, 30 + 24 = 54 units, which
 * leaves room for the shadows.
 */
const styles = StyleSheet.create({
  section: { gap: u(40) },
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: u(24) },
  token: { width: u(140), gap: u(8) },
  swatch: { height: u(64), borderRadius: u(12), borderWidth: 1 },
  note: { fontFamily: font.body, fontSize: u(20) },
  role: { width: u(330) },
  tint: { width: u(140), height: u(90), alignItems: 'center', justifyContent: 'center', borderRadius: u(14) },
  initials: { fontFamily: font.display, fontSize: u(44), color: '#F4F2EE' },
  card: { width: u(320), height: u(150), borderRadius: u(18), marginRight: u(30) },
})
