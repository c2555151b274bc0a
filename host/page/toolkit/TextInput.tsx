import { useEffect, useRef } from 'react'
import { TextInput as WebTextInput } from 'react-native-web'
import { tvFocus } from '../focus/engine'
import type { FocusTraits } from '../focus/node'
import { useFocusNode } from '../focus/useFocusNode'
import { typing } from '../remote/typing'
import { traitsOf } from './traits'
import type { TVProps } from './types'

/**
 * The remote can rest on an input without typing. Its own `focus()`, or OK, opens the system keyboard, which here is the
 * real one: that is when the browser's focus goes there too.
 */
export function TextInput({ ref, ...props }: TVProps) {
  const traits: FocusTraits = {
    ...traitsOf({ ...props, focusable: props.focusable !== false }),
    focusable: props.focusable !== false,
    typing: true,
  }
  const host = useFocusNode(traits, ref)
  const typedIn = useRef<HTMLElement>(undefined)
  // An input that is taken away under the keyboard isn't told that it lost the focus.
  useEffect(() => () => void (typedIn.current && typing.close(typedIn.current)), [])
  return (
    <WebTextInput
      {...props}
      ref={host}
      onFocus={(event: { target: HTMLElement }) => {
        typedIn.current = event.target
        typing.open(event.target)
        tvFocus.request(event.target)
      }}
      onBlur={(event: { target: HTMLElement }) => {
        typing.close(event.target)
        tvFocus.leave(event.target)
      }}
    />
  )
}
