// The lists of react-native-web, drawn in our scroller. They trap the focus along their axis while rows that way are still
// to be drawn, as the device's lists do: a held arrow would otherwise run off the end of what is drawn so far.

import { type ComponentType, type Ref, useCallback, useRef } from 'react'
import {
  FlatList as WebFlatList,
  SectionList as WebSectionList,
  VirtualizedList as WebVirtualizedList,
} from 'react-native-web'
import type { Direction } from '../focus/geometry'
import { ScrollView, type ScrollViewProps } from './ScrollView'

// They draw their next rows once the page is idle. A slow machine isn't while an arrow is held, and the focus would come
// to rest at the last row drawn.
const LONGEST_WAIT_MS = 50
const whenIdle = globalThis.requestIdleCallback
globalThis.requestIdleCallback = (task, options) => whenIdle(task, { timeout: LONGEST_WAIT_MS, ...options })

type Cells = { first: number; last: number }

type List = {
  /** In a FlatList and in a SectionList the drawing list is one level down. */
  _listRef?: List
  _wrapperListRef?: { getListRef(): List }
  state?: { cellsAroundViewport?: Cells }
  props: { data?: unknown; getItemCount?: (data: unknown) => number; horizontal?: boolean | null }
}

type ListProps = Record<string, unknown> & { ref?: Ref<unknown>; renderScrollComponent?: unknown }

function inOurScroller(WebList: ComponentType<Record<string, unknown>>) {
  return function TVList({ ref, ...props }: ListProps) {
    const list = useRef<List | null>(null)
    const attach = useCallback(
      (instance: List | null) => {
        list.current = instance
        if (typeof ref === 'function') return ref(instance)
        if (ref) ref.current = instance
      },
      [ref],
    )
    const hasMore = useCallback((direction: Direction) => hasRowsToDraw(drawing(list.current), direction), [])
    const draw = useCallback((scroll: ScrollViewProps) => <ScrollView {...scroll} hasMore={hasMore} />, [hasMore])
    return <WebList renderScrollComponent={draw} {...props} ref={attach} />
  }
}

export const FlatList = inOurScroller(WebFlatList)
export const SectionList = inOurScroller(WebSectionList)
export const VirtualizedList = inOurScroller(WebVirtualizedList)

function drawing(list: List | null | undefined): List | undefined {
  const inner = list?._listRef ?? list?._wrapperListRef?.getListRef()
  return inner ? drawing(inner) : (list ?? undefined)
}

function hasRowsToDraw(list: List | undefined, direction: Direction): boolean {
  const cells = list?.state?.cellsAroundViewport
  if (!list || !cells) return false
  const [back, on]: Direction[] = list.props.horizontal ? ['left', 'right'] : ['up', 'down']
  if (direction === back) return cells.first > 0
  return direction === on && cells.last < (list.props.getItemCount?.(list.props.data) ?? 0) - 1
}
