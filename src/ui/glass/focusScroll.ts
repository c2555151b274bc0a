import { useState } from 'react'
import type { FlatList } from 'react-native'
import { elapsed } from '../../platform/elapsed'

export type ScrollRequest = { index: number; viewPosition?: number; animated?: boolean }

/** A held key repeats faster than this, a thumb does not. */
const HELD_KEY_MS = 120

type ScrollsToIndex = { scrollToIndex(request: ScrollRequest): void }

/** Scrolls a list to a row, also when asked before the list has been laid out: it would throw the request away then. */
export function useFocusScroll<Item>() {
  const [scroll] = useState(() => createFocusScroll<FlatList<Item>>())
  return scroll
}

/** A list that glides under a held key falls behind it, and the focus leaves the screen: there it jumps. */
export function createFocusScroll<List extends ScrollsToIndex>(now: () => number = elapsed) {
  const ref: { current: List | null } = { current: null }
  let laidOut = false
  let waiting: ScrollRequest | undefined
  let lastStep = Number.NEGATIVE_INFINITY

  function jumpsWhileHeld(request: ScrollRequest): ScrollRequest {
    if (!request.animated) return request
    const before = lastStep
    lastStep = now()
    return lastStep - before < HELD_KEY_MS ? { ...request, animated: false } : request
  }

  return {
    ref,
    onLayout() {
      laidOut = true
      const request = waiting
      waiting = undefined
      if (request) ref.current?.scrollToIndex(request)
    },
    scrollToIndex(request: ScrollRequest) {
      if (laidOut) ref.current?.scrollToIndex(jumpsWhileHeld(request))
      else waiting = request
    },
  }
}
