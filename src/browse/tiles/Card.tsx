/*
 * Draws a wide tile in one of two ways: a live channel gets its logo on a plain ground, other
 * titles get artwork under a scrim. The label, the optional subtitle and the watch mark come after
 * these in the tree, and so lie on top. Focus passes through the zoom, which moves the whole slot,
 * while the pressable inside is what gets registered under the tile's key.
 */
import { Animated, Image, StyleSheet, View } from 'react-native'
import { useFocusZoom } from '../../ui/glass/focusZoom'
import { GlassPressable } from '../../ui/glass/GlassPressable'
import { LogoTile } from '../../ui/LogoTile'
import { useTheme } from '../../ui/theme/BrandContext'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { color, tintFor } from '../../ui/theme/palette'
import { image } from '../../ui/theme/pictures'
import { themedStyles } from '../../ui/theme/themedStyles'
import { useRegistered } from '../focus/context'
import { contentKey } from '../keys'
import { Artwork } from './Artwork'
import type { TileProps } from './Poster'
import { WatchMark } from './WatchMark'

/** A wide tile, for channels above all. */
export function Card({ tile, onFocus, onPress }: TileProps) {
  // The bare option of TileProps is not read here: a card writes its label whatever the caller
  // asks for.
  const { label, subtitle } = tile
  // Compared by identity with color further down: under that palette the ground is a tint worked
  // out from the label, under another it is the palette's raised colour.
  const palette = useTheme()
  const sheet = useStyles()
  // The caller's onFocus is handed to the zoom and not to the pressable, which gets the zoom's own
  // handlers. Wiring the caller's straight to the pressable would leave the zoom out.
  const zoom = useFocusZoom(onFocus)
  return (
    <Animated.View style={[styles.slot, zoom.style]}>
      <GlassPressable
        ref={useRegistered(contentKey(tile.key))}
        accessibilityLabel={label}
        style={[styles.card, { backgroundColor: palette === color ? tintFor(label) : palette.raised }]}
        onFocus={zoom.onFocus}
        onBlur={zoom.onBlur}
        onPress={onPress}
      >
        {tile.live ? (
          <View style={styles.logo}>
            <LogoTile label={label} uri={tile.artworkUrl} size="feature" {...(tile.logo && { image: tile.logo })} />
          </View>
        ) : (
          <>
            <Artwork uri={tile.artworkUrl} style={styles.picture} />
            <Image source={image.cardScrim} resizeMode="stretch" tintColor={palette.carbon} style={styles.picture} />
          </>
        )}
        <View style={styles.words}>
          <BrandText numberOfLines={2} style={sheet.label}>
            {label}
          </BrandText>
          {subtitle ? (
            <BrandText numberOfLines={1} style={sheet.subtitle}>
              {subtitle}
            </BrandText>
          ) : null}
        </View>
        <WatchMark url={tile.url} watch={tile.watch} />
      </GlassPressable>
    </Animated.View>
  )
}

/**
 * The slot's 400 and its margin of 32 make 432, the same as CARD_PITCH. Shelves place cards by
 * that pitch, so the two have to change together.
 */
const styles = StyleSheet.create({
  slot: { width: u(400), marginRight: u(32) },
  card: {
    width: u(400),
    height: u(225),
    borderRadius: u(14),
    borderWidth: u(4),
    borderColor: 'transparent',
    overflow: 'hidden',
  },
  picture: { position: 'absolute', top: 0, right: 0, bottom: 0, left: 0 },
  logo: { marginTop: u(4), alignItems: 'center' },
  words: { position: 'absolute', left: u(20), right: u(20), bottom: u(16) },
})

/**
 * Scrim and words both follow the screen's palette here, so the text keeps its contrast when the
 * palette changes.
 */
const useStyles = themedStyles(palette =>
  StyleSheet.create({
    label: { color: palette.ivory, fontFamily: font.semi, fontSize: u(24), lineHeight: u(30) },
    subtitle: { color: palette.text, fontFamily: font.medium, fontSize: u(19), lineHeight: u(26) },
  }),
)
