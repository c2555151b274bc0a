import { startTransition, useEffect, useRef, useState } from 'react'
import { elapsed } from '../platform/elapsed'

const REST_MS = 80

/** The place in a list as the viewer comes to rest on it. A single step counts at once; of a run only the last one. */
export function useRested(place: number): number {
  const [rested, setRested] = useState(place)
  const lastStep = useRef(Number.NEGATIVE_INFINITY)
  useEffect(() => {
    const now = elapsed()
    const isRunning = now - lastStep.current < REST_MS
    lastStep.current = now
    const rest = () => startTransition(() => setRested(place))
    if (!isRunning) {
      rest()
      return undefined
    }
    const timer = setTimeout(rest, REST_MS)
    return () => clearTimeout(timer)
  }, [place])
  return rested
}
