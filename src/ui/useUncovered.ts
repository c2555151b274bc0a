import { type RefObject, useEffect, useRef } from 'react'
import type { View } from 'react-native'
import { insistOnFocus } from './insistOnFocus'

/** Brings the focus back to a control once what lay over its screen has gone: it took the focus with it. */
export function useUncovered(covered: boolean, control: RefObject<View | null>): void {
  const was = useRef(covered)
  useEffect(() => {
    const isUncovered = was.current && !covered
    was.current = covered
    return isUncovered ? insistOnFocus(control) : undefined
  }, [covered, control])
}
