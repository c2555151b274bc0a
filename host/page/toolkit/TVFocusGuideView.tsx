/*
 * Draws a view that never takes the focus itself but tells the focus node where to pass it on and
 * which directions to hold it in. The destinations live in a small store outside React's state,
 * fed by the prop on each draw and by `setDestinations` on the element.
 */
import { useState } from 'react'
import { View as WebView } from 'react-native-web'
import type { Direction } from '../focus/geometry'
import type { FocusTraits } from '../focus/node'
import { type TVElement, useFocusNode } from '../focus/useFocusNode'
import { traitsOf } from './traits'
import type { TVProps } from './types'

type GuideProps = TVProps & {
  enabled?: boolean
  destinations?: readonly unknown[]
  autoFocus?: boolean
  trapFocusUp?: boolean
  trapFocusDown?: boolean
  trapFocusLeft?: boolean
  trapFocusRight?: boolean
}

export function TVFocusGuideView(props: GuideProps) {
  const { ref, enabled = true, destinations, autoFocus = false, focusable, style, ...view } = props
  const [own] = useState(createDestinations)
  own.follow(destinations)
  const traps: Record<Direction, boolean | undefined> = {
    up: props.trapFocusUp,
    down: props.trapFocusDown,
    left: props.trapFocusLeft,
    right: props.trapFocusRight,
  }
  const traits: FocusTraits = {
    ...traitsOf({ ...view, style, tvFocusable: focusable }),
    // Preferred or asked for, it passes the focus on.
    focusable: false,
    guide: {
      autoFocus,
      // A getter, so destinations set on the element count at once, without a draw.
      get destinations() {
        return own.current()
      },
    },
    traps: direction => traps[direction] === true,
  }
  const host = useFocusNode(traits, ref, own.methods)
  // `display` stands last so that no style overrides it: a guide that is not enabled disappears
  // along with its children.
  return (
    <WebView
      {...view}
      ref={host}
      style={[smallest, style, { display: enabled ? 'flex' : 'none' }]}
      onFocus={undefined}
      onBlur={undefined}
    />
  )
}

/**
 * Gives even an empty guide a box with some area.
 */
const smallest = { minWidth: 1, minHeight: 1 }

/** Destinations come as a setting or by `setDestinations`; whichever changed last counts. */
function createDestinations() {
  let given: readonly unknown[] | undefined
  let current: readonly unknown[] | undefined
  return {
    current: () => current,
    follow(destinations: readonly unknown[] | undefined) {
      // Compared by identity. After `setDestinations(b)`, a draw with the same array as before
      // leaves `b` in force, while a new array replaces it.
      if (destinations === given) return
      given = destinations
      // Taking the prop away keeps the last destinations.
      if (destinations) current = destinations
    },
    methods(element: TVElement) {
      Object.assign(element, {
        setDestinations(destinations: readonly unknown[]) {
          current = destinations
        },
      })
    },
  }
}
