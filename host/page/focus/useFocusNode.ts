import { type Ref, useCallback, useLayoutEffect, useRef } from 'react'
import { tvFocus } from './engine'
import type { FocusTraits } from './node'

export type TVElement = HTMLElement & { requestTVFocus?: () => void }

/** Joins a view to the television's focus. Views that mean nothing to the remote pass no traits and cost next to nothing. */
export function useFocusNode<Instance>(
  traits: FocusTraits | undefined,
  ref: Ref<Instance> | undefined,
  methods?: (element: TVElement) => void,
): (element: TVElement | null) => void {
  const host = useRef<TVElement | null>(null)
  const detach = useRef<(() => void) | undefined>(undefined)
  const attach = useCallback(
    (element: TVElement | null) => {
      host.current = element
      // The view below joins this with a ref of its own: it says null when the element goes, and drops what is returned.
      detach.current?.()
      detach.current = undefined
      if (!element) return
      element.requestTVFocus = () => tvFocus.request(element)
      methods?.(element)
      detach.current = setRef(ref, element as Instance) ?? (() => setRef(ref, null))
    },
    [ref, methods],
  )
  const joined = useRef<TVElement | null>(null)
  // Without a list of dependencies: handlers change with every draw, and the remote calls the latest.
  useLayoutEffect(() => {
    const element = host.current
    if (!element || (!traits && !joined.current)) return
    tvFocus.update(element, traits)
    joined.current = traits ? element : null
  })
  useLayoutEffect(
    () => () => {
      if (joined.current) tvFocus.remove(joined.current)
      joined.current = null
    },
    [],
  )
  return attach
}

function setRef<Instance>(ref: Ref<Instance> | undefined, value: Instance | null) {
  if (typeof ref === 'function') return ref(value)
  if (ref) ref.current = value
  return undefined
}
