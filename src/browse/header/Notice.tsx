/*
 * Shows a one-line message in the theme's notice colour, cutting off text that is too long.
 */
import { StyleSheet } from 'react-native'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'

/** Something went wrong that the viewer can do something about. */
export function Notice({ text }: { text: string }) {
  return (
    <BrandText numberOfLines={1} style={useStyles().notice}>
      {text}
    </BrandText>
  )
}

/**
 * Height and line height are both 40, so the single line fills its box and the space it takes
 * doesn't depend on the text.
 */
const useStyles = themedStyles(palette =>
  StyleSheet.create({
    notice: {
      height: u(40),
      marginTop: u(16),
      color: palette.notice,
      fontFamily: font.medium,
      fontSize: u(24),
      lineHeight: u(40),
    },
  }),
)
