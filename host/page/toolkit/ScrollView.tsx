/*
 * Joins the web scroller to the focus node: the traits say along which axis it scrolls, whether it
 * glides and whether it follows the focus. Scroll events are taken from the element itself and
 * handed on in React Native's form. The set-up callback is made only once, so it reads the
 * caller's values through refs.
 */
import { useCallback, useLayoutEffect, useRef } from 'react'
import { ScrollView as WebScrollView } from 'react-native-web'
import type { Direction } from '../focus/geometry'
import { followScrolls } from '../focus/glides'
import { type TVElement, useFocusNode } from '../focus/useFocusNode'
import { traitsOf } from './traits'
import type { TVProps } from './types'

export type ScrollViewProps = TVProps & {
  horizontal?: boolean | null
  scrollEnabled?: boolean
  scrollAnimationEnabled?: boolean
  scrollsChildToFocus?: boolean
  contentOffset?: { x: number; y: number }
  onScroll?: (event: ScrollEvent) => void
  /** From the lists: whether rows that way are still to be drawn. */
  hasMore?: (direction: Direction) => boolean
}

type ScrollEvent = { nativeEvent: { [part: string]: { [measure: string]: number } } }

export function ScrollView({ ref, onScroll, hasMore, contentOffset, ...props }: ScrollViewProps) {
  const listener = useRef(onScroll)
  useLayoutEffect(() => {
    listener.current = onScroll
  })
  // Only the offset of the first draw counts; a later `contentOffset` doesn't move the view.
  const start = useRef(contentOffset)
  const methods = useCallback((element: TVElement) => {
    // Every scroll event, in its own frame: what follows the offset must not lag behind it.
    element.addEventListener('scroll', event => {
      if (event.target === element) listener.current?.(eventOf(element))
    })
    followScrolls(element)
    if (start.current) element.scroll(start.current.x, start.current.y)
  }, [])
  const sideways = props.horizontal === true
  // Gliding and following the focus are on unless switched off with an explicit `false`. Without
  // `hasMore`, as outside the lists, there is no trap.
  const traits = {
    ...traitsOf(props),
    scrolls: {
      sideways,
      animated: props.scrollAnimationEnabled !== false,
      toFocus: props.scrollsChildToFocus !== false,
    },
    traps: hasMore,
  }
  const host = useFocusNode(traits, ref, methods)
  return <WebScrollView {...props} ref={host} focusable={undefined} onFocus={undefined} onBlur={undefined} />
}

/**
 * All three parts are needed to tell how much is left: at offset 300, with 1080 visible of 2000,
 * another 620 can be scrolled.
 */
function eventOf(element: HTMLElement): ScrollEvent {
  return {
    nativeEvent: {
      contentOffset: { x: element.scrollLeft, y: element.scrollTop },
      contentSize: { width: element.scrollWidth, height: element.scrollHeight },
      layoutMeasurement: { width: element.offsetWidth, height: element.offsetHeight },
    },
  }
}
