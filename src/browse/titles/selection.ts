// The title that the viewer is at: under focus on a shelf, or the one whose page is open. Whatever shows it follows it here.

import { createContext, useContext, useSyncExternalStore } from 'react'
import type { TitleFacts } from '../../live/records'

export type SelectedTitle = { name?: string; facts?: TitleFacts }

export type TitleSelection = ReturnType<typeof createTitleSelection>

export function createTitleSelection(initial: SelectedTitle = {}) {
  let current = initial
  const listeners = new Set<() => void>()
  return {
    get: () => current,
    set(next: SelectedTitle): void {
      if (next.name === current.name && next.facts === current.facts) return
      current = next
      for (const listener of [...listeners]) listener()
    },
    subscribe(listener: () => void): () => void {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
  }
}

export const TitleSelectionContext = createContext<TitleSelection>(createTitleSelection())

/** What `select` makes of the title that the viewer is at. Only a change of the result redraws. */
export function useSelectedTitle<Value>(select: (title: SelectedTitle) => Value): Value {
  const selection = useContext(TitleSelectionContext)
  return useSyncExternalStore(selection.subscribe, () => select(selection.get()))
}
