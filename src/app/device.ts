// The device's clocks, timers and foreground state, as the root asks for them.

import { AppState } from 'react-native'
import { elapsed } from '../platform/elapsed'
import type { Clock, Life } from './ports'

export function deviceClock(): Clock {
  return {
    now: () => Date.now(),
    elapsed,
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

export function deviceLife(): Life {
  return {
    state: () => AppState.currentState,
    onChange(listener) {
      const subscription = AppState.addEventListener('change', listener)
      return () => subscription.remove()
    },
  }
}
