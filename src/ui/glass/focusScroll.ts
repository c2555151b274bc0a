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

/**
 * Asked at each step, whether the list may glide there. One that glides under a held key falls behind it, and the focus
 * leaves the screen: there it jumps.
 */
export function createGlide(now: () => number = elapsed): () => boolean {
  let lastStep = Number.NEGATIVE_INFINITY
  return () => {
    const before = lastStep
    lastStep = now()
    return lastStep - before >= HELD_KEY_MS
  }
}

export function createFocusScroll<List extends ScrollsToIndex>(now?: () => number) {
  const ref: { current: List | null } = { current: null }
  const mayGlide = createGlide(now)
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
      if (laidOut) ref.current?.scrollToIndex(request.animated ? { ...request, animated: mayGlide() } : request)
      else waiting = request
    },
  }
}
