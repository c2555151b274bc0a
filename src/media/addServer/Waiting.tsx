/*
 * Shows a wheel beside a line of text, and swaps `label` for `why` once it has been mounted for
 * eight seconds.
 */
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { LoadingWheel } from '../../ui/motion/LoadingWheel'
import { useTheme } from '../../ui/theme/BrandContext'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'

const STILL_WAITING_MS = 8000

/** Something takes a while; after some time it also says what may be the matter. */
export function Waiting({ label, why }: { label: string; why: string }) {
  const { text } = useTheme()
  const [isLong, setLong] = useState(false)
  // The empty dependency list ties the one timer to mounting: new props don't restart the count,
  // and only a remount shows `label` again. The cleanup stops the timer from setting state after
  // unmounting.
  useEffect(() => {
    const timer = setTimeout(() => setLong(true), STILL_WAITING_MS)
    return () => clearTimeout(timer)
  }, [])
  return (
    <View style={styles.line}>
      <LoadingWheel size={u(28)} />
      <BrandText style={[styles.text, { color: text }]}>{isLong ? why : label}</BrandText>
    </View>
  )
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'center', gap: u(16), flexShrink: 1 },
  text: { flexShrink: 1, fontFamily: font.body, fontSize: u(24), lineHeight: u(34) },
})
