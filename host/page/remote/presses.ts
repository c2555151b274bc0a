// What OK does to the focused control. A press belongs to the control that it began on.

import type { FocusNode } from '../focus/node'

const LONG_PRESS_MS = 500

type Timers = { after(ms: number, step: () => void): () => void }

export function createPresses(focused: () => FocusNode | undefined, timers: Timers) {
  let begun: { node: FocusNode; wasLong: boolean; cancel(): void } | undefined

  return {
    down() {
      const node = focused()
      const press = node?.traits.press
      if (!node || (!press && !node.traits.typing) || press?.disabled) return
      const current = { node, wasLong: false, cancel: () => {} }
      begun = current
      press?.onPressIn?.()
      current.cancel = timers.after(press?.longPressMs ?? LONG_PRESS_MS, () => {
        const hold = node.traits.press?.onLongPress
        if (!hold || focused() !== node) return
        current.wasLong = true
        hold()
      })
    },

    /** `cancelled` when the key was lost rather than released: the window went away under it. */
    up(cancelled = false) {
      const ended = begun
      begun = undefined
      if (!ended) return
      ended.cancel()
      const { node, wasLong } = ended
      const press = node.traits.press
      press?.onPressOut?.()
      if (cancelled || wasLong || press?.disabled || focused() !== node) return
      if (node.traits.typing) node.element.focus()
      else press?.onPress?.()
    },
  }
}
