import { useState } from 'react'
import type { View } from 'react-native'

export type ViewsByKey = {
  /** The handler that registers the control with that key; the same one at each drawing. */
  ref(key: string): (view: View | null) => void
  get(key: string): View | undefined
}

/** The controls on screen by their keys, for a list that brings the focus to one of them. */
export function useViewsByKey(): ViewsByKey {
  const [registry] = useState(createViewsByKey)
  return registry
}

function createViewsByKey(): ViewsByKey {
  const views = new Map<string, View>()
  const handlers = new Map<string, (view: View | null) => void>()
  return {
    get: key => views.get(key),
    ref(key) {
      const known = handlers.get(key)
      if (known) return known
      const handler = (view: View | null) => {
        if (view) views.set(key, view)
        else views.delete(key)
      }
      handlers.set(key, handler)
      return handler
    },
  }
}
