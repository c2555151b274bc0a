import { type ReactNode, useLayoutEffect, useRef } from 'react'
import { StyleSheet, TVFocusGuideView, type View } from 'react-native'
import { insistOnFocus } from '../../../ui/insistOnFocus'

/** A full screen that others may lie over. When they close, the viewer is back on the control they left. */
export function Coverable({ covered, children }: { covered: boolean; children: ReactNode }) {
  const focused = useRef<View>(null)
  const asked = useRef<{ control: View | null; stop(): void }>(null)
  const was = useRef(covered)
  useLayoutEffect(() => {
    const isBack = was.current && !covered
    was.current = covered
    // The platform puts a lost focus on the first control, and tells so as if the viewer had gone there.
    if (!isBack) return undefined
    const left = { current: focused.current }
    asked.current = { control: left.current, stop: insistOnFocus(left) }
    return asked.current.stop
  }, [covered])
  return (
    <TVFocusGuideView
      focusable={!covered}
      style={StyleSheet.absoluteFill}
      onFocus={event => {
        if (covered) return
        focused.current = event.target as unknown as View
        // From here on the focus is the viewer's, who may press the next key at once.
        if (focused.current === asked.current?.control) asked.current?.stop()
      }}
    >
      {children}
    </TVFocusGuideView>
  )
}
