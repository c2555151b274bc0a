/*
 * Plays the pairing animation, then shows a line of words and calls `onDone` 1500 ms later. The
 * end of the animation sets `paired`, which both brings the line and starts the timer.
 */
import { useEffect, useEffectEvent, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { deviceWords } from '../household/deviceWords'
import { FadeIn } from '../ui/motion/FadeIn'
import { Pairing } from '../ui/motion/Pairing'
import { BrandText } from '../ui/theme/BrandText'
import { font } from '../ui/theme/fonts'
import { u } from '../ui/theme/layout'
import { themedStyles } from '../ui/theme/themedStyles'

const LINE_MS = 1500

/** The moment the household has claimed this TV. */
export function Connected({ onDone }: { onDone(): void }) {
  const styles = useStyles()
  const [paired, setPaired] = useState(false)
  // Calls the `onDone` of the latest render without being a dependency of the effect, so a parent
  // that passes a new function each time doesn't start the wait again.
  const done = useEffectEvent(onDone)
  useEffect(() => {
    if (!paired) return
    const timer = setTimeout(() => done(), LINE_MS)
    // If the screen goes away during the wait, `onDone` is not called.
    return () => clearTimeout(timer)
  }, [paired])
  return (
    <View style={styles.connected}>
      <Pairing size={u(200)} onDone={() => setPaired(true)} />
      <View style={styles.line}>
        {paired && (
          <FadeIn>
            <BrandText style={styles.text}>{`${deviceWords.ThisDevice} is connected.`}</BrandText>
          </FadeIn>
        )}
      </View>
    </View>
  )
}

const useStyles = themedStyles(color =>
  StyleSheet.create({
    connected: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: u(28) },
    // Its room is kept from the start, so that the ring stands still when the line comes.
    line: { height: u(88), justifyContent: 'center' },
    text: { color: color.ivory, fontFamily: font.display, fontSize: u(64), lineHeight: u(88) },
  }),
)
