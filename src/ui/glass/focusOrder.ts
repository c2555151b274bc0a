// Chains a form's controls from top to bottom, so that Up and Down step through them in that order even where
// the nearest control on screen is another one.

import { useLayoutEffect, useState } from 'react'
import type { FocusDestination } from 'react-native'

export type FocusView = Exclude<FocusDestination, null | number>

export type FocusNeighbours = { nextFocusUp?: FocusView; nextFocusDown?: FocusView }

export type FocusOrder = {
  /** For the control that holds the name's place. */
  (name: string): FocusNeighbours & { ref: (view: FocusView | null) => void }
  /** For a control beside it that shares the place. */
  follow(name: string): FocusNeighbours
}

type Views = ReadonlyMap<string, FocusView>

export function useFocusOrder(names: readonly string[]): FocusOrder {
  const [mounted, setMounted] = useState<Views>(() => new Map())
  const { views, register } = useRegistry()
  // Neighbours are views, which exist only once drawn. Without a list of dependencies: any draw can add or hide a field.
  useLayoutEffect(() => {
    if (!sameViews(views, mounted)) setMounted(new Map(views))
  })
  const follow = (name: string) => neighboursOf(name, names, mounted)
  return Object.assign((name: string) => ({ ref: register(name), ...follow(name) }), { follow })
}

/** The mounted views above and below `name`. Fields that are not on screen are skipped. */
export function neighboursOf(name: string, names: readonly string[], mounted: Views): FocusNeighbours {
  const chain = names.filter(each => mounted.has(each))
  const place = chain.indexOf(name)
  if (place < 0) return {}
  const above = mounted.get(chain[place - 1] ?? '')
  const below = mounted.get(chain[place + 1] ?? '')
  return { ...(above && { nextFocusUp: above }), ...(below && { nextFocusDown: below }) }
}

function useRegistry() {
  const [registry] = useState(() => {
    const views = new Map<string, FocusView>()
    const handlers = new Map<string, (view: FocusView | null) => void>()
    return {
      views,
      // One handler a name, kept: a new one on each draw would detach and attach every control each time.
      register(name: string) {
        const known = handlers.get(name)
        if (known) return known
        const handler = (view: FocusView | null) => {
          if (view) views.set(name, view)
          else views.delete(name)
        }
        handlers.set(name, handler)
        return handler
      },
    }
  })
  return registry
}

function sameViews(a: Views, b: Views): boolean {
  if (a.size !== b.size) return false
  for (const [name, view] of a) if (b.get(name) !== view) return false
  return true
}
