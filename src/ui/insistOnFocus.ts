import type { RefObject } from 'react'
import { TVEventHandler, type View } from 'react-native'
import { pressEnded } from './glass/keyEvents'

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
    else stop()
  })
  // On a busy television these frames take longer than a thumb, whose step must not be taken back, nor a word that is being
  // typed broken off. The press that brought the screen has ended, or is only released now.
  const keys = TVEventHandler.addListener(event => {
    if (left < FRAMES && !pressEnded(event)) stop()
  })
  function stop() {
    cancelAnimationFrame(frame)
    keys?.remove()
  }
  return stop
}
