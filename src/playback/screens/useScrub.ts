/*
 * Holds the scrub of the timeline between renders and connects the pure steps of scrubAfter to
 * real time and to the controls. Keys and due timers both go through `take`, and every change ends
 * in `set`, which stores the scrub, redraws and plans the next held step. A scrub begins with
 * `start` and ends by a seek, by leaving or by being dropped.
 */
import { useEffect, useReducer, useRef } from 'react'
import { elapsed } from '../../platform/elapsed'
import { useStableCallbacks } from '../../ui/useStableCallbacks'
import { type Scrub, type ScrubEvent, scrubAfter, startedScrub } from './scrubBar'

type Input = {
  url: string
  positionMs: number
  /** null for what can't be moved through. */
  durationMs: number | null
  focusable: boolean
  onSeekTo(positionMs: number): void
  onScrubbing(active: boolean): void
  onActivity(): void
  /** Focus goes back among the controls. */
  onLeave(): void
  registerScrubber(handler: ((key: string, long: boolean) => boolean) | null): void
}

/** Runs the timeline's scrub: focus on the bar starts it, and the remote's keys come through the registered handler. */
export function useScrub(input: Input) {
  const { url, durationMs } = input
  // A ref, so that a key or timer arriving before the next render still sees the latest scrub. The
  // reducer below exists only to cause that render.
  const scrub = useRef<Scrub | null>(null)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  const [, redraw] = useReducer((count: number) => count + 1, 0)

  const calls = useStableCallbacks({
    set(next: Scrub | null) {
      // Cleared before anything else, so at most one held step is ever waiting. After a release or
      // at an end of the title `hold` is null and no new one is set.
      clearTimeout(timer.current)
      const ended = scrub.current !== null && next === null
      scrub.current = next
      redraw()
      if (ended) input.onScrubbing(false)
      if (next?.hold) {
        // A moment already past gives 0 rather than a negative wait.
        const wait = Math.max(0, next.hold.nextAt - elapsed())
        timer.current = setTimeout(() => calls.take({ type: 'time' }), wait)
      }
    },
    take(event: ScrubEvent): boolean {
      const held = scrub.current
      // False tells the caller that the key was not used here, as does a key the bar doesn't know.
      if (!held || input.durationMs === null || !input.focusable) return false
      const step = scrubAfter(held, event, { durationMs: input.durationMs, now: elapsed() })
      if (!step.handled) return false
      calls.set(step.scrub)
      if (step.scrub) input.onActivity()
      else input.onLeave()
      return true
    },
    start() {
      if (input.durationMs === null) return
      calls.set(startedScrub(input.positionMs, input.durationMs))
      input.onScrubbing(true)
      input.onActivity()
    },
    seek() {
      const held = scrub.current
      if (!held) return
      // `held` was read first because `set(null)` empties the ref.
      input.onSeekTo(held.atMs)
      calls.set(null)
      input.onLeave()
      input.onActivity()
    },
    leave: () => calls.set(null),
    drop() {
      // This also runs on mount, when there is no scrub and focus must not be moved.
      if (scrub.current) input.onLeave()
      calls.set(null)
    },
    register: input.registerScrubber,
  })

  useEffect(() => {
    calls.register((key, long) => calls.take({ type: 'key', key, long }))
    return () => {
      clearTimeout(timer.current)
      calls.register(null)
    }
  }, [calls])
  // Reduced to a boolean so that a duration that merely changes doesn't drop the scrub; only
  // gaining or losing one does.
  const seekable = durationMs !== null
  // biome-ignore lint/correctness/useExhaustiveDependencies: a position chosen in one title means nothing in the next.
  useEffect(() => calls.drop(), [calls, url, seekable])

  return { atMs: scrub.current?.atMs ?? null, ...calls }
}
