import { useLayoutEffect, useRef } from 'react'
import { useTVEventHandler } from 'react-native'
import { elapsed } from '../../platform/elapsed'
import { pressEnded } from '../../ui/glass/keyEvents'
import { useStableCallbacks } from '../../ui/useStableCallbacks'
import type { BrowseFocus } from '../focus/context'
import { isContentKey } from '../keys'

/** What comes much later would take the focus from somebody who no longer thinks of it. */
const WAITS_MS = 10_000

/**
 * A quick thumb presses Down before the tab's content is there, and the platform finds nowhere to go. The press counts as
 * soon as something can take the focus. `changing` while the content is another tab's.
 */
export function useEarlyDown({ mirror, model }: BrowseFocus, changing: boolean, covered: boolean): void {
  const wish = useRef<{ from: string | null; at: number }>(undefined)
  const way = () => (changing ? null : mirror.entries().content)
  const calls = useStableCallbacks({
    pressed(isDown: boolean) {
      const from = mirror.get()
      wish.current = isDown && !isContentKey(from) && way() === null ? { from, at: elapsed() } : undefined
    },
    enter() {
      const [wished, to] = [wish.current, way()]
      if (!wished || to === null) return
      wish.current = undefined
      if (mirror.get() === wished.from && elapsed() - wished.at < WAITS_MS) model.arm(to)
    },
  })
  useTVEventHandler(event => {
    if (!covered && !pressEnded(event)) calls.pressed(event.eventType === 'down')
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: the way in opens with the content, or later with its first tile.
  useLayoutEffect(() => {
    calls.enter()
    return mirror.subscribe(calls.enter)
  }, [changing, mirror, calls])
}
