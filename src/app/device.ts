// The device's clocks, timers and foreground state, as the root asks for them.

import { AppState } from 'react-native'
import { countAsleep, elapsed, elapsedAwake } from '../platform/elapsed'
import type { Clock, Life } from './ports'

/** Made before anything else listens: whoever is told that the television woke already reads the right time. */
export function deviceClock(): Clock {
  countSleep()
  return {
    now: () => Date.now(),
    elapsed,
    elapsedAwake,
    after(ms, run) {
      const timer = setTimeout(run, ms)
      return () => clearTimeout(timer)
    },
    every(ms, run) {
      const timer = setInterval(run, ms)
      return () => clearInterval(timer)
    },
  }
}

/** How far the wall clock moved on in the background beyond the one that stands still in a sleeping television. */
function countSleep(): void {
  const wallClockAhead = () => Date.now() - elapsed()
  let aheadBefore: number | null = null
  AppState.addEventListener('change', state => {
    if (state === 'background') aheadBefore = wallClockAhead()
    if (state !== 'active' || aheadBefore === null) return
    countAsleep(wallClockAhead() - aheadBefore)
    aheadBefore = null
  })
}

export function deviceLife(): Life {
  return {
    state: () => AppState.currentState,
    onChange(listener) {
      const subscription = AppState.addEventListener('change', listener)
      return () => subscription.remove()
    },
  }
}
