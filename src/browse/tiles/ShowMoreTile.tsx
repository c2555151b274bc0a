/*
 * Draws a tile with a sign of four squares and the words "Show more", which acts like any other
 * tile of a shelf: it zooms on focus and is registered under a key. The caller supplies that key
 * and both callbacks, so this code knows nothing of the page that a press leads to.
 */
import { memo } from 'react'
import { Animated, StyleSheet } from 'react-native'
import { Rect, Svg } from 'react-native-svg'
import { useFocusZoom } from '../../ui/glass/focusZoom'
import { GlassPressable } from '../../ui/glass/GlassPressable'
import { useTheme } from '../../ui/theme/BrandContext'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import { useRegistered } from '../focus/context'
import { type ContentKey, contentKey } from '../keys'

/**
 * The name is only spoken, as in "Show more Comedy"; the visible words are the same for every
 * category.
 */
type Props = { name: string; tileKey: ContentKey; onFocus(): void; onPress(): void }

/** Ends a shelf that shows only the first titles of its category. */
export const ShowMoreTile = memo(function ShowMoreTile({ name, tileKey, onFocus, onPress }: Props) {
  const styles = useStyles()
  // The squares take their colour as a stroke property, which the style sheet can't give them, so
  // it is read from the theme directly.
  const { ivory } = useTheme()
  const zoom = useFocusZoom(onFocus)
  // The squares sit evenly in the 64 by 64 box: the first spans 8 to 28, the next 36 to 56, which
  // leaves 8 at each edge and 8 between them.
  return (
    <Animated.View style={[slot, zoom.style]}>
      <GlassPressable
        pane
        ref={useRegistered(contentKey(tileKey))}
        accessibilityLabel={`Show more ${name}`}
        style={styles.tile}
        onFocus={zoom.onFocus}
        onBlur={zoom.onBlur}
        onPress={onPress}
      >
        <Svg width={u(64)} height={u(64)} viewBox="0 0 64 64">
          {[
            [8, 8],
            [36, 8],
            [8, 36],
            [36, 36],
          ].map(([x, y]) => (
            <Rect
              key={`${x} ${y}`}
              x={x}
              y={y}
              width={20}
              height={20}
              rx={4}
              fill="none"
              stroke={ivory}
              strokeWidth={3}
            />
          ))}
        </Svg>
        <BrandText style={styles.words}>Show more</BrandText>
      </GlassPressable>
    </Animated.View>
  )
})

/** As wide as a poster's. */
const slot = { width: u(240), marginRight: u(28) }

/**
 * Width, height, border and corners repeat the poster's, so that the tile stands level with its
 * neighbours. A change to the poster's size has to be made here too.
 */
const useStyles = themedStyles(palette =>
  StyleSheet.create({
    tile: {
      width: u(240),
      height: u(360),
      borderRadius: u(14),
      borderWidth: u(4),
      borderColor: 'transparent',
      alignItems: 'center',
      justifyContent: 'center',
      gap: u(20),
    },
    words: { color: palette.ivory, fontFamily: font.semi, fontSize: u(24) },
  }),
)
