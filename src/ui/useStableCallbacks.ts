import { useLayoutEffect, useRef, useState } from 'react'

type Callbacks = Record<string, ((...args: never[]) => unknown) | undefined>

/**
 * One object of functions for the life of a component, each calling the newest one given. Rows of a list get it, so that
 * they redraw for their own data alone.
 */
export function useStableCallbacks<Given extends Callbacks>(
  given: Given,
): { [K in keyof Given]-?: NonNullable<Given[K]> } {
  const latest = useRef(given)
  useLayoutEffect(() => {
    latest.current = given
  })
  const [stable] = useState(() => {
    const calls = Object.keys(given).map(name => [name, (...args: never[]) => latest.current[name]?.(...args)])
    return Object.fromEntries(calls) as { [K in keyof Given]-?: NonNullable<Given[K]> }
  })
  return stable
}
