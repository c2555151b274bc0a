/*
 * Draws one line of muted text in the body font for a place with nothing to show; a caller can
 * pass its own words or leave them out for the default.
 */
import { StyleSheet } from 'react-native'
import { BrandText } from '../ui/theme/BrandText'
import { font } from '../ui/theme/fonts'
import { u } from '../ui/theme/layout'
import { themedStyles } from '../ui/theme/themedStyles'

/** A destination or list that has nothing to show. */
export function EmptyDestination({ text = 'Nothing here' }: { text?: string }) {
  return <BrandText style={useStyles().text}>{text}</BrandText>
}

const useStyles = themedStyles(palette =>
  StyleSheet.create({
    text: { color: palette.muted, fontFamily: font.body, fontSize: u(30), padding: u(28) },
  }),
)
