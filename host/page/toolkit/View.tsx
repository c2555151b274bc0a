import { View as WebView } from 'react-native-web'
import { useFocusNode } from '../focus/useFocusNode'
import { useLayoutEvents } from './layoutEvents'
import { traitsOf } from './traits'
import type { TVProps } from './types'

export function View({ ref, ...props }: TVProps) {
  const host = useFocusNode(traitsOf(props), ref, useLayoutEvents(props.onLayout))
  // The browser's own focus stays out of it: it would scroll, and draw rings.
  return (
    <WebView {...props} ref={host} focusable={undefined} onLayout={undefined} onFocus={undefined} onBlur={undefined} />
  )
}
