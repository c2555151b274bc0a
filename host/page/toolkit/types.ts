import type { ReactNode, Ref } from 'react'
import type { FocusEvent } from '../focus/node'
import type { LayoutHandler } from './layoutEvents'

/** The settings that a TV gives to views and a browser does not know. */
export type TVProps = {
  onLayout?: LayoutHandler | undefined
  children?: ReactNode
  style?: unknown
  ref?: Ref<unknown> | undefined
  testID?: string | undefined
  focusable?: boolean | undefined
  tvFocusable?: boolean | undefined
  hasTVPreferredFocus?: boolean | undefined
  pointerEvents?: string | undefined
  nextFocusUp?: unknown
  nextFocusDown?: unknown
  nextFocusLeft?: unknown
  nextFocusRight?: unknown
  onFocus?: ((event: FocusEvent) => void) | undefined
  onBlur?: ((event: FocusEvent) => void) | undefined
}
