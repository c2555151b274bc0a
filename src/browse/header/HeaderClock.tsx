/*
 * Renders the time as text, handing useNow a 15-second tick and the caller's paused flag; memo
 * spares it parent re-renders while paused stays the same.
 */
import { memo } from 'react'
import { StyleSheet } from 'react-native'
import { clockTime } from '../../ui/clock'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import { useNow } from '../../ui/useNow'

const TICK_MS = 15_000

export const HeaderClock = memo(function HeaderClock({ paused }: { paused: boolean }) {
  return <BrandText style={useStyles().clock}>{clockTime(useNow(TICK_MS, paused))}</BrandText>
})

/**
 * Tabular figures share one width, so the text doesn't shift sideways when a digit changes.
 */
const useStyles = themedStyles(palette =>
  StyleSheet.create({
    clock: { color: palette.ivory, fontFamily: font.medium, fontSize: u(26), fontVariant: ['tabular-nums'] },
  }),
)
