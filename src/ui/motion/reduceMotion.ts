import { useSyncExternalStore } from 'react'
import { AccessibilityInfo } from 'react-native'
import { createMotionReading, type MotionSetting, type ReducedMotion } from './motionReading'

export type { ReducedMotion }

const system: MotionSetting = {
  ask: () => AccessibilityInfo.isReduceMotionEnabled(),
  onChange(tell) {
    const subscription = AccessibilityInfo.addEventListener('reduceMotionChanged', tell)
    return () => subscription.remove()
  },
}

const shared = createMotionReading(system)

/** The reduced-motion reading, for a piece that is on screen. */
export function useReducedMotion(): ReducedMotion {
  return useSyncExternalStore(shared.hold, shared.now, shared.now)
}

const lasting = createMotionReading(system)
let lastingHeld = false

/** The last known reading, for decisions outside of drawing. The first call starts it, so it answers "unknown". */
export function reducedMotionNow(): ReducedMotion {
  if (!lastingHeld) {
    lastingHeld = true
    lasting.hold(() => {})
  }
  return lasting.now()
}
