import { createContext, type DependencyList, startTransition, useContext, useEffect, useRef, useState } from 'react'
import { type Answer, answerNow } from './answer'

/** Hears of reads that failed. The app's root gives it. */
export const ReadFailureContext = createContext<(error: unknown) => void>(() => {})

/**
 * The answer's value, in the frame that asks when it is known. While another is pending, or after one failed, the value
 * before it stays on screen.
 */
export function useAnswer<T>(answer: Answer<T>, fallback: T): T {
  const [arrived, setArrived] = useState<{ answer: Answer<T>; value: T }>()
  const last = useRef<T | null>(null)
  useEffect(() => {
    if (answerNow(answer)) return
    let current = true
    answer.then(
      value => current && setArrived({ answer, value }),
      () => {},
    )
    return () => {
      current = false
    }
  }, [answer])
  const known = answerNow(answer) ?? (arrived?.answer === answer ? arrived : null)
  const value = known ? known.value : (last.current ?? fallback)
  last.current = value
  return value
}

/**
 * What a read gives that can wait until the screen is drawn. `start` may show values as they arrive; those of an earlier
 * run are not shown any more.
 */
export function useLater<T>(
  start: (show: (value: T) => void) => Answer<T> | undefined,
  initial: T,
  dependencies: DependencyList,
): T {
  const [value, setValue] = useState(initial)
  const readFailed = useContext(ReadFailureContext)
  useEffect(() => {
    let current = true
    // Below typing and focus moves.
    const show = (next: T) => {
      if (current) startTransition(() => setValue(() => next))
    }
    const answer = start(show)
    const now = answer && answerNow(answer)
    if (now) show(now.value)
    else answer?.then(show, readFailed)
    return () => {
      current = false
    }
    // biome-ignore lint/correctness/useExhaustiveDependencies: the caller says what its read depends on.
  }, dependencies)
  return value
}
