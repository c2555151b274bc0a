/*
 * Sets out logo tiles in two rows, the first without an image and the second with one, each
 * through the same list of sizes so that the columns can be compared. A third row shows one avatar
 * for every colour in the profile palette, then two without a given colour, one of them with two
 * letters.
 */
import { StyleSheet, View } from 'react-native'
import type { LogoTileSize } from '../../../../src/ui/LogoTile'
import { LogoTile } from '../../../../src/ui/LogoTile'
import { ProfileAvatar } from '../../../../src/ui/ProfileAvatar'
import { u } from '../../../../src/ui/theme/layout'
import { profilePaint } from '../../../../src/ui/theme/palette'

const SIZES: LogoTileSize[] = ['card', 'row', 'hero', 'feature', 'mark']
/**
 * The drawing has to be percent-encoded: a bare # in its colours would end the data address and
 * start a fragment, cutting the picture off.
 */
const LOGO = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 200 90"><rect width="200" height="90" rx="16" fill="#2F5F7A"/><path d="M78 22v46l40-23z" fill="#fff"/></svg>',
)}`

/** Logos in their five sizes, as picture and as initials, and the avatars of profiles. */
export function Tiles() {
  return (
    <View style={styles.section}>
      {[undefined, { uri: LOGO }].map(image => (
        <View key={image ? 'pictures' : 'initials'} style={styles.row}>
          {SIZES.map(size => (
            <LogoTile key={size} label="UK: Sky Sports (HD)" size={size} image={image} />
          ))}
        </View>
      ))}
      <View style={styles.row}>
        {Object.keys(profilePaint).map(colour => (
          <ProfileAvatar key={colour} name="Anna" colour={colour} size={u(112)} />
        ))}
        <ProfileAvatar name="Jonas Berg" size={u(112)} letters={2} />
        <ProfileAvatar name="Mia" size={u(64)} />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  section: { gap: u(32) },
  row: { flexDirection: 'row', alignItems: 'center', gap: u(28) },
})
