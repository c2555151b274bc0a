/*
 * Draws a tall tile and decides whether its title has to be written over the picture. The hook at
 * the end picks the address: the tile's own picture while that works, otherwise one looked up by
 * name. Artwork reports loading and failure back to the hook, whose state then changes both the
 * picture and the need for a title. Live tiles show a logo instead and take no part in loading or
 * lookup.
 */
import { useContext, useState } from 'react'
import { Animated, Image, StyleSheet, View } from 'react-native'
import { artworkUri } from '../../ui/artworkUri'
import { useFailedPicture } from '../../ui/failedPicture'
import { useFocusZoom } from '../../ui/glass/focusZoom'
import { GlassPressable } from '../../ui/glass/GlassPressable'
import { LogoTile } from '../../ui/LogoTile'
import { useSlowArt } from '../../ui/slowArt'
import { MediaBrandProvider } from '../../ui/theme/BrandContext'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { color, tintFor } from '../../ui/theme/palette'
import { image } from '../../ui/theme/pictures'
import { useRegistered } from '../focus/context'
import { contentKey } from '../keys'
import { useSelectedTitle } from '../titles/selection'
import { TitleMetadataContext, useTitleMetadata } from '../titles/titleMetadata'
import { Artwork } from './Artwork'
import type { Tile } from './tile'
import { WatchMark } from './WatchMark'

export type TileProps = {
  tile: Tile
  /** The title is written on the picture only where the picture doesn't say it. */
  bare?: boolean
  onFocus(): void
  onPress(): void
}

export function Poster({ tile, bare = false, onFocus, onPress }: TileProps) {
  const { label, badge, subtitle, live = false } = tile
  const zoom = useFocusZoom(onFocus)
  const art = usePosterArt(tile)
  // A bare tile goes without words only when its own picture is neither missing nor slow and it
  // has no subtitle. A looked-up poster doesn't count as its own: isMissing stays true, so the
  // title is still written over it.
  const isTitled = !bare || live || art.isMissing || art.isSlow || Boolean(subtitle)
  // The badge is joined to the spoken label: "News" with the badge "HD" is announced as "News,
  // HD", and without a badge as "News".
  return (
    <Animated.View style={[styles.slot, zoom.style]}>
      <GlassPressable
        ref={useRegistered(contentKey(tile.key))}
        accessibilityLabel={badge ? `${label}, ${badge}` : label}
        style={[styles.poster, { backgroundColor: tintFor(label) }]}
        onFocus={zoom.onFocus}
        onBlur={zoom.onBlur}
        onPress={onPress}
      >
        {live ? (
          // A poster's ground is dark in both palettes.
          <MediaBrandProvider>
            <View style={styles.logo}>
              <LogoTile label={label} uri={tile.artworkUrl} size="feature" {...(tile.logo && { image: tile.logo })} />
            </View>
          </MediaBrandProvider>
        ) : (
          <Artwork
            placeholder
            uri={art.uri}
            style={styles.picture}
            onLoad={art.onLoad}
            onUnavailable={art.onUnavailable}
          />
        )}
        {isTitled && (
          <>
            <Image source={image.cardScrim} resizeMode="stretch" tintColor={color.carbon} style={styles.picture} />
            <View style={styles.words}>
              <BrandText numberOfLines={3} style={styles.label}>
                {label}
              </BrandText>
              {subtitle ? (
                <BrandText numberOfLines={1} style={styles.subtitle}>
                  {subtitle}
                </BrandText>
              ) : null}
            </View>
          </>
        )}
        {badge ? (
          <View style={styles.badge}>
            <BrandText style={styles.badgeText}>{badge}</BrandText>
          </View>
        ) : null}
        <WatchMark url={tile.url} watch={tile.watch} />
      </GlassPressable>
    </Animated.View>
  )
}

/** The tile's own picture, or while it has none, the one that the outside facts know. */
function usePosterArt({ label, artworkUrl, live = false, facts }: Tile) {
  const [failed, setFailed] = useFailedPicture()
  // Holds the address that loaded last. When the tile gets another address the comparison below
  // fails by itself, and the tile counts as loading again.
  const [loaded, setLoaded] = useState<string>()
  const own = artworkUri(artworkUrl)
  // True both for a tile that came without a usable address and for one whose address failed to
  // load.
  const isMissing = own === undefined || own === failed
  const isLoading = !live && !isMissing && own !== loaded
  // Only an address still being loaded is watched. The result is compared with own again below, so
  // slowness noted for an earlier address doesn't put a title on the present one.
  const slow = useSlowArt(isLoading ? own : undefined)

  // A step of focus concerns only the posters without a picture of their own.
  const isAsking = useSelectedTitle(({ name }) => !live && isMissing && name === label)
  const { kind } = useContext(TitleMetadataContext)
  const year = facts?.year
  // Null means that there is nothing to look up, as for live tiles and those whose own picture
  // stands. The year is left out of the query altogether when it isn't known, rather than set to
  // undefined.
  const query = live || !isMissing ? null : { name: label, kind, ...(year !== undefined && { year }) }
  const found = useTitleMetadata(query, isAsking)
  return {
    uri: isMissing ? found?.posterUrl : own,
    isMissing,
    isSlow: isLoading && slow === own,
    // While own is missing, the picture on show is the looked-up one, and its loading must not be
    // put down to own.
    onLoad: () => {
      if (!isMissing) setLoaded(own)
    },
    // A failure of own makes isMissing true at the next render, which opens the lookup. If the
    // looked-up poster fails as well, nothing is recorded here: Artwork remembers that address
    // itself and leaves the empty box.
    onUnavailable: () => {
      if (!isMissing) setFailed(own)
    },
  }
}

// Text over artwork, so the dark palette's colours whatever the screen's.
const styles = StyleSheet.create({
  slot: { width: u(240), marginRight: u(28) },
  poster: {
    width: u(240),
    height: u(360),
    borderRadius: u(14),
    borderWidth: u(4),
    borderColor: 'transparent',
    overflow: 'hidden',
  },
  picture: { position: 'absolute', top: 0, right: 0, bottom: 0, left: 0 },
  logo: { marginTop: u(60), alignItems: 'center', transform: [{ scale: 0.85 }] },
  words: { position: 'absolute', left: u(16), right: u(16), bottom: u(22) },
  label: { color: color.ivory, fontFamily: font.semi, fontSize: u(24), lineHeight: u(30) },
  subtitle: { color: color.text, fontFamily: font.medium, fontSize: u(19), marginTop: u(4) },
  badge: {
    position: 'absolute',
    top: u(10),
    left: u(10),
    paddingHorizontal: u(12),
    paddingVertical: u(4),
    borderRadius: u(16),
    backgroundColor: color.shade,
  },
  badgeText: { color: color.ivory, fontFamily: font.semi, fontSize: u(18) },
})
