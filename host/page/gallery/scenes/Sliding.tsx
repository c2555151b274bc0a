/*
 * Draws twelve rows of two controls, and whichever control takes the focus brings its row to the
 * top. Two values describe the movement: `scrolled` follows the real offset of the scroller, and
 * `shown` glides to the same offset.
 */
import { useRef, useState } from 'react'
import { Animated, type ScrollView, View } from 'react-native'
import { RowWindow } from '../../../../src/ui/glass/RowWindow'
import { u } from '../../../../src/ui/theme/layout'
import { rowSlide } from '../../../../src/ui/theme/timings'
import { at, Spot } from '../Spot'

/**
 * Three rows of padding let even the last row reach the top, in a window up to four rows high.
 */
const ROW = u(320)
const rows = Array.from({ length: 12 }, (_, index) => index)

/** Rows that glide to the top when they take the focus, while the scroller under them has already jumped there. */
export function Sliding() {
  const scroller = useRef<ScrollView>(null)
  // Made once, so a redraw does not reset a glide under way.
  const [slide] = useState(() => {
    const scrolled = new Animated.Value(0)
    const onScroll = Animated.event([{ nativeEvent: { contentOffset: { y: scrolled } } }], { useNativeDriver: true })
    return { scrolled, shown: new Animated.Value(0), onScroll }
  })
  // Both go to the same offset: "row 3" has index 2 and leads to 2 * ROW.
  const show = (row: number) => {
    scroller.current?.scrollTo({ y: row * ROW, animated: false })
    Animated.timing(slide.shown, { ...rowSlide, toValue: row * ROW, useNativeDriver: true }).start()
  }
  return (
    <RowWindow ref={scroller} slide={slide} style={{ flex: 1 }} contentStyle={{ paddingBottom: 3 * ROW }}>
      {rows.map(row => (
        <View key={row} style={{ height: ROW }}>
          <Spot name={`row ${row + 1}`} at={at(60, 40, 400, 220)} onFocus={() => show(row)} />
          <Spot name={`row ${row + 1} b`} at={at(500, 40, 400, 220)} onFocus={() => show(row)} />
        </View>
      ))}
    </RowWindow>
  )
}
