/*
 * Draws each character of a code on a tile of its own, in a row, with a bar between the halves
 * when the number of characters is even.
 */
import { Fragment } from 'react'
import { StyleSheet, View } from 'react-native'
import { BrandText } from '../ui/theme/BrandText'
import { font } from '../ui/theme/fonts'
import { u } from '../ui/theme/layout'
import { themedStyles } from '../ui/theme/themedStyles'

/** A code to be read across the room, in two halves where it has them. */
export function CodeTiles({ code }: { code: string }) {
  const styles = useStyles()
  const characters = Array.from(code)
  // For 8 characters this is 4, so the bar stands before the fifth tile. For 7 it is 3.5, which no
  // place equals, and the row has no bar. An empty code has no tiles and so no bar either.
  const middle = characters.length / 2
  return (
    <View testID="code-tiles" style={styles.row}>
      {characters.map((character, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a tile is its place in the code.
        <Fragment key={place}>
          {place === middle && <View style={styles.bar} />}
          <View style={styles.tile}>
            <BrandText style={styles.character}>{character}</BrandText>
          </View>
        </Fragment>
      ))}
    </View>
  )
}

const useStyles = themedStyles(color =>
  StyleSheet.create({
    row: { flexDirection: 'row', alignItems: 'center', gap: u(12) },
    bar: { width: u(24), height: u(4), borderRadius: u(2), backgroundColor: color.outline },
    tile: {
      width: u(84),
      height: u(116),
      alignItems: 'center',
      justifyContent: 'center',
      borderRadius: u(16),
      backgroundColor: color.raised,
    },
    character: { color: color.ivory, fontFamily: font.semi, fontSize: u(68), lineHeight: u(84) },
  }),
)
