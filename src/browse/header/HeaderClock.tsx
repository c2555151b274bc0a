import { memo, useEffect, useState } from 'react'
import { StyleSheet } from 'react-native'
import { clockTime } from '../../ui/clock'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'

const TICK_MS = 15_000

/** The time of day. It stands still while nobody can see it, and is right again as soon as somebody can. */
export const HeaderClock = memo(function HeaderClock({ paused }: { paused: boolean }) {
  const [now, setNow] = useState(() => Date.now())
  useEffect(() => {
    if (paused) return undefined
    setNow(Date.now())
    const timer = setInterval(() => setNow(Date.now()), TICK_MS)
    return () => clearInterval(timer)
  }, [paused])
  return <BrandText style={useStyles().clock}>{clockTime(now)}</BrandText>
})

const useStyles = themedStyles(palette =>
  StyleSheet.create({
    clock: { color: palette.ivory, fontFamily: font.medium, fontSize: u(26), fontVariant: ['tabular-nums'] },
  }),
)
