import { type RefObject, useEffect, useRef } from 'react'
import type { View } from 'react-native'
import { insistOnFocus } from '../../ui/insistOnFocus'

/** For the control that takes the focus when a sheet opens, and whenever its step changes. */
export function useFirstFocus(step: unknown = null): RefObject<View | null> {
  const first = useRef<View>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the step is what brings another control.
  useEffect(() => insistOnFocus(first), [step])
  return first
}
