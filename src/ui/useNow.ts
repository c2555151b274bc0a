import { useEffect, useRef, useState } from 'react'

/** The time of day for what shows it. It stands still while nobody can see it, and is right again as soon as somebody can. */
export function useNow(everyMs: number, paused = false): number {
  const [now, setNow] = useState(() => Date.now())
  const stoodStill = useRef(false)
  useEffect(() => {
    if (paused) {
      stoodStill.current = true
      return undefined
    }
    if (stoodStill.current) setNow(Date.now())
    stoodStill.current = false
    const timer = setInterval(() => setNow(Date.now()), everyMs)
    return () => clearInterval(timer)
  }, [everyMs, paused])
  return now
}
