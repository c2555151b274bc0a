import { createContext, type ReactNode, useRef } from 'react'
import { Animated, type FocusEvent, ScrollView, StyleSheet, TVFocusGuideView, View } from 'react-native'
import { PoweredByKavri } from '../ui/brand/PoweredByKavri'
import { u } from '../ui/theme/layout'
import { useLayerSwitch } from './useLayerSwitch'

/** The list of sections, and one section over it while that is open. */
export function Layers({ inDetail, list, detail }: { inDetail: boolean; list: ReactNode; detail: ReactNode }) {
  const look = useLayerSwitch(inDetail)
  return (
    <View style={styles.viewport}>
      <Animated.View
        pointerEvents={inDetail ? 'none' : 'auto'}
        aria-hidden={inDetail}
        style={[styles.layer, look.index]}
      >
        <TVFocusGuideView focusable={!inDetail} style={styles.layer}>
          <Page>{list}</Page>
        </TVFocusGuideView>
      </Animated.View>
      {inDetail && (
        <Animated.View style={[styles.layer, look.detail]}>
          <Page>{detail}</Page>
        </Animated.View>
      )}
    </View>
  )
}

/** Takes the last control of a page as it gets the focus, where words stand under it: no other control leads there. */
export const LastControl = createContext<{ current: unknown }>({ current: null })

function Page({ children }: { children: ReactNode }) {
  const scroller = useRef<ScrollView>(null)
  const column = useRef<View>(null)
  const height = useRef(0)
  const focused = useRef<unknown>(null)
  const last = useRef<unknown>(null)

  /** Also when more is said there while the viewer stands at the last control. */
  function showEnd() {
    if (focused.current !== null && focused.current === last.current) scroller.current?.scrollToEnd()
  }

  /** The system scrolls no further than to the control itself, and leaves out the title over it or the words under it. */
  function showAround({ target }: FocusEvent) {
    const control = target as unknown as View
    focused.current = target
    if (last.current === target) return showEnd()
    if (!column.current) return
    control.measureLayout(column.current, (_x, y, _width, controlHeight) => {
      // The answer comes late. On the way back to the list the focus touches the first row, and has gone on by then.
      if (focused.current !== target) return
      if (y + controlHeight <= height.current) scroller.current?.scrollTo({ y: 0 })
    })
  }

  return (
    <ScrollView
      ref={scroller}
      showsVerticalScrollIndicator={false}
      contentContainerStyle={styles.page}
      onContentSizeChange={showEnd}
      onLayout={({ nativeEvent }) => {
        height.current = nativeEvent.layout.height
      }}
    >
      <View ref={column} style={styles.column} onFocus={showAround}>
        <LastControl value={last}>{children}</LastControl>
        <PoweredByKavri />
      </View>
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  // Televisions cut off the picture's edge, and the focus often stands in the last row.
  viewport: { flex: 1, marginTop: u(150), marginBottom: u(40) },
  layer: { position: 'absolute', top: 0, right: 0, bottom: 0, left: 0 },
  page: { alignItems: 'center', paddingTop: u(8), paddingBottom: u(72) },
  column: { width: u(1160), gap: u(20) },
})
