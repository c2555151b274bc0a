import { type RefObject, useCallback, useLayoutEffect, useRef } from 'react'
import type { View } from 'react-native'
import { insistOnFocus } from './insistOnFocus'

/** For the frame round the controls: hears of every focus inside. */
export type FocusListener = (event: { target: unknown }) => void

export type FirstFocus = {
  /** For the control that takes the focus when a sheet opens, and whenever its step changes. */
  first: RefObject<View | null>
  onFocus: FocusListener
}

export function useFirstFocus(step: unknown = null): FirstFocus {
  const first = useRef<View>(null)
  const stop = useRef(() => {})
  // biome-ignore lint/correctness/useExhaustiveDependencies: the step is what brings another control.
  useLayoutEffect(() => {
    stop.current = insistOnFocus(first)
    return () => stop.current()
  }, [step])
  const onFocus = useCallback<FocusListener>(({ target }) => {
    // From here on the focus is the viewer's, who may press the next key at once.
    if (target === first.current) stop.current()
  }, [])
  return { first, onFocus }
}
