import { type ReactNode, useEffect, useState } from 'react'
import type { StyleProp, TextStyle } from 'react-native'
import { Animated, Easing, ScrollView, StyleSheet, View } from 'react-native'
import { MARQUEE_END_PAUSE_MS, MARQUEE_WAIT_MS, marqueeRun } from './marquee'
import { useReducedMotion } from './motion/reduceMotion'
import { BrandText } from './theme/BrandText'

export type MarqueeTextProps = {
  text: string
  style?: StyleProp<TextStyle>
  /** Set while the text's row has the focus. */
  active: boolean
}

/** One line of text that scrolls when it is too long for its place. */
export function MarqueeText({ text, style, active }: MarqueeTextProps) {
  const [boxWidth, setBoxWidth] = useState(0)
  const line = (
    <BrandText numberOfLines={1} style={style}>
      {text}
    </BrandText>
  )
  return (
    <View pointerEvents="none" style={styles.box} onLayout={event => setBoxWidth(event.nativeEvent.layout.width)}>
      {active ? <MovingText boxWidth={boxWidth}>{line}</MovingText> : line}
    </View>
  )
}

/** Apart from the text at rest, so that a list pays for the animation of its focused row only. */
function MovingText({ boxWidth, children }: { boxWidth: number; children: ReactNode }) {
  const [contentWidth, setContentWidth] = useState(0)
  const [offset] = useState(() => new Animated.Value(0))
  const reduced = useReducedMotion()
  const run = reduced === 'off' ? marqueeRun(contentWidth, boxWidth) : undefined
  const { distance = 0, durationMs = 0 } = run ?? {}

  useEffect(() => {
    offset.setValue(0)
    if (distance === 0) return
    const motion = { useNativeDriver: true, isInteraction: false }
    const cycle = Animated.loop(
      Animated.sequence([
        Animated.delay(MARQUEE_WAIT_MS),
        Animated.timing(offset, { ...motion, toValue: -distance, duration: durationMs, easing: Easing.linear }),
        Animated.delay(MARQUEE_END_PAUSE_MS),
        Animated.timing(offset, { ...motion, toValue: 0, duration: 0 }),
      ]),
    )
    cycle.start()
    return () => cycle.stop()
  }, [offset, distance, durationMs])

  // A text that will never move is better shortened than cut through a letter.
  if (reduced === 'on') return children
  return (
    <ScrollView
      horizontal
      scrollEnabled={false}
      focusable={false}
      showsHorizontalScrollIndicator={false}
      onContentSizeChange={setContentWidth}
    >
      <Animated.View style={{ transform: [{ translateX: offset }] }}>{children}</Animated.View>
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  // Shrinks in a row, and leaves a column its height.
  box: { flexShrink: 1, minWidth: 0, overflow: 'hidden' },
})
