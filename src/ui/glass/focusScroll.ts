import { useState } from 'react'
import type { FlatList } from 'react-native'

export type ScrollRequest = { index: number; viewPosition?: number; animated?: boolean }

type ScrollsToIndex = { scrollToIndex(request: ScrollRequest): void }

/** Scrolls a list to a row, also when asked before the list has been laid out: it would throw the request away then. */
export function useFocusScroll<Item>() {
  const [scroll] = useState(() => createFocusScroll<FlatList<Item>>())
  return scroll
}

export function createFocusScroll<List extends ScrollsToIndex>() {
  const ref: { current: List | null } = { current: null }
  let laidOut = false
  let waiting: ScrollRequest | undefined
  return {
    ref,
    onLayout() {
      laidOut = true
      const request = waiting
      waiting = undefined
      if (request) ref.current?.scrollToIndex(request)
    },
    scrollToIndex(request: ScrollRequest) {
      if (laidOut) ref.current?.scrollToIndex(request)
      else waiting = request
    },
  }
}
