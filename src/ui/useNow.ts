import { useEffect, useRef, useState } from 'react'
import { AppState } from 'react-native'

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
    return followClock(everyMs, () => setNow(Date.now()))
  }, [everyMs, paused])
  return now
}

/** Has the wall clock read now and then, until what it answers is called. */
export function followClock(everyMs: number, read: () => void): () => void {
  const timer = setInterval(read, everyMs)
  // Timers stand still while the television sleeps: it would wake up with last night's programmes.
  const waking = AppState.addEventListener('change', state => state === 'active' && read())
  return () => {
    clearInterval(timer)
    waking.remove()
  }
}
