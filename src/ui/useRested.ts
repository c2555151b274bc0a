import { startTransition, useEffect, useRef, useState } from 'react'
import { elapsed } from '../platform/elapsed'

const REST_MS = 80

/** The value as the viewer comes to rest on it. A single step counts at once; of a run only the last one. */
export function useRested<Value>(value: Value): Value {
  const [rested, setRested] = useState(() => value)
  const lastStep = useRef(Number.NEGATIVE_INFINITY)
  useEffect(() => {
    const now = elapsed()
    const isRunning = now - lastStep.current < REST_MS
    lastStep.current = now
    const rest = () => startTransition(() => setRested(() => value))
    if (!isRunning) {
      rest()
      return undefined
    }
    const timer = setTimeout(rest, REST_MS)
    return () => clearTimeout(timer)
  }, [value])
  return rested
}
