import { useEffect, useState } from 'react'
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
  return (
    <View pointerEvents="none" style={styles.box} onLayout={event => setBoxWidth(event.nativeEvent.layout.width)}>
      {active ? (
        <MovingText text={text} style={style} boxWidth={boxWidth} />
      ) : (
        <BrandText numberOfLines={1} style={style}>
          {text}
        </BrandText>
      )}
    </View>
  )
}

/** Apart from the text at rest, so that a list pays for the animation of its focused row only. */
function MovingText({ text, style, boxWidth }: { text: string; style?: StyleProp<TextStyle>; boxWidth: number }) {
  const [contentWidth, setContentWidth] = useState(0)
  const [offset] = useState(() => new Animated.Value(0))
  const run = useReducedMotion() === 'off' ? marqueeRun(contentWidth, boxWidth) : undefined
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

  return (
    <ScrollView
      horizontal
      scrollEnabled={false}
      focusable={false}
      showsHorizontalScrollIndicator={false}
      onContentSizeChange={setContentWidth}
    >
      <Animated.View style={{ transform: [{ translateX: offset }] }}>
        <BrandText numberOfLines={1} style={style}>
          {text}
        </BrandText>
      </Animated.View>
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  // Shrinks in a row, and leaves a column its height.
  box: { flexShrink: 1, minWidth: 0, overflow: 'hidden' },
})
