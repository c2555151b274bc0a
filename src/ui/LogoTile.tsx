/*
 * Draws a channel's or source's logo in a tile of one of five sizes, with the label's initials
 * wherever no picture can be shown. A packaged `image` is used as it is; otherwise `uri` passes
 * through `logoAddress`, and only a web address becomes an image source. An address that fails to
 * load is kept in state and turns the tile over to the initials. The measures and colours come
 * from the `useStyles` table, in which `sheet` builds one entry for each size.
 */
import { memo, useMemo, useState } from 'react'
import type { ImageSourcePropType } from 'react-native'
import { Image, StyleSheet, View } from 'react-native'
import { artworkUri } from './artworkUri'
import { GlassBar } from './glass/GlassBar'
import { BrandText } from './theme/BrandText'
import { font } from './theme/fonts'
import { initials } from './theme/initials'
import { u } from './theme/layout'
import { color as dark } from './theme/palette'
import { themedStyles } from './theme/themedStyles'

export type LogoTileSize = 'card' | 'row' | 'hero' | 'feature' | 'mark'

export type LogoTileProps = {
  /** The channel's or source's name; its initials stand in for a missing logo. */
  label: string
  uri?: string | null
  /** A packaged picture; it goes before `uri`. */
  image?: ImageSourcePropType
  size?: LogoTileSize
}

/** The logo of a channel or source. */
export const LogoTile = memo(function LogoTile({ label, uri, image, size = 'card' }: LogoTileProps) {
  const look = useStyles()[size]
  // Holds the address that failed, not a flag, so a new `uri` is tried without a reset: after
  // a.png fails, b.png differs from it and is drawn.
  const [failed, setFailed] = useState<string>()
  const address = logoAddress(uri)
  // Keeps the same source object between renders while the picture and address stay the same.
  const source = useMemo(() => image ?? (address === undefined ? undefined : { uri: address }), [image, address])
  const Box = size === 'hero' ? GlassBar : View
  return (
    <Box style={look.box}>
      {source && (image || address !== failed) ? (
        <Image
          source={source}
          style={look.picture}
          resizeMode="contain"
          resizeMethod="resize"
          fadeDuration={0}
          accessible={false}
          importantForAccessibility="no"
          onError={() => setFailed(address)}
        />
      ) : (
        <BrandText numberOfLines={1} style={look.initials}>
          {initials(label)}
        </BrandText>
      )}
    </Box>
  )
})

/** Demo artwork is a scheme of the app's own that only posters draw; a logo has to be loadable. */
function logoAddress(uri: string | null | undefined): string | undefined {
  const address = artworkUri(uri)
  // Tests again because `artworkUri` also lets the demo scheme through.
  return address && /^https?:/i.test(address) ? address : undefined
}

const useStyles = themedStyles(palette => {
  // Cards and rows lie over artwork, so their tile stays dark whatever the palette.
  const backed = { backgroundColor: dark.shade, overflow: 'hidden', ink: dark.ivory } as const
  // No background or overflow here, and the ink follows the current palette.
  const open = { ink: palette.ivory }
  return {
    card: sheet({ box: [58, 58], picture: [46, 46], text: 20, radius: 12, ...backed }),
    row: sheet({ box: [64, 64], picture: [52, 52], text: 21, radius: 12, ...backed }),
    hero: sheet({ box: [120, 120], picture: [96, 96], text: 38, radius: 24, ...open }),
    feature: sheet({ box: [240, 104], picture: [240, 104], text: 56, ...open }),
    mark: sheet({ box: [96, 42], picture: [96, 42], text: 24, ...open }),
  }
})

/**
 * Pairs are width and height in layout units, before `u`. A card leaves (58 - 46) / 2 = 6 around
 * its picture; a feature's picture fills its box.
 */
type Tile = {
  box: readonly [number, number]
  picture: readonly [number, number]
  text: number
  ink: string
  radius?: number
  backgroundColor?: string
  overflow?: 'hidden'
}

function sheet({ box, picture, text, ink, radius, backgroundColor, overflow }: Tile) {
  return StyleSheet.create({
    box: {
      width: u(box[0]),
      height: u(box[1]),
      alignItems: 'center',
      justifyContent: 'center',
      borderRadius: radius === undefined ? undefined : u(radius),
      backgroundColor,
      overflow,
    },
    picture: { width: u(picture[0]), height: u(picture[1]) },
    initials: { color: ink, fontFamily: font.semi, fontSize: u(text) },
  })
}
