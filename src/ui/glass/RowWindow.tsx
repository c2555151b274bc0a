import type { ReactNode, Ref } from 'react'
import { useMemo } from 'react'
import { Animated, type ScrollView, type ScrollViewProps, type StyleProp, type ViewStyle } from 'react-native'

export type RowSlide = {
  /** Follows the window's real scroll offset. */
  scrolled: Animated.Value
  /** The offset at which the rows are to appear. */
  shown: Animated.Value
  onScroll: ScrollViewProps['onScroll']
}

type Props = {
  slide: RowSlide
  style?: StyleProp<ViewStyle>
  contentStyle?: StyleProp<ViewStyle>
  children?: ReactNode
  ref?: Ref<ScrollView>
}

/**
 * A vertical scroller whose rows glide to their new place. The scroller itself jumps, so that the rows which come next
 * are there for the focus search at once; the inner layer takes the jump back and shows the way there.
 */
export function RowWindow({ slide, style, contentStyle, children, ref }: Props) {
  const { scrolled, shown, onScroll } = slide
  const glide = useMemo(() => ({ transform: [{ translateY: Animated.subtract(scrolled, shown) }] }), [scrolled, shown])
  return (
    <Animated.ScrollView
      ref={ref}
      style={style}
      showsVerticalScrollIndicator={false}
      scrollEventThrottle={1}
      onScroll={onScroll}
    >
      <Animated.View style={[contentStyle, glide]}>{children}</Animated.View>
    </Animated.ScrollView>
  )
}
