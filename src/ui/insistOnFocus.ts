import type { RefObject } from 'react'
import type { View } from 'react-native'

const FRAMES = 8

/**
 * Asks for the remote's focus on each of the next frames. A screen that has just changed moves the focus a few times by
 * itself, and a single request is lost among those moves. Answers how to stop.
 */
export function insistOnFocus(control: RefObject<View | null>): () => void {
  let left = FRAMES
  let frame = requestAnimationFrame(function ask() {
    control.current?.requestTVFocus?.()
    left -= 1
    if (left > 0) frame = requestAnimationFrame(ask)
  })
  return () => cancelAnimationFrame(frame)
}
