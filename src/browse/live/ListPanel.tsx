import { type ReactNode, useState } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import { LIVE_MARGIN, SCREEN_MARGIN } from '../sizes'

/** The header, and the margins over and under the panel. */
const ABOVE_AND_BELOW = u(22) + u(72) + u(16) + u(40)

/** The ground under lists of channels, which are told how high they may be. */
export function ListPanel({ children }: { children(listHeight: number): ReactNode }) {
  const [measured, setHeight] = useState<number | null>(null)
  const window = useWindowDimensions()
  // Known before it is measured, so that the first picture has its rows.
  const height = measured ?? window.height - ABOVE_AND_BELOW
  return (
    <View style={useStyles().panel} onLayout={event => setHeight(event.nativeEvent.layout.height)}>
      {children(Math.max(0, height - 2 * u(22)))}
    </View>
  )
}

const useStyles = themedStyles(palette =>
  StyleSheet.create({
    panel: {
      flex: 1,
      marginLeft: LIVE_MARGIN - SCREEN_MARGIN,
      marginRight: LIVE_MARGIN,
      marginBottom: u(40),
      overflow: 'hidden',
      borderRadius: u(28),
      borderWidth: 1,
      borderColor: palette.hairline,
      backgroundColor: palette.surface,
    },
  }),
)
